/*
 * Tells whether the game is back on its main page, and sums up what it shows and holds so that two
 * moments can be compared. WhyNotHome gives the first reason against being home. Sight and Stock
 * gather named numbers, the first about the visible scene and the second about objects, assets and
 * script memory that may pile up. LookAtFigures records poses and animation times, and
 * DoesAnyStandStill needs two such records. The functions read the last drawn frame and the live
 * scene, so frames have to run between two looks.
 */
#include "tests/fuzz/home.h"

#include <fmt/format.h>

#include <regex>

#include "base/value_list.h"
#include "core/game_state.h"
#include "core/world_picture.h"
#include "engine/animation/animation.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/sound_list.h"
#include "engine/canvas/raycaster.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/kept_assets.h"
#include "engine/graphics/light.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/settings.h"
#include "engine/scene.h"
#include "engine/time.h"
#include "engine/world.h"
#include "lua/lua_manager.h"
#include "scene/input/input_manager.h"
#include "scene/take_over.h"
#include "ui/manager.h"

namespace fuzz {

using base::Vector2;
using engine::Camera, engine::SceneObject, engine::Screen, engine::Selectable;
using XUI::XUIManager;

// Turns shares of the screen into pixels: At(0.5, 0.5) on a screen of 1280 x 720 is (640, 360).
Vector2 At(double x, double y) {
    return Vector2(x * Screen::Get().width, y * Screen::Get().height);
}

// Corners 0 and 2 lie diagonally opposite, so their mean is the centre, even of a rotated control.
// The cast requires that the control has a RectTransform.
Vector2 MiddleOf(const Selectable& control) {
    const auto corners = static_cast<engine::RectTransform&>(control.GetTransform()).WorldCorners();
    return Vector2(corners[0] + corners[2]) / 2.0f;
}

// Returns an empty text if a touch in the control's middle would hit the control or something
// inside it. Otherwise it names the object in front, or says "nothing" if the middle can't be hit
// at all, for example outside the screen. Only this one point is tested.
std::string CoverOf(const Selectable& control) {
    const auto hits = engine::GraphicRaycaster::RaycastAll(MiddleOf(control));
    if (hits.empty()) return "nothing";
    const auto& front = hits[0].object->GetTransform();
    return front.IsChildOf(control.GetTransform()) ? "" : front.Path();
}

std::vector<Selectable*> Reached() {
    if (!XUIManager::XUIRoot()) return {};
    auto controls = XUIManager::XUIRoot()->GetAllBelow<Selectable>(false);
    // Keeps the controls that a player could really use now: they accept input and nothing lies
    // over their middle.
    std::erase_if(controls, [](auto* control) { return !control->IsInteractable() || !CoverOf(*control).empty(); });
    return controls;
}

std::string CurrentState() {
    auto state = Client::GameStateManager::Instance().CurrentState();
    return state ? state->Name() : "no state";
}

// An empty text means that the game is at home. The checks go from the game state over the page
// and its controls to cinemas and the map, and the first one that fails gives the answer.
std::string WhyNotHome() {
    if (CurrentState() != "WorldState") return "the state is " + CurrentState();
    const auto page = XUIManager::GetUI("XUIMainCity");
    if (!page->IsOpen()) return "the page is " + XUIManager::CurrentStateName();
    // Controls that don't accept input are checked as well, unlike in Reached, because a cover
    // over them also shows that something is still open.
    for (auto* control : page->XUIObject()->GetAllBelow<Selectable>(false))
        if (auto cover = CoverOf(*control); !cover.empty()) return control->Name() + " is covered by " + cover;
    for (int part = 0; part < int(ClientPart::COUNT); ++part)
        if (TakeOver::Get().Has(ClientPart(part))) return fmt::format("a cinema has part {}", part);
    // The middle of the screen must lead to the map, not to a part of the interface.
    if (Client::Input::InputManager::CheckByPosition(At(0.5, 0.5))) return "";
    return "the map is behind " + engine::GraphicRaycaster::RaycastAll(At(0.5, 0.5))[0].object->GetTransform().Path();
}

// The object's path without numbers, because many objects have numbers in their names.
static std::string KindOf(const SceneObject& object) {
    static const std::regex NUMBER("\\d+");
    // "Page/Item12/Icon3" becomes "Page/Item#/Icon#", so all items of a list share one entry.
    return std::regex_replace(object.GetTransform().Path(), NUMBER, "#");
}

// Adds the component's members that are booleans, numbers, vectors or colours, but not its local position, rotation and
// scale, which may change from frame to frame.
static void AddMembers(Measures& measures, const std::string& kind, engine::Component& component) {
    const base::Object self = base::ObjectOf(&component);
    // Goes up through the base types, so that inherited members count too. They are listed under
    // the component's own type.
    for (auto* type = self.type; type; type = type->FirstBase())
        for (auto& member : type->Members()) {
            const bool isCounted = member.set && (member.value.name == "bool" || member.value.name == "int");
            const bool isMeasured = member.stored && member.floats && !member.name.starts_with("local");
            if (member.IsStatic() || !(isCounted || isMeasured)) continue;
            const std::string name = fmt::format("{} {}.{}", kind, self.type->ShortName(), member.name);
            static const std::regex ITS_OWN("caretPosition|RouletteWheel");  // members that keep what the player did
            if (std::regex_search(name, ITS_OWN)) continue;
            // A base may start at another address than the whole component, and the member's
            // functions expect the address of the type that declares it.
            void* const owner = self.type->Cast(self.address, *type);
            base::ValueList value;
            // Starts as zeros, so parts that the member doesn't have add nothing to the sum.
            float floats[16]{};
            isCounted ? member.get(owner, value) : member.read(owner, floats);
            // Adds up over all objects of one kind, so a change in any of them shows in the total.
            // Floats count by their size, so (3, -3) gives 6 instead of cancelling out.
            double& sum = measures[name];
            if (isCounted)
                sum += value.Kind(0) == base::ValueKind::Boolean ? value.ReadBoolean(0) : value.ReadNumber(0);
            for (float part : floats) sum += std::abs(part);
        }
}

Measures Sight() {
    const auto& settings = engine::RenderSettings::Get();
    const auto* eye = Camera::Main();
    const auto* sun = engine::Scene::Find("Sun");
    const auto& sounds = engine::Sound::LastFrame();
    // Camera, sun and sounds may be missing and then count as 0, so their loss shows as a
    // difference instead of stopping the look.
    Measures measures = {
        {"time scale", engine::Time::Scale()},
        {"frozen", !WorldPicture::Instance().IsCameraFree()},
        {"fog", settings.fog},
        {"fog's colour", settings.fogColor.g},
        {"ambient light", settings.ambientSkyColor.g},
        {"sky", bool(settings.skybox)},
        {"sunlight", sun ? sun->Get<engine::Light>()->intensity : 0},
        {"sun's height", sun ? sun->GetTransform().Forward().y : 0},
        {"lights", engine::Light::All().size()},
        {"cameras", Camera::All().size()},
        {"ears", engine::AudioListener::All().size()},
        {"layers seen", eye ? eye->cullingMask : 0},
        {"lens", eye ? eye->fieldOfView : 0},
        {"sounds", sounds.size()},
        {"music's volume", sounds.empty() ? 0 : sounds[0].volume},
    };
    // These objects aren't compared: the map's objects come and go with the view, some others are created at their
    // first use, and lists stay where the player has scrolled them.
    static const std::regex OTHERS(
        "Worldmap|Weather|^Sounds|^DynamicTexture|^AsyncManager|^XUIWidgetPool$|Guide|/Caret$|"
        "/List/Content");
    engine::Scene::Walk([&](SceneObject& object) {
        const std::string kind = KindOf(object);
        // The search covers the whole path, so what lies below "Worldmap" or "/List/Content" is
        // left out along with it.
        if (std::regex_search(kind, OTHERS)) return true;
        ++measures["objects: " + kind];
        for (auto* component : object.GetAll<engine::Component>()) AddMembers(measures, kind, *component);
        return true;
    });
    for (auto* control : Reached()) ++measures["reached: " + control->Name()];
    return measures;
}

Figures LookAtFigures() {
    Figures figures;
    for (auto& command : engine::Graphics::LastFrame()) {
        const auto* draw = std::get_if<engine::DrawCommand>(&command);
        // One command can draw several figures, whose bones follow each other in pose. With 60
        // entries and 2 others, each of the three figures has 20. Commands without bones give 0
        // and are skipped, as the loop below couldn't advance.
        const size_t bones = draw ? draw->pose.size() / (draw->others.size() + 1) : 0;
        for (size_t i = 0; bones > 0 && i < draw->pose.size(); i += bones)
            figures.drawn.emplace(reinterpret_cast<const char*>(&draw->pose[i]), bones * sizeof draw->pose[i]);
    }
    // Keeps the time of looping clips at full weight only, since a clip that plays once may
    // rightly come to rest.
    for (auto* player : engine::Animation::All())
        for (auto& name : player->ClipNames())
            if (auto state = player->State(name); state->weight == 1 && state->wrapMode == engine::AnimationWrap::Loop)
                figures.times[player] = state->time;
    return figures;
}

// Counts the figures drawn with exactly the same bones as before and takes off one for each
// skinned renderer that has an excuse: no looping clip in both records, or a clip whose time
// hasn't moved. With 3 unchanged figures and 2 excused renderers, 1 is left, which stands still
// although its animation goes on.
bool DoesAnyStandStill(const Figures& before, const Figures& now) {
    auto still = std::ranges::count_if(now.drawn, [&](auto& figure) { return before.drawn.contains(figure); });
    for (auto* renderer : engine::Renderer::All()) {
        const auto* player = renderer->GetObject().GetAbove<engine::Animation>();
        const auto then = before.times.find(player), time = now.times.find(player);
        const bool goesOn = then != before.times.end() && time != now.times.end() && then->second != time->second;
        if (dynamic_cast<engine::SkinnedMeshRenderer*>(renderer) && !goesOn) --still;
    }
    return still > 0;
}

Measures Stock() {
    Measures stock;
    const auto& world = engine::World::Get();
    for (auto* trees : {&world.roots, &world.templates})
        for (auto* root : *trees)
            root->GetObject().Walk(true, [&](SceneObject& object) {
                // Live objects and templates are counted apart, so a leak shows on which side it
                // grows.
                ++stock[(trees == &world.roots ? "objects: " : "templates: ") + KindOf(object)];
                return true;
            });
    for (auto& [asset, owned] : engine::KeptAssets::Get().all) ++stock["assets: " + asset->Name()];
    // Garbage is collected first, so that only memory still in use is counted.
    LuaManager::Instance().Collect();
    // The shift divides by 32768 and rounds down: 100000 bytes count as 3. Small variations
    // therefore seldom show.
    if (auto lua = LuaManager::Instance().Lua()) stock["32 kB of the scripts"] = double(lua->MemoryInUse() >> 15);
    return stock;
}

}  // namespace fuzz
