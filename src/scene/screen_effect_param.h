// Values for the effects on the scene's camera. Effects and their fields are known by name only, so that a lighting set
// can drive any component there is.
#pragma once

#include "base/value_list.h"
#include "engine/component.h"

// The value of one field.
struct ValueWrapper {
    std::string FieldName;
    std::string Value;  // as JSON text

    const base::Member* Info = nullptr;  // the field, once it is found
    base::Value OriginValue;             // the value as the field has it, or a blend of two
};

// One component.
struct ScriptWrapper {
    std::string ScriptName;  // its class
    std::vector<ValueWrapper> Values;
    bool Enabled = false;

    const base::Type* ScriptType = nullptr;  // the class, once it is found
    base::Ref<engine::Component> CacheBehaviour;
};

struct ScreenEffectParam {
    // Copies share it. Sets that name the same class list its fields in the same order.
    std::shared_ptr<std::vector<ScriptWrapper>> Scripts;

    // Finds the components, or adds them to the camera, and gives them their values.
    void Apply();
    // Without a list in `to`, all stays as in `from`. What only `from` names keeps what it was given last.
    static ScreenEffectParam Lerp(ScreenEffectParam& from, ScreenEffectParam& to, float rate);

private:
    void Deserialize();
    void SearchCamera();
    engine::Component* GetComponent(const base::Type& type) const;
    const ScriptWrapper* GetScriptWrapper(const base::Type& type) const;

    base::Ref<engine::SceneObject> camera_;
};
