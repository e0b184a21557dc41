/*
 * Looks up classes in the type registry by name and checks that the listed members can be found on
 * each. A renamed or undescribed member would compile without complaint and fail only here or when
 * data refers to it.
 */
#include <gtest/gtest.h>

#include "base/type.h"

namespace Framework {
namespace {

// Scene data and scripts find the classes and their members by these names.
TEST(Descriptions, AreThereUnderTheirNames) {
    struct Case {
        const char* type;
        std::vector<const char*> members;
    };
    // Names must match as a whole, with the prefix where there is one: some types stand under
    // "Framework." or "ScreenEffect.", others under none.
    for (auto& [name, members] : {
             Case{"Framework.SceneManager", {"Instance", "Messager", "Viewer", "SetVisible", "Freeze", "Defered"}},
             Case{"Framework.TweenPosition", {"Begin", "from", "to", "value", "position", "worldSpace", "PlayForward"}},
             Case{"Framework.TweenRotation", {"Begin", "quaternionLerp", "cachedTransform", "SetEndToCurrentValue"}},
             Case{"Framework.TweenScale", {"Begin", "updateTable", "onFinished"}},
             Case{"Framework.TweenSize", {"Begin", "updateTable", "size", "cachedTransform"}},
             Case{"Framework.TweenTransform", {"Begin", "parentWhenFinished"}},
             Case{"ScreenEffect.Bloom", {"IsSupported", "Threshold", "LowAngle", "HighAngle", "OnImage"}},
             Case{"ScreenEffect.Vignetting", {"Color", "InnerRing", "OuterRing", "enabled"}},
             Case{"ScreenEffect.Overhead", {"MaximumLevel"}},
             Case{"MBCameraShake", {"numberOfShakes", "cameras", "DoShake"}},
             Case{"BoneLinker", {"linkPosition", "targetObject"}},
         }) {
        const base::Type* type = base::Type::Find(name);
        // A missing type ends the test, because the next line uses the pointer. Missing members
        // are merely noted, so one run lists them all.
        ASSERT_TRUE(type) << name;
        for (const char* member : members) EXPECT_TRUE(type->FindMember(member)) << name << "." << member;
    }
}

}  // namespace
}  // namespace Framework
