// For developers: plays the reports in BattleReportDataConverter::Folder() one after the other.
#include "base/log.h"
#include "battle/battle_manager.h"
#include "battle/battle_states.h"
#include "core/net_data_manager.h"
#include "engine/files.h"

namespace Client::Battle {

// An empty list is logged but takes the same path, as IsLocalBattle is settled in
// RunNextLocalBattle().
void ClientBattleManager::LocalBattleReplay() {
    const std::string folder = Report::BattleReportDataConverter::Folder();
    localBattleFiles_ = engine::Files::List(folder, ".bin");
    for (auto& file : localBattleFiles_) file = folder + file;
    nextLocalBattleFile_ = 0;
    if (localBattleFiles_.empty()) base::log::Error("本地战报文件夹路径有问题！");
    RunNextLocalBattle();
}

void ClientBattleManager::RunNextLocalBattle() {
    IsLocalBattle = CanRunNextLoaclBattle();
    if (!IsLocalBattle) return;
    // The index moves on before the battle loads, so from here on it points past the running file:
    // while file 0 plays, it is 1.
    const std::string& file = localBattleFiles_[nextLocalBattleFile_++];
    NetDataManager::Instance().reportData.reportData = Report::BattleReportDataConverter::LoadBinaryReport(file);
    GameStateManager::Instance().Change(std::make_shared<BattleLoadingState>());
}

// Looks one back from the index. At 0 no file has been started since LocalBattleReplay() built the
// list.
std::string ClientBattleManager::GetCurRunningLocalBattleFileName() const {
    return nextLocalBattleFile_ ? localBattleFiles_[nextLocalBattleFile_ - 1] : "";
}

}  // namespace Client::Battle
