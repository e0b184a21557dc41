/*
 * Tells what the ground of a cell is by looking up its object in the config tables and sorting the
 * record's type into hill, river, road or none of these. IsRoad, IsHill, IsRiver and
 * IsSameGroundType build on GroundOf, while geologyType asks IsObstacle. The results aren't
 * cached, so a missing record is logged again at the next query.
 */
#include "worldmap/data/map_cell.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "config/config_data_manager.h"

using GameConfiguration::SceneUnitTemplate;
using MapCellType = GameConfiguration::Constant::MapCellType;

SceneUnitTemplate* MapCell::Template() const {
    auto* found = ConfigDataManager::Instance().GetSceneUnitTemplate(objectId_);
    if (!found) base::log::Info(base::Format("SceneUnitTemplate is null, _objectId = {0}", objectId_));
    return found;
}

namespace {

enum class Ground { None, Hill, River, Road };

Ground GroundOf(MapCellType type) {
    switch (type) {
        case MapCellType::HillA:
        case MapCellType::HillB:
            return Ground::Hill;
        case MapCellType::RiverA:
        case MapCellType::RiverB:
            return Ground::River;
        case MapCellType::Road:
            return Ground::Road;
        default:
            return Ground::None;
    }
}

Ground GroundOf(const MapCell& cell) {
    SceneUnitTemplate* unit = cell.Template();
    return unit ? GroundOf(MapCellType(unit->Type)) : Ground::None;
}

}  // namespace

bool MapCell::IsObstacle(MapCellType type) {
    Ground ground = GroundOf(type);
    return ground == Ground::Hill || ground == Ground::River;
}

// Yields just two of the enum's values: Obstacle for hills and rivers, Space for the rest,
// including roads and objects without a record.
GeologyType MapCell::geologyType() const {
    SceneUnitTemplate* unit = Template();
    return unit && IsObstacle(MapCellType(unit->Type)) ? GeologyType::Obstacle : GeologyType::Space;
}

bool MapCell::IsRoad() const {
    return GroundOf(*this) == Ground::Road;
}
bool MapCell::IsHill() const {
    return GroundOf(*this) == Ground::Hill;
}
bool MapCell::IsRiver() const {
    return GroundOf(*this) == Ground::River;
}
// Two cells of open ground don't count as the same. So comparing a cell with itself tells whether
// it is a road, river or hill, which ForeachAdjoinsInfoList relies on.
bool MapCell::IsSameGroundType(const MapCell& other) const {
    Ground ground = GroundOf(*this);
    return ground != Ground::None && ground == GroundOf(other);
}

DESCRIBE(ObjectId, "ObjectId") {
    type.constructor<>().constructor<uint32_t>();
    type.constant("Space", ObjectId::Space);
    MEMBERS(id);
    PROPERTIES(Valid);
}

DESCRIBE(GeologyType, "GeologyType") {
    VALUES(Portal, Obstacle, Space, Born, Foothold, Unknown5, Unknown6, None);
}

DESCRIBE(MapCell, "MapCell") {
    type.constructor<>();
    // Copies the first four bytes in the machine's byte order, as GetCell does, and ignores
    // further ones. On a little-endian machine, the bytes 40, 64, 0, 1 make 16793640: shire 5,
    // object 2, area 1.
    type.constructor([](std::vector<uint8_t> bytes) {
        uint32_t word = 0;
        if (bytes.size() < sizeof word) throw std::invalid_argument("a map cell has four bytes");
        memcpy(&word, bytes.data(), sizeof word);
        return MapCell(word);
    });
    type.constructor(
        [](uint32_t shireId, uint32_t objectId, uint32_t areaId) { return MapCell(shireId, objectId, areaId); },
        uint32_t(0));
    type.constant("Invalid", MapCell::Invalid).constant("Default", MapCell::Default);
    type.property("shireId", &MapCell::shireId, &MapCell::SetShireId);
    type.property("objectId", &MapCell::objectId, &MapCell::SetObjectId);
    MEMBERS(IsSameGroundType, IsObstacle, MapCellToUint);
    PROPERTIES(AreaId, Template, IsValid, geologyType, IsSpace, IsRoad, IsHill, IsRiver);
    type.method("IsEqual", [](const MapCell& cell, const MapCell& other) { return cell == other; });
    // Includes the area, unlike MapCellToUint, and cuts each id to the width of its bit field.
    type.function("MapCellToUintArea", [](const MapCell& cell) { return cell.Word(); });
}
