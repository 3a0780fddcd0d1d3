#pragma once

#include "base/amf/fields.h"

namespace qor {

inline constexpr int PROTOCOL_VERSION = 6;

struct BaseRequest {
    std::string Ticket;  // proves who the player is; empty before the login
    int V = PROTOCOL_VERSION;
    std::string V2;  // the player's platform and the game's version
};
struct BaseResponse {
    std::string Message;
    int StatusCode = 200;  // 401: the player must log in again
    std::string Ticket;    // a new login ticket; empty if the old one stays valid
};

struct OrderedRequest : OrderedRecord, BaseRequest {
protected:
    void serializeAll(Fields& fields) final;
};
struct OrderedResponse : OrderedRecord, BaseResponse {
protected:
    void serializeAll(Fields& fields) final;
};

// The names of the fields are sent too.
struct NamedRequest : amf::NamedRecord, BaseRequest {
    void members(amf::Members& members) final;

protected:
    virtual void serialize(amf::Members&) {}
};
struct NamedResponse : amf::NamedRecord, BaseResponse {
    void members(amf::Members& members) final;

protected:
    virtual void serialize(amf::Members&) {}
};

// Reads or writes a list, which is sent as an ArrayCollection.
template <class T>
void listMember(amf::Members& members, const char* name, std::vector<T>& items) {
    const auto collection = std::make_shared<amf::ArrayCollection>();
    collection->source = std::make_shared<amf::Array>(std::vector<amf::Value>(items.begin(), items.end()));
    amf::Value value = collection;
    members(name, value);
    items = amf::Convert<std::vector<T>>::from(value);
}

}  // namespace qor
