#pragma once

#include <map>
#include <string>
#include <vector>

namespace qor {

class Entity;
class FireMBasic;
class IAuraModule;
class MoveMBasic;

// The modules that run in every tick, and the entities that missions have named. The lists can change during
// iteration, so iterate by index.
class EntityKeeper {
public:
    void _addMoveModule(MoveMBasic& module) { m_moving.push_back(&module); }
    void _addCannonMoveModule(FireMBasic& module) { m_turning.push_back(&module); }
    void _addAuraModule(IAuraModule& module) { m_auras.push_back(&module); }

    void _removeEntity(Entity& entity);
    void _removeFireModule(const FireMBasic& module) { std::erase(m_turning, &module); }
    void _removeAuraModule(const IAuraModule& module) { std::erase(m_auras, &module); }
    // Call this when the tower is sold or leaves the battle.
    void _removeFromAuraModules(Entity& tower);

    const std::vector<MoveMBasic*>& _getMoveEntities() const { return m_moving; }
    const std::vector<FireMBasic*>& _getCannonMoveEntities() const { return m_turning; }
    const std::vector<IAuraModule*>& _getAuraModules() const { return m_auras; }

    std::map<std::string, Entity*> named;

private:
    std::vector<MoveMBasic*> m_moving;
    std::vector<FireMBasic*> m_turning;
    std::vector<IAuraModule*> m_auras;
};

}  // namespace qor
