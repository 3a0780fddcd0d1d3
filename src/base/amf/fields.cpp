/*
 * Writes and reads points, grid cells and lists as plain sequences of values without names or
 * types. Each reader must therefore take the same types in the same order as its writer, or
 * everything after it in the data is misread.
 */
#include "base/amf/fields.h"

namespace qor {
namespace {

template <class T, class Write>
void writeList(const std::vector<T>& list, amf::Output& out, Write write) {
    // The count comes first, so an empty list is a single 0 and two flags are a 2 followed by two
    // bools.
    out.writeInt(static_cast<int>(list.size()));
    for (const auto& item : list) write(item);
}

}  // namespace

void _serializeIntPoint(IntPoint point, amf::Output& out) {
    out.writeInt(point._x);
    out.writeInt(point._y);
}

void _serializeGridPoint(GridPoint cell, amf::Output& out) {
    out.writeInt(cell._x);
    out.writeInt(cell._y);
}

// Uses doubles to keep fractions, unlike the integer points above, so the two formats can't be
// exchanged.
void _serializePoint(Point point, amf::Output& out) {
    out.writeDouble(point.x);
    out.writeDouble(point.y);
}

void _serializeVectorOfPoints(const std::vector<Point>& points, amf::Output& out) {
    writeList(points, out, [&](Point point) { _serializePoint(point, out); });
}

void _serializeVectorOfStrings(const std::vector<std::string>& texts, amf::Output& out) {
    writeList(texts, out, [&](const std::string& text) { out.writeText(text); });
}

void _serializeVectorOfBools(const std::vector<bool>& flags, amf::Output& out) {
    writeList(flags, out, [&](bool flag) { out.writeBool(flag); });
}

IntPoint _deserializeIntPoint(amf::Input& in) {
    // x is read before y, as _serializeIntPoint writes them: {3, 7} is stored as 3, then 7.
    const int x = in.readInt();
    return {x, in.readInt()};
}

GridPoint _deserializeGridPoint(amf::Input& in) {
    const int column = in.readInt();
    return {column, in.readInt()};
}

Point _deserializePoint(amf::Input& in) {
    const double x = in.readDouble();
    return {x, in.readDouble()};
}

std::vector<Point> _deserializeVectorOfPoints(amf::Input& in) {
    return in.readList([&] { return _deserializePoint(in); });
}

std::vector<std::string> _deserializeVectorOfStrings(amf::Input& in) {
    return in.readList([&] { return in.readText(); });
}

std::vector<bool> _deserializeVectorOfBools(amf::Input& in) {
    return in.readList([&] { return in.readBool(); });
}

namespace amf {

void IntPointRecord::members(Members& members) {
    // These strings name the fields in the data, so changing one would break the link to data
    // already stored.
    members("_x", point._x);
    members("_y", point._y);
}

}  // namespace amf

}  // namespace qor
