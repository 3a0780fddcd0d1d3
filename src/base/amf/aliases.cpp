/*
 * Keeps the table that links aliases in stored data to C++ classes, and uses it to name types in
 * error messages. Entries are found by alias or by type, and both ways lead to the same Entry
 * object. The list conversion at the end accepts the different array types as one.
 */
#include "base/amf/aliases.h"

#include "base/amf/fields.h"
#include "base/amf/polygons.h"
#include "base/amf/queue.h"

namespace qor::amf {

void Aliases::add(Entry entry) {
    // An existing entry is left as it is. The same alias with the same type passes all checks and
    // changes nothing.
    const auto [held, isNew] = m_entries.try_emplace(entry.alias, entry);
    if (held->second.type != entry.type)
        throw ArgumentError("two classes have the alias '" + entry.alias + "'");
    // m_types points into m_entries, which works because a std::map doesn't move its elements when
    // others are added or removed.
    const auto [type, isFirst] = m_types.try_emplace(entry.type, &held->second);
    if (type->second != &held->second) {
        // Takes the new alias out again, so that a refused registration leaves the table
        // unchanged.
        if (isNew) m_entries.erase(held);
        throw ArgumentError("the class of '" + entry.alias + "' already has the alias '" +
                            type->second->alias + "'");
    }
}

const Aliases::Entry* Aliases::find(std::string_view alias) const {
    const auto found = m_entries.find(alias);
    return found == m_entries.end() ? nullptr : &found->second;
}

const Aliases::Entry* Aliases::find(const std::type_info& type) const {
    const auto found = m_types.find(type);
    return found == m_types.end() ? nullptr : found->second;
}

void Aliases::reset() {
    m_types.clear();
    m_entries.clear();
    add<ArrayCollection>("flex.messaging.io.ArrayCollection", "ArrayCollection");
    add<IntPointRecord>("com.zarvin.utils.math.element.IntPoint", "IntPoint");
    add<Queue>("com.zarvin.utils.collections.Queue", "Queue");
    add<GridPointRecord>("com.zarvin.utils.math.element.GridPoint", "GridPoint");
    add<LineRecord>("com.zarvin.utils.math.element.Line", "Line");
    add<PseudoPolygonRecord>("com.zarvin.utils.math.element", "PseudoPolygon");
    add<PhysicalPolygonDefinition>("com.zarvin.utils.math", "PhysicalPolygonDefinition");
}

Aliases& aliases() {
    static Aliases table;
    return table;
}

void throwWrongType(const Value& value, const std::type_info& wanted) {
    const Aliases::Entry* entry = aliases().find(wanted);
    const std::string name = entry ? entry->name : typeName(wanted);
    // Cuts off namespaces: "amf::Queue" becomes "Queue". Without a colon, rfind returns npos, and
    // adding 1 wraps to 0, which keeps the whole name.
    throw DataError("expected a " + name.substr(name.rfind(':') + 1) + ", but found " + value.describe());
}

std::vector<Value> toList(const Value& value) {
    const auto items = [](const auto& list) { return std::vector<Value>(list.begin(), list.end()); };
    if (value.isNull()) return {};
    if (const auto array = value.object<Array>()) return array->items;
    if (const auto vector = value.object<ObjectVector>()) return vector->items;
    if (const auto vector = value.object<IntVector>()) return items(vector->items);
    if (const auto vector = value.object<UintVector>()) return items(vector->items);
    if (const auto vector = value.object<RealVector>()) return items(vector->items);
    // The collection only wraps another list, so its source goes through the same checks; a null
    // source gives an empty list.
    if (const auto collection = value.object<ArrayCollection>()) return toList(collection->source);
    throw DataError("expected a list, but found " + value.describe());
}

}  // namespace qor::amf
