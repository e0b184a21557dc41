// Lets a script load the scripts' own part of a data version (config/versioned_data.h).
#pragma once

#include "config/versioned_data.h"
#include "lua/lua_script.h"

// The script's table holds the functions Init, IsInited and Release. Without IsInited, the data never counts as loaded.
class LuaVersionedDataAgent final : public IVersioned {
public:
    void Init() override;
    bool IsInited() override;
    void Release() override;

private:
    std::unique_ptr<LuaScript> script_;
};
