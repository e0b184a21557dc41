/*
 * Checks how asset paths are turned from one form into another, and how types are picked from the
 * registered ones by a condition. Both tests call static helpers directly and need no cinema.
 */
#include "cinema/utilities.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/graphics/light.h"

namespace Cinema {
namespace {

// The prefix is added only where it is missing, so a full path passes through unchanged.
// GetResPath gives back a path without the prefix as it is and writes a line to the log.
TEST(CinemaUtilities, PathsOfAssets) {
    EXPECT_EQ(AssetUtility::GetAssetPath("a/b"), "Assets/Resources/a/b");
    EXPECT_EQ(AssetUtility::GetAssetPath("Assets/Resources/a/b"), "Assets/Resources/a/b");
    EXPECT_EQ(AssetUtility::GetResPath("Assets/Resources/a/b"), "a/b");
    EXPECT_EQ(AssetUtility::GetRelativeAssetsPath("Assets/Resources/a/b"), "Resources/a/b");
    base::LogCapture log;
    EXPECT_EQ(AssetUtility::GetResPath("a/b"), "a/b");
    EXPECT_TRUE(log.Has(base::LogLevel::Info, "<color=red>a/b not in Assets/Resources/</color>"));
}

TEST(CinemaUtilities, KindsOfLights) {
    auto isLight = [](const base::Type& type) { return type.ShortName().starts_with("Light"); };
    std::vector<const base::Type*> types, classes;
    AssemblyUtility::FilterType(isLight, types);
    AssemblyUtility::FilterClass(isLight, classes);
    auto has = [](auto& list, const base::Type& type) {
        return std::find(list.begin(), list.end(), &type) != list.end();
    };
    // LightType is an enum, so only FilterType finds it. The lists are searched, not compared
    // whole, since other types may start with "Light" too.
    EXPECT_TRUE(has(types, base::Type::Of<engine::LightType>()) && has(types, base::Type::Of<engine::Light>()));
    EXPECT_TRUE(!has(classes, base::Type::Of<engine::LightType>()) && has(classes, base::Type::Of<engine::Light>()));
}

}  // namespace
}  // namespace Cinema
