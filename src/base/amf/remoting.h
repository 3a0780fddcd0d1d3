#pragma once

#include "base/amf/record.h"

namespace qor::amf {

// The body of a request to the server, or of its response. Simple values and plain arrays are written
// in AMF 0, which stores integers as doubles. Other objects are written in AMF 3.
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
