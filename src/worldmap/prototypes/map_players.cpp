/*
 * Runs the tasks of players against the clock in MapUtil. RunTask checks and starts a task and
 * stores it with the player; from then on, MapLogicManager::Update has the controller update it
 * until it is done and drops out. The tasks share the fortresses and forces with the player and
 * change them directly.
 */
#include "worldmap/prototypes/map_players.h"

MapTaskBuildFortress::MapTaskBuildFortress(std::shared_ptr<MapFortress> fortress, int timeLength)
    : fortress(std::move(fortress)) {
    // Time counts from the construction, not from Start: made at 10 with a length of 5, the task
    // is done at the first update from 15 on.
    beginTime = MapUtil::Instance().Time;
    this->timeLength = timeLength;
}
void MapTaskBuildFortress::Update() {
    MapTimingTask::Update();
    if (IsDone) fortress->building = false;
}

MapTaskTransfer::MapTaskTransfer(std::shared_ptr<MapForce> force, std::shared_ptr<MapFortress> current,
                                 std::shared_ptr<MapFortress> dest)
    : current(std::move(current)), dest(std::move(dest)) {
    // `beginTime` stays 0, so a caller who sets a `timeLength` has to set `beginTime` as well.
    this->force = std::move(force);
}
bool MapTaskTransfer::CheckValid() {
    // Start sets the state to Transfer, so a force on its way can't be sent off again.
    return force->state == MapForceState::Idle && current->IsValid && dest->IsValid && current != dest;
}
void MapTaskTransfer::Update() {
    MapTimingTask::Update();
    if (!IsDone) return;
    force->state = MapForceState::Idle;
    force->fortress = dest;
}

MayPlayerController MapPlayer::controller() {
    return MayPlayerController(*this);
}

std::shared_ptr<MapFortress> MayPlayerController::AddFortress() {
    auto fortress = std::make_shared<MapFortress>();
    fortress->fortressId = MapUtil::Instance().AllocFortressId();
    return player_.fortressTable.emplace_back(fortress);
}

std::shared_ptr<MapForce> MayPlayerController::AddForce(std::shared_ptr<MapFortress> baseFortress,
                                                        std::shared_ptr<MapFortress> fortress) {
    auto force = std::make_shared<MapForce>();
    force->forceId = MapUtil::Instance().AllocForceId();
    force->baseFortress = std::move(baseFortress);
    force->fortress = std::move(fortress);
    return player_.forceTable.emplace_back(force);
}

bool MayPlayerController::RunTask(std::shared_ptr<MapTask> task) {
    if (task->IsDone) throw std::invalid_argument("the task is done already");
    if (!task->CheckValid()) return false;
    task->Start();
    player_.taskTable.push_back(std::move(task));
    return true;
}

void MayPlayerController::UpdateTask() {
    std::erase_if(player_.taskTable, [](auto& task) {
        // A task is removed in the same pass that completes it. Its Update must not call RunTask
        // for this player, because the list is being rearranged.
        if (!task->IsDone) task->Update();
        return task->IsDone;
    });
}

void MapLogicManager::Update() {
    for (auto& player : allPlayer) player->controller().UpdateTask();
}

DESCRIBE(MapPlayerLogic, "MapPlayerLogic") {
    type.base<engine::Component>();
}
