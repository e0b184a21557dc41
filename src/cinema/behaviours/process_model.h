// Makes events of touches on the cinema's objects, and jumps of what its clips and scripts ask for.
#pragma once

#include "base/geometry.h"
#include "cinema/behaviours/cinema_behaviour.h"

namespace Cinema {

class ProcessModel : public CinemaBehaviour {
public:
    // Whether the ray meets a collider on the layer "Touch", and the pointer no interface.
    static bool CheckTouchMesh(const base::Ray& ray);

    // What a touch that goes that way does.
    void CheckGotoShake(const base::Ray& ray);
    void CheckGotoDraw(const base::Ray& ray);  // tells "MouseUp"
    void CheckGotoBreak(const base::Ray& ray);

    void GotoDouDong();  // tells "MouseDown"
    void GotoBreak() { GotoSongShou(); }
    void GotoTag(const std::string& tag);
    virtual void GotoSongShou() { GotoTag("songshou"); }

protected:
    void OnUpdate() override;

private:
    // From the cinema's camera; nothing while it has none.
    void Touch(const base::Vector2& position, void (ProcessModel::*check)(const base::Ray&));
};

class ProcessModelMore : public ProcessModel {
public:
    void GotoSongShou() override { GotoTag("songshou_more"); }
};

}  // namespace Cinema
