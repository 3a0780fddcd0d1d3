#pragma once

#include "messages/messages.h"

namespace qor::server {

// News are text files in a folder, named by date: "2026-12-24.txt", or "2026-12-24 b.txt" for a second one on
// that day. The first line is the title, the rest is simple HTML. "2026-12-24.jpg" is the picture, at most
// 300 pixels wide.
class News {
public:
    explicit News(std::string folder);  // creates the folder with a first item if it is missing

    void answer(int limit, int offset, GetNewsResponse& response) const;

private:
    std::string m_folder;
};

}  // namespace qor::server
