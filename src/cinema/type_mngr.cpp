/*
 * Keeps the list of classes whose members tracks can animate, and turns a member's name into the
 * type of track for it. A lookup goes from the class's name to its ClassInfo, then to
 * FindParamType(), which tries the listed methods first and the class description second. For the
 * description, KindOf() maps the type of the member's value to a track type. The constructor lists
 * the engine's classes, and Register() adds more to the same list.
 */
#include "cinema/type_mngr.h"

#include "base/color.h"
#include "cinema/file/data_type.h"
#include "engine/animation/animation.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/texture.h"
#include "engine/particles/particle_system.h"
#include "engine/scene_object.h"

namespace Cinema {

using namespace base;
using namespace engine;

namespace {

int32_t KindOf(const ValueInfo& value) {
    using namespace DataType;
    static const std::unordered_map<std::string_view, int32_t> PLAIN = {
        {"int", PROPERTY_REFLECT_INT},
        {"float", PROPERTY_REFLECT_FLOAT},
        {"bool", PROPERTY_REFLECT_BOOL},
        {"string", PROPERTY_REFLECT_STRING},
    };
    static const std::unordered_map<const Type*, int32_t> CLASSES = {
        {&Type::Of<Vector2>(), PROPERTY_REFLECT_VEC2},
        {&Type::Of<Vector3>(), PROPERTY_REFLECT_VEC3},
        {&Type::Of<Quaternion>(), PROPERTY_REFLECT_QUAT},
        {&Type::Of<Color>(), PROPERTY_REFLECT_COLOR},
        {&Type::Of<SceneObject>(), PROPERTY_REFLECT_OBJECT},
        {&Type::Of<Transform>(), PROPERTY_REFLECT_TRANSFORM},
        {&Type::Of<AudioClip>(), PROPERTY_REFLECT_AUDIOCLIP},
        {&Type::Of<AnimationClip>(), PROPERTY_REFLECT_ANIMATIONCLIP},
        {&Type::Of<Texture>(), PROPERTY_REFLECT_TEXTURE},
    };
    // Plain values are recognised by their name alone, before `type` is looked at.
    if (auto found = PLAIN.find(value.name); found != PLAIN.end()) return found->second;
    // A list of Vector3 has the type Vector3 but another name, so it ends here and isn't taken for
    // a single vector.
    if (!value.type || value.name != value.type->Name()) return NONE;  // for a list, `type` is its elements' type
    // Enumerations share one track type, so they need no entries in CLASSES.
    if (value.type->IsEnum()) return PROPERTY_REFLECT_ENUM;
    auto found = CLASSES.find(value.type);
    return found == CLASSES.end() ? NONE : found->second;
}

}  // namespace

const Member* ClassInfo::FindMember(std::string_view member) const {
    const Member* found = type->FindMember(member);
    const bool isHidden = std::find(hidden.begin(), hidden.end(), member) != hidden.end();
    // Besides being visible, a member must hold data and have both a getter and a setter.
    const bool isUsable = found && !isHidden &&
                          (found->kind == MemberKind::Field || found->kind == MemberKind::Property) && found->get &&
                          found->set && !found->Has("Obsolete");
    return isUsable ? found : nullptr;
}

std::optional<int32_t> ClassInfo::FindParamType(std::string_view member) const {
    // Methods come before FindMember(), so a hidden member can still have a track. Transform hides
    // "localRotation", but the method "Rotation" has it as internal name, and so the result is
    // PROPERTY_TRANSFORM_ROTATION.
    for (auto& method : methods)
        if (method.internalName == member || method.name == member) return method.paramType;
    // A member whose value has no track type gives NONE here, unlike an unknown member, which
    // gives nullopt.
    if (const Member* found = FindMember(member)) return KindOf(found->value);
    return std::nullopt;
}

TypeMngr& TypeMngr::Instance() {
    static TypeMngr one;
    return one;
}

// Each method lists its name, its internal name and its track type. The last list of a class, if
// there is one, holds the hidden members.
TypeMngr::TypeMngr() {
    using namespace DataType;
    classes_.push_back({&Type::Of<Animation>(), "动作", {{"PlayClip", "PlayClip", PROPERTY_ANIMATION_PLAY}}});
    classes_.push_back(
        {&Type::Of<AudioSource>(),
         "声音",
         {{"complexaudio", "complexaudio", PROPERTY_AUDIO_PLAY}, {"volume", "volume", PROPERTY_AUDIO_VOLUME}},
         {"enabled", "tag", "name", "useGUILayout", "hideFlags"}});
    classes_.push_back(
        {&Type::Of<ParticleSystem>(), "粒子系统", {{"ParticleSystem", "ParticleSystem", PROPERTY_PARTICLE_PLAY}}});
    classes_.push_back({&Type::Of<Transform>(),
                        "变换",
                        {{"Enable", "ObjEnable", PROPERTY_TRANSFORM_ENABLE},
                         {"Layer", "layer", PROPERTY_TRANSFORM_LAYER},
                         {"Position", "localPosition", PROPERTY_TRANSFORM_POSITION},
                         {"Parent", "parent", PROPERTY_TRANSFORM_PARENT},
                         {"Rotation", "localRotation", PROPERTY_TRANSFORM_ROTATION},
                         {"Zoom", "localScale", PROPERTY_TRANSFORM_ZOOM}},
                        {"eulerAngles", "localEulerAngles", "right", "up", "forward", "localRotation", "hasChanged",
                         "hierarchyCapacity", "hideFlags", "position", "rotation"}});
}

ClassInfo& TypeMngr::InfoOf(const Type& type) {
    auto known = std::find_if(classes_.begin(), classes_.end(), [&](auto& each) { return each.type == &type; });
    // A deque doesn't move its elements when it grows at the end, so pointers from FindClassInfo()
    // stay valid after later registrations.
    return known != classes_.end() ? *known : classes_.emplace_back(ClassInfo{&type, "", {}});
}

void TypeMngr::Register(const Type& type) {
    InfoOf(type);
}

void TypeMngr::Register(const Type& type, ClassInfo::Method method) {
    // Names aren't compared with those already listed. If two methods share a name,
    // FindParamType() uses the one that was registered first.
    InfoOf(type).methods.push_back(std::move(method));
}

const ClassInfo* TypeMngr::FindClassInfo(std::string_view className) const {
    for (auto& each : classes_)
        if (each.type->ShortName() == className) return &each;
    return nullptr;
}

const ClassInfo* TypeMngr::FindClassInfoByName(std::string_view displayName) const {
    for (auto& each : classes_)
        if (!each.displayName.empty() && each.displayName == displayName) return &each;
    return nullptr;
}

}  // namespace Cinema
