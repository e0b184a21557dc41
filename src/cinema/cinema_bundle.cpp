/*
 * Loads the packed asset of a cinema, hands the file's bytes to the caller and then serves the
 * packed objects by path. Load() first drops what was there before. The loader's answer goes to
 * OnLoadCallback(), which fills the table of assets before it calls back, so the callback can
 * already use LoadAsset(). The resource is held until Destroy().
 */
#include "cinema/cinema_bundle.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "base/value_list.h"
#include "cinema/client/proxies.h"

namespace Cinema {

using namespace base;

bool CinemaBundle::Load(const std::string& cinemaName, LoadCallback loaded) {
    Destroy();
    onLoadFinish_ = std::move(loaded);
    IClientProxy* client = IClientProxy::Find();
    if (!client) {
        error_ = "请先为 CinemaUnit.resLoader 指定相应的资源加载器";
        log::Error("<color=red>" + error_ + ".</color>");
        return false;
    }
    // The answer keeps the bundle alive and remembers the number of its load. Destroy() raises
    // that number: if the answer to load 3 comes when load_ is 4, its resource is only given back.
    auto answer = [self = shared_from_this(), load = load_](const Framework::ResourceRef& file) {
        if (load == self->load_) return self->OnLoadCallback(file);
        IClientProxy::Get().ResLoader().Unload(file);
    };
    return client->ResLoader().LoadAsync("Cinema/" + cinemaName, answer) != nullptr;
}

void CinemaBundle::Fail(std::string error) {
    error_ = std::move(error);
    log::Error(error_);
}

void CinemaBundle::OnLoadCallback(const Framework::ResourceRef& resource) {
    resource_ = resource;
    const std::string path = resource ? resource->Path() : "";
    auto* container = resource ? dynamic_cast<CinemaScriptableObject*>(resource->Asset()) : nullptr;
    if (!container) {
        Fail((resource && resource->Asset() ? "客户端加载动画文件格式错误" : "客户端加载动画文件失败:") + path);
        return Destroy();
    }
    for (auto& [name, object] : container->mAssetList)
        if (object.living) assets_[name] = const_cast<Living*>(object.living.Get());
    try {
        // The callback gets a view into the container, not a copy, so it must not keep the view
        // beyond the life of the resource. An exception that it throws while parsing ends up in
        // Error().
        if (auto loaded = std::exchange(onLoadFinish_, nullptr))
            loaded({reinterpret_cast<const char*>(container->mData.data()), container->mData.size()});
    } catch (const std::exception& error) {
        Fail(Format("客户端解析动画文件失败{0}\n{1}", path, error));
    }
}

Living* CinemaBundle::LoadAsset(const AssetData& asset) const {
    auto found = assets_.find(asset.mPath);
    if (found != assets_.end()) return found->second.Get();
    log::Error("试图取得不存在的资源:" + asset.mPath);
    return nullptr;
}

void CinemaBundle::Destroy() {
    ++load_;
    onLoadFinish_ = nullptr;
    assets_.clear();
    IClientProxy* client = IClientProxy::Find();
    // The client may already be gone when the destructor gets here; the resource is then dropped
    // without a call to the loader.
    if (auto resource = std::exchange(resource_, nullptr); resource && client) client->ResLoader().Unload(resource);
}

DESCRIBE(CinemaAssetItem, "Cinema.CinemaAssetItem") {
    MEMBERS(mPath, mObj);
}
DESCRIBE(CinemaScriptableObject, "Cinema.CinemaScriptableObject") {
    type.base<engine::Asset>();
    MEMBERS(mData, mAssetList);
}

}  // namespace Cinema
