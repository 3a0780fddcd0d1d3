#pragma once

#include "messages/messages.h"

namespace qor::server {

// News are files in a folder, newest first by their names: "2026-12-24.txt", or "2026-12-24 b.txt" for a
// second one of that day. The first line is the title, the rest the text, in simple HTML. A picture lies
// beside it as "2026-12-24.jpg", at most 300 pixels wide.
class News {
public:
    explicit News(std::string folder);  // made with a first item when it isn't there

    void answer(int limit, int offset, GetNewsResponse& response) const;

private:
    std::string m_folder;
};

}  // namespace qor::server
