// Models and effects as pictures on a canvas. Each stands far away from the scene before a camera of its own, which
// several controls share when they want the same picture.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/graphics/camera.h"

namespace XUI {

class XUIDynamicTexture;

class XUIDynamicTextureRenderUnit {
public:
    using IsObject = void;
    static constexpr float STANDARD_HEIGHT = 810;  // of the screen that sizes are given for

    XUIDynamicTextureRenderUnit(const XUIDynamicTexture& control, engine::Transform& parent, int posIndex);
    ~XUIDynamicTextureRenderUnit();
    XUIDynamicTextureRenderUnit(const XUIDynamicTextureRenderUnit&) = delete;

    bool CanShare(const XUIDynamicTexture& control) const;
    engine::SceneObject* Content() const { return content_.Get(); }
    engine::RenderTexture* Texture() const { return texture_.get(); }
    int PosIndex() const { return posIndex_; }  // its place on the grid

    static int ScaledSize(int size);  // in pixels of this screen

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
    void Leave(XUIDynamicTextureRenderUnit& unit);  // one control does without it from now on
    void PerformanceCheck() const;                  // warns when several are very large

private:
    base::Ref<engine::SceneObject> root_;
    std::vector<std::shared_ptr<XUIDynamicTextureRenderUnit>> units_;
    std::deque<int> freePlaces_;  // the one that was left first is taken first
    int inTheMaking_ = 0;         // what is shown may show others
};

class XUIDynamicTexture final : public engine::RawImage {
public:
    // For a screen of the standard height.
    int width = 256, height = 256;
    base::Color background = base::Color::CLEAR;
    float size = 1;         // half the height of what is seen
    float hiddenAlpha = 0;  // what it had before it was hidden

    engine::SceneObject* Prefab() const { return prefab_.Get(); }  // a template; without one, nothing is seen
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
