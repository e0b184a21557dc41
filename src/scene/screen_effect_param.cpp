/*
 * Sets fields of a camera's components from values authored as text. Deserialize picks the camera
 * and turns names and texts into types, fields and typed values; Apply writes these to the
 * components and adds a component that the camera lacks. Lerp builds its result from the resolved
 * data of two sets, so applying a blend parses nothing. It also keeps the components it finds in
 * the target set, which spares later blends the search.
 */
#include "scene/screen_effect_param.h"

#include "base/color.h"
#include "base/describe.h"
#include "base/json.h"
#include "core/world_picture.h"
#include "engine/graphics/camera.h"
#include "engine/scene.h"

using namespace base;
using engine::Component;

// The choice is kept while camera_ is set, even if the main camera is no longer seen. Without a
// camera, the next call searches again.
void ScreenEffectParam::SearchCamera() {
    if (camera_) return;
    const engine::Camera* main = engine::Camera::Main();
    const bool isSeen = main && main->cullingMask != 0 && WorldPicture::Instance().IsSeen();
    camera_ = isSeen ? &main->GetObject() : engine::Scene::FindByTag("PreviewCamera");
}

// Finds the field and converts the text to the field's type. This happens only once, because the value is applied in
// many frames. An unknown field or an invalid value is logged, and ignored from then on.
static void Resolve(ValueWrapper& value, const Type& type) {
    const Member* field = type.FindMember(value.FieldName);
    try {
        if (!field || field->kind != MemberKind::Field || !field->set)
            throw std::runtime_error("there is no such field");
        const Json json = ParseJson(value.Value, value.FieldName);
        // The text is converted by writing it to the field of a temporary component and reading it
        // back in the field's own type.
        const std::unique_ptr<Living> sample{type.make ? type.make() : nullptr};
        if (!sample) throw std::runtime_error("nobody can make such a component");
        // dynamic_cast to void* gives the start of the whole object. Cast then leads to the class
        // that declares the field, which may be a base class.
        void* owner = type.Cast(dynamic_cast<void*>(sample.get()), *field->owner);
        JsonValues written;
        ValueList typed;
        field->set(owner, written, written.Add(json));
        field->get(owner, typed);
        value.OriginValue = typed[0];
        // Set last, so that it stays null after an exception and Apply skips the value.
        value.Info = field;
    } catch (const std::exception& error) {
        log::Warning(type.Name() + "." + value.FieldName + ": " + error.what());
    }
}

void ScreenEffectParam::Deserialize() {
    SearchCamera();
    if (!Scripts) return;
    for (ScriptWrapper& script : *Scripts) {
        // A script with a type shows that an earlier call has already gone through the list.
        if (script.ScriptType) return;
        const Type* type = Type::Find(script.ScriptName);
        if (!type || !type->Is(Type::Of<Component>())) continue;
        for (ValueWrapper& value : script.Values) Resolve(value, *type);
        script.ScriptType = type;
    }
}

Component* ScreenEffectParam::GetComponent(const Type& type) const {
    if (!camera_) return nullptr;
    Component* found = camera_->Get(type);
    return found ? found : &camera_->Add(type);
}

void ScreenEffectParam::Apply() {
    Deserialize();
    if (!Scripts) return;
    for (const ScriptWrapper& script : *Scripts) {
        if (!script.ScriptType) continue;
        Component* component = script.CacheBehaviour ? script.CacheBehaviour.Get() : GetComponent(*script.ScriptType);
        if (!component) continue;
        component->SetEnabled(script.Enabled);
        for (const ValueWrapper& value : script.Values) {
            if (!value.Info) continue;
            ValueList typed({value.OriginValue});
            value.Info->set(component->GetType().Cast(dynamic_cast<void*>(component), *value.Info->owner), typed, 0);
        }
    }
}

template <class T>
static Value Blend(const Value& left, const Value& right, float rate) {
    ValueList values({left, right});
    Convert<T>::Write(values, Lerp(Convert<T>::Read(values, 0), Convert<T>::Read(values, 1), rate));
    return values[2];
}

static Value ValueLerp(const Value& left, const Value& right, const ValueInfo& type, float rate) {
    if (type.name == "float") return Blend<float>(left, right, rate);
    if (type.type == &Type::Of<Vector3>()) return Blend<Vector3>(left, right, rate);
    if (type.type == &Type::Of<Vector2>()) return Blend<Vector2>(left, right, rate);
    if (type.type == &Type::Of<Color>()) return Blend<Color>(left, right, rate);
    return rate < 0.5f ? left : right;
}

const ScriptWrapper* ScreenEffectParam::GetScriptWrapper(const Type& type) const {
    if (!Scripts) return nullptr;
    auto found =
        std::find_if(Scripts->begin(), Scripts->end(), [&](auto& script) { return script.ScriptType == &type; });
    return found == Scripts->end() ? nullptr : &*found;
}

// Follows the scripts of `to`: one that only `from` has is left out, and one that only `to` has
// takes its target values from the start.
ScreenEffectParam ScreenEffectParam::Lerp(ScreenEffectParam& from, ScreenEffectParam& to, float rate) {
    from.Deserialize();
    to.Deserialize();
    if (!to.Scripts) return from;

    ScreenEffectParam result;
    result.camera_ = from.camera_;
    result.Scripts = std::make_shared<std::vector<ScriptWrapper>>();
    for (ScriptWrapper& target : *to.Scripts) {
        if (!target.ScriptType) continue;
        const ScriptWrapper* source = from.GetScriptWrapper(*target.ScriptType);
        if (!target.CacheBehaviour) target.CacheBehaviour = from.GetComponent(*target.ScriptType);

        ScriptWrapper& blend = result.Scripts->emplace_back();
        blend.ScriptType = target.ScriptType;
        blend.CacheBehaviour = target.CacheBehaviour;
        blend.Enabled = source && rate < 0.5f ? source->Enabled : target.Enabled;
        for (size_t i = 0; i < target.Values.size(); ++i) {
            const ValueWrapper& value = target.Values[i];
            // Values pair up by position, and only if both belong to the same field; otherwise the
            // target's value is used at once. A paired float that goes from 2 to 4 is 2.5 at a
            // rate of 0.25.
            const bool isPaired = source && i < source->Values.size() && source->Values[i].Info == value.Info;
            ValueWrapper& blended = blend.Values.emplace_back();
            blended.Info = value.Info;
            blended.OriginValue = isPaired && value.Info ? ValueLerp(source->Values[i].OriginValue, value.OriginValue,
                                                                     value.Info->value, rate)
                                                         : value.OriginValue;
        }
    }
    return result;
}

DESCRIBE(ValueWrapper, "ValueWrapper") {
    MEMBERS(FieldName, Value);
}
DESCRIBE(ScriptWrapper, "ScriptWrapper") {
    MEMBERS(ScriptName, Values, Enabled);
}
// A null list is read out as an empty one, while the setter always creates a list. Lerp treats the
// two differently: a target without a list gives a copy of `from`, and an empty list gives a
// result without scripts.
DESCRIBE(ScreenEffectParam, "ScreenEffectParam") {
    type.stored(
        "Scripts",
        [](const ScreenEffectParam& param) { return param.Scripts ? *param.Scripts : std::vector<ScriptWrapper>(); },
        [](ScreenEffectParam& param, std::vector<ScriptWrapper> scripts) {
            param.Scripts = std::make_shared<std::vector<ScriptWrapper>>(std::move(scripts));
        });
}
