// Resources that several objects can share, such as textures and meshes. Everybody but the owner holds them by Ref.
#pragma once

#include "base/ref.h"

namespace engine {

class Asset : public base::Living {
public:
    // Makes an asset that lives until Destroy is called, at the latest until the engine ends.
    template <class T, class... Args>
    static T& Make(Args&&... args) {
        auto asset = std::make_unique<T>(std::forward<Args>(args)...);
        T& made = *asset;
        Keep(std::move(asset));
        return made;
    }
    static void Keep(std::unique_ptr<Asset> asset);
    // Afterwards, every Ref to the asset is nullptr.
    void Destroy();

    Asset();
    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    int Id() const { return id_; }  // in the order of making, never used twice

private:
    std::string name_;
    int id_;
};

}  // namespace engine
