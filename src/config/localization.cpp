#include "config/localization.h"

#include <fmt/format.h>
#include <strings.h>

#include "base/describe.h"
#include "base/log.h"
#include "config/versioned_data.h"
#include "engine/device.h"

namespace {

constexpr std::string_view KEY_PREFIX = "key:";

bool OpensEntry(std::string_view line) {
    return line.size() >= KEY_PREFIX.size() && strncasecmp(line.data(), KEY_PREFIX.data(), KEY_PREFIX.size()) == 0;
}

void ReplaceEscapedLineFeeds(std::string& text) {
    for (size_t at = 0; (at = text.find("\\n", at)) != text.npos; ++at) {
        text.erase(at, 1);
        text[at] = '\n';
    }
}

}  // namespace

base::Text LocalizationManager::Get(const base::Text& key) {
    if (key.IsNull()) return nullptr;
    const auto& texts = Instance().texts_;
    auto found = texts.find(key);
    return found == texts.end() ? std::string(key) : found->second;
}

void LocalizationManager::Parse(std::string_view file) {
    texts_.clear();
    std::optional<std::string_view> key;
    std::string text;
    while (!file.empty()) {
        size_t end = std::min(file.find_first_of("\r\n"), file.size());
        std::string_view line = file.substr(0, end);
        file.remove_prefix(std::min(end + 1, file.size()));
        if (line.empty()) continue;
        if (OpensEntry(line)) {
            if (key) Add(*key, std::move(text));
            key = line.substr(KEY_PREFIX.size());
            text.clear();
        } else if (key) {
            if (!text.empty()) text += '\n';
            text += line;
        }
    }
    if (key) Add(*key, std::move(text));
    isInitialized_ = true;
}

void LocalizationManager::Add(std::string_view key, std::string text) {
    if (text.empty()) return;
    ReplaceEscapedLineFeeds(text);
    if (!texts_.emplace(key, std::move(text)).second)
        base::log::Error(fmt::format("error key {} when load localization: the key is already there", key));
}

void LocalizationManager::UnLoad() {
    isInitialized_ = false;
    texts_.clear();
}

std::string LocalizationManager::GetDefaultPath() const {
    return VersionedDataModule::Instance().VersionedDataResourcePath() + "/Localize/Localize";
}

std::string LocalizationManager::GetResourcePath() const {
    const std::string path = GetDefaultPath();
    const bool isChinese =
        initLanguage_ == int(engine::Language::Chinese) || initLanguage_ == int(engine::Language::ChineseSimplified);
    return initLanguage_ == -1 || isChinese ? path : fmt::format("{}_{}", path, initLanguage_);
}

DESCRIBE(LocalizationManager, "LocalizationManager") {
    MEMBERS(Get, GetResourcePath, SetInitLanguage);
    PROPERTIES(Instance);
}
