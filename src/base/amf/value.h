#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <utility>
#include <variant>
#include <vector>

#include "base/errors.h"

namespace qor::amf {

using Bytes = std::vector<uint8_t>;

// Base class of everything that AMF stores as an object: records, lists, dates. An object can't contain
// itself, directly or indirectly: reading or writing it throws an exception.
struct Object {
    virtual ~Object() = default;

protected:
    friend class Output;
    friend class Value;
    virtual uint8_t marker() const { return 0x0A; }  // AMF's number for this type of object
};

struct Undefined {
    bool operator==(const Undefined&) const = default;
};

// A value of any AMF type. Two objects are only equal if they are the same object.
class Value {
public:
    using Data =
        std::variant<std::nullptr_t, Undefined, bool, int, double, std::string, std::shared_ptr<Object>>;

    Value(std::nullptr_t = nullptr) {}
    Value(Undefined) : m_data(Undefined{}) {}
    Value(bool flag) : m_data(flag) {}
    Value(double real) : m_data(real) {}
    template <std::integral I>
    Value(I number) {
        if (std::in_range<int>(number))
            m_data = static_cast<int>(number);
        else
            m_data = static_cast<double>(number);
    }
    Value(std::string text) : m_data(std::move(text)) {}
    Value(std::string_view text) : m_data(std::string(text)) {}
    Value(const char* text) : m_data(std::string(text)) {}
    template <std::derived_from<Object> T>
    Value(std::shared_ptr<T> object) {
        if (object) m_data = std::shared_ptr<Object>(std::move(object));
    }
    Value(const void*) = delete;  // prevents implicit conversion of pointers to bool

    const Data& data() const { return m_data; }
    bool operator==(const Value&) const = default;

    bool isNull() const { return m_data.index() < 2; }  // also true for undefined
    bool isNumber() const { return m_data.index() == 3 || m_data.index() == 4; }

    // These functions throw DataError if the value has another type. But toInt() truncates a double, toReal()
    // accepts an int, and toText() returns an empty string for null.
    bool toBool() const;
    int toInt() const;
    double toReal() const;
    const std::string& toText() const;

    // Returns null if the value isn't an object of type T.
    template <class T>
    std::shared_ptr<T> object() const {
        const auto* held = std::get_if<std::shared_ptr<Object>>(&m_data);
        return held ? std::dynamic_pointer_cast<T>(*held) : nullptr;
    }

    std::string describe() const;  // the value's type for error messages, such as "an array"

private:
    Data m_data;
};

struct NamedValues : std::vector<std::pair<std::string, Value>> {
    using vector::vector;
    const Value* find(std::string_view name) const;  // null if no value has this name
};

struct Array : Object {
    Array() = default;
    explicit Array(std::vector<Value> list) : items(std::move(list)) {}

    std::vector<Value> items;
    NamedValues named;

protected:
    uint8_t marker() const override { return 0x09; }
};

// An object from AMF data whose class isn't registered in `Aliases`.
struct GenericObject : Object {
    std::string alias;    // name of the object's class; may be empty
    size_t sealed = 0;    // number of members that the class defines; they come first in `members`
    bool dynamic = true;  // whether the object may have members that its class doesn't define
    NamedValues members;
};

struct Date : Object {
    explicit Date(double time = 0) : milliseconds(time) {}
    double milliseconds;  // since 1970 in UTC

protected:
    uint8_t marker() const override { return 0x08; }
};

struct Xml : Object {
    std::string text;
    bool document = false;  // whether its AMF type is XMLDocument instead of XML

protected:
    uint8_t marker() const override { return document ? 0x07 : 0x0B; }
};

struct ByteArray : Object {
    explicit ByteArray(Bytes content = {}) : bytes(std::move(content)) {}
    Bytes bytes;

protected:
    uint8_t marker() const override { return 0x0C; }
};

template <class T, uint8_t vectorMarker>
struct NumberVector : Object {
    NumberVector() = default;
    explicit NumberVector(std::vector<T> list) : items(std::move(list)) {}

    std::vector<T> items;
    bool fixed = false;

protected:
    uint8_t marker() const override { return vectorMarker; }
};
using IntVector = NumberVector<int32_t, 0x0D>;
using UintVector = NumberVector<uint32_t, 0x0E>;
using RealVector = NumberVector<double, 0x0F>;

struct ObjectVector : Object {
    ObjectVector() = default;
    explicit ObjectVector(std::vector<Value> list) : items(std::move(list)) {}

    std::vector<Value> items;
    std::string type;  // name of the items' class; empty if items can have any type
    bool fixed = false;

protected:
    uint8_t marker() const override { return 0x10; }
};

struct Dictionary : Object {
    std::vector<std::pair<Value, Value>> entries;
    bool weak = false;

protected:
    uint8_t marker() const override { return 0x11; }
};

}  // namespace qor::amf
