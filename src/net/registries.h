// Registers the generated classes of records and messages, without which only scripts' messages can be decoded.
#pragma once

namespace Vortel {

// Only the first call of each function has an effect.
class DataList {
public:
    static void RegisterDatas();
};

class ProtocolList {
public:
    static void RegisterProtocols();
};

}  // namespace Vortel
