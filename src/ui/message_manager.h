// Sends events to the scripts of the interface, by name.
#pragma once

#include "engine/engine.h"
#include "framework/module.h"

namespace XUI {

class XUIMessageManager final : public Framework::IModule {
public:
    using IsObject = void;
    static XUIMessageManager& Instance() { return engine::Current().Service<XUIMessageManager>(); }

    struct MessageType {};  // DESCRIBE gives it the messages' names, as constants for scripts

    std::string Create(const std::string& key) const { return key; }
    void Send(const std::string& msgName) const;
};

}  // namespace XUI
