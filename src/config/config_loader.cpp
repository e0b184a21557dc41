/*
 * Keeps the current loader as a shared service and hands out the files it holds. Instance makes
 * sure that there is a loader, and SetInstance swaps one for another. Scripts get a file as a
 * reader through LoadConfigData or as bytes through LoadData; for a missing file, neither calls
 * back.
 */
#include "config/config_loader.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "config/config_loaders.h"

using namespace base;

static std::shared_ptr<ConfigLoader>& Current() {
    return engine::Current().Service<std::shared_ptr<ConfigLoader>>();
}

static std::string NameOf(const ConfigLoader& loader) {
    const Type* type = Type::Find(std::type_index(typeid(loader)));
    return type ? type->Name() : "ConfigLoader";
}

ConfigLoader& ConfigLoader::Instance() {
    if (!Current()) {
        log::Info("new EditorConfigLoader()");
        Make<EditorConfigLoader>();
    }
    return *Current();
}

void ConfigLoader::SetInstance(std::shared_ptr<ConfigLoader> loader) {
    auto& current = Current();
    // Setting the same loader again must not reach Fini, which would drop its files.
    if (loader == current) return;
    // `old` keeps the earlier loader alive until its Fini is over, when the new one is already
    // current.
    auto old = std::exchange(current, std::move(loader));
    if (!old) return;
    if (current) log::Error(Format("ConfigLoader changed:{0}->{1}", NameOf(*old), NameOf(*current)));
    old->Fini();
}

std::shared_ptr<const std::string> ConfigLoader::Find(std::string_view name) const {
    auto found = datas_.find(name);
    return found == datas_.end() ? nullptr : found->second;
}

void ConfigLoader::LoadConfigData(std::string_view name, const Parse& parse) const {
    if (auto bytes = Find(name)) ParseBytes({bytes->begin(), bytes->end()}, parse);
}

DESCRIBE(ConfigLoader, "ConfigLoader") {
    MEMBERS(Init, Fini, GetRootPath, GetListFilePath, LoadConfigData);
    PROPERTIES(IsValid);
    type.staticProperty("Instance", &ConfigLoader::Instance, &ConfigLoader::SetInstance);
    type.method("LoadData", [](const ConfigLoader& loader, const std::string& name,
                               const Callback<void(std::vector<uint8_t>)>& handler) {
        if (auto bytes = loader.Find(name); bytes && handler) handler({bytes->begin(), bytes->end()});
    });
}
