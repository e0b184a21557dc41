/*
 * Makes the lifecycle functions of modules available by name through IModule's type description.
 */
#include "framework/module.h"

#include "base/describe.h"

namespace Framework {

DESCRIBE(IModule, "Framework.IModule") {
    MEMBERS(Init, IsInited, Fini, Tick, Update, LateUpdate);
}

}  // namespace Framework
