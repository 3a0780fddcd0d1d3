#pragma once

#include <memory>
#include <vector>

#include "base/amf/fields.h"
#include "base/type_name.h"

namespace qor {

class IAction;
class LogicalWorld;
class Owner;

// An order of a player: the only thing that peers exchange during a battle. It names what it is about by
// numbers, and every peer turns it into the same world action at the same tick.
struct IOperation : OrderedRecord {
    std::string _name() const { return typeName(typeid(*this)); }
    // The side that gives the order; none when it names something that isn't there.
    virtual Owner* issuer(LogicalWorld& world) const = 0;
    // None, and a line in the log, when the order can't be: before anything is made or numbered. Every peer
    // calls it once for each order, in the same sequence.
    virtual std::shared_ptr<IAction> _decode(LogicalWorld& world) const = 0;

    int tick = -1;  // at which it takes effect

protected:
    void all(Fields& fields) final {
        fields(tick);
        own(fields);
    }
};
using Operations = std::vector<std::shared_ptr<IOperation>>;

// Several orders that were sent together.
struct OperationsMultiplePack : OrderedRecord {
    void own(Fields& fields) override;

    Operations operations;
};

void registerOperationAliases();

}  // namespace qor
