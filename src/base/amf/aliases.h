#pragma once

#include <functional>
#include <map>
#include <unordered_map>

#include "base/amf/value.h"
#include "base/type_name.h"

namespace qor::amf {

// A value as what a record holds; throws DataError where it doesn't fit.
template <class T>
struct Convert;

// The names under which classes travel. Whoever owns records registers them in one function that
// the program calls at its start:
//
//     aliases().add<GameModel>("com.zarvin.qor.app.main.model.vo.GameModelVO", "GameModelVO");
//
// The same registration twice is harmless.
class Aliases {
public:
    struct Entry {
        std::string alias;
        std::string name;  // the short one
        std::type_index type;
        std::shared_ptr<Object> (*make)() = nullptr;  // for the reader; null for classes that never travel
    };

    Aliases() { reset(); }

    template <class T>
    void add(const std::string& alias, const std::string& name) {
        Entry entry{alias, name, typeid(T)};
        if constexpr (std::derived_from<T, Object> && std::default_initializable<T>)
            entry.make = []() -> std::shared_ptr<Object> { return std::make_shared<T>(); };
        add(std::move(entry));
    }

    // Classes that bear their own names there too: to rename one would cut off older files and games.
    template <class... T>
    void addAll(const std::string& prefix) {
        (add<T>(prefix + typeName(typeid(T)), typeName(typeid(T))), ...);
    }

    const Entry* find(std::string_view alias) const;
    const Entry* find(const std::type_info& type) const;  // typeid(T) or typeid(object)

    // An object of each class that is a T.
    template <class T>
    std::vector<std::shared_ptr<T>> oneOfEach() const {
        std::vector<std::shared_ptr<T>> all;
        for (const auto& [alias, entry] : m_entries)
            if (auto object = std::dynamic_pointer_cast<T>(entry.make ? entry.make() : nullptr))
                all.push_back(std::move(object));
        return all;
    }

    void reset();  // for tests: only the records of this folder remain

private:
    void add(Entry entry);

    std::map<std::string, Entry, std::less<>> m_entries;
    std::unordered_map<std::type_index, const Entry*> m_types;
};

Aliases& aliases();

[[noreturn]] void refuse(const Value& value, const std::type_info& wanted);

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
        if (!object && !value.isNull()) refuse(value, typeid(T));
        return object;
    }
};
std::vector<Value> listOf(const Value& value);  // the items of any kind of list; none for null
template <class T>
struct Convert<std::vector<T>> {
    static std::vector<T> from(const Value& value) {
        std::vector<T> list;
        for (const Value& item : listOf(value)) list.push_back(Convert<T>::from(item));
        return list;
    }
};

}  // namespace qor::amf
