/*
 * Makes a key and a self-signed certificate if the folder has no filled certificate yet, and
 * otherwise returns the paths of the existing files. Both are written through create, which fills
 * a temporary file and then renames it. fingerprint reads the certificate from disk, so the file
 * must exist by then.
 */
#include "server/certificate.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>
#include <unistd.h>

#include <filesystem>
#include <memory>

#include "base/errors.h"
#include "messages/connection.h"

namespace qor::server {
namespace {

// Turns a C function that frees an object into a deleter type for unique_ptr, which doesn't call
// it for null.
template <auto release>
struct Release {
    template <class T>
    void operator()(T* object) const {
        release(object);
    }
};
using Key = std::unique_ptr<EVP_PKEY, Release<EVP_PKEY_free>>;
using X509Pointer = std::unique_ptr<X509, Release<X509_free>>;
using File = std::unique_ptr<FILE, Release<std::fclose>>;

void check(bool worked) {
    if (!worked) throw Error("no certificate can be made");
}

// Writes the complete file or none, because an incomplete certificate would never be replaced.
template <class Write>
void create(const std::string& path, Write write) {
    const std::string temporary = path + ".new";
    // The private key is written here too, so only the file's owner may read it.
    const int descriptor = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    const File file(descriptor < 0 ? nullptr : fdopen(descriptor, "w"));
    // The data must be on the disk before the renaming, or a crash could leave an incomplete file
    // under the final name.
    if (!file || !write(file.get()) || std::fflush(file.get()) != 0 || fsync(descriptor) != 0)
        throw DataError(path + " can't be written");
    std::filesystem::rename(temporary, path);
}

}  // namespace

Certificate ownCertificate(const std::string& folder) {
    const Certificate files{folder + "/certificate.pem", folder + "/key.pem"};
    // An earlier version of the server left an empty file if the disk was full.
    if (std::filesystem::exists(files.chain) && !std::filesystem::is_empty(files.chain)) return files;

    const Key key(EVP_EC_gen("P-256"));
    const X509Pointer certificate(X509_new());
    check(key && certificate);
    // X.509 counts versions from 0, so 2 means version 3.
    X509_set_version(certificate.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    // Valid since yesterday, so that a clock up to a day behind accepts it too.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -24L * 3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 50L * 365 * 24 * 3600);
    X509_set_pubkey(certificate.get(), key.get());
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Qor"), -1,
                               -1, 0);
    X509_set_issuer_name(certificate.get(), name);
    // The signature covers all fields set above, so it must come last. X509_sign returns its size,
    // or 0 on failure.
    check(X509_sign(certificate.get(), key.get(), EVP_sha256()) > 0);

    // Write the certificate last: if it exists, the key is complete too.
    create(files.key, [&](FILE* file) {
        return PEM_write_PrivateKey(file, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    });
    create(files.chain, [&](FILE* file) { return PEM_write_X509(file, certificate.get()); });
    return files;
}

std::string fingerprint(const Certificate& files) {
    const File file(std::fopen(files.chain.c_str(), "r"));
    // A file that can't be opened and one without a certificate both end in the same error.
    const X509Pointer certificate(file ? PEM_read_X509(file.get(), nullptr, nullptr, nullptr) : nullptr);
    if (!certificate) throw DataError(files.chain + " holds no certificate");
    return fingerprintOf(certificate.get());
}

}  // namespace qor::server
