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
        const Touch& touch = Input::Touches()[0];
        if (touch.phase == TouchPhase::Began)
            Press(touch.position);
        else if (touch.phase != TouchPhase::Stationary)
            MoveOrRelease(touch.position);
        return;
    }
    if (Input::WentDown(Input::POINTER)) Press(Input::PointerPosition());
    if (Input::WentUp(Input::POINTER)) MoveOrRelease(Input::PointerPosition());
}

void ProcessModel::Press(const base::Vector2& position) {
    if (IsTouched(position)) GotoDouDong();
}

void ProcessModel::MoveOrRelease(const base::Vector2& position) {
    if (IsTouched(position)) GetCinemaUnit()->evtNotify.Notify("MouseUp");
}

bool ProcessModel::IsTouched(const base::Vector2& position) const {
    auto unit = GetCinemaUnit();
    const Camera* camera = unit ? unit->GetCamera() : nullptr;
    return camera && CheckTouchMesh(camera->ScreenRay({position, 0}));
}

bool ProcessModel::CheckTouchMesh(const base::Ray& ray) {
    constexpr float REACH = 300;
    const int layer = SceneObject::LayerByName("Touch");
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
    type.method("GotoDouDong", &ProcessModel::GotoDouDong).method("GotoBreak", &ProcessModel::GotoBreak);
    type.method("GotoTag", &ProcessModel::GotoTag).method("GotoSongShou", &ProcessModel::GotoSongShou);
}
DESCRIBE(ProcessModelMore, "Cinema.ProcessModelMore") {
    type.base<ProcessModel>();
}

}  // namespace Cinema
