// Makes the catalogue's classes known by their numbers, before the first frame is decoded.
#pragma once

namespace Vortel {

// Both may be asked for any number of times; it happens once.
class DataList {
public:
    static void RegisterDatas();
};

class ProtocolList {
public:
    static void RegisterProtocols();
};

}  // namespace Vortel
