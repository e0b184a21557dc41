// The numbers and words that fly up from battle units: damage, healing, names of skills and buffs.
#pragma once

#include "config/tables/Constant.h"
#include "framework/counter.h"
#include "framework/module.h"
#include "ui/widget_kinds.h"

namespace XUI {

// Numbers of one unit are shown one after the other, those of several units at the same time. The widget's script
// animates the number and closes the widget afterwards.
class XUIDemageNumManager final : public Framework::IModule {
public:
    static XUIDemageNumManager& Instance() { return engine::Current().Service<XUIDemageNumManager>(); }

    void Init() override { Speed = 1; }
    void Fini() override { Clear(); }
    void Tick() override;

    // The number is shown where the object `go` is when the number's turn comes.
    void Create(int64_t unitID, GameConfiguration::Constant::DamageNumType type, int num, engine::SceneObject* go,
                int typeID, int index, const std::string& typeDesc);
    void Clear();
    float Speed = 1;  // scales how fast numbers follow each other

private:
    struct WidgetInfo {
        base::Ref<engine::SceneObject> go;
        std::shared_ptr<XUIScene> widget;
    };

    void ShowNext();
    void ReleaseSeen();

    bool isRunning_ = false;  // true while numbers are waiting to be shown
    Framework::Counter interval_;
    base::OrderedMap<int64_t, std::deque<WidgetInfo>> waiting_;  // by the unit's id
    std::vector<std::shared_ptr<XUIScene>> running_;             // opened, and not yet returned to their pool
};

}  // namespace XUI
