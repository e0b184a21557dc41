// The numbers that fly up from battle units when they are hit or healed.
#pragma once

#include "config/tables/Constant.h"
#include "framework/counter.h"
#include "framework/module.h"
#include "ui/widget_kinds.h"

namespace XUI {

// Those of one unit wait for each other, those of several units come side by side. The widget's script shows the number
// and closes it when it has been seen.
class XUIDemageNumManager final : public Framework::IModule {
public:
    static XUIDemageNumManager& Instance() { return engine::Current().Service<XUIDemageNumManager>(); }

    void Init() override { Speed = 1; }
    void Fini() override { Clear(); }
    void Tick() override;

    // Shown at the object, where that is by then.
    void Create(int64_t unitID, GameConfiguration::Constant::DamageNumType type, int num, engine::SceneObject* go,
                int typeID, int index, const std::string& typeDesc);
    void Clear();
    float Speed = 1;  // how fast one follows the other

private:
    struct WidgetInfo {
        base::Ref<engine::SceneObject> go;
        std::shared_ptr<XUIScene> widget;
    };

    void ShowNext();
    void ReleaseSeen();

    bool isRunning_ = false;  // while numbers may be waiting
    Framework::Counter interval_;
    base::OrderedMap<int64_t, std::deque<WidgetInfo>> waiting_;  // by unit
    std::vector<std::shared_ptr<XUIScene>> running_;             // shown
};

}  // namespace XUI
