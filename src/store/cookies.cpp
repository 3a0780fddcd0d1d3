/*
 * Stores serialized values by key, in memory or with one file per key. Reading tries the key's
 * file, then its backup, then the single file of older versions. Each write goes through
 * changeCookie, which locks the folder, derives the new value from the stored one, writes it to a
 * temporary file and renames that over the old file. Readers take no lock: thanks to the rename
 * they find either the old or the new contents. The constructor registers the record types that
 * stored values may contain.
 */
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
#include "store/requests_queue_item.h"

namespace qor {
namespace {

constexpr Logger logger("store.CookieModel");

// Owns a file descriptor and closes it at the end of the scope, also when an exception is thrown.
class Descriptor {
public:
    Descriptor(const std::string& path, int flags) : m_number(open(path.c_str(), flags | O_CLOEXEC, 0600)) {
        if (m_number < 0) fail(path);
    }
    ~Descriptor() { close(m_number); }
    Descriptor(const Descriptor&) = delete;
    operator int() const { return m_number; }

    // Call this directly after the failed system call, because another call could change errno.
    [[noreturn]] static void fail(const std::string& path) {
        throw Error(fmt::format("{}: {}", path, std::strerror(errno)));
    }

private:
    const int m_number;
};

void writeToDisk(const std::string& path, const amf::Bytes& bytes) {
    const Descriptor file(path, O_WRONLY | O_CREAT | O_TRUNC);
    // write() may store only a part of the bytes, so the loop continues behind that part. If a
    // signal interrupts it, it is tried again.
    for (size_t done = 0; done < bytes.size();) {
        const ssize_t written = ::write(file, bytes.data() + done, bytes.size() - done);
        if (written < 0 && errno != EINTR) Descriptor::fail(path);
        if (written > 0) done += static_cast<size_t>(written);
    }
    // The contents must be on the disk before the file is renamed. Otherwise a power failure could
    // leave an incomplete file under the final name.
    if (fsync(file) != 0) Descriptor::fail(path);
}

}  // namespace

CookieModel::CookieModel(std::string folder) : m_folder(std::move(folder)) {
    registerLevelAliases();
    registerOptionsAliases();
    registerMessages();
    amf::aliases().add<RequestsQueueItem>("RequestsQueueItem", "RequestsQueueItem");
}

amf::Value CookieModel::getCookie(const std::string& key) {
    if (m_folder.empty()) {
        const auto found = m_inMemory.find(key);
        // Decoding creates a new value each time, so a caller that changes it doesn't change the
        // stored one.
        return found == m_inMemory.end() ? amf::Undefined{} : amf::Input(found->second).readValue();
    }
    if (const auto value = read(key, [](amf::Input& in) { return in.readValue(); })) return *value;

    // Older versions of the game store all values in a single file: a count, then each key with its value.
    // This version only reads the file, so that the older ones still work.
    const auto old = read("Qor", [&](amf::Input& file) -> amf::Value {
        const auto content = file.readObject<amf::ByteArray>();
        amf::Input in(content->bytes);
        for (int count = in.readCount(); count > 0; --count) {
            const std::string found = in.readText();
            // Decoded even if the key doesn't match, because this moves `in` to the next key.
            const amf::Value value = in.readValue();
            if (found == key) return value;
        }
        return amf::Undefined{};
    });
    return old.value_or(amf::Undefined{});
}

std::string CookieModel::getText(const std::string& key) {
    const amf::Value stored = getCookie(key);
    return std::holds_alternative<std::string>(stored.data()) ? stored.toText() : "";
}

// Reads the file `name`, or its backup if the file is missing or damaged.
std::optional<amf::Value> CookieModel::read(const std::string& name,
                                            const std::function<amf::Value(amf::Input& file)>& decode) {
    const std::string file = m_folder + "/" + name;
    std::error_code none;
    for (const std::string& path : {file, file + ".old"}) {
        if (!std::filesystem::exists(path, none)) continue;
        try {
            const std::vector<uint8_t> bytes = readFile(path);
            amf::Input in(bytes);
            // Decoding happens inside the try block, so damage that only shows up here also leads
            // to the backup. Exceptions other than DataError reach the caller.
            return decode(in);
        } catch (const DataError& error) {
            m_damagedFile = path + ".damaged";
            logger.error("can't read {}, so it is renamed to {}: {}", path, m_damagedFile, error.what());
            std::filesystem::rename(path, m_damagedFile, none);
        }
    }
    return {};
}

void CookieModel::setCookie(const std::string& key, const amf::Value& value) {
    changeCookie(key, [&](const amf::Value&) { return value; });
}

// Keeps the previous value as a backup. The file exists at all times, because another process may read it.
void CookieModel::changeCookie(const std::string& key,
                               const std::function<amf::Value(const amf::Value& stored)>& change) {
    try {
        if (m_folder.empty()) {
            m_inMemory[key] = amf::toBytes(change(getCookie(key)));
            return;
        }
        std::filesystem::create_directories(m_folder);
        const Descriptor folder(m_folder, O_RDONLY | O_DIRECTORY);
        // `change` must not store a value in the same folder itself: that call would open the
        // folder again and wait forever for this lock.
        flock(folder, LOCK_EX);  // unlocked when `folder` is closed
        const std::string file = m_folder + "/" + key;
        // The stored value is read under the lock. If it were read earlier, a change by another
        // process in between would be lost.
        writeToDisk(file + ".new", amf::toBytes(change(getCookie(key))));
        std::error_code none;
        // A hard link can't replace an existing file, so the old backup has to go first. The link
        // then keeps the previous contents when the rename replaces `file`. At the first store of
        // a key there is nothing to link, and the error is ignored.
        std::filesystem::remove(file + ".old", none);
        std::filesystem::create_hard_link(file, file + ".old", none);
        std::filesystem::rename(file + ".new", file);
        // Brings the rename itself to the disk, since it is a change of the folder.
        fsync(folder);
    } catch (const std::exception& error) {
        // Exceptions from `change` end here too. The stored value is then unchanged, because the
        // rename comes after it.
        logger.error("can't store {}: {}", key, error.what());
        _failed(error.what());
    }
}

}  // namespace qor
