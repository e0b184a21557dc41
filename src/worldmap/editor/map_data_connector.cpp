#include "worldmap/editor/map_data_connector.h"

void MapDataSerializer::Serialize(std::ostream&, const std::any&) {
    throw std::logic_error("MapDataSerializer.Serialize is not implemented");
}
std::any MapDataSerializer::Deserialize(std::istream&) {
    throw std::logic_error("MapDataSerializer.Deserialize is not implemented");
}

DESCRIBE(MapDataSerializer, "MapDataSerializer") {
    type.base<engine::Component>();
}
DESCRIBE(MapDataConnector, "MapDataConnector") {
    type.base<engine::Component>();
    MEMBERS(Data, ShowLogicData, StartX, StartY);
}
