#pragma once

#include <map>

#include "base/amf/record.h"
#include "base/point.h"

// How records write points and lists of plain values, field by field. Lists are an int32 count and the items.
namespace qor {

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

// Points where a record holds them as objects:
//
//     out.writeObject(std::make_shared<amf::GridPointRecord>(m_cell));
//     m_cell = in.readObject<amf::GridPointRecord>()->point;
struct IntPointRecord : PlainRecord {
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

// Reads or writes the fields of a record one after another, so that each record names them once.
class Fields {
public:
    explicit Fields(amf::Output& out) : m_out(&out) {}
    explicit Fields(amf::Input& in) : m_in(&in) {}

    // Where the stream begins with one. The answer is the stream's own, which may be older.
    int version(int present) {
        (*this)(present);
        return present;
    }

    // The stream, for what is done with the fields once they are read. Null when they are written.
    const amf::Input* reading() const { return m_in; }

    void operator()(std::string& text);
    void operator()(int& number);
    void operator()(uint32_t& bits);
    void operator()(bool& flag);
    void operator()(double& real);
    void operator()(IntPoint& point) { (*this)(point._x, point._y); }
    void operator()(GridPoint& cell) { (*this)(cell._x, cell._y); }
    void operator()(std::vector<int>& numbers);
    void operator()(std::vector<bool>& flags);
    void operator()(std::vector<std::string>& texts);
    void operator()(std::map<std::string, int>& counts);

    template <class T>
    void operator()(std::shared_ptr<T>& object) {
        if (m_out)
            m_out->writeObject(object);
        else
            object = m_in->readOptional<T>();
    }
    // Null is an error.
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
    amf::Output* m_out = nullptr;
    amf::Input* m_in = nullptr;
};

// Records whose fields travel in their order, without names. Each lists them once, in own().
struct OrderedRecord : amf::Record {
    void write(amf::Output& out) const final {
        Fields to(out);
        const_cast<OrderedRecord*>(this)->all(to);  // writing changes nothing
    }
    void read(amf::Input& in) final {
        Fields from(in);
        all(from);
    }

protected:
    virtual void all(Fields& fields) { own(fields); }
    virtual void own(Fields&) {}
};

}  // namespace qor
