/*
 * Connects the values of keys with members of components, found by name. Bind() must succeed
 * before anything is read or written: it looks up the class, then the member, then the component
 * on the object. ReadMember() turns a member into a key's value, and WriteMember() does the
 * reverse. Objects are stored as names and paths, which are looked up again on writing.
 */
#include "cinema/tracks/reflect_node.h"

#include "base/format.h"
#include "cinema/cinema_unit.h"
#include "cinema/type_mngr.h"
#include "engine/animation/animation_clip.h"
#include "engine/audio/audio_clip.h"
#include "engine/graphics/texture.h"

namespace Cinema {

using namespace base;
using engine::SceneObject, engine::Transform;

bool MemberAccess::Bind(const Transform* object, const TrackData& track) {
    // Cleared first, so that after a failed Bind() this object tests as false and ReflectNode
    // neither reads nor writes.
    component_ = nullptr;
    if (!object) return false;
    const ClassInfo* info = TypeMngr::Instance().FindClassInfo(track.ComponentName());
    if (!info) {
        log::Error("找不到正确的 ClassInfo : " + track.ComponentName());
        return false;
    }
    member_ = info->FindMember(track.MethodName());
    if (!member_) {
        log::Error("Not find reflection info : " + track.MethodName());
        return false;
    }
    directType_ = member_->write ? member_->floats : nullptr;
    component_ = object->GetObject().Get(*info->type);
    if (!component_) return false;
    // dynamic_cast<void*> gives the start of the whole object, whatever its bases. From there,
    // Cast() finds the part of the class that owns the member.
    self_ = component_->GetType().Cast(dynamic_cast<void*>(component_.Get()), *member_->owner);
    return true;
}

// Enumerations

bool ReadMember(const MemberAccess& member, EnumParamData& param, const CinemaUnit&) {
    param.mTypeName = member.MemberType()->Name();
    param.mVal = member.Get<int32_t>();
    return true;
}

void WriteMember(MemberAccess& member, const EnumParamData& param, const CinemaUnit&) {
    member.Set(param.mVal);
}

// Objects of the cinema, stored as the actor's name and the path below it

namespace {

enum class Actor { Outermost, Innermost };

// Walks up from the object and collects the path on the way. If actor B hangs on A/arm, the object
// hand below B is named A with "arm/B/hand" as Outermost, and B with "hand" as Innermost. Without
// an actor above, `param` stays as it was.
template <Actor WANTED>
void NameObject(const Transform* object, ObjectParamData& param, const CinemaUnit& unit) {
    std::string path;
    for (const Transform* at = object; at; at = at->Parent()) {
        for (auto& actor : unit.ActorNodes()) {
            if (actor->GetTransform() != at) continue;
            param.mActorName = actor->Name();
            param.mGoPath = path;
            if (WANTED == Actor::Innermost) return;
            break;
        }
        path = path.empty() ? at->Name() : at->Name() + "/" + path;
    }
}

}  // namespace

bool ReadMember(const MemberAccess& member, ObjectParamData& param, const CinemaUnit& unit) {
    auto* object = member.Get<SceneObject*>();
    NameObject<Actor::Outermost>(object ? &object->GetTransform() : nullptr, param, unit);
    return true;
}

bool ReadMember(const MemberAccess& member, TransformParamData& param, const CinemaUnit& unit) {
    NameObject<Actor::Innermost>(member.Get<Transform*>(), param, unit);
    return true;
}

namespace {

// The actor's own object stands in if FindObject() finds nothing. Without such an actor, the
// member is set to null.
Transform* FindObjectOrActor(const ObjectParamData& param, const CinemaUnit& unit) {
    if (Transform* found = unit.FindObject(param)) return found;
    const ActorNode* actor = unit.FindActor(param.mActorName);
    return actor ? actor->GetTransform() : nullptr;
}

}  // namespace

void WriteMember(MemberAccess& member, const ObjectParamData& param, const CinemaUnit& unit) {
    Transform* found = FindObjectOrActor(param, unit);
    member.Set<SceneObject*>(found ? &found->GetObject() : nullptr);
}

void WriteMember(MemberAccess& member, const TransformParamData& param, const CinemaUnit& unit) {
    member.Set<Transform*>(FindObjectOrActor(param, unit));
}

// Assets. When the cinema ends, the member doesn't get its old asset back: an AssetParamData can only hold the ID of
// one of the cinema's own resources.

bool ReadMember(const MemberAccess&, AssetParamData&, const CinemaUnit&) {
    // On false, StartPlay() drops its origin, so EndPlay() writes nothing back.
    return false;
}

void WriteMember(MemberAccess& member, const AssetParamData& param, const CinemaUnit& unit) {
    Living* asset = unit.GetAsset(param.mAssetID);
    // A resource of another type counts as missing: the member is set to null.
    bool fits = asset && ObjectOf(asset).type->Is(*member.MemberType());
    member.Set<Living*>(fits ? asset : nullptr);
}

}  // namespace Cinema
