// A faction's fog of war, as a texture with one pixel for each cell of the map: transparent if the faction sees it.
#pragma once

#include "engine/graphics/texture.h"
#include "net/messages/FactionViewMap_Re.h"

namespace LogicData {

class ViewMapData {
public:
    using IsObject = void;
    static constexpr int LARGEST_SIDE = 4096;  // pixels; the server's answer is refused if it asks for more
    ~ViewMapData() { Fini(); }

    void pull() const;                                  // asks the server for the changes
    void reset() { bigVersion_ = smallVersion_ = -1; }  // the next pull gets everything
    void OnMsg(const Vortel::Realm::FactionViewMap_Re& re);
    void Fini();

    const base::Ref<engine::Texture2D>& tex() const { return tex_; }  // null until the first answer

private:
    int bigVersion_ = -1;
    int smallVersion_ = -1;
    base::Ref<engine::Texture2D> tex_;
};

}  // namespace LogicData
