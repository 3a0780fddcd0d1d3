#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

// What the program remembers from one start to the next: values by name, each in a file of its own, so that
// one that can't be read costs no other. A file is replaced as a whole, so whenever the program is killed it
// finds the old value or the new one. Several programs may share them.
class CookieModel {
public:
    // The folder is made with the first value. Without one, all is forgotten at the end.
    explicit CookieModel(std::string folder = {});

    amf::Value getCookie(const std::string& key);  // undefined: there is none
    std::string getText(const std::string& key);   // empty: there is none
    // When it returns, the value is on the disk, or `_failed` has told why not.
    void setCookie(const std::string& key, const amf::Value& value);
    // For what several programs add to: none of them changes it between reading and writing.
    void changeCookie(const std::string& key,
                      const std::function<amf::Value(const amf::Value& kept)>& change);

    Signal<const std::string&> _failed;

    // A file that couldn't be read, as it lies aside now. Empty: there was none.
    const std::string& damagedFile() const { return m_damagedFile; }

private:
    std::optional<amf::Value> read(const std::string& name,
                                   const std::function<amf::Value(amf::Input& file)>& decode);

    const std::string m_folder;
    std::map<std::string, amf::Bytes> m_forgotten;  // without a folder
    std::string m_damagedFile;
};

}  // namespace qor
