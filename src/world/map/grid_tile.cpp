#include "world/map/grid_tile.h"

#include "base/amf/fields.h"

namespace qor {

static constexpr int VERSION = 1;

void BonusPlacerPair::write(amf::Output& out) const {
    out.writeObject(bonus);
    out.writeText(placement);
}

void BonusPlacerPair::read(amf::Input& in) {
    bonus = in.readObject<Bonus>();
    placement = in.readText();
}

void GridTileDefinition::write(amf::Output& out) const {
    out.writeInt(VERSION);
    _serializeVectorOfBools(airWaypoint, out);
    _serializeVectorOfBools(groundWaypoint, out);
    _serializeVectorOfBools(build, out);
    out.writeInt(content);
    _serializeGridPoint(position, out);
    out.writeBool(walkable);
    out.writeObjects(buildBonuses);
    out.writeUint(buildBit);
}

void GridTileDefinition::read(amf::Input& in) {
    const int version = in.readInt();
    airWaypoint = _deserializeVectorOfBools(in);
    groundWaypoint = _deserializeVectorOfBools(in);
    build = _deserializeVectorOfBools(in);
    if (airWaypoint.size() < 2 || groundWaypoint.size() < 2 || build.size() < 2)
        throw DataError("a tile without permissions for both positions");
    content = in.readInt();
    position = _deserializeGridPoint(in);
    walkable = in.readBool();
    buildBonuses = in.readObjects<BonusPlacerPair>();
    buildBit = version >= 1 ? in.readUint() : EVERY_BUILD_BIT;
}

}  // namespace qor
