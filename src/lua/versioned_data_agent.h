// Loads the part of a data version that scripts use (config/versioned_data.h). A script does the actual loading.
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
