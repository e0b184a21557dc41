// Texts and other bytes as assets.
#pragma once

#include "engine/graphics/asset.h"

namespace engine {

class TextAsset : public Asset {
public:
    explicit TextAsset(std::string bytes) : bytes_(std::move(bytes)) {}
    const std::string& Bytes() const { return bytes_; }
    std::string_view Text() const;  // without a byte order mark

private:
    std::string bytes_;
};

// Named files in one asset. A folder x.container, or a ZIP file of that name, is the asset x.
class FileContainer : public Asset {
public:
    struct File {
        std::string path;
        std::shared_ptr<const std::string> bytes;  // shared, so that others may keep them
    };
    std::vector<File> files;  // in the order of the archive
};

}  // namespace engine
