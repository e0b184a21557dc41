#include "core/view_map_data.h"

#include "base/describe.h"
#include "core/net/net_message_manager.h"
#include "core/net/session_messages.h"
#include "lua/support_modules.h"
#include "net/messages/GViewBitMapBlock.h"

namespace LogicData {
namespace {

using engine::Texture2D;
using Vortel::Realm::GViewBitMapBlock;

// Rows of whole bytes, the lowest bit first. Without data, all of the block is alike.
void Draw(Texture2D& map, const GViewBitMapBlock& block, int width, int height) {
    const int columns = std::min(width, map.Width() - block.x * width);
    const int rows = std::min(height, map.Height() - block.y * height);
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            size_t index = size_t(row) * (width / 8) + column / 8;
            if (!block.data.empty() && index >= block.data.size()) continue;
            bool isSeen = block.data.empty() ? block.defaultvalue : block.data[index] >> column % 8 & 1;
            map.SetPixel(block.x * width + column, block.y * height + row, {0, 0, 0, isSeen ? 0.0f : 1.0f});
        }
    }
}

}  // namespace

void ViewMapData::pull() const {
    auto request = Client::NetMessageManager::Instance().GetProcessor<Client::FactionViewMapMessage>();
    request->Send(bigVersion_, smallVersion_);
}

void ViewMapData::OnMsg(const Vortel::Realm::FactionViewMap_Re& re) {
    if (re.ret != 0) return;
    if (!tex_ || bigVersion_ < re.bigVersion) {
        auto& map = engine::Asset::Make<Texture2D>(re.mapW, re.mapH);
        map.wrap = engine::WrapMode::Clamp;
        if (tex_) tex_->Destroy();
        tex_ = &map;
    }
    for (const auto& block : re.blocklist)
        if (block) Draw(*tex_, *block, re.blockW, re.blockH);
    if (re.bigVersion != bigVersion_ || re.smallVersion != smallVersion_) tex_->Apply();
    bigVersion_ = re.bigVersion;
    smallVersion_ = re.smallVersion;
    LuaHandlerTools::Instance().SendMessageNoParameter("FactionViewMap");
}

void ViewMapData::Fini() {
    reset();
    if (tex_) tex_->Destroy();
    tex_ = nullptr;
}

DESCRIBE(ViewMapData, "LogicData.ViewMapData") {
    type.constructor<>();
    type.property("tex", &ViewMapData::tex).method("pull", &ViewMapData::pull).method("reset", &ViewMapData::reset);
}

}  // namespace LogicData
