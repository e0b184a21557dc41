// A script that the client runs: it is read by its path and used through the table that it returns.
#pragma once

#include "lua/binding/lua_state.h"
#include "lua/unmanaged_object.h"

class LuaScript final : public UnmanagedObject {
public:
    explicit LuaScript(std::string assetPath);  // in the client's Lua state
    LuaScript(std::shared_ptr<LuaState> state, std::string assetPath);

    // Reads and runs the script synchronously. Its errors are logged; IsDone, IsValid and Error tell the outcome.
    void Load();
    base::Event<LuaScript&> OnLoaded;  // raised by every Load, found or not

    const std::string& AssetPath() const { return assetPath_; }
    bool IsDone() const { return isDone_; }              // the script was found
    bool IsValid() const { return bool(_Envelope); }     // it ran and returned a table
    const std::string& Error() const { return error_; }  // why it isn't valid
    const LuaTable& Env() const { return _Envelope; }    // the table that it returned
    std::shared_ptr<LuaState> Lua() const { return state_.lock(); }

    // A function of the script's table. The result is empty if the name holds no function, or the script isn't valid. A
    // table may refuse names that it lacks: that is logged, and the result is empty, too.
    LuaFunction GetFunction(const char* name) const;
    // The global table at a dotted path. If there is none, the result is empty, and an error is logged.
    LuaTable GetModule(const std::string& moduleEnvName) const;

protected:
    void Release() override;

private:
    std::weak_ptr<LuaState> state_;
    std::string assetPath_;
    bool isDone_ = false;
    std::string error_;
    LuaTable _Envelope;
};
