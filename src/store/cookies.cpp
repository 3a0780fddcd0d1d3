#include "store/cookies.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>

#include "base/files.h"
#include "base/log.h"
#include "campaign/levels.h"
#include "store/options.h"

namespace qor {
namespace {

constexpr Logger LOG("store.CookieModel");

class Descriptor {
public:
    Descriptor(const std::string& path, int flags) : m_number(open(path.c_str(), flags | O_CLOEXEC, 0600)) {
        if (m_number < 0) fail(path);
    }
    ~Descriptor() { close(m_number); }
    Descriptor(const Descriptor&) = delete;
    operator int() const { return m_number; }

    [[noreturn]] static void fail(const std::string& path) {
        throw Error(fmt::format("{}: {}", path, std::strerror(errno)));
    }

private:
    const int m_number;
};

void writeToDisk(const std::string& path, const amf::Bytes& bytes) {
    const Descriptor file(path, O_WRONLY | O_CREAT | O_TRUNC);
    for (size_t done = 0; done < bytes.size();) {
        const ssize_t written = ::write(file, bytes.data() + done, bytes.size() - done);
        if (written < 0 && errno != EINTR) Descriptor::fail(path);
        if (written > 0) done += static_cast<size_t>(written);
    }
    if (fsync(file) != 0) Descriptor::fail(path);
}

}  // namespace

CookieModel::CookieModel(std::string folder) : m_folder(std::move(folder)), m_file(m_folder + "/Qor") {
    registerLevelAliases();
    registerOptionsAliases();
}

amf::Value CookieModel::getCookie(const std::string& key) {
    const Cookies cookies = read();
    const auto found = cookies.find(key);
    return found == cookies.end() ? amf::Value(amf::Undefined{}) : amf::Input(found->second).readValue();
}

void CookieModel::setCookie(const std::string& key, const amf::Value& value) {
    try {
        const amf::Bytes encoded = amf::toBytes(value);
        if (m_folder.empty()) {
            m_forgotten[key] = encoded;
            return;
        }
        std::filesystem::create_directories(m_folder);
        const Descriptor folder(m_folder, O_RDONLY | O_DIRECTORY);
        flock(folder, LOCK_EX);  // until it is closed
        Cookies cookies = read();
        cookies[key] = encoded;
        write(cookies);
        fsync(folder);
    } catch (const std::exception& error) {
        LOG.error("{} can't be kept: {}", key, error.what());
        _failed(error.what());
    }
}

// The state before stays beside it, for disks that damage the file. The file itself is never missing: another
// program may be about to read it.
void CookieModel::write(const Cookies& cookies) {
    writeToDisk(m_file + ".new", encode(cookies));
    std::error_code none;
    std::filesystem::remove(m_file + ".old", none);
    std::filesystem::create_hard_link(m_file, m_file + ".old", none);
    std::filesystem::rename(m_file + ".new", m_file);
}

CookieModel::Cookies CookieModel::read() {
    if (m_folder.empty()) return m_forgotten;
    for (const std::string& path : {m_file, m_file + ".old"}) {
        if (!std::filesystem::exists(path)) continue;
        try {
            return decode(readFile(path));
        } catch (const DataError& error) {
            m_damagedFile = path + ".damaged";
            LOG.error("{} can't be read and is kept as {}: {}", path, m_damagedFile, error.what());
            std::error_code none;
            std::filesystem::rename(path, m_damagedFile, none);
        }
    }
    return {};
}

// One array of bytes: a count, then each key with its value.
CookieModel::Cookies CookieModel::decode(std::span<const uint8_t> file) {
    const auto content = amf::Input(file).readObject<amf::ByteArray>();
    const std::span<const uint8_t> bytes = content->bytes;
    amf::Input in(bytes);
    Cookies cookies;
    for (int count = in.readCount(); count > 0; --count) {
        const std::string key = in.readText();
        const size_t from = bytes.size() - in.left();
        in.readValue();
        const auto value = bytes.subspan(from, bytes.size() - in.left() - from);
        cookies[key] = {value.begin(), value.end()};
    }
    return cookies;
}

amf::Bytes CookieModel::encode(const Cookies& cookies) {
    amf::Output out;
    out.writeInt(static_cast<int>(cookies.size()));
    for (const auto& [key, value] : cookies) {
        out.writeText(key);
        out.writeRaw(value.data(), value.size());
    }
    return amf::toBytes(amf::Value(std::make_shared<amf::ByteArray>(out.take())));
}

}  // namespace qor
