/*
 * Turns touches and pointer presses into events of the cinema. OnUpdate() picks a check that fits
 * the press or release, Touch() calls it with a ray from the cinema's camera, and the check sends
 * "MouseDown" or "MouseUp" if the ray hits a touchable object. Jumps to tags take another way:
 * they run the command "GotoTag" of the cinema.
 */
#include "cinema/behaviours/process_model.h"

#include "engine/canvas/raycaster.h"
#include "engine/input.h"
#include "engine/physics.h"

namespace Cinema {

using namespace engine;

void ProcessModel::OnUpdate() {
    if (!GetCinemaUnit()) return;
    if (Input::HasTouchScreen()) {
        if (Input::Touches().empty()) return;
        // Only the first touch counts, and while it rests nothing is sent.
        const engine::Touch& touch = Input::Touches()[0];
        if (touch.phase == TouchPhase::Began)
            Touch(touch.position, &ProcessModel::CheckGotoShake);
        else if (touch.phase != TouchPhase::Stationary)
            Touch(touch.position, &ProcessModel::CheckGotoDraw);
        // Leaves before the pointer is examined, so that one touch isn't handled a second time as
        // a press of the pointer.
        return;
    }
    if (Input::WentDown(Input::POINTER)) Touch(Input::PointerPosition(), &ProcessModel::CheckGotoShake);
    if (Input::WentUp(Input::POINTER)) Touch(Input::PointerPosition(), &ProcessModel::CheckGotoDraw);
}

void ProcessModel::Touch(const base::Vector2& position, void (ProcessModel::*check)(const base::Ray&)) {
    auto unit = GetCinemaUnit();  // may be null: a press can end the cinema, and the release follows in the same frame
    const Camera* camera = unit ? unit->GetCamera() : nullptr;
    if (camera) (this->*check)(camera->ScreenRay({position, 0}));
}

void ProcessModel::CheckGotoShake(const base::Ray& ray) {
    if (CheckTouchMesh(ray)) GotoDouDong();
}

void ProcessModel::CheckGotoDraw(const base::Ray& ray) {
    auto unit = GetCinemaUnit();
    if (unit && CheckTouchMesh(ray)) unit->evtNotify.Notify("MouseUp");
}

void ProcessModel::CheckGotoBreak(const base::Ray& ray) {
    // Reacts to a miss, unlike the other checks. A pointer over the interface counts as a miss,
    // too.
    if (!CheckTouchMesh(ray)) GotoSongShou();
}

bool ProcessModel::CheckTouchMesh(const base::Ray& ray) {
    constexpr float REACH = 300;
    const int layer = SceneObject::LayerByName("Touch");
    // A negative layer has to be ruled out before the shift. Layer 8, for example, gives the mask
    // 1 << 8 = 256.
    return layer >= 0 && GraphicRaycaster::RaycastAll(Input::PointerPosition()).empty() &&
           Physics::Raycast(ray, REACH, 1 << layer);
}

void ProcessModel::GotoDouDong() {
    if (auto unit = GetCinemaUnit()) unit->evtNotify.Notify("MouseDown");
}

void ProcessModel::GotoTag(const std::string& tag) {
    if (auto unit = GetCinemaUnit()) unit->cmdParse.ExeCmd("GotoTag", {tag});
}

DESCRIBE(ProcessModel, "Cinema.ProcessModel") {
    type.base<CinemaBehaviour>();
    MEMBERS(GotoDouDong, GotoBreak, GotoTag, GotoSongShou);
}
DESCRIBE(ProcessModelMore, "Cinema.ProcessModelMore") {
    type.base<ProcessModel>();
}

}  // namespace Cinema
