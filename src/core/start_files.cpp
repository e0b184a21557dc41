/*
 * Builds the addresses of shipped and remote files from the host's data folder and the resource
 * server's URL.
 */
#include "core/start_files.h"

#include <filesystem>

#include "core/net_data_manager.h"
#include "engine/device.h"

namespace Client {

std::string PublishUtility::WWWStreamingAssetPathHeader() {
    // Searches the whole text, because "file:" may follow another scheme, as in "jar:file:".
    if (engine::Current().GetHost().DataFolder().find("file:") != std::string::npos) return "";
    return engine::Device::Get().platform == engine::Platform::IPhone ? "file://" : "file:";
}

std::string ShippedFileUrl(const std::string& file) {
    const std::string folder = engine::Current().GetHost().DataFolder();
    const bool isUrl = PublishUtility::WWWStreamingAssetPathHeader().empty();
    // Only a plain path is made absolute; a URL would be taken for a relative path and spoiled.
    return (isUrl ? folder : std::filesystem::absolute(folder).string()) + "/" + file;
}

std::string ShippedBundlesUrl() {
    return ShippedFileUrl(AssetBundleConst::ResourceFolder) + "/";
}

std::string RemoteBundlesUrl() {
    return NetDataManager::Instance().RuntimeEnvironmentData.ResourceServerURL + "/" +
           RuntimeEnvironmentData::PlatformName() + "/";
}

}  // namespace Client
