// Decides which object controls the scene's lighting. Each kind of scene has such an owner, a BaseSceneRenderParam; the
// one on top of the stack is active. Other code may change the lights for a while, and calls ShowAgain afterwards, so
// that the owner applies its own lighting again.
#pragma once

#include "framework/module.h"
#include "scene/light_param.h"

class BaseSceneRenderParam;

class SceneRenderManager final : public Framework::IModule {
public:
    using Owner = std::shared_ptr<BaseSceneRenderParam>;
    static SceneRenderManager& Instance() { return engine::Current().Service<SceneRenderManager>(); }

    Owner Param() const { return paramStack_.empty() ? nullptr : paramStack_.back(); }
    // SetParam and Push do nothing before the module's first Init.
    void SetParam(Owner param);  // replaces all others
    void Push(Owner param);
    void Pop(const BaseSceneRenderParam& param);  // removes it, wherever it is in the stack
    void ShowAgain() const;
    void SetActive(bool active) { active_ = active; }

    void Init() override { isInited_ = true; }
    void Fini() override;
    void LateUpdate() override;

private:
    std::vector<Owner> paramStack_;
    bool isInited_ = false;
    bool active_ = true;
};

// An owner of the lighting: blends from one lighting set to the next and applies the result. To be created with
// std::make_shared.
class BaseSceneRenderParam : public std::enable_shared_from_this<BaseSceneRenderParam> {
public:
    virtual ~BaseSceneRenderParam() = default;

    float ChangeProcess = 0;  // progress of the blend, from 0 to 1
    float ChangeTotalTime = 1.3f;
    float Speed = 0;  // a blend lasts ChangeTotalTime / Speed seconds

    virtual void Prepare();  // becomes the active owner, and by default the only one
    virtual void Update();
    virtual void ReleaseAssets() {}  // releases loaded assets when SetParam or Fini removes this owner
    void ShowAgain() const;
    virtual void Dispose();  // removes this owner from the stack

protected:
    void Push();  // puts this owner on top of the stack
    // Starts to blend to `param`, from the set that the last blend led to. The first set is always applied at once.
    void Start(base::Ref<LightParam> param, bool immediately);
    void Show(float rate);  // applies the blend of current_ and expect_

    base::Ref<LightParam> current_, expect_;
    std::unique_ptr<LightParam> lerping_;  // the blend that is applied

private:
    bool disposed_ = false;
};

// Cycles through the lighting sets of the scene object "LightParam".
class BattleSceneRenderParam final : public BaseSceneRenderParam {
public:
    void Prepare() override;
    void SwitchToNext();
    void Dispose() override;

private:
    std::vector<base::Ref<LightParam>> paramList_;
    size_t next_ = 0;
};

// Applies the lighting set that is attached to a character's model.
class CharViewSceneRenderParam final : public BaseSceneRenderParam {
public:
    void Prepare() override { Push(); }
    void SetRenderParam(const LightParamBehaviour& container);
    void SetActive(bool active);

private:
    bool isActive_ = false;
};
