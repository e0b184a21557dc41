// What a faction sees of the world, as a picture with one pixel for each place: transparent where it sees.
#pragma once

#include "engine/graphics/texture.h"
#include "net/messages/FactionViewMap_Re.h"

namespace LogicData {

class ViewMapData {
public:
    using IsObject = void;
    static constexpr int LARGEST_SIDE = 4096;  // a server that says more is not believed
    ~ViewMapData() { Fini(); }

    void pull() const;                                  // asks the server for what is new
    void reset() { bigVersion_ = smallVersion_ = -1; }  // the next pull gets everything
    void OnMsg(const Vortel::Realm::FactionViewMap_Re& re);
    void Fini();

    const base::Ref<engine::Texture2D>& tex() const { return tex_; }  // none until the first answer

private:
    int bigVersion_ = -1;
    int smallVersion_ = -1;
    base::Ref<engine::Texture2D> tex_;
};

}  // namespace LogicData
