#pragma once

#include "base/amf/fields.h"

// Converts missions for storage: plain structs to AMF objects, and each argument of an action to an
// `amf::Value`. Reading throws DataError if a value has the wrong type.
namespace qor {

// A plain struct that lists its fields in serialize(). RecordOf makes it serializable.
template <class T>
concept FieldsOwner = !std::derived_from<T, amf::Object> && requires(T value, Fields& fields) {
    value.serialize(fields);
};
template <FieldsOwner T>
struct RecordOf : OrderedRecord {
    explicit RecordOf(T plain = {}) : value(std::move(plain)) {}
    void serialize(Fields& fields) override { value.serialize(fields); }

    T value;
};

// Reads or writes lists of plain structs. Each struct is stored as an AMF object.
template <FieldsOwner... T>
void asObjects(Fields& fields, std::vector<T>&... lists) {
    const auto each = [&]<class Item>(std::vector<Item>& list) {
        std::vector<std::shared_ptr<RecordOf<Item>>> records;
        for (const Item& item : list) records.push_back(std::make_shared<RecordOf<Item>>(item));
        fields(records);
        list.clear();
        for (const auto& record : records) list.push_back(record->value);
    };
    (each(lists), ...);
}

// An integer from `min` to `max`.
template <int min, int max>
struct Bounded {
    Bounded(int number) : value(number) {
        if (number < min || number > max)
            throw DataError(std::to_string(number) + " isn't between " + std::to_string(min) + " and " +
                            std::to_string(max));
    }
    operator int() const { return value; }

    int value;
};

namespace amf {

inline Value valueOf(const Value& value) { return value; }
inline Value valueOf(GridPoint cell) { return std::make_shared<GridPointRecord>(cell); }
template <int min, int max>
Value valueOf(Bounded<min, max> number) {
    return number.value;
}
template <std::derived_from<Object> T>
Value valueOf(const T& record) {
    return std::make_shared<T>(record);
}
template <FieldsOwner T>
Value valueOf(const T& value) {
    return std::make_shared<RecordOf<T>>(value);
}
template <class T>
Value valueOf(const std::vector<T>& list) {
    auto values = std::make_shared<ObjectVector>();
    for (const T& item : list) values->items.push_back(valueOf(item));
    return values;
}
template <class First, class Second>
Value valueOf(const std::pair<First, Second>& both) {
    return std::make_shared<ObjectVector>(std::vector{valueOf(both.first), valueOf(both.second)});
}

template <int min, int max>
struct Convert<Bounded<min, max>> {
    static Bounded<min, max> from(const Value& value) { return value.toInt(); }
};
template <std::derived_from<Object> T>
struct Convert<T> {
    static T from(const Value& value) {
        const auto object = value.object<T>();
        if (!object) throwWrongType(value, typeid(T));
        return *object;
    }
};
template <>
struct Convert<GridPoint> {
    static GridPoint from(const Value& value) {
        return value.isNull() ? GridPoint{} : Convert<GridPointRecord>::from(value).point;
    }
};
template <FieldsOwner T>
struct Convert<T> {
    static T from(const Value& value) {
        return value.isNull() ? T() : Convert<RecordOf<T>>::from(value).value;
    }
};
template <class First, class Second>
struct Convert<std::pair<First, Second>> {
    static std::pair<First, Second> from(const Value& value) {
        const std::vector<Value> both = toList(value);
        if (both.size() != 2) throw DataError("expected a list of two values, but found " + value.describe());
        return {Convert<First>::from(both[0]), Convert<Second>::from(both[1])};
    }
};

}  // namespace amf
}  // namespace qor
