// Component on the root of a view's template. It lists the components that scripts ask for by name, and the view's
// tweens. The designer of the view fills it in.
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
        std::string TypeStr;  // name of the class that scripts ask for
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
    TweenerList openRandomTweenerList;  // one of its groups, chosen at random, is played as well
    TweenerList groupTweenerList;       // played by scripts, group by group
    TweenerList ignoreTweenerList;
    std::vector<int> openRandomTweenerIDList;  // the groups in openRandomTweenerList
    std::vector<int> groupTweenerIDList;

    // The first match, or null.
    const XUIComponentData* GetComponent(std::string_view name, std::string_view typeName) const;
    const XUIAudioComponentData* GetAudioComponent(std::string_view name) const;

    base::Callback<void()> OnLost;  // called when anyone but XUIView destroys the view; not copied with the template

    // Enables or disables player input for all listed components.
    void EnableEventComponent(bool enabled);
    void Clear();

protected:
    void OnDestroy() override;
};

// The tweens of one group, without those that have been destroyed.
XUISerializer::TweenerList TweenersOf(const XUISerializer::TweenerList& tweeners, int group);

// Enables or disables player input for a component; false if it doesn't take any.
bool EnableForPlayer(engine::Component& component, bool enabled);

}  // namespace XUI
