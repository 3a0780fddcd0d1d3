#pragma once

#include "base/amf/record.h"

namespace qor::amf {

// What a call to a server, and its answer, are wrapped in. The wrapping is AMF 0: simple values and lists of
// them are written that way, every other object in AMF 3 with tables of its own. Ints come back as reals.
struct Packet {
    struct Header {
        std::string name;
        bool mustUnderstand = false;
        Value value;
    };
    struct Message {
        std::string target;
        std::string response;
        Value value;
    };

    void write(Output& out) const;
    void read(Input& in);

    int version = 3;
    std::vector<Header> headers;
    std::vector<Message> messages;
};

}  // namespace qor::amf
