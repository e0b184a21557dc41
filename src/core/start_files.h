// Paths and URLs of the files that ship with the client and are read when it starts. Of those in the folder Bundle, the
// resource server has its own versions.
#pragma once

#include "base/common.h"

namespace Client {

struct AssetBundleConst {
    static constexpr const char* ConfigFolder = "Config";
    static constexpr const char* LocalizationFileName = "localization.json";
    static constexpr const char* LocalizationFilePath = "Config/localization.json";
    static constexpr const char* AppDataFolder = "AppInfo";
    static constexpr const char* AppInfoFileName = "appinfo.json";
    static constexpr const char* AppInfoFilePath = "AppInfo/appinfo.json";
    static constexpr const char* InnerFilesName = "innerfiles.json";
    static constexpr const char* InnerFilesPath = "AppInfo/innerfiles.json";
    static constexpr const char* DistributionFolder = "Distribution";
    static constexpr const char* DistributionFileName = "distribution.json";
    static constexpr const char* DistributionFilePath = "Distribution/distribution.json";

    static constexpr const char* ResourceFolder = "Bundle";
    static constexpr const char* CheckSumFileName = "checksum.txt";
    static constexpr const char* CheckSumFilePath = "Bundle/checksum.txt";
    static constexpr const char* AssetRecordFileName = "asset.bundle";
    static constexpr const char* AssetRecordFilePath = "Bundle/asset.bundle";
    static constexpr const char* AssetJsonFileName = "asset.json";  // inside asset.bundle
};

struct PublishUtility {
    // Prefix that turns the data folder's path into a URL; empty if it already is one.
    static std::string WWWStreamingAssetPathHeader();
};

// The address of a file in the data folder, for web requests: a URL or an absolute path.
std::string ShippedFileUrl(const std::string& file);
// The address of the bundles' folder, with a slash at its end: in the data folder, and on the resource server.
std::string ShippedBundlesUrl();
std::string RemoteBundlesUrl();

}  // namespace Client
