/*
 * Shows a model that loads in the background, and draws pictures projected onto its surface.
 * Setters store the wanted state and call an Apply method, which does nothing until the object
 * exists; OnLoaded then clones the object and runs all of them, so scripts may set up a model
 * before it has loaded. Changes of place also go to ModelManager, together with a bounding box.
 * Projectors draw the model's meshes again with their own material, using the places that were
 * recorded at loading.
 */
#include "worldmap/scene/model.h"

#include "audio/world_sounds.h"
#include "base/describe.h"
#include "base/format.h"
#include "engine/animation/animation.h"
#include "engine/animation/skinned_mesh_renderer.h"
#include "engine/graphics/drawing.h"
#include "framework/tween/base_tweener.h"
#include "worldmap/data/hex.h"
#include "worldmap/scene/model_manager.h"

using Framework::ResourceManager;
using namespace engine;

namespace Worldmap {

const base::Color Model::DEFAULT_TINT_COLOR(1, 1, 1, 0.1f);

Model::Model(const std::string& path) {
    resource_ = ResourceManager::Instance().LoadAsync(path, {this, &Model::OnLoaded});
}

void Model::OnLoaded(Framework::ResourceRef resource) {
    auto* original = dynamic_cast<SceneObject*>(resource->Asset());
    // After this error object_ stays null, so the Apply methods keep returning early and the model
    // stays without an object.
    if (!original) return base::log::Error(base::Format("无效的大地图模型资源: {0}", resource->Path()));
    // If scripts have destroyed the root, `root_->` throws. Root() would return a null pointer.
    object_ = &original->Clone(&ModelManager::Instance().root_->GetTransform());
    disableCulling_ = object_->Tag() == "DisableCulling";
    if (disableCulling_) ModelManager::Instance().neverCulled_.push_back(shared_from_this());
    // The parts must be found before the calls below, since the bounding box, visibility and tint
    // all work on renderers_.
    FindParts();
    ApplyName();
    ApplyTransform();
    ApplyVisible();
    ApplyAnimations();
    ApplyTween();
    ApplyTintColor();
    ApplyAudio();
}

void Model::FindParts() {
    for (Renderer* renderer : object_->GetAllBelow<Renderer>(false)) renderers_.emplace_back(renderer);
    for (Collider* collider : object_->GetAllBelow<Collider>(false)) colliders_.emplace_back(collider);
    // Places are stored relative to the root, so DrawProjectors only needs the root's current
    // matrix. They are taken once: a child that moves within the object later doesn't change its
    // entry.
    base::Matrix4 toRoot = object_->GetTransform().WorldToLocal();
    for (MeshFilter* filter : object_->GetAllBelow<MeshFilter>(false))
        parts_.push_back({filter->mesh, toRoot * filter->GetTransform().LocalToWorld()});
}

void Model::Unload() {
    if (object_) object_->Destroy();
    // The clone is destroyed before its resource is given back. The member is null afterwards, so
    // the same resource isn't given back twice.
    ResourceManager::Instance().Unload(std::exchange(resource_, nullptr));
}

void Model::SetName(const std::string& name) {
    name_ = name;
    ApplyName();
}
void Model::ApplyName() {
    // An empty name means that none was set, and the clone keeps its own.
    if (object_ && !name_.empty()) object_->SetName(name_);
}

void Model::SetTransform(const base::Vector3& position, const base::Quaternion& rotation, const base::Vector3& scale) {
    // This comparison has to come before the new values are stored. A shown object is measured
    // again at each call, a hidden one only if its rotation or scale differs.
    const bool hasOnlyMoved = rotation == rotation_ && scale == scale_;
    const base::Vector3 way = position - std::exchange(position_, position);
    rotation_ = rotation;
    scale_ = scale;
    if (!object_ || shownVisible_ || !hasOnlyMoved) return ApplyTransform();
    // If a hidden object only moves, its bounding box moves along, because measuring it again takes time.
    PlaceObject();
    // From x = 10 to x = 12, `way` is 2, and the centre of the box shifts by 2 while its size
    // stays.
    aabb_.center += way;
    ModelManager::Instance().Place(*this);
}

// Only solid renderers count for the model's bounding box and take its tint: sprites, lines and particles don't.
static bool IsSolid(Renderer* renderer) {
    // A null pointer fails both casts, so callers can pass one without checking it first.
    return dynamic_cast<MeshRenderer*>(renderer) || dynamic_cast<SkinnedMeshRenderer*>(renderer);
}

void Model::PlaceObject() {
    Transform& place = object_->GetTransform();
    place.SetPosition(position_);
    place.SetRotation(rotation_);
    place.SetLocalScale(scale_);
}

void Model::ApplyTransform() {
    if (!object_) return;
    PlaceObject();
    // The object is placed first, because the renderers' bounds depend on it. The box starts as a
    // point at the position and always contains it: with the position at x = 10 and a renderer
    // from 11 to 13, it spans 10 to 13. Without solid renderers it remains a point.
    aabb_ = {position_, {}};
    for (auto& renderer : renderers_)
        if (IsSolid(renderer.Get())) aabb_.Encapsulate(renderer->Bounds());
    ModelManager::Instance().Place(*this);
}

void Model::SetVisible(bool visible) {
    visible_ = visible;
    ApplyVisible();
}
void Model::SetInternalVisible(bool visible) {
    internalVisible_ = visible;
    ApplyVisible();
}
void Model::SetDelayedVisible(bool visible) {
    delayedVisible_ = visible;
    ApplyVisible();
}
void Model::ApplyVisible() {
    // All three flags must agree for the model to show. shownVisible_ holds what the renderers
    // were last told, so they are touched only when the result changes. Colliders aren't switched,
    // and Intersect doesn't look at visibility.
    const bool shown = visible_ && internalVisible_ && delayedVisible_;
    if (!object_ || shown == shownVisible_) return;
    shownVisible_ = shown;
    for (auto& renderer : renderers_)
        if (renderer) renderer->SetEnabled(shown);
}

void Model::PlayAnimation(const std::string& name, float fadeTime, bool playNow) {
    animations_.push_back({name, fadeTime, playNow});
    ApplyAnimations();
}
// Requests wait until the object has an Animation.
void Model::ApplyAnimations() {
    if (!object_ || animations_.empty()) return;
    auto players = object_->GetAllBelow<Animation>(true);
    if (players.empty()) return;
    // The list is emptied as it is taken, so each request is passed on once, in the order of the
    // calls. Returning earlier keeps the requests for the next attempt.
    for (const AnimationParam& request : std::exchange(animations_, {}))
        for (Animation* player : players)
            request.playNow ? player->CrossFade(request.name, request.fadeTime)
                            : player->CrossFadeQueued(request.name, request.fadeTime);
}

void Model::PlayTween(int group, bool forward, bool startFromBegin) {
    tweenGroup_ = group;
    tweenForward_ = forward;
    tweenStartFromBegin_ = startFromBegin;
    ApplyTween();
}
void Model::ApplyTween() {
    // Unlike animations, only the latest request is remembered: a second PlayTween before loading
    // replaces the first.
    if (!object_ || tweenGroup_ == NO_TWEEN_GROUP) return;
    for (auto* tweener : object_->GetAllBelow<Framework::BaseTweener>(true)) {
        if (tweener->tweenGroup != tweenGroup_) continue;
        // Playing backwards begins at the end, so the reset depends on the direction.
        if (tweenStartFromBegin_) tweenForward_ ? tweener->ResetToStart() : tweener->ResetToEnd();
        tweener->Play(tweenForward_);
    }
}

void Model::SetTintColor(const base::Color& color) {
    tintColor_ = color;
    ApplyTintColor();
}
void Model::ApplyTintColor() {
    if (!object_) return;
    for (auto& renderer : renderers_) {
        if (!IsSolid(renderer.Get())) continue;
        // The tint is added to the renderer's present block, because setting a new one would drop
        // the other properties in it.
        MaterialPropertyBlock block = renderer->PropertyBlock();
        block.SetColor("_TintColor", tintColor_);
        renderer->SetPropertyBlock(block);
    }
}

void Model::PlayAudio(const std::string& name) {
    audioName_ = name;
    ApplyAudio();
}
void Model::ApplyAudio() {
    auto* player = object_ ? object_->GetBelow<WorldAudioPlayer>(true) : nullptr;
    // The name waits until there is a player and is cleared once handed over, so it plays once. A
    // later name replaces one that still waits, and an empty one cancels it.
    if (player && !audioName_.empty()) player->PlayAudio(std::exchange(audioName_, ""));
}

std::optional<float> Model::Intersect(const base::Ray& ray) {
    std::optional<float> nearest;
    for (auto& collider : colliders_)
        if (collider)
            if (auto hit = collider->Raycast(ray, nearest.value_or(ANY_DISTANCE))) nearest = hit->distance;
    return nearest;
}

std::shared_ptr<ModelProjector> Model::AddProjector(const std::string& name) {
    ModelProjectorConfig* config = ModelManager::Instance().ProjectorConfig();
    const ModelProjectorResource* resource = config ? config->GetResource(name) : nullptr;
    // Null means that the configuration isn't available or has no such name; callers must expect
    // it.
    if (!resource) return nullptr;
    projectors_.push_back(std::make_shared<ModelProjector>());
    // The model shares ownership, so the projector is drawn until it is removed from the list,
    // even if the caller lets go of it.
    projectors_.back()->SetMaterial(resource->Material);
    return projectors_.back();
}
void Model::RemoveProjector(const std::shared_ptr<ModelProjector>& projector) {
    std::erase(projectors_, projector);
}
void Model::DrawProjectors() const {
    if (!object_) return;
    // Each projector draws every mesh once more: two projectors on three parts cost six draws.
    for (auto& projector : projectors_)
        for (const Part& part : parts_)
            if (part.mesh) projector->Draw(*part.mesh, object_->GetTransform().LocalToWorld() * part.place, position_);
}

ModelProjector::ModelProjector() {
    values_.SetMatrix("_Rotation", base::Matrix4(1));
    // These are the values that SetTransform gives for no offset, no rotation and a scale of 1.
    values_.SetVector("_ScaleAndOffset", {1, 1, 0.5f, 0.5f});
    // The projected picture lies exactly on the model's surface. On weak GPUs (those without instancing), a depth
    // bias keeps it in front.
    values_.SetVector("_DepthBias", {0, GraphicsInfo::Get().supportsInstancing ? 0 : 0.001f, 0, 0});
    SetTintColor(Model::DEFAULT_TINT_COLOR);
}

void ModelProjector::SetTransform(const base::Vector2& offset, float angle, const base::Vector2& scale) {
    const float cos = std::cos(glm::radians(angle)), sin = std::sin(glm::radians(angle));
    base::Matrix4 rotation(1);
    // The first index is the column. At 90 degrees, (1, 0) turns into (0, 1).
    rotation[0][0] = cos, rotation[1][0] = -sin;
    rotation[0][1] = sin, rotation[1][1] = cos;
    values_.SetMatrix("_Rotation", rotation);
    // The scale is stored inverted and must not be zero. Offsets count from the picture's middle,
    // with y reversed: scale (2, 2) and offset (0.1, 0.2) give 0.5, 0.5, 0.6, 0.3.
    values_.SetVector("_ScaleAndOffset", {1 / scale.x, 1 / scale.y, offset.x + 0.5f, 0.5f - offset.y});
}

void ModelProjector::SetTintColor(const base::Color& color) {
    values_.SetColor("_TintColor", color);
}

void ModelProjector::Draw(const Mesh& mesh, const base::Matrix4& matrix, const base::Vector3& model) {
    if (!material_) return;
    values_.SetVector("_Model", {model, 1});
    Graphics::DrawMesh({.mesh = &mesh,
                        .matrix = matrix,
                        .material = material_,
                        .layer = MapConstant::RENDER_LAYER,
                        .block = values_,
                        .castsShadows = false,
                        .receivesShadows = false});
}

DESCRIBE(ModelProjector, "Worldmap.ModelProjector") {
    type.constructor<>();
    MEMBERS(SetTransform, SetTintColor);
}

DESCRIBE(Model, "Worldmap.Model") {
    // Scripts also pass a property block, which isn't needed here.
    type.constructor(
        [](const std::string& path, const MaterialPropertyBlock&) { return ModelManager::Instance().Add(path); },
        MaterialPropertyBlock());
    type.constant("DEFAULT_TINT_COLOR", Model::DEFAULT_TINT_COLOR);
    MEMBERS(SetName, SetTransform, SetVisible, GetVisible, PlayAudio, SetTintColor, AddProjector, RemoveProjector,
            ClearProjectors);
    PROPERTIES(AABB, Position, Loaded, DisableCulling);
    type.method("PlayAnimation", &Model::PlayAnimation, Model::DEFAULT_ANIMATION_FADE_TIME, true);
    type.method("PlayTween", &Model::PlayTween, true, true);
    // Scripts get the optional result as a flag and a distance, which is the largest float on a
    // miss.
    type.method("Intersect", [](Model& model, const base::Ray& ray, float& distance) {
        auto hit = model.Intersect(ray);
        distance = hit.value_or(std::numeric_limits<float>::max());
        return hit.has_value();
    });
}

}  // namespace Worldmap
