/*
 * Gives texts without a byte order mark and defines the kind of asset for containers. The files of
 * an archive are all read while it is decoded; the returned function just moves the finished list
 * into a new FileContainer.
 */
#include "engine/assets/text_asset.h"

#include "base/describe.h"
#include "engine/assets/archive.h"
#include "engine/assets/asset_kind.h"

namespace engine {

using namespace base;

std::string_view TextAsset::Text() const {
    constexpr std::string_view MARK = "\xEF\xBB\xBF";
    // The result points into bytes_, so it must not outlive the asset.
    std::string_view text = bytes_;
    return text.starts_with(MARK) ? text.substr(MARK.size()) : text;
}

static const AssetKind CONTAINER(".container", [](std::string bytes, const std::string& name) {
    auto archive = Archive::FromBytes(std::move(bytes), name);
    auto files = std::make_shared<std::vector<FileContainer::File>>();
    for (size_t i = 0; i < archive->Files().size(); ++i)
        files->push_back({archive->Files()[i], std::make_shared<std::string>(archive->Read(i))});
    return DecodedAsset{[files](auto&) -> Living& {
        auto& container = Asset::Make<FileContainer>();
        container.files = std::move(*files);
        return container;
    }};
});

DESCRIBE(TextAsset, "TextAsset") {
    type.base<Asset>();
    type.property("text", &TextAsset::Text);
    // Unlike text, this keeps a byte order mark.
    type.property("bytes", [](const TextAsset& asset) {
        return std::vector<uint8_t>(asset.Bytes().begin(), asset.Bytes().end());
    });
}

}  // namespace engine
