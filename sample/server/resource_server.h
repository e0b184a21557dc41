// The files that clients fetch before the game begins: the distribution's configuration, and bundles with their list.
#pragma once

#include "http_server.h"

namespace sample {

// Serves the folder that tools/pack has filled, below any folder that a client names: there is one version for all
// platforms and channels. What the folder's distribution.json says is completed by the server's own address.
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
