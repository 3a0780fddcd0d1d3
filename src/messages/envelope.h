#pragma once

#include "base/amf/fields.h"

namespace qor {

inline constexpr int PROTOCOL_VERSION = 6;

// What every request says beside its own fields, and every answer.
struct BaseRequest {
    std::string Ticket;  // empty before the login
    int V = PROTOCOL_VERSION;
    std::string V2;  // the player's platform and the game's version
};
struct BaseResponse {
    std::string Message;
    int StatusCode = 200;  // 401 ends the player's session
    std::string Ticket;    // the player keeps his own where this is empty
};

struct OrderedRequest : OrderedRecord, BaseRequest {
protected:
    void all(Fields& fields) final;
};
struct OrderedResponse : OrderedRecord, BaseResponse {
protected:
    void all(Fields& fields) final;
};

// Messages whose fields travel by their names.
struct NamedRequest : amf::PlainRecord, BaseRequest {
    void members(amf::Members& members) final;

protected:
    virtual void own(amf::Members&) {}
};
struct NamedResponse : amf::PlainRecord, BaseResponse {
    void members(amf::Members& members) final;

protected:
    virtual void own(amf::Members&) {}
};

// A list travels as the collection that all servers of this protocol send.
template <class T>
void listMember(amf::Members& members, const char* name, std::vector<T>& items) {
    const auto collection = std::make_shared<amf::ArrayCollection>();
    collection->source = std::make_shared<amf::Array>(std::vector<amf::Value>(items.begin(), items.end()));
    amf::Value value = collection;
    members(name, value);
    items = amf::Convert<std::vector<T>>::from(value);
}

}  // namespace qor
