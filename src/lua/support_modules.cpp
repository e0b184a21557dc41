#include "lua/support_modules.h"

#include "base/format.h"

using base::Format;

void SupportModule::Init() {
    if (std::exchange(hasBegun_, true)) return;
    const bool isValid = LoadScript(row_.path, row_.functions);
    if (!isValid && row_.warning) base::log::Warning(row_.warning);
    isReady_ = isValid ? !Has("IsInited") : !row_.isNeeded;
    try {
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
