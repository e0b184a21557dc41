// Scene templates: trees of objects with the data of their components, as JSON. The class descriptions define the
// fields.
//
//   { "name": "Tree", "tag": "", "layer": "Default", "active": true,
//     "position": [0, 1, 0], "euler": [0, 90, 0], "scale": [1, 1, 1],
//     "components": [ { "type": "MeshRenderer", "material": {"$asset": "materials/bark"} },
//                     { "type": "TweenPosition", "enabled": false, "target": {"$path": "Crown/Top"} } ],
//     "children": [ ... ] }
//
// {"$path": "Crown/Top"} refers to an object of the template by its path from the template's root ("" is the root). For
// a field that holds a component, it refers to the object's component of that class. To choose another class, name it
// beside the path: {"$path": "Crown/Top", "component": "TweenPosition"}. {"$asset": "..."} refers to an asset.
//
// An object below another one can be a copy of a template, changed by the keys beside "$asset":
// {"$asset": "models/tree", "position": [4, 0, 2]}. A layer applies to the whole copy.
#pragma once

#include "base/json.h"
#include "engine/scene_object.h"

namespace engine {

// Builds the tree outside the scene, to be cloned or to enter the scene itself. Unknown components and fields are left
// out with a line in the log, since they may come from another version. Anything else that is wrong (a value of the
// wrong type, a reference that leads nowhere) fails with a text that names the template and the place.
SceneObject& BuildTemplate(const base::Json& json, const std::string& name);

// Builds the objects of a scene, {"objects": [templates...]}, outside the scene. Paths in references begin at the
// scene's root.
std::vector<Ref<SceneObject>> BuildScene(const base::Json& json, const std::string& name);

// Logs the fields of a document that the type, or the types of its fields, don't have. `place` begins each message.
void LogUnknownFields(const base::Json& record, const base::Type& type, const std::string& place);

}  // namespace engine
