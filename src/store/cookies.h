#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

// Stores values on disk under their keys. Each value has its own file, which is replaced atomically, so a
// crash can't damage it. Several processes may use the same folder at the same time.
class CookieModel {
public:
    // The folder is created when the first value is stored. If `folder` is empty, values are only kept in
    // memory.
    explicit CookieModel(std::string folder = {});

    amf::Value getCookie(const std::string& key);  // returns undefined if the key has no value
    std::string getText(const std::string& key);   // returns an empty string if the key has no text
    // Returns when the value is on the disk. If that fails, emits `_failed` instead.
    void setCookie(const std::string& key, const amf::Value& value);
    // Replaces the stored value by the result of `change`. No other process can change the value in between.
    void changeCookie(const std::string& key,
                      const std::function<amf::Value(const amf::Value& stored)>& change);

    Signal<const std::string&> _failed;  // a value couldn't be stored; emitted with the reason

    // Returns the path of the last file that couldn't be read. It was renamed to keep its contents. Empty if
    // there was none.
    const std::string& damagedFile() const { return m_damagedFile; }

private:
    std::optional<amf::Value> read(const std::string& name,
                                   const std::function<amf::Value(amf::Input& file)>& decode);

    const std::string m_folder;
    std::map<std::string, amf::Bytes> m_inMemory;  // serialized values if there is no folder
    std::string m_damagedFile;
};

}  // namespace qor
