#pragma once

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
}  // namespace qor
