// A small store of things in the world for the scripts, each with an open set of numbers.
#pragma once

#include "base/ordered_map.h"
#include "engine/engine.h"
#include "worldmap/data/hex.h"

namespace WorldMap {

class Object {
public:
    virtual ~Object() = default;
    using IsObject = void;

    int id = 0;
    uint8_t type = 0;
    int ownerId = 0;

    // Missing numbers read as 0. Fractions keep three decimals.
    bool Exist(int key) const { return values_.Find(key); }
    int GetInt(int key) const { return Exist(key) ? *values_.Find(key) : 0; }
    void SetInt(int key, int value) { values_[key] = value; }
    float GetFloat(int key) const { return float(GetInt(key)) / 1000; }
    void SetFloat(int key, float value) { SetInt(key, Whole(value * 1000)); }

private:
    base::OrderedMap<int, int> values_;
};

class Land final : public Object {};

// What becomes of a task is the scripts' business: its steps do nothing by themselves.
class Task final : public Object {
public:
    bool isDone = false;
    bool Check() const { return false; }
    void OnStart() {}
    void OnUpdate() {}
    void OnDestroy() {}
};

// Of several tasks with one id, the one that was added first counts.
class TaskManager {
public:
    std::vector<std::shared_ptr<Task>> tasks;

    void AddTask(std::shared_ptr<Task> task);  // none is ignored
    void RemoveTask(int taskId);
    std::shared_ptr<Task> Get(int taskId) const;
    void Update() const;
};

struct WorldDataManager {
    static WorldDataManager& Instance() { return engine::Current().Service<WorldDataManager>(); }

    TaskManager taskManager;
    std::unordered_map<int, std::shared_ptr<Object>> idToObj;
    std::shared_ptr<Object> Get(int objId) const;
};

struct World {
    static std::shared_ptr<Object> CreateObject() { return std::make_shared<Object>(); }  // filed nowhere yet
    static std::shared_ptr<Object> GetObject(int objId) { return WorldDataManager::Instance().Get(objId); }
};

}  // namespace WorldMap
