// Components of scenes in which artists look at characters.
#pragma once

#include "app/viewers/viewer.h"
#include "engine/animation/animation.h"
#include "framework/counter.h"

namespace Client {

// Shows a hero's model that runs to a target and attacks as it would in a battle: R starts anew, A attacks, S uses a
// skill. The scene must have the objects "UnitNode" and "TargetNode".
class CharacterAnimationViewer final : public Viewer {
public:
    static constexpr const char* MODEL_FOLDER = "prefabs/character/hero_low/";

    std::string model;  // file in MODEL_FOLDER
    float CrossFadeTime = 0;

    static std::vector<std::string> ModelFileNames();  // files in MODEL_FOLDER, if the device has the folder
    void LoadModel(const std::string& name);
    void Reset();
    void PlayAttack() { StartMove("attack"); }
    void PlaySkill() { StartMove("skill"); }
    // Plays the first clip whose name, in lower case, contains `part`.
    void PlayAnimation(const std::string& part, float crossFadeTime);
    void PlayAnim() {  // plays the clip of the last attack or skill, without a run to the target
        if (!clip_.empty()) PlayAnimation(clip_, CrossFadeTime);
    }

protected:
    std::vector<Framework::IModule*> Modules() const override;
    void OnStart() override;
    void Begin() override;
    void Run() override;
    void OnGui() override;
    void OnDestroy() override;

private:
    void StartMove(const std::string& clip);
    void SetPos(const base::Vector3& position);

    base::Ref<engine::Transform> unitNode_, targetNode_;
    base::Ref<engine::SceneObject> model_;
    base::Ref<engine::Animation> animation_;
    base::Vector3 originPos_{0, 0, 0}, endPos_{0, 0, 0}, targetDir_{0, 0, 0};
    std::string clip_;
    std::vector<std::string> modelFileNames_;
    // Time of the hero's run to the target. While this timer runs, each frame also puts the hero on the ground. This is
    // needed before the first run, too, so the timer is infinite until then.
    std::optional<Framework::Counter> moveTimer_{std::in_place};
    std::optional<Framework::Counter> playTimer_;
};

// While the right mouse button is down, the mouse turns the object, and W, S, A, D, E and Q move it.
class CamFly final : public engine::Component {
public:
    float MoveSpeed = 3;

protected:
    void OnUpdate() override;

private:
    struct Drag {
        base::Vector2 from;
        base::Vector3 euler;
    };
    std::optional<Drag> drag_;
};

// Has no behaviour, but scenes may contain it.
class PBSDebugger final : public engine::Component {};

// Keeps its object turned towards the target.
class CameraHelper final : public engine::Component {
public:
    base::Ref<engine::Transform> target;

protected:
    void OnLateUpdate() override;
};

}  // namespace Client
