#pragma once

#include "messages/messages.h"

namespace qor {

// A request that waits for the server, as former versions kept it, in a Queue.
struct RequestsQueueItem : OrderedRecord {
    std::shared_ptr<OrderedRequest> request;
    std::string service;  // that sends it
    void own(Fields& fields) override { fields(request, service); }
};

}  // namespace qor
