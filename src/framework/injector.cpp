/*
 * Finds the rule for a type and a name, in this scope or the nearest parent that has one, and
 * makes or returns its object. shared() makes the object once and keeps its owner in m_kept of the
 * scope that holds the rule; fresh() makes one for each call and hands it over. The types being
 * made stand on a stack that all injectors share, from which rule() tells who needed the missing
 * one.
 */
#include "framework/injector.h"

#include "base/errors.h"
#include "base/type_name.h"

namespace qor {
namespace {

std::vector<const std::type_info*>& underWay() {
    static std::vector<const std::type_info*> types;
    return types;
}

std::string describe(const std::type_index& type, const std::string& name) {
    return name.empty() ? typeName(type) : typeName(type) + " \"" + name + "\"";
}

}  // namespace

Injector::Making::Making(const std::type_info& type) { underWay().push_back(&type); }
Injector::Making::~Making() { underWay().pop_back(); }

std::pair<Injector&, std::shared_ptr<Injector::Rule>> Injector::rule(const Key& key) {
    for (Injector* scope = this; scope; scope = scope->m_parent) {
        const auto found = scope->m_rules.find(key);
        if (found != scope->m_rules.end()) return {*scope, found->second};
    }
    std::string text = "no rule for " + describe(key.first, key.second);
    if (!underWay().empty()) text += ", which " + typeName(*underWay().back()) + " needs";
    throw IllegalOperationError(text);
}

void* Injector::shared(const std::type_info& type, std::string_view name) {
    const Key key(type, name);
    const auto [scope, rule] = this->rule(key);
    if (rule->perRequest)
        throw IllegalOperationError(describe(key.first, key.second) +
                                    " is made for each request: use create()");
    if (rule->object) return rule->object;
    // The constructor has asked for its own type, directly or through others. Without this check
    // the calls would go round without end.
    if (rule->making)
        throw IllegalOperationError(describe(key.first, key.second) + " needs itself to be made");

    rule->making = true;
    try {
        Product made = rule->make(scope);
        rule->object = made.object;
        rule->owner = made.owner.get();
        // What the constructor asked for in this scope was added before this, so the destructor,
        // going backwards, lets go of the object before the things it needs.
        scope.m_kept.push_back(std::move(made.owner));
    } catch (...) {
        rule->making = false;
        throw;
    }
    return rule->object;
}

void* Injector::fresh(const std::type_info& type, std::string_view name) {
    const Key key(type, name);
    const auto [scope, rule] = this->rule(key);
    if (!rule->perRequest)
        throw IllegalOperationError(describe(key.first, key.second) + " is one for all: use get()");
    Product made = rule->make(scope);
    made.owner.release();  // to the one who asked
    return made.object;
}

void Injector::release(const Key& key) {
    const auto found = m_rules.find(key);
    if (found == m_rules.end()) return;
    const Releasable* const owner = found->second->owner;
    m_rules.erase(found);
    const auto kept = std::find_if(m_kept.begin(), m_kept.end(),
                                   [&](const Own<Releasable>& own) { return owner && own.get() == owner; });
    if (kept == m_kept.end()) return;
    // Taken out of the list before it is let go at the end of this function, so a clean-up that
    // calls release() finds m_kept in order.
    const Own<Releasable> gone = std::move(*kept);
    m_kept.erase(kept);
}

void Injector::silence() {
    for (size_t left = m_kept.size(); left-- > 0;)
        if (left < m_kept.size()) m_kept[left]->silence();  // a clean-up may release others
}

Injector::~Injector() {
    while (!m_kept.empty()) {
        const Own<Releasable> last = std::move(m_kept.back());
        m_kept.pop_back();
    }
}

}  // namespace qor
