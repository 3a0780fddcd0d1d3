#pragma once

#include "messages/messages.h"

namespace qor {

// An unsent request to the server, as older versions stored it in a Queue.
struct RequestsQueueItem : OrderedRecord {
    std::shared_ptr<OrderedRequest> request;
    std::string service;  // name of the service that would send the request
    void serialize(Fields& fields) override { fields(request, service); }
};

}  // namespace qor
