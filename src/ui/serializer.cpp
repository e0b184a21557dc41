/*
 * Looks up a view's listed components and tweens, and switches player input for them.
 * EnableEventComponent walks the component list and hands each existing component to
 * EnableForPlayer, which decides by type what to switch. On destruction, OnDestroy reports the
 * loss before it empties the lists.
 */
#include "ui/serializer.h"

#include "engine/canvas/toggle.h"
#include "ui/controls/toggle.h"
#include "ui/text/rich_text.h"

namespace XUI {

using namespace base;

// Name and type must both match, so one name can stand for several components of different types.
// The pointer refers into componentList and is valid only until that list changes.
const XUISerializer::XUIComponentData* XUISerializer::GetComponent(std::string_view name,
                                                                   std::string_view typeName) const {
    for (auto& data : componentList)
        if (data.Name == name && data.TypeStr == typeName) return &data;
    return nullptr;
}

const XUISerializer::XUIAudioComponentData* XUISerializer::GetAudioComponent(std::string_view name) const {
    for (auto& data : audioComponentDataList)
        if (data.Name == name) return &data;
    return nullptr;
}

XUISerializer::TweenerList TweenersOf(const XUISerializer::TweenerList& tweeners, int group) {
    XUISerializer::TweenerList found;
    // The order of the list is kept: from tweeners of groups 1, 2 and 1, group 1 gives the first
    // and the third.
    std::copy_if(tweeners.begin(), tweeners.end(), std::back_inserter(found),
                 [group](auto& tweener) { return tweener && tweener->tweenGroup == group; });
    return found;
}

bool EnableForPlayer(engine::Component& component, bool enabled) {
    if (!engine::HandlesAny(component)) return false;
    if (auto* text = dynamic_cast<XUIRichText*>(&component)) {
        text->Interactable = enabled;  // the text itself stays readable
        return true;
    }
    const bool isToggle = dynamic_cast<engine::Toggle*>(&component) || dynamic_cast<XUIToggle*>(&component);
    if (isToggle)
        dynamic_cast<engine::Selectable&>(component).interactable = enabled;  // the toggle still shows its state
    else
        component.SetEnabled(enabled);
    return true;
}

void XUISerializer::EnableEventComponent(bool enabled) {
    // Loops over a copy, so that the loop stays valid even if switching a component leads to a
    // change of the list.
    for (auto& data : std::vector(componentList)) {
        if (data.Object.IsMissing()) continue;
        // Object may also hold a scene object, which is no component; the cast then gives null and
        // the entry is skipped.
        void* component = data.Object.type->Cast(data.Object.address, Type::Of<engine::Component>());
        if (component) EnableForPlayer(*static_cast<engine::Component*>(component), enabled);
    }
}

void XUISerializer::OnDestroy() {
    // Emptied before the call, so that OnLost runs only once even if it leads back here.
    if (const auto tell = std::exchange(OnLost, nullptr)) tell();
    Clear();
}

void XUISerializer::Clear() {
    componentList.clear();
    audioComponentDataList.clear();
    openRandomTweenerIDList.clear();
    groupTweenerIDList.clear();
    openTweenerList.clear();
    openRandomTweenerList.clear();
    groupTweenerList.clear();
}

DESCRIBE(XUISerializer::XUIComponentData, "XUI.XUISerializer.XUIComponentData") {
    MEMBERS(Name, TypeStr, trans, Object);
}

DESCRIBE(XUISerializer::XUIAudioComponentData, "XUI.XUISerializer.XUIAudioComponentData") {
    MEMBERS(Name, trans, audioComponent);
}

DESCRIBE(XUISerializer, "XUI.XUISerializer") {
    type.base<engine::Component>();
    MEMBERS(componentList, audioComponentDataList, openTweenerList, openRandomTweenerList, openRandomTweenerIDList,
            groupTweenerList, groupTweenerIDList, ignoreTweenerList);
}

}  // namespace XUI
