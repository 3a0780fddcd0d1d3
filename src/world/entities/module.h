#pragma once

namespace qor {

class Entity;
class RangeBasic;

// A part of an entity's behaviour, active only while the entity is in the battle.
class IModule {
public:
    virtual ~IModule() = default;
    virtual void _init() {}
    virtual void _dismiss() {}  // also called for inactive modules

    Entity& _getEntity() const { return *m_entity; }
    virtual void _setEntity(Entity& entity) { m_entity = &entity; }

protected:
    Entity* m_entity = nullptr;
};

// Affects its owner's other towers within range. It is active in one fire mode of its own tower, or always.
class IAuraModule : public IModule {
public:
    explicit IAuraModule(int fireMode) : m_fireMode(fireMode) {}

    virtual void _placeAura(Entity& tower) = 0;
    virtual void _removeAura(Entity& tower) = 0;
    virtual const RangeBasic& _getRange() const = 0;
    int _getFireModeIndex() const { return m_fireMode; }
    bool _shouldPlaceAura(const Entity& tower) const;
    bool isRunning() const { return m_running; }

protected:
    int m_fireMode;
    bool m_running = false;
};

}  // namespace qor
