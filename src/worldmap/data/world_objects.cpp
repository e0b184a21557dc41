#include "worldmap/data/world_objects.h"

#include "base/describe.h"

namespace WorldMap {

static auto Find(auto& tasks, int taskId) {
    return std::find_if(tasks.begin(), tasks.end(), [&](auto& task) { return task->id == taskId; });
}

void TaskManager::AddTask(std::shared_ptr<Task> task) {
    if (task) tasks.push_back(std::move(task));
}
void TaskManager::RemoveTask(int taskId) {
    auto found = Find(tasks, taskId);
    if (found != tasks.end()) tasks.erase(found);
}
std::shared_ptr<Task> TaskManager::Get(int taskId) const {
    auto found = Find(tasks, taskId);
    return found == tasks.end() ? nullptr : *found;
}
void TaskManager::Update() const {
    for (auto& task : tasks) task->OnUpdate();
}

std::shared_ptr<Object> WorldDataManager::Get(int objId) const {
    auto found = idToObj.find(objId);
    return found == idToObj.end() ? nullptr : found->second;
}

DESCRIBE(Object, "WorldMap.Object") {
    type.constructor<>();
    MEMBERS(id, type, ownerId, GetInt, SetInt, GetFloat, SetFloat, Exist);
}
DESCRIBE(Land, "WorldMap.Land") {
    type.base<Object>();
    type.constructor<>();
}
DESCRIBE(Task, "WorldMap.Task") {
    type.base<Object>();
    type.constructor<>();
    MEMBERS(isDone, Check, OnStart, OnUpdate, OnDestroy);
}
DESCRIBE(World, "WorldMap.World") {
    MEMBERS(CreateObject, GetObject);
}

}  // namespace WorldMap
