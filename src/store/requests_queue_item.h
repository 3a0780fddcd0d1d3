#pragma once

#include "messages/messages.h"

namespace qor {

// A request that an older version of the game couldn't send, and therefore stored on disk.
struct RequestsQueueItem : OrderedRecord {
    std::shared_ptr<OrderedRequest> request;
    std::string service;  // name of the service that handles the request
    void serialize(Fields& fields) override { fields(request, service); }
};

}  // namespace qor
