#pragma once

#include <memory>
#include <vector>

#include "base/amf/fields.h"
#include "base/type_name.h"

namespace qor {

class IAction;
class LogicalWorld;
class Owner;

// A player's order. Peers exchange orders, never results: every peer turns an order into the same world
// action at the same tick. Orders refer to sides, factories, entities and productions by their ids.
struct IOperation : OrderedRecord {
    std::string _name() const { return typeName(typeid(*this)); }
    // Returns the side that the order commands, or null if the order refers to something that doesn't exist.
    virtual Owner* issuer(LogicalWorld& world) const = 0;
    // Returns null and logs the reason if the order is invalid; the world is unchanged then. Every peer calls
    // this once for each order, in the same sequence.
    virtual std::shared_ptr<IAction> _decode(LogicalWorld& world) const = 0;

    int tick = -1;  // when the order takes effect

protected:
    void serializeAll(Fields& fields) final {
        fields(tick);
        serialize(fields);
    }
};
using Operations = std::vector<std::shared_ptr<IOperation>>;

// Several orders in one message.
struct OperationsMultiplePack : OrderedRecord {
    void serialize(Fields& fields) override;

    Operations operations;
};

void registerOperationAliases();

}  // namespace qor
