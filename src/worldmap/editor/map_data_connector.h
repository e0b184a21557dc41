// How a scene of the map's editor holds on to map data.
#pragma once

#include <any>

#include "engine/component.h"
#include "engine/graphics/asset.h"

struct IDataSerializer {
    virtual ~IDataSerializer() = default;
    virtual void Serialize(std::ostream& writer, const std::any& data) = 0;
    virtual std::any Deserialize(std::istream& reader) = 0;
};

// Writes no map yet, and says so.
class MapDataSerializer final : public engine::Component, public IDataSerializer {
public:
    void Serialize(std::ostream& writer, const std::any& data) override;
    std::any Deserialize(std::istream& reader) override;
};

// Names the data that the scene shows; others read it.
class MapDataConnector final : public engine::Component {
public:
    base::Ref<engine::Asset> Data;
    bool ShowLogicData = false;
    int StartX = 0, StartY = 0;
};
