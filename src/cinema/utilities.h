// Names of assets as editors write them, and a way through all classes.
#pragma once

#include "base/type.h"

namespace Cinema {

struct AssetUtility {
    static constexpr std::string_view assetDir = "Assets/", resDir = "Assets/Resources/";

    // Without the folder; a path that isn't in it stays, and is logged.
    static std::string GetResPath(const std::string& assetsPath);
    static std::string GetRelativeAssetsPath(const std::string& assetsPath);
    // With it, also when it was there.
    static std::string GetAssetPath(const std::string& resPath);
};

struct AssemblyUtility {
    using Filter = base::FunctionRef<bool(const base::Type&)>;

    // Appends the described types that the filter takes.
    static void FilterType(Filter filter, std::vector<const base::Type*>& output);
    static void FilterClass(Filter filter, std::vector<const base::Type*>& output);  // no enumerations
    static bool HasAttribute(const base::Member& member, std::initializer_list<std::string_view> markers);  // any
};

}  // namespace Cinema
