// Settings of the screen effects on the scene's camera, as a part of a lighting set (LightParam). Effects and their
// fields are given by name, so that the settings can control any component.
#pragma once

#include "base/value_list.h"
#include "engine/component.h"

// The value of one field.
struct ValueWrapper {
    std::string FieldName;
    std::string Value;  // as JSON text

    const base::Member* Info = nullptr;  // the field; nullptr until it is found
    base::Value OriginValue;             // `Value` in the field's type; in the result of Lerp, the blended value
};

// The values of one component.
struct ScriptWrapper {
    std::string ScriptName;  // name of its class
    std::vector<ValueWrapper> Values;
    bool Enabled = false;

    const base::Type* ScriptType = nullptr;  // the class; nullptr until it is found
    base::Ref<engine::Component> CacheBehaviour;
};

struct ScreenEffectParam {
    // Shared by all copies. Lerp blends a field only if it has the same index in the `Values` of `from` and `to`;
    // otherwise it takes the value of `to`.
    std::shared_ptr<std::vector<ScriptWrapper>> Scripts;

    // Applies the values to the camera's components. Adds missing components to it.
    void Apply();
    // Returns `from` if `to` has no `Scripts`. The result leaves out components that only `from` names, so applying it
    // doesn't change them.
    static ScreenEffectParam Lerp(ScreenEffectParam& from, ScreenEffectParam& to, float rate);

private:
    void Deserialize();
    void SearchCamera();
    engine::Component* GetComponent(const base::Type& type) const;
    const ScriptWrapper* GetScriptWrapper(const base::Type& type) const;

    base::Ref<engine::SceneObject> camera_;
};
