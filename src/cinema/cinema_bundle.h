// A cinema and the assets that it names, packed into one asset.
#pragma once

#include "base/type.h"
#include "cinema/file/cinema_data.h"
#include "engine/graphics/asset.h"

namespace Cinema {

struct CinemaAssetItem {
    std::string mPath;  // as it stands in the cinema's file
    base::Object mObj;
};

class CinemaScriptableObject : public engine::Asset {
public:
    std::vector<uint8_t> mData;  // the cinema's file
    std::vector<CinemaAssetItem> mAssetList;
};

class CinemaBundle : public std::enable_shared_from_this<CinemaBundle> {
public:
    using LoadCallback = base::Callback<void(std::string_view file)>;
    ~CinemaBundle() { Destroy(); }

    // Calls back with the bytes of the cinema's file, unless the load fails. Returns false if it can't begin.
    bool Load(const std::string& cinemaName, LoadCallback loaded);
    // Returns nullptr, and logs an error, for an asset that isn't in the bundle.
    base::Living* LoadAsset(const AssetData& asset) const;
    void Destroy();  // releases the assets, too

    const std::string& Error() const { return error_; }

private:
    void OnLoadCallback(const Framework::ResourceRef& resource);
    void Fail(std::string error);

    Framework::ResourceRef resource_;
    LoadCallback onLoadFinish_;
    int load_ = 0;  // tells an answer that comes too late from the awaited one
    std::unordered_map<std::string, base::Ref<base::Living>> assets_;
    std::string error_;
};

}  // namespace Cinema
