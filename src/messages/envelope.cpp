/*
 * Adds the common envelope after each message's own fields, by position for ordered messages and
 * by name for named ones. Message types supply only serialize(), because these overrides are
 * final.
 */
#include "messages/envelope.h"

namespace qor {

void OrderedRequest::serializeAll(Fields& fields) {
    serialize(fields);
    fields(Ticket, V, V2);
}

void OrderedResponse::serializeAll(Fields& fields) {
    serialize(fields);
    fields(Message, StatusCode, Ticket);
}

void NamedRequest::members(amf::Members& members) {
    serialize(members);
    members("Ticket", Ticket);
    members("V", V);
    members("V2", V2);
}

void NamedResponse::members(amf::Members& members) {
    serialize(members);
    members("Message", Message);
    members("StatusCode", StatusCode);
    members("Ticket", Ticket);
}

}  // namespace qor
