#include "messages/envelope.h"

namespace qor {

void OrderedRequest::all(Fields& fields) {
    own(fields);
    fields(Ticket, V, V2);
}

void OrderedResponse::all(Fields& fields) {
    own(fields);
    fields(Message, StatusCode, Ticket);
}

void NamedRequest::members(amf::Members& members) {
    own(members);
    members("Ticket", Ticket);
    members("V", V);
    members("V2", V2);
}

void NamedResponse::members(amf::Members& members) {
    own(members);
    members("Message", Message);
    members("StatusCode", StatusCode);
    members("Ticket", Ticket);
}

}  // namespace qor
