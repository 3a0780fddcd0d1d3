#pragma once

#include <map>
#include <string>
#include <string_view>
#include <typeindex>

#include "base/release.h"

namespace qor {

// Where classes find what they need. A class says it in its constructor:
//
//     explicit NewsModel(Injector& in) : m_user(in.get<IUserModel>()) {}
//
// A type has one rule, and one more for each name. What a scope has no rule for, its parent answers. An
// object is made with the injector that holds its rule.
class Injector {
public:
    explicit Injector(Injector* parent = nullptr) : m_parent(parent) {}
    ~Injector();  // lets go of all objects, the latest first
    Injector(const Injector&) = delete;
    Injector& operator=(const Injector&) = delete;

    template <class T>
    T& get(std::string_view name = {}) {
        return *static_cast<T*>(shared(typeid(T), name));
    }
    // A new one, for types with a rule per request.
    template <class T>
    Own<T> create(std::string_view name = {}) {
        return Own<T>(static_cast<T*>(fresh(typeid(T), name)));
    }
    template <class T>
    bool has(std::string_view name = {}) const {
        return hasOwn<T>(name) || (m_parent && m_parent->has<T>(name));
    }
    template <class T>
    bool hasOwn(std::string_view name = {}) const {
        return m_rules.contains(Key(typeid(T), name));
    }

    // A new rule replaces the one before it.

    // One for all, made when it is first asked for.
    template <class T, class Made = T>
    void singleton(std::string_view name = {}) {
        map<T>(name, {.make = &produce<T, Made>});
    }
    template <class T, class Made = T>
    T& singletonNow(std::string_view name = {}) {
        singleton<T, Made>(name);
        return get<T>(name);
    }
    template <class T, class Made = T>
    void perRequest(std::string_view name = {}) {
        static_assert(std::is_base_of_v<Releasable, T>, "whoever asks will own it: T must be Releasable");
        map<T>(name, {.make = &produce<T, Made>, .perRequest = true});
    }
    // An object that somebody else owns.
    template <class T>
    void value(T& object, std::string_view name = {}) {
        map<T>(name, {.object = &object});
    }
    template <class T, class Made, class Deleter>
    T& keep(std::unique_ptr<Made, Deleter> made, std::string_view name = {}) {
        T& object = *made;
        m_kept.push_back(owner(made.release()));
        map<T>(name, {.object = &object, .owner = m_kept.back().get()});
        return object;
    }

    // Others may hold the object still: it stays until the injector ends.
    template <class T>
    void unmap(std::string_view name = {}) {
        m_rules.erase(Key(typeid(T), name));
    }
    // Unmaps, and lets go of the object if it was made or kept here.
    template <class T>
    void release(std::string_view name = {}) {
        release(Key(typeid(T), name));
    }

    // Cuts all objects off from what they hear. They still answer.
    void silence();

    // With the injector, if the constructor takes one.
    template <class T>
    T construct() {
        const Making making(typeid(T));
        if constexpr (std::is_constructible_v<T, Injector&>)
            return T(*this);
        else
            return T();
    }

private:
    using Key = std::pair<std::type_index, std::string>;

    struct Product {
        void* object;  // as the type that is asked for
        Own<Releasable> owner;
    };
    struct Rule {
        Product (*make)(Injector&) = nullptr;
        bool perRequest = false;
        void* object = nullptr;
        Releasable* owner = nullptr;
        bool making = false;
    };
    // Makes that are under way, so that an error can say who needs what is missing.
    struct Making {
        explicit Making(const std::type_info& type);
        ~Making();
    };

    // Carries an object that can't be let go by itself.
    template <class T>
    struct Carrier : Releasable {
        explicit Carrier(T* carried) : object(carried) {}
        void silence() override {
            if constexpr (std::is_base_of_v<Listener, T>) object->silence();
            Releasable::silence();
        }
        std::unique_ptr<T> object;
    };

    template <class T>
    static Own<Releasable> owner(T* object) {
        if constexpr (std::is_base_of_v<Releasable, T>)
            return Own<Releasable>(object);
        else
            return make<Carrier<T>>(object);
    }
    template <class T, class Made>
    static Product produce(Injector& in) {
        Made* const made = new Made(in.construct<Made>());
        return {static_cast<T*>(made), owner(made)};
    }

    template <class T>
    void map(std::string_view name, Rule rule) {
        m_rules[Key(typeid(T), name)] = std::make_shared<Rule>(rule);
    }
    void* shared(const std::type_info& type, std::string_view name);
    void* fresh(const std::type_info& type, std::string_view name);
    std::pair<Injector&, std::shared_ptr<Rule>> rule(const Key& key);
    void release(const Key& key);

    Injector* m_parent;
    std::map<Key, std::shared_ptr<Rule>> m_rules;  // shared: a rule may go while its object is made
    std::vector<Own<Releasable>> m_kept;
};

}  // namespace qor
