#pragma once

#include <functional>
#include <map>
#include <unordered_map>

#include "base/amf/value.h"
#include "base/type_name.h"

namespace qor::amf {

// Convert<T>::from(value) throws DataError if the value has another type.
template <class T>
struct Convert;

// The names that identify classes in stored and sent data. Each source folder has a function that registers
// the names of its classes. Registering a class again has no effect.
class Aliases {
public:
    struct Entry {
        std::string alias;
        std::string name;  // the class's name in error messages
        std::type_index type;
        std::shared_ptr<Object> (*create)() = nullptr;  // null if the class isn't derived from Object
    };

    Aliases() { reset(); }

    template <class T>
    void add(const std::string& alias, const std::string& name) {
        Entry entry{alias, name, typeid(T)};
        if constexpr (std::derived_from<T, Object> && std::default_initializable<T>)
            entry.create = []() -> std::shared_ptr<Object> { return std::make_shared<T>(); };
        add(std::move(entry));
    }

    // Registers classes with `prefix` and the C++ name as alias. Don't rename these classes, because stored
    // files and older versions of the game contain the aliases.
    template <class... T>
    void addAll(const std::string& prefix) {
        (add<T>(prefix + typeName(typeid(T)), typeName(typeid(T))), ...);
    }

    const Entry* find(std::string_view alias) const;
    const Entry* find(const std::type_info& type) const;

    // Creates one object of each registered class that is derived from T.
    template <class T>
    std::vector<std::shared_ptr<T>> createAll() const {
        std::vector<std::shared_ptr<T>> all;
        for (const auto& [alias, entry] : m_entries)
            if (auto object = std::dynamic_pointer_cast<T>(entry.create ? entry.create() : nullptr))
                all.push_back(std::move(object));
        return all;
    }

    void reset();  // removes all classes that src/base doesn't define; for tests

private:
    void add(Entry entry);

    std::map<std::string, Entry, std::less<>> m_entries;
    std::unordered_map<std::type_index, const Entry*> m_types;
};

Aliases& aliases();

// Throws a DataError that names the expected and the actual type.
[[noreturn]] void throwWrongType(const Value& value, const std::type_info& wanted);

template <>
struct Convert<Value> {
    static const Value& from(const Value& value) { return value; }
};
template <>
struct Convert<bool> {
    static bool from(const Value& value) { return value.toBool(); }
};
template <>
struct Convert<int> {
    static int from(const Value& value) { return value.toInt(); }
};
template <>
struct Convert<double> {
    static double from(const Value& value) { return value.toReal(); }
};
template <>
struct Convert<std::string> {
    static const std::string& from(const Value& value) { return value.toText(); }
};
template <class T>
struct Convert<std::shared_ptr<T>> {
    static std::shared_ptr<T> from(const Value& value) {
        std::shared_ptr<T> object = value.object<T>();
        if (!object && !value.isNull()) throwWrongType(value, typeid(T));
        return object;
    }
};
// Returns the items of an array, vector or ArrayCollection; empty for null.
std::vector<Value> toList(const Value& value);
template <class T>
struct Convert<std::vector<T>> {
    static std::vector<T> from(const Value& value) {
        std::vector<T> list;
        for (const Value& item : toList(value)) list.push_back(Convert<T>::from(item));
        return list;
    }
};

}  // namespace qor::amf
