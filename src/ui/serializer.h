// What a view offers by name. It stands on the root of the view's template, and whoever makes the view fills it in.
#pragma once

#include "base/value_list.h"
#include "framework/tween/base_tweener.h"
#include "ui/audio.h"

namespace XUI {

class XUISerializer : public engine::Component {
public:
    using TweenerList = std::vector<base::Ref<Framework::BaseTweener>>;
    struct XUIComponentData {
        std::string Name;
        std::string TypeStr;  // the class by which scripts ask for it
        base::Ref<engine::Transform> trans;
        base::Object Object;  // a component, or a scene object
    };
    struct XUIAudioComponentData {
        std::string Name;
        base::Ref<engine::Transform> trans;
        base::Ref<XUIAudio> audioComponent;
        bool IsValid() const { return bool(audioComponent); }
    };

    std::vector<XUIComponentData> componentList;
    std::vector<XUIAudioComponentData> audioComponentDataList;

    TweenerList openTweenerList;        // played whenever the view opens
    TweenerList openRandomTweenerList;  // one of its groups is played besides
    TweenerList groupTweenerList;       // scripts play them by their group
    TweenerList ignoreTweenerList;
    std::vector<int> openRandomTweenerIDList;  // of those groups
    std::vector<int> groupTweenerIDList;

    // The first that fits, or none.
    const XUIComponentData* GetComponent(std::string_view name, std::string_view typeName) const;
    const XUIAudioComponentData* GetAudioComponent(std::string_view name) const;

    base::Callback<void()> OnLost;  // the view is being destroyed; not copied with its template

    // Whether the player can use what is listed.
    void EnableEventComponent(bool enabled);
    void Clear();

protected:
    void OnDestroy() override;
};

// Of the tweens that are there, those of one group.
XUISerializer::TweenerList TweenersOf(const XUISerializer::TweenerList& tweeners, int group);

// Switches a component by which the player does something on or off; false for any other.
bool EnableForPlayer(engine::Component& component, bool enabled);

}  // namespace XUI
