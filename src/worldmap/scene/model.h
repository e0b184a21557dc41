// Models on the world map: copies of scene templates. What is set before the template has loaded takes effect then.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/physics.h"
#include "engine/scene_object.h"
#include "resources/resource_manager.h"
#include "worldmap/scene/ground_index.h"

namespace Worldmap {

// Projects a material from above onto a model's meshes, except for skinned ones.
class ModelProjector {
public:
    using IsObject = void;
    ModelProjector();

    // Places the projected picture: `offset` leads from the model's position to the picture's middle (east, north),
    // `angle` turns the picture clockwise, in degrees, and `scale` is its width and height.
    void SetTransform(const base::Vector2& offset, float angle, const base::Vector2& scale);
    void SetTintColor(const base::Color& color);
    void SetMaterial(base::Ref<engine::Material> material) { material_ = std::move(material); }

    void Draw(const engine::Mesh& mesh, const base::Matrix4& matrix, const base::Vector3& model);

private:
    base::Ref<engine::Material> material_;
    engine::MaterialPropertyBlock values_;
};

// Created, owned and removed by the ModelManager.
class Model : public std::enable_shared_from_this<Model>, public GroundIndex::Item {
public:
    static const base::Color DEFAULT_TINT_COLOR;
    static constexpr float DEFAULT_ANIMATION_FADE_TIME = 0.3f;
    static constexpr int NO_TWEEN_GROUP = std::numeric_limits<int>::max();

    explicit Model(const std::string& path);

    void SetName(const std::string& name);
    void SetTransform(const base::Vector3& position, const base::Quaternion& rotation, const base::Vector3& scale);
    void SetVisible(bool visible);
    bool GetVisible() const { return visible_; }
    void SetTintColor(const base::Color& color);
    void PlayAnimation(const std::string& name, float fadeTime = DEFAULT_ANIMATION_FADE_TIME, bool playNow = true);
    void PlayAudio(const std::string& name);  // a sound of the model's WorldAudioPlayer
    void PlayTween(int group, bool forward = true, bool startFromBegin = true);

    // Returns null if the ModelProjectorConfig has no material of this name.
    std::shared_ptr<ModelProjector> AddProjector(const std::string& name);
    void RemoveProjector(const std::shared_ptr<ModelProjector>& projector);
    void ClearProjectors() { projectors_.clear(); }
    void DrawProjectors() const;

    // The distance along the ray to the nearest hit on one of the model's colliders.
    std::optional<float> Intersect(const base::Ray& ray);

    const base::Vector3& Position() const { return position_; }
    const base::Bounds& AABB() const { return aabb_; }  // as of loading or the last SetTransform
    bool Loaded() const { return bool(object_); }
    bool DisableCulling() const { return disableCulling_; }  // true if the template has the tag DisableCulling

private:
    friend class ModelManager;
    void SetInternalVisible(bool visible);  // whether the model is in the camera's view
    void SetDelayedVisible(bool visible);   // whether the delay of ModelManager::DelayedAdd is over
    void Unload();                          // destroys the object and releases the template

    struct AnimationParam {
        std::string name;
        float fadeTime;
        bool playNow;
    };
    struct Part {
        base::Ref<engine::Mesh> mesh;
        base::Matrix4 place;  // relative to the object's root
    };

    void OnLoaded(Framework::ResourceRef resource);
    void FindParts();
    void PlaceObject();
    // Each of these applies one of the model's settings to the object, and does nothing until the object exists.
    void ApplyName();
    void ApplyTransform();
    void ApplyVisible();
    void ApplyAnimations();
    void ApplyTween();
    void ApplyTintColor();
    void ApplyAudio();

    Framework::ResourceRef resource_;
    base::Ref<engine::SceneObject> object_;
    bool disableCulling_ = false;
    std::vector<base::Ref<engine::Renderer>> renderers_;
    std::vector<base::Ref<engine::Collider>> colliders_;
    std::vector<Part> parts_;
    base::Bounds aabb_;

    std::string name_;
    base::Vector3 position_;
    base::Quaternion rotation_;
    base::Vector3 scale_{1};
    bool visible_ = true;
    bool internalVisible_ = true;
    bool delayedVisible_ = true;
    bool shownVisible_ = true;  // whether the renderers are enabled
    base::Color tintColor_ = DEFAULT_TINT_COLOR;
    std::vector<AnimationParam> animations_;
    std::string audioName_;
    int tweenGroup_ = NO_TWEEN_GROUP;
    bool tweenForward_ = true;
    bool tweenStartFromBegin_ = true;
    std::vector<std::shared_ptr<ModelProjector>> projectors_;

    int number_ = 0;  // key in ModelManager::models_
};

}  // namespace Worldmap
