// Helpers for tools: paths of assets inside a project's folders, and searches through all run-time types (base/type.h).
#pragma once

#include "base/type.h"

namespace Cinema {

struct AssetUtility {
    static constexpr std::string_view assetDir = "Assets/", resDir = "Assets/Resources/";

    // Remove `resDir` or `assetDir` from the front. A path outside of that folder is logged and returned unchanged.
    static std::string GetResPath(const std::string& assetsPath);
    static std::string GetRelativeAssetsPath(const std::string& assetsPath);
    // Adds `resDir`, unless the path begins with it.
    static std::string GetAssetPath(const std::string& resPath);
};

struct AssemblyUtility {
    using Filter = base::FunctionRef<bool(const base::Type&)>;

    // Append the types of base::Type::All() that the filter accepts.
    static void FilterType(Filter filter, std::vector<const base::Type*>& output);
    static void FilterClass(Filter filter, std::vector<const base::Type*>& output);  // without enumerations
    // True if the member has at least one of the markers, such as "Obsolete".
    static bool HasAttribute(const base::Member& member, std::initializer_list<std::string_view> markers);
};

}  // namespace Cinema
