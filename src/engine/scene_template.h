// Scene templates: trees of objects with their components' data, written as JSON over the class descriptions.
//
//   { "name": "Tree", "tag": "", "layer": "Default", "active": true,
//     "position": [0, 1, 0], "euler": [0, 90, 0], "scale": [1, 1, 1],
//     "components": [ { "type": "MeshRenderer", "material": {"$asset": "materials/bark"} },
//                     { "type": "TweenPosition", "enabled": false, "target": {"$path": "Crown/Top"} } ],
//     "children": [ ... ] }
//
// {"$path": "Crown/Top"} refers to an object of the template by its path from the template's root ("" is the root);
// with "component" beside it, to that component. {"$asset": "..."} refers to an asset.
#pragma once

#include "base/json.h"
#include "engine/scene_object.h"

namespace engine {

// Makes the objects below `parent`. Anything wrong (an unknown component or field, a value of another kind, a reference
// into nowhere) fails with a text that names the template and the place, and the scene stays as it was.
SceneObject& BuildTemplate(const base::Json& json, const std::string& name, Transform* parent = nullptr);

// How {"$asset": "path"} is found. The asset room fills it in.
using AssetFinder = std::function<base::Object(const std::string& path, const base::Type* wanted)>;
void SetAssetFinder(AssetFinder finder);

}  // namespace engine
