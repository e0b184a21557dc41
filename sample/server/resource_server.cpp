/*
 * Answers a requested path with the bytes of a file in the folder, or with nothing if there is
 * none.
 */
#include "resource_server.h"

#include <fstream>
#include <nlohmann/json.hpp>

namespace sample {

ResourceServer::ResourceServer(std::string folder)
    : folder_(std::move(folder)), http_([this](const std::string& path) { return Find(path); }) {}

std::optional<std::string> ResourceServer::Find(const std::string& path) const {
    const std::string address = path.substr(0, path.find('?'));
    // "/a/b/list.json?v=2" becomes "list.json". Without a slash, rfind gives npos, and npos + 1 is
    // 0, so the whole address is the name.
    const std::string name = address.substr(address.rfind('/') + 1);
    if (name.empty() || name[0] == '.') return std::nullopt;
    std::ifstream file(folder_ + "/" + name, std::ios::binary);
    if (!file) return std::nullopt;
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    if (name != "distribution.json") return bytes;
    auto distribution = nlohmann::ordered_json::parse(bytes, nullptr, false);
    // Text that is no JSON object goes out unchanged.
    if (!distribution.is_object()) return bytes;
    distribution["ResourceServerURL"] = Url();
    return distribution.dump();
}

}  // namespace sample
