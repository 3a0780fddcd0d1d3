/*
 * Moves single members between a record's fields and a list of named values, in the direction that
 * m_writing selects. The conversions of Value decide which stored types a field accepts, and throw
 * DataError for the others.
 */
#include "base/amf/record.h"

namespace qor::amf {

void Members::operator()(const char* name, bool& field) {
    if (m_writing) return add(name, field);
    if (const Value* value = m_values.find(name)) field = value->toBool();
}

void Members::operator()(const char* name, int& field) {
    if (m_writing) return add(name, field);
    // A stored double is accepted too and truncated, so 2.9 becomes 2.
    if (const Value* value = m_values.find(name)) field = value->toInt();
}

void Members::operator()(const char* name, double& field) {
    if (m_writing) return add(name, field);
    if (const Value* value = m_values.find(name)) field = value->toReal();
}

void Members::operator()(const char* name, std::string& field) {
    if (m_writing) return add(name, field);
    // A stored null becomes an empty string instead of an error.
    if (const Value* value = m_values.find(name)) field = value->toText();
}

void Members::operator()(const char* name, Value& field) {
    if (m_writing) return add(name, field);
    if (const Value* value = m_values.find(name)) field = *value;
}

void Members::refuse(const char* name, const Value& value) {
    throw DataError("member '" + std::string(name) + "' can't be " + value.describe());
}

}  // namespace qor::amf
