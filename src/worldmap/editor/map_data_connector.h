// Connects scenes of the map editor to map data.
#pragma once

#include <any>

#include "engine/component.h"
#include "engine/graphics/asset.h"

struct IDataSerializer {
    virtual ~IDataSerializer() = default;
    virtual void Serialize(std::ostream& writer, const std::any& data) = 0;
    virtual std::any Deserialize(std::istream& reader) = 0;
};

// Not implemented yet: both functions throw.
class MapDataSerializer final : public engine::Component, public IDataSerializer {
public:
    void Serialize(std::ostream& writer, const std::any& data) override;
    std::any Deserialize(std::istream& reader) override;
};

// Refers to the data that the scene shows, for other components.
class MapDataConnector final : public engine::Component {
public:
    base::Ref<engine::Asset> Data;
    bool ShowLogicData = false;
    int StartX = 0, StartY = 0;
};
