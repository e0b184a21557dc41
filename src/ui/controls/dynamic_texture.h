// Shows models and effects on a canvas through render textures. A render unit holds a copy of the model, far away from
// the scene, and its own camera. Controls that show the same picture can share a unit.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/graphics/camera.h"

namespace XUI {

class XUIDynamicTexture;

class XUIDynamicTextureRenderUnit {
public:
    using IsObject = void;
    static constexpr float STANDARD_HEIGHT = 810;  // pixels; the controls' sizes are made for screens of this height

    XUIDynamicTextureRenderUnit(const XUIDynamicTexture& control, engine::Transform& parent, int posIndex);
    ~XUIDynamicTextureRenderUnit();
    XUIDynamicTextureRenderUnit(const XUIDynamicTextureRenderUnit&) = delete;

    // Compares the scaled size of the texture with the unscaled one of the control, so equal controls share a unit only
    // on screens that are about STANDARD_HEIGHT high.
    bool CanShare(const XUIDynamicTexture& control) const;
    engine::SceneObject* Content() const { return content_.Get(); }
    engine::RenderTexture* Texture() const { return texture_.get(); }
    int PosIndex() const { return posIndex_; }  // cell of the grid on which the units stand

    static int ScaledSize(int size);  // converts a control's size to pixels of the current screen

private:
    friend class XUIDynamicTexture;
    friend class XUIDynamicTextureManager;
    int posIndex_;
    int users_ = 0;
    int prefabId_;
    base::Ref<engine::SceneObject> root_, content_;
    base::Ref<engine::Camera> camera_;
    std::shared_ptr<engine::RenderTexture> texture_;
};

class XUIDynamicTextureManager {
public:
    using IsObject = void;
    static constexpr int MAXIUMU_RENDER_TEXTURE_SIZE = 512;

    static XUIDynamicTextureManager& Instance();
    engine::SceneObject* Root() const { return root_.Get(); }

    void Build(XUIDynamicTexture& control);
    void Leave(XUIDynamicTextureRenderUnit& unit);  // the last user that leaves also removes the unit
    void PerformanceCheck() const;                  // warns if several textures are very large

private:
    base::Ref<engine::SceneObject> root_;
    std::vector<std::shared_ptr<XUIDynamicTextureRenderUnit>> units_;
    std::deque<int> freePlaces_;  // cells of removed units, reused in order of removal
    int inTheMaking_ = 0;         // units under construction; several if a model itself contains dynamic textures
};

class XUIDynamicTexture final : public engine::RawImage {
public:
    // In pixels of a screen that is STANDARD_HEIGHT high.
    int width = 256, height = 256;
    base::Color background = base::Color::CLEAR;
    float size = 1;         // half the visible height, in units of the scene
    float hiddenAlpha = 0;  // the colour's alpha before the control was hidden for lack of a prefab

    engine::SceneObject* Prefab() const { return prefab_.Get(); }  // template of the model; null shows nothing
    void SetPrefab(engine::SceneObject* prefab);
    engine::SceneObject* PrefabClone() const { return unit_ ? unit_->Content() : nullptr; }
    const std::shared_ptr<XUIDynamicTextureRenderUnit>& RenderUnit() const { return unit_; }
    void SetRenderUnit(std::shared_ptr<XUIDynamicTextureRenderUnit> unit);

protected:
    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    void BuildUnit();

    base::Ref<engine::SceneObject> prefab_;
    std::shared_ptr<XUIDynamicTextureRenderUnit> unit_;
};

}  // namespace XUI
