/*
 * Converts AMF values to C++ types, names their types for error messages, and looks up named
 * values. The conversions first test for the exact type, then for the types they tolerate, and
 * otherwise throw a DataError with the text from describe().
 */
#include "base/amf/value.h"

#include <algorithm>

#include "base/amf/aliases.h"
#include "base/number.h"

namespace qor::amf {

bool Value::toBool() const {
    if (const bool* flag = std::get_if<bool>(&m_data)) return *flag;
    throw DataError("expected a bool, but found " + describe());
}

int Value::toInt() const {
    if (const int* number = std::get_if<int>(&m_data)) return *number;
    // toReal() also throws the error for values that aren't numbers.
    return toInt32(toReal());
}

double Value::toReal() const {
    if (const int* number = std::get_if<int>(&m_data)) return *number;
    if (const double* real = std::get_if<double>(&m_data)) return *real;
    throw DataError("expected a number, but found " + describe());
}

const std::string& Value::toText() const {
    // The function returns a reference, so the empty string must outlive the call.
    static const std::string empty;
    if (const std::string* text = std::get_if<std::string>(&m_data)) return *text;
    if (isNull()) return empty;
    throw DataError("expected a string, but found " + describe());
}

std::string Value::describe() const {
    // The order must match the alternatives of Value::Data. Objects are the last alternative and
    // are handled below.
    static constexpr const char* simple[] = {"null", "undefined", "a bool", "an int", "a double", "a string"};
    // The index is AMF's number for the type, minus 7.
    static constexpr const char* objects[] = {
        "XML",           "a date",        "an array",        "an object",        "XML",         "bytes",
        "an int vector", "a uint vector", "a double vector", "an object vector", "a dictionary"};
    if (m_data.index() < std::size(simple)) return simple[m_data.index()];

    // The pointer is never null, because the constructor of Value turns a null shared_ptr into a
    // null value.
    const Object& held = *std::get<std::shared_ptr<Object>>(m_data);
    if (const auto* generic = dynamic_cast<const GenericObject*>(&held))
        return "an object of the unknown class '" + generic->alias + "'";
    if (const Aliases::Entry* entry = aliases().find(typeid(held))) return "a " + entry->name;
    // An Array has the number 0x09, and 9 - 7 = 2 selects "an array".
    return objects[held.marker() - 7];
}

// Searches from the front, so the first of several equal names wins. The pointer becomes invalid
// when the list reallocates or the member is removed.
const Value* NamedValues::find(std::string_view name) const {
    const auto found = std::find_if(begin(), end(), [&](const auto& member) { return member.first == name; });
    return found == end() ? nullptr : &found->second;
}

}  // namespace qor::amf
