#pragma once

#include "base/amf/fields.h"
#include "base/geometry.h"

namespace qor {

// An obstacle for moving units: corners relative to a position. Maps contain these records, but the
// simulation ignores them.
struct PhysicalPolygonDefinition : OrderedRecord {
    void serialize(Fields& fields) override { fields(position, points); }

    Point position;
    std::vector<Point> points;
};

void _serializeRectangle(amf::Output& out, const Rectangle& rectangle);  // truncates to whole pixels
void _serializeVectorOfLines(amf::Output& out, const std::vector<Line>& lines);
void _serializePseudoPolygon(const PseudoPolygon& polygon, amf::Output& out);

Rectangle _deserializeRectangle(amf::Input& in);
std::vector<Line> _deserializeVectorOfLines(amf::Input& in);
PseudoPolygon _deserializePseudoPolygon(amf::Input& in);

namespace amf {

// Stores the outline of an obstacle as an AMF object. Reading ignores the stored edges and bounding box, and
// calculates them from the corners.
struct PseudoPolygonRecord : Record {
    PseudoPolygonRecord() = default;
    explicit PseudoPolygonRecord(PseudoPolygon outline) : polygon(std::move(outline)) {}
    void write(Output& out) const override;
    void read(Input& in) override;
    std::optional<PseudoPolygon> polygon;  // empty before the record is read
};

struct LineRecord : Record {
    explicit LineRecord(Line segment = {}) : line(segment) {}
    void write(Output& out) const override;
    void read(Input& in) override;
    Line line;
};

}  // namespace amf
}  // namespace qor
