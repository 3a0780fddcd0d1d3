#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

// What the program remembers from one start to the next: values by name, in one file. That file is replaced
// as a whole, so whenever the program is killed it finds the old state or the new one. Several programs may
// share it.
class CookieModel {
public:
    // The folder is made with the first value. Without one, all is forgotten at the end.
    explicit CookieModel(std::string folder = {});

    amf::Value getCookie(const std::string& key);  // undefined: there is none
    // When it returns, the value is on the disk, or `_failed` has told why not.
    void setCookie(const std::string& key, const amf::Value& value);

    Signal<const std::string&> _failed;

    // A file that couldn't be read, as it lies aside now. Empty: there was none.
    const std::string& damagedFile() const { return m_damagedFile; }

private:
    using Cookies = std::map<std::string, amf::Bytes>;  // encoded, each by itself

    static Cookies decode(std::span<const uint8_t> file);
    static amf::Bytes encode(const Cookies& cookies);
    Cookies read();
    void write(const Cookies& cookies);

    const std::string m_folder, m_file;
    Cookies m_forgotten;  // without a folder
    std::string m_damagedFile;
};

}  // namespace qor
