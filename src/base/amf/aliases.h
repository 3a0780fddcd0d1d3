#pragma once

#include <any>
#include <functional>
#include <map>
#include <tuple>
#include <unordered_map>

#include "base/amf/value.h"
#include "base/type_name.h"

namespace qor::amf {

// A loose value as what a constructor asks for; throws DataError where it doesn't fit.
template <class T>
struct Convert;

// The names under which classes travel and are made. Whoever owns records registers them in one function that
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
        std::any construct;                           // std::function<std::unique_ptr<Base>(arguments)>
    };

    Aliases() { reset(); }

    template <class T>
    void add(const std::string& alias, const std::string& name) {
        Entry entry{alias, name, typeid(T), nullptr, {}};
        if constexpr (std::derived_from<T, Object> && std::default_initializable<T>)
            entry.make = []() -> std::shared_ptr<Object> { return std::make_shared<T>(); };
        add(std::move(entry));
    }

    // Classes that bear their own names there too: to rename one would cut off older files and games.
    template <class... T>
    void addAll(const std::string& prefix) {
        (add<T>(prefix + typeName(typeid(T)), typeName(typeid(T))), ...);
    }

    // A class that is also made by alias, as a Base, from loose values: its constructor's parameters in
    // order, and the values of the last ones where they may be left out.
    //
    //     aliases().addMade<IAction, ActionGiveUnits, Owner*, int, double>("...", "ActionGiveUnits", {1.0});
    template <class Base, class T, class... Parameters>
    void addMade(const std::string& alias, const std::string& name, std::vector<Value> defaults = {}) {
        static_assert(sizeof...(Parameters) <= 20);
        add<T>(alias, name);
        setConstruct(alias, std::function([defaults = std::move(defaults)](std::vector<Value> arguments) {
                         complete(arguments, defaults, sizeof...(Parameters));
                         return construct<Base, T, Parameters...>(arguments,
                                                                  std::index_sequence_for<Parameters...>());
                     }));
    }

    // Throws DataError when there is no such class, it is no Base, or the arguments don't fit.
    template <class Base>
    std::unique_ptr<Base> make(std::string_view alias, const std::vector<Value>& arguments = {}) const {
        using Construct = std::function<std::unique_ptr<Base>(std::vector<Value>)>;
        const auto* construct = std::any_cast<Construct>(&constructOf(alias, arguments.size()));
        if (!construct) throw DataError("'" + std::string(alias) + "' is no " + typeid(Base).name());
        return (*construct)(arguments);
    }

    const Entry* find(std::string_view alias) const;
    const Entry* find(const std::type_info& type) const;  // typeid(T) or typeid(object)

    void reset();  // for tests: only the records of this folder remain

private:
    template <class Base, class T, class... Parameters, size_t... index>
    static std::unique_ptr<Base> construct(const std::vector<Value>& arguments,
                                           std::index_sequence<index...>) {
        return std::make_unique<T>(Convert<std::decay_t<Parameters>>::from(arguments[index])...);
    }
    static void complete(std::vector<Value>& arguments, const std::vector<Value>& defaults, size_t wanted);

    void add(Entry entry);
    void setConstruct(const std::string& alias, std::any construct);
    const std::any& constructOf(std::string_view alias, size_t arguments) const;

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
// Something of the program, as exactly the type it was given as.
template <class T>
struct Convert<T*> {
    static T* from(const Value& value) {
        if (value.isNull()) return nullptr;
        const Link* link = std::get_if<Link>(&value.data());
        if (!link || link->type != typeid(T)) refuse(value, typeid(T));
        return static_cast<T*>(link->pointer);
    }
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
