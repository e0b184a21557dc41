// The files that clients download: the distribution's configuration, the asset bundles, and the list of all assets.
#pragma once

#include "http_server.h"

namespace sample {

// Serves the folder that tools/pack has filled. Only the last part of a requested path counts, because all platforms
// and channels get the same files. The server adds its own address to distribution.json.
class ResourceServer {
public:
    explicit ResourceServer(std::string folder);

    std::string Url() const { return http_.Url(""); }
    HttpServer& Http() { return http_; }

private:
    std::optional<std::string> Find(const std::string& path) const;
    const std::string folder_;
    HttpServer http_;
};

}  // namespace sample
