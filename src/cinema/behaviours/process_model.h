// Turns touches on the cinema's objects into events, and lets scripts jump to tagged frames of the cinema.
#pragma once

#include "base/geometry.h"
#include "cinema/behaviours/cinema_behaviour.h"

namespace Cinema {

class ProcessModel : public CinemaBehaviour {
public:
    // Whether the ray hits a collider on the layer "Touch" and the pointer isn't over the interface.
    static bool CheckTouchMesh(const base::Ray& ray);

    // React to a touch. The ray leads from the camera through the touched point.
    void CheckGotoShake(const base::Ray& ray);
    void CheckGotoDraw(const base::Ray& ray);  // sends "MouseUp"
    void CheckGotoBreak(const base::Ray& ray);

    void GotoDouDong();  // sends "MouseDown"
    void GotoBreak() { GotoSongShou(); }
    void GotoTag(const std::string& tag);
    virtual void GotoSongShou() { GotoTag("songshou"); }

protected:
    void OnUpdate() override;

private:
    // Calls `check` with the ray from the cinema's camera through the position. Does nothing without a camera.
    void Touch(const base::Vector2& position, void (ProcessModel::*check)(const base::Ray&));
};

class ProcessModelMore : public ProcessModel {
public:
    void GotoSongShou() override { GotoTag("songshou_more"); }
};

}  // namespace Cinema
