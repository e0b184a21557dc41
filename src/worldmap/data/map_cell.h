// What lies on a cell of the world map.
#pragma once

#include "config/coded_stream.h"
#include "config/tables/Constant.h"
#include "config/tables/SceneUnitTemplate.h"

// The id of a record in the table SceneUnitTemplate.
struct ObjectId {
    uint32_t id = 0;
    static const ObjectId Space;
    bool Valid() const { return id != 0; }
    bool operator==(const ObjectId&) const = default;
};
inline constexpr ObjectId ObjectId::Space;

enum class GeologyType { Portal, Obstacle, Space, Born, Foothold, Unknown5, Unknown6, None };

// In map files, a cell is a word of 32 bits. From the lowest bit up: 3 unused, 10 for the shire, 11 for the object, 8
// for the area.
class MapCell {
public:
    static constexpr size_t ByteSize = 4;
    static const MapCell Invalid;  // stands for any cell outside of the map
    static const MapCell Default;  // fills blank maps

    constexpr MapCell() = default;
    explicit constexpr MapCell(uint32_t word)
        : shireId_(word >> 3 & 0x3FF), objectId_(word >> 13 & 0x7FF), areaId_(uint16_t(word >> 24)) {}
    constexpr MapCell(uint32_t shireId, uint32_t objectId, uint32_t areaId = 0)
        : shireId_(uint16_t(shireId)), objectId_(uint16_t(objectId)), areaId_(uint16_t(areaId)) {}

    constexpr uint32_t Word() const {
        return uint32_t(shireId_ & 0x3FF) << 3 | uint32_t(objectId_ & 0x7FF) << 13 | uint32_t(areaId_ & 0xFF) << 24;
    }
    // Like Word, but without the area.
    static uint32_t MapCellToUint(const MapCell& cell) {
        return uint32_t(cell.shireId_) << 3 | uint32_t(cell.objectId_) << 13;
    }

    uint32_t shireId() const { return shireId_; }
    void SetShireId(uint32_t shireId) { shireId_ = uint16_t(shireId); }
    ObjectId objectId() const { return {objectId_}; }
    void SetObjectId(ObjectId objectId) { objectId_ = uint16_t(objectId.id); }
    int AreaId() const { return areaId_; }

    bool IsValid() const { return *this != Invalid; }
    bool operator==(const MapCell&) const = default;

    // The object's record in the tables. If they lack it, that is logged and the result is null; the cell then counts
    // as open ground.
    GameConfiguration::SceneUnitTemplate* Template() const;
    GeologyType geologyType() const;
    bool IsSpace() const { return geologyType() != GeologyType::Obstacle; }
    bool IsRoad() const;
    bool IsHill() const;
    bool IsRiver() const;
    bool IsSameGroundType(const MapCell& other) const;  // both road, both hill or both river
    static bool IsObstacle(GameConfiguration::Constant::MapCellType type);

private:
    uint16_t shireId_ = 0;
    uint16_t objectId_ = 0;
    uint16_t areaId_ = 0;
};
inline constexpr MapCell MapCell::Invalid{1023, 0}, MapCell::Default{0, 1};

// Reads and replaces bit fields of a word.
struct MapCellUtil {
    static constexpr uint32_t GetBits(uint32_t origionValue, int bitsOffset, uint32_t bitsMask) {
        return origionValue >> (bitsOffset & 31) & bitsMask;
    }
    static constexpr uint32_t MergeBits(uint32_t origionValue, uint32_t appendValue, int appendOffset,
                                        uint32_t appendMask) {
        return (origionValue & ~(appendMask << (appendOffset & 31))) | (appendValue & appendMask)
                                                                           << (appendOffset & 31);
    }
};
