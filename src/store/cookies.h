#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

// Stores each value on disk in its own file, which is replaced atomically. Several processes may use the same
// folder at the same time.
class CookieModel {
public:
    // If `folder` is empty, values are only kept in memory.
    explicit CookieModel(std::string folder = {});

    amf::Value getCookie(const std::string& key);  // undefined if the key has no value
    std::string getText(const std::string& key);   // empty if the key has no text
    // Waits until the value is on the disk. Emits `_failed` if it can't be stored.
    void setCookie(const std::string& key, const amf::Value& value);
    // Stores what `change` returns for the stored value. No other process can change the value meanwhile.
    void changeCookie(const std::string& key,
                      const std::function<amf::Value(const amf::Value& stored)>& change);

    Signal<const std::string&> _failed;  // a value couldn't be stored; emitted with the reason

    // Damaged files are renamed, so that their contents aren't lost. Returns the new path of the last one, or
    // an empty string.
    const std::string& damagedFile() const { return m_damagedFile; }

private:
    std::optional<amf::Value> read(const std::string& name,
                                   const std::function<amf::Value(amf::Input& file)>& decode);

    const std::string m_folder;
    std::map<std::string, amf::Bytes> m_inMemory;  // serialized values by key, if m_folder is empty
    std::string m_damagedFile;
};

}  // namespace qor
