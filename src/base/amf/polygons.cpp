/*
 * Stores rectangles, lines and polygon outlines as AMF and reads them back. An outline has two
 * forms: the plain functions store only its position and points, while the record also stores
 * edges and box data derived from them. Reading either form ends in makeOutline(), which refuses
 * outlines of fewer than 3 points. Nothing marks the single parts in the data, so each reader must
 * take them in the order in which its writer puts them.
 */
#include "base/amf/polygons.h"

namespace qor {
namespace {

PseudoPolygon makeOutline(Point position, std::vector<Point> points) {
    if (points.size() < 3) throw DataError("an outline has fewer than 3 points");
    return {position, std::move(points)};
}

}  // namespace

void _serializeRectangle(amf::Output& out, const Rectangle& rectangle) {
    for (const double edge : {rectangle.x, rectangle.y, rectangle.width, rectangle.height})
        out.writeInt(toInt32(edge));
}

Rectangle _deserializeRectangle(amf::Input& in) {
    Rectangle rectangle;
    for (double* edge : {&rectangle.x, &rectangle.y, &rectangle.width, &rectangle.height})
        *edge = in.readInt();
    return rectangle;
}

void _serializeVectorOfLines(amf::Output& out, const std::vector<Line>& lines) {
    out.writeInt(static_cast<int>(lines.size()));
    // Output recognises repeated objects by address. It keeps a shared_ptr to each of these
    // temporary records, otherwise a later line could get the address of an earlier one and be
    // written as a reference to it.
    for (const Line& line : lines) out.writeObject(std::make_shared<amf::LineRecord>(line));
}

std::vector<Line> _deserializeVectorOfLines(amf::Input& in) {
    return in.readList([&] { return in.readObject<amf::LineRecord>()->line; });
}

void _serializePseudoPolygon(const PseudoPolygon& polygon, amf::Output& out) {
    _serializePoint(polygon._getPosition(), out);
    _serializeVectorOfPoints(polygon._getPseudoPolygonalDefinition(), out);
}

PseudoPolygon _deserializePseudoPolygon(amf::Input& in) {
    // The position is read in its own statement because C++ doesn't fix the order in which
    // function arguments are evaluated.
    const Point position = _deserializePoint(in);
    return makeOutline(position, _deserializeVectorOfPoints(in));
}

namespace amf {

void PseudoPolygonRecord::write(Output& out) const {
    if (!polygon) throw IllegalOperationError("an empty outline can't be written");
    const std::array<Point, 4> corners = polygon->_getRectangle().corners();
    _serializeVectorOfLines(out, polygon->_getAllLines());
    _serializeRectangle(out, polygon->_getRectangle());
    // The four sides of the bounding box. The last one leads back to corners[0] and closes the
    // outline.
    _serializeVectorOfLines(out, {{corners[0], corners[1]},
                                  {corners[1], corners[2]},
                                  {corners[2], corners[3]},
                                  {corners[3], corners[0]}});
    _serializeVectorOfPoints({corners.begin(), corners.end()}, out);
    out.writeInt(0);  // the format has a list of collision points, which is always empty
    _serializeVectorOfPoints(polygon->_getPseudoPolygonalDefinition(), out);
    _serializePoint(polygon->_getPosition(), out);
}

void PseudoPolygonRecord::read(Input& in) {
    // The first five reads only move the input forward to the points. The fifth takes the list of
    // collision points, for which write() stores just a count of 0.
    _deserializeVectorOfLines(in);
    _deserializeRectangle(in);
    _deserializeVectorOfLines(in);
    _deserializeVectorOfPoints(in);
    _deserializeVectorOfPoints(in);
    // Here the points come before the position, the reverse of _deserializePseudoPolygon(), so
    // they wait in a local variable.
    std::vector<Point> points = _deserializeVectorOfPoints(in);
    polygon = makeOutline(_deserializePoint(in), std::move(points));
}

void LineRecord::write(Output& out) const {
    _serializePoint(line.a, out);
    _serializePoint(line.b, out);
}

void LineRecord::read(Input& in) {
    line.a = _deserializePoint(in);
    line.b = _deserializePoint(in);
}

}  // namespace amf
}  // namespace qor
