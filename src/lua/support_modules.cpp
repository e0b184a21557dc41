#include "lua/support_modules.h"

#include "base/format.h"

using base::Format;

void SupportModule::Init() {
    if (std::exchange(hasBegun_, true)) return;
    isReady_ = !row_.isNeeded;
    try {
        if (LoadScript(row_.path, row_.functions))
            isReady_ = !Has("IsInited");
        else if (row_.warning)
            base::log::Warning(row_.warning);
        Call("OnInit");
    } catch (const std::exception& error) {
        base::log::Error(Format("{0}::Init(), {1}, message == {2}", row_.module, row_.path, error));
    }
}

bool SupportModule::IsInited() {
    if (!isReady_) isReady_ = Call<bool>("IsInited");
    return isReady_;
}

void SupportModule::Fini() {
    hasBegun_ = isReady_ = false;
    FinishScript();
}
