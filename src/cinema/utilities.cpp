/*
 * Converts asset paths by cutting off or adding a folder at the front, and collects run-time types
 * that pass a filter. The path functions only compare and cut text, so they don't check whether an
 * asset exists.
 */
#include "cinema/utilities.h"

#include "base/format.h"
#include "base/log.h"
#include "framework/helpers/linq.h"

namespace Cinema {

static std::string Without(std::string_view folder, const std::string& path) {
    // With `resDir`, "Assets/Resources/ui/icon.png" becomes "ui/icon.png". The comparison is
    // case-sensitive.
    if (path.starts_with(folder)) return path.substr(folder.size());
    base::log::Info(base::Format("<color=red>{0} not in {1}</color>", path, folder));
    return path;
}

std::string AssetUtility::GetResPath(const std::string& assetsPath) {
    return Without(resDir, assetsPath);
}

std::string AssetUtility::GetRelativeAssetsPath(const std::string& assetsPath) {
    return Without(assetDir, assetsPath);
}

std::string AssetUtility::GetAssetPath(const std::string& resPath) {
    // The check makes a second call harmless: a full path comes back as it is.
    return resPath.starts_with(resDir) ? resPath : std::string(resDir) + resPath;
}

void AssemblyUtility::FilterType(Filter filter, std::vector<const base::Type*>& output) {
    for (const base::Type* type : base::Type::All())
        if (filter(*type)) output.push_back(type);
}

void AssemblyUtility::FilterClass(Filter filter, std::vector<const base::Type*>& output) {
    // Enumerations are dropped first, so the caller's filter never sees one.
    FilterType([&](const base::Type& type) { return !type.IsEnum() && filter(type); }, output);
}

bool AssemblyUtility::HasAttribute(const base::Member& member, std::initializer_list<std::string_view> markers) {
    return LinqUtils::Linq::Any(markers, [&](std::string_view marker) { return member.Has(marker); });
}

}  // namespace Cinema
