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

// Whatever travels as an object: records, lists, dates. It may stand several times in one stream and then is
// one object for all who hold it; hence `std::shared_ptr` throughout. No object can hold itself: the reader
// and the writer refuse that, so none outlives its last holder.
struct Object {
    virtual ~Object() = default;

protected:
    friend class Output;
    friend class Value;
    virtual uint8_t marker() const { return 0x0A; }
};

struct Undefined {
    bool operator==(const Undefined&) const = default;
};

// Any one value. Objects compare by identity, all else by content.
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
    Value(const void*) = delete;  // else any pointer would be a flag

    const Data& data() const { return m_data; }
    bool operator==(const Value&) const = default;

    bool isNull() const { return m_data.index() < 2; }  // or undefined
    bool isNumber() const { return m_data.index() == 3 || m_data.index() == 4; }

    // These throw DataError where the value is something else. An int is taken for a real, a real for an int
    // (cut toward zero), null for an empty text.
    bool toBool() const;
    int toInt() const;
    double toReal() const;
    const std::string& toText() const;

    // The object, or null when the value is none or of another type.
    template <class T>
    std::shared_ptr<T> object() const {
        const auto* held = std::get_if<std::shared_ptr<Object>>(&m_data);
        return held ? std::dynamic_pointer_cast<T>(*held) : nullptr;
    }

    std::string describe() const;  // for messages: what kind of value it is

private:
    Data m_data;
};

// Named values in their order.
struct Named : std::vector<std::pair<std::string, Value>> {
    using vector::vector;
    const Value* find(std::string_view name) const;
};

struct Array : Object {
    Array() = default;
    explicit Array(std::vector<Value> list) : items(std::move(list)) {}

    std::vector<Value> items;
    Named named;

protected:
    uint8_t marker() const override { return 0x09; }
};

// An object without a class of its own here: a dynamic one, or one whose alias nobody registered.
struct GenericObject : Object {
    std::string alias;    // may be empty
    size_t sealed = 0;    // so many of the members belong to the class, the others were added
    bool dynamic = true;  // may have added ones
    Named members;
};

struct Date : Object {
    explicit Date(double time = 0) : milliseconds(time) {}
    double milliseconds;  // since 1970, UTC

protected:
    uint8_t marker() const override { return 0x08; }
};

struct Xml : Object {
    std::string text;
    bool document = false;  // the older of the two forms

protected:
    uint8_t marker() const override { return document ? 0x07 : 0x0B; }
};

struct ByteArray : Object {
    explicit ByteArray(Bytes content = {}) : bytes(std::move(content)) {}
    Bytes bytes;

protected:
    uint8_t marker() const override { return 0x0C; }
};

// Lists of one type: IntVector, UintVector, RealVector.
template <class T, uint8_t mark>
struct NumberVector : Object {
    NumberVector() = default;
    explicit NumberVector(std::vector<T> list) : items(std::move(list)) {}

    std::vector<T> items;
    bool fixed = false;

protected:
    uint8_t marker() const override { return mark; }
};
using IntVector = NumberVector<int32_t, 0x0D>;
using UintVector = NumberVector<uint32_t, 0x0E>;
using RealVector = NumberVector<double, 0x0F>;

struct ObjectVector : Object {
    ObjectVector() = default;
    explicit ObjectVector(std::vector<Value> list) : items(std::move(list)) {}

    std::vector<Value> items;
    std::string type;  // alias of the items; empty for any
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
