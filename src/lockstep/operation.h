#pragma once

#include <memory>
#include <vector>

#include "base/amf/fields.h"
#include "base/type_name.h"

namespace qor {

class IAction;
class LogicalWorld;
class Owner;

// A player's order. Peers exchange orders, never results: at the same tick, every peer turns an order into
// the same action of the simulation.
struct IOperation : OrderedRecord {
    std::string _name() const { return typeName(typeid(*this)); }
    // Returns the only side that may give this order, or null if the order refers to something that doesn't
    // exist.
    virtual Owner* issuer(LogicalWorld& world) const = 0;
    // Returns the action that carries out the order, or null if the order is invalid. Every peer calls this
    // function once for each order, in the same sequence.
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
