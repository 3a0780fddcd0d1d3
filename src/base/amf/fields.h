#pragma once

#include <algorithm>
#include <map>

#include "base/amf/record.h"
#include "base/point.h"

namespace qor {

// These functions store points as their coordinates, and lists as an int32 count followed by the items.

void _serializeIntPoint(IntPoint point, amf::Output& out);
void _serializeGridPoint(GridPoint cell, amf::Output& out);
void _serializePoint(Point point, amf::Output& out);
void _serializeVectorOfPoints(const std::vector<Point>& points, amf::Output& out);
void _serializeVectorOfStrings(const std::vector<std::string>& texts, amf::Output& out);
void _serializeVectorOfBools(const std::vector<bool>& flags, amf::Output& out);

IntPoint _deserializeIntPoint(amf::Input& in);
GridPoint _deserializeGridPoint(amf::Input& in);
Point _deserializePoint(amf::Input& in);
std::vector<Point> _deserializeVectorOfPoints(amf::Input& in);
std::vector<std::string> _deserializeVectorOfStrings(amf::Input& in);
std::vector<bool> _deserializeVectorOfBools(amf::Input& in);

namespace amf {

// Some formats store a point as an AMF object instead of plain numbers.
struct IntPointRecord : NamedRecord {
    explicit IntPointRecord(IntPoint place = {}) : point(place) {}
    void members(Members& members) override;
    IntPoint point;
};

struct GridPointRecord : Record {
    explicit GridPointRecord(GridPoint cell = {}) : point(cell) {}
    void write(Output& out) const override { _serializeGridPoint(point, out); }
    void read(Input& in) override { point = _deserializeGridPoint(in); }
    GridPoint point;
};

}  // namespace amf

// Writes the fields of a record to an Output, or reads them from an Input. So a record lists its fields only
// once.
class Fields {
public:
    explicit Fields(amf::Output& out) : m_out(&out) {}
    explicit Fields(amf::Input& in) : m_in(&in) {}

    // Returns the version of the record's format: `current` when writing, or the version in the data, which
    // may be older.
    int version(int current) {
        (*this)(current);
        return current;
    }

    // Returns null when writing.
    amf::Input* reading() const { return m_in; }
    int fileVersion() const { return m_in ? m_in->fileVersion : INT_MAX; }

    void operator()(std::string& text) { pass(text, &amf::Output::writeText, &amf::Input::readText); }
    void operator()(int& number) { pass(number, &amf::Output::writeInt, &amf::Input::readInt); }
    void operator()(uint32_t& bits) { pass(bits, &amf::Output::writeUint, &amf::Input::readUint); }
    void operator()(bool& flag) { pass(flag, &amf::Output::writeBool, &amf::Input::readBool); }
    void operator()(float& real) { pass(real, &amf::Output::writeFloat, &amf::Input::readFloat); }
    void operator()(double& real) { pass(real, &amf::Output::writeDouble, &amf::Input::readDouble); }
    void operator()(Point& point) { (*this)(point.x, point.y); }
    void operator()(IntPoint& point) { (*this)(point._x, point._y); }
    void operator()(GridPoint& cell) { (*this)(cell._x, cell._y); }
    void operator()(std::pair<std::string, int>& count) { (*this)(count.first, count.second); }
    void operator()(std::map<std::string, int>& counts) {
        std::vector<std::pair<std::string, int>> all(counts.begin(), counts.end());
        (*this)(all);
        if (m_in) counts = {all.begin(), all.end()};
    }

    // `write(item, output)` writes an item, `read(input)` reads one.
    template <class T, class Write, class Read>
    void list(std::vector<T>& items, Write write, Read read) {
        if (m_in) {
            items = m_in->readList([&] { return read(*m_in); });
        } else {
            m_out->writeInt(static_cast<int>(items.size()));
            for (const auto& item : items) write(item, *m_out);
        }
    }
    template <class T>
    void operator()(std::vector<T>& items) {
        const auto write = [this](T item, amf::Output&) { (*this)(item); };
        list(items, write, [this](amf::Input&) {
            T item{};
            (*this)(item);
            return item;
        });
    }
    // Reads or writes the fields of a nested record as if they were fields of this record.
    template <std::derived_from<amf::Record> T>
    void operator()(T& record) {
        m_out ? record.write(*m_out) : record.read(*m_in);
    }
    // Reads or writes a point as an AMF object of the class PointRecord.
    template <class PointRecord, class T>
    void asObject(T& point) {
        auto object = std::make_shared<PointRecord>(point);
        required(object);
        point = object->point;
    }
    // Stores an enum value as its text in `names`. Throws DataError if it reads an unknown text.
    template <class Enum, size_t size>
    void enumName(const char* const (&names)[size], Enum& value) {
        std::string name = names[static_cast<int>(value)];
        (*this)(name);
        const auto found = std::find(std::begin(names), std::end(names), name);
        if (found == std::end(names)) throw DataError("unknown name '" + name + "'");
        value = static_cast<Enum>(found - std::begin(names));
    }

    template <class T>
    void operator()(std::shared_ptr<T>& object) {
        if (m_out)
            m_out->writeObject(object);
        else
            object = m_in->readOptional<T>();
    }
    // Throws DataError if it reads null.
    template <class T>
    void required(std::shared_ptr<T>& object) {
        if (m_out)
            m_out->writeObject(object);
        else
            object = m_in->readObject<T>();
    }
    template <class First, class Second, class... More>
    void required(First& first, Second& second, More&... more) {
        required(first);
        required(second, more...);
    }
    template <class T>
    void operator()(std::vector<std::shared_ptr<T>>& objects) {
        if (m_out)
            m_out->writeObjects(objects);
        else
            objects = m_in->readObjects<T>();
    }

    template <class First, class Second, class... More>
    void operator()(First& first, Second& second, More&... more) {
        (*this)(first);
        (*this)(second, more...);
    }

private:
    template <class T, class Write, class Read>
    void pass(T& field, Write write, Read read) {
        if (m_out)
            (m_out->*write)(field);
        else
            field = (m_in->*read)();
    }

    amf::Output* m_out = nullptr;
    amf::Input* m_in = nullptr;
};

// A record whose fields are stored in a fixed order, without names. Each class lists its fields in
// serialize(), for reading and writing.
struct OrderedRecord : amf::Record {
    void write(amf::Output& out) const final {
        Fields to(out);
        const_cast<OrderedRecord*>(this)->serializeAll(to);  // writing doesn't change the record
    }
    void read(amf::Input& in) final {
        Fields from(in);
        serializeAll(from);
    }

protected:
    // Base classes override this to store fields that all their derived classes have.
    virtual void serializeAll(Fields& fields) { serialize(fields); }
    virtual void serialize(Fields&) {}
};

}  // namespace qor
