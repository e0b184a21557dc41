/*
 * Keeps a texture in step with what the server says a faction sees. pull sends the two versions
 * held; OnMsg draws the answer's blocks, stores its versions for the next pull and tells Lua.
 * reset only sets the versions to -1 and keeps the texture, so the next accepted answer with a big
 * version of 0 or more replaces it.
 */
#include "core/view_map_data.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "core/net/net_message_manager.h"
#include "core/net/session_messages.h"
#include "lua/support_modules.h"
#include "net/messages/GViewBitMapBlock.h"

namespace LogicData {
namespace {

using engine::Texture2D;
using Vortel::Realm::GViewBitMapBlock;

// A block's bits are stored in rows of whole bytes, the lowest bit first. Without data, all have the default value.
void Draw(Texture2D& map, const GViewBitMapBlock& block, int width, int height) {
    const int left = block.x * width, bottom = block.y * height;
    // Cuts the block off at the far edges: with blocks 64 wide and a map of 100, block 1 starts at
    // 64 and keeps 36 columns.
    const int columns = std::min(width, map.Width() - left), rows = std::min(height, map.Height() - bottom);
    for (int row = std::max(0, -bottom); row < rows; ++row) {
        for (int column = std::max(0, -left); column < columns; ++column) {
            // In a block 16 wide, row 2 and column 11 give byte 2 * 2 + 1 = 5 and bit 3. Where the
            // data ends early, pixels keep their value.
            size_t index = size_t(row) * (width / 8) + column / 8;
            if (!block.data.empty() && index >= block.data.size()) continue;
            bool isSeen = block.data.empty() ? block.defaultvalue : block.data[index] >> column % 8 & 1;
            map.SetPixel(left + column, bottom + row, {0, 0, 0, isSeen ? 0.0f : 1.0f});
        }
    }
}

}  // namespace

void ViewMapData::pull() const {
    auto request = Client::NetMessageManager::Instance().GetProcessor<Client::FactionViewMapMessage>();
    request->Send(bigVersion_, smallVersion_);
}

// The number of blocks along a side of the map. The last one may extend beyond its end.
static int BlocksAlong(int side, int block) {
    return block > 0 ? (side + block - 1) / block : 0;
}

void ViewMapData::OnMsg(const Vortel::Realm::FactionViewMap_Re& re) {
    if (re.ret != 0) return;
    if (!tex_ || bigVersion_ < re.bigVersion) {
        auto isSide = [](int side) { return side > 0 && side <= LARGEST_SIDE; };
        if (!isSide(re.mapW) || !isSide(re.mapH))
            return base::log::Error(base::Format("What the faction sees can't be {0} by {1} places", re.mapW, re.mapH));
        auto& map = engine::Asset::Make<Texture2D>(re.mapW, re.mapH);
        map.wrap = engine::WrapMode::Clamp;
        // The old texture goes only after the new size has passed the check, so a refused answer
        // leaves it in place.
        if (tex_) tex_->Destroy();
        tex_ = &map;
    }
    // A block side of 0 or less gives no places, so any blocks that come with it are refused
    // before Draw.
    const size_t places = size_t(BlocksAlong(tex_->Width(), re.blockW)) * BlocksAlong(tex_->Height(), re.blockH);
    if (re.blocklist.size() > places)
        return base::log::Error(base::Format("What the faction sees comes in {0} blocks, but there is room for {1}",
                                             re.blocklist.size(), places));
    for (const auto& block : re.blocklist)
        if (block) Draw(*tex_, *block, re.blockW, re.blockH);
    // This must compare before the versions are overwritten below.
    if (re.bigVersion != bigVersion_ || re.smallVersion != smallVersion_) tex_->Apply();
    bigVersion_ = re.bigVersion;
    smallVersion_ = re.smallVersion;
    LuaHandlerTools::Instance().Call("SendMessageNoParameter", std::string("FactionViewMap"));
}

void ViewMapData::Fini() {
    reset();
    if (tex_) tex_->Destroy();
    tex_ = nullptr;
}

DESCRIBE(ViewMapData, "LogicData.ViewMapData") {
    type.constructor<>();
    MEMBERS(pull, reset);
    PROPERTIES(tex);
}

}  // namespace LogicData
