#pragma once

#include <memory>
#include <vector>

namespace qor {

class BaseEntityFactory;
class Entity;
class ITxAction;
class Owner;

// Owns the entities, and gives ids to everything that orders refer to. The ids are the same on every peer.
// The getters return null for an unknown id.
class ReferencesDictionary {
public:
    explicit ReferencesDictionary(const std::vector<Owner*>& owners);
    ~ReferencesDictionary();

    Entity& _addEntity(std::unique_ptr<Entity> entity);
    void _addAction(std::shared_ptr<ITxAction> action);

    Owner* _getOwner(int id) const { return find(m_owners, id); }
    BaseEntityFactory* _getEntityFactory(int id) const { return find(m_factories, id); }
    Entity* _getEntity(int id) const;
    std::shared_ptr<ITxAction> _getAction(int id) const { return find(m_actions, id); }
    const std::vector<std::unique_ptr<Entity>>& entities() const { return m_entities; }

private:
    template <class T>
    static T find(const std::vector<T>& list, int id) {
        return id >= 0 && id < static_cast<int>(list.size()) ? list[id] : nullptr;
    }

    std::vector<Owner*> m_owners;
    std::vector<BaseEntityFactory*> m_factories;
    std::vector<std::unique_ptr<Entity>> m_entities;
    std::vector<std::shared_ptr<ITxAction>> m_actions;
};

}  // namespace qor
