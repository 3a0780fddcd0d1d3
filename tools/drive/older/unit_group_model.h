#pragma once

#include <deque>

#include "battle/gui.h"

namespace qor::older {

// Makes the units of one group one after another, in the order in which they were asked for.
class UnitFactoryGroupModel : public Listener {
public:
    explicit UnitFactoryGroupModel(BattleGui& gui);

    void _askUnitBuild(const BaseEntityFactory& kind);
    // Takes back what was asked for last: the one that is being made, when no other of its kind waits.
    void _takeBack(const BaseEntityFactory& kind);

    // In percent; none: no such unit is being made.
    std::optional<int> progressOf(const BaseEntityFactory& kind) const;

private:
    using Action = std::shared_ptr<IGuiAction>;

    void begin(const BaseEntityFactory& kind);
    void _makeFirstRound(const Action& action);
    void _makeFinish(const Action& action);
    bool _isMyTransaction(const Action& action) const;

    BattleGui& m_gui;
    std::deque<const BaseEntityFactory*> m_buffer;
    const BaseEntityFactory* m_made = nullptr;  // null: nothing is
    std::string m_transaction;
    Action m_action;  // once it has begun
};

}  // namespace qor::older
