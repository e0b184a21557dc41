#include "core/start_files.h"

#include <filesystem>

#include "core/net_data_manager.h"

namespace Client {

std::string ShippedFileUrl(const std::string& file) {
    const std::string folder = engine::Current().GetHost().DataFolder();
    const bool isUrl = folder.find("file:") != folder.npos;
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
