#include "framework/module.h"

#include "base/describe.h"

namespace Framework {

DESCRIBE(IModule, "Framework.IModule") {
    type.method("Init", &IModule::Init).method("IsInited", &IModule::IsInited).method("Fini", &IModule::Fini);
    type.method("Tick", &IModule::Tick).method("Update", &IModule::Update).method("LateUpdate", &IModule::LateUpdate);
}

}  // namespace Framework
