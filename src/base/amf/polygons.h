#pragma once

#include "base/amf/fields.h"
#include "base/geometry.h"

namespace qor {

// An obstacle for moving units: corners relative to a position. No rule asks for it; maps carry it along.
struct PhysicalPolygonDefinition : OrderedRecord {
    void own(Fields& fields) override { fields(position, points); }

    Point position;
    std::vector<Point> points;
};

void _serializeRectangle(amf::Output& out, const Rectangle& rectangle);  // in whole pixels
void _serializeVectorOfLines(amf::Output& out, const std::vector<Line>& lines);
void _serializePseudoPolygon(const PseudoPolygon& polygon, amf::Output& out);

Rectangle _deserializeRectangle(amf::Input& in);
std::vector<Line> _deserializeVectorOfLines(amf::Input& in);
PseudoPolygon _deserializePseudoPolygon(amf::Input& in);

namespace amf {

// Outlines and their edges where a record holds them as objects. This form carries what follows from the
// outline too; it is derived anew when read.
struct PseudoPolygonRecord : Record {
    PseudoPolygonRecord() = default;
    explicit PseudoPolygonRecord(PseudoPolygon outline) : polygon(std::move(outline)) {}
    void write(Output& out) const override;
    void read(Input& in) override;
    std::optional<PseudoPolygon> polygon;  // there is one once it is read
};

struct LineRecord : Record {
    explicit LineRecord(Line segment = {}) : line(segment) {}
    void write(Output& out) const override;
    void read(Input& in) override;
    Line line;
};

}  // namespace amf
}  // namespace qor
