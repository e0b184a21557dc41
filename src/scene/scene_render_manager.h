// Who lights the scene. Each kind of scene has an owner of the lighting; the one on top of the stack is at work. Others
// may change the light for a while; then he shows his own again.
#pragma once

#include "framework/module.h"
#include "scene/light_param.h"

class BaseSceneRenderParam;

class SceneRenderManager final : public Framework::IModule {
public:
    using Owner = std::shared_ptr<BaseSceneRenderParam>;
    static SceneRenderManager& Instance() { return engine::Current().Service<SceneRenderManager>(); }

    Owner Param() const { return paramStack_.empty() ? nullptr : paramStack_.back(); }
    // These do nothing while the module isn't inited.
    void SetParam(Owner param);  // in place of all others
    void Push(Owner param);
    void Pop(const BaseSceneRenderParam& param);  // wherever it stands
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

// Blends from one lighting set to the next and shows the blend. Owners are made by std::make_shared.
class BaseSceneRenderParam : public std::enable_shared_from_this<BaseSceneRenderParam> {
public:
    virtual ~BaseSceneRenderParam() = default;

    float ChangeProcess = 0;  // of the blend, from 0 to 1
    float ChangeTotalTime = 1.3f;
    float Speed = 0;  // a blend lasts ChangeTotalTime / Speed seconds

    virtual void Prepare();  // becomes the only owner
    virtual void Update();
    virtual void LetGo() {}  // of what it has loaded, when another takes its place
    void ShowAgain() const;
    virtual void Dispose();  // leaves the stack

protected:
    void Push();  // on top of the others
    // Blends to the set from where the last blend was going. The first set shows at once.
    void Start(base::Ref<LightParam> param, bool immediately);
    void Show(float rate);  // from the current to the expected set

    base::Ref<LightParam> current_, expect_;
    std::unique_ptr<LightParam> lerping_;  // what is shown

private:
    bool disposed_ = false;
};

// Goes through the sets of the scene object "LightParam".
class BattleSceneRenderParam final : public BaseSceneRenderParam {
public:
    void Prepare() override;
    void SwitchToNext();
    void Dispose() override;

private:
    std::vector<base::Ref<LightParam>> paramList_;
    size_t next_ = 0;
};

// Shows the set that a character's model carries.
class CharViewSceneRenderParam final : public BaseSceneRenderParam {
public:
    void Prepare() override { Push(); }
    void SetRenderParam(const LightParamBehaviour& container);
    void SetActive(bool active);

private:
    bool isActive_ = false;
};
