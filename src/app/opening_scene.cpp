/*
 * Turns a scene's name into a file and loads that file into the engine. OpenScene reads the JSON,
 * appends the interface's objects if the scene has a world map, hands the merged result to the
 * engine and then sets sky and fog. Paths are relative to the host's data folder, both in
 * FindScene's result and in OpenScene's argument.
 */
#include "app/opening_scene.h"

#include <fmt/ranges.h>

#include <filesystem>
#include <set>

#include "base/json.h"
#include "engine/assets/assets.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/graphics/settings.h"
#include "engine/scene.h"

namespace Client {

std::string FindScene(const std::string& name) {
    const std::filesystem::path data = engine::Current().GetHost().DataFolder();
    if (std::filesystem::is_regular_file(data / name)) return name;
    std::set<std::string> known;
    for (const auto& file : std::filesystem::directory_iterator(data / "scenes")) known.insert(file.path().stem());
    // These two can't be opened by their short names, though a path such as
    // "scenes/interface.json" passes the check for a regular file above.
    for (const char* part : {"interface", "layers"}) known.erase(part);
    if (!known.contains(name))
        throw std::invalid_argument(
            fmt::format("There is no scene \"{}\"; there are {}", name, fmt::join(known, ", ")));
    return "scenes/" + name + ".json";
}

static base::Json ReadScene(const std::string& file) {
    return base::ParseJson(engine::Files::Read(engine::Current().GetHost().DataFolder() + "/" + file), file);
}

static void SetMood() {
    auto& settings = engine::RenderSettings::Get();
    settings.skybox = dynamic_cast<engine::Material*>(&engine::Assets::Load("materials/sky"));
    settings.fog = true;
    settings.fogMode = engine::FogMode::Linear;
    settings.fogColor = {0.74f, 0.85f, 0.94f};
    settings.fogStartDistance = 20;
    // Linear fog grows evenly between the two distances: none up to 20, half at 50, full from 80
    // on.
    settings.fogEndDistance = 80;
}

static bool HasMap(const base::Json& scene) {
    // A scene without "objects" makes at() throw, while an object without "components" is skipped.
    for (const base::Json& object : scene.at("objects"))
        for (const base::Json& component : object.value("components", base::Json::array()))
            if (component.value("type", "") == "WorldMapEntry") return true;
    return false;
}

bool OpenScene(const std::string& file) {
    base::Json scene = ReadScene(file);
    const bool hasGame = HasMap(scene);
    if (hasGame) {
        const base::Json interface = ReadScene(INTERFACE);
        for (const base::Json& object : interface.at("objects")) scene.at("objects").push_back(object);
    }
    engine::Scene::Load(scene, file);
    SetMood();
    return hasGame;
}

}  // namespace Client
