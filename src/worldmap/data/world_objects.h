// A small store for scripts: objects of the world, each with numbers under keys that the scripts choose.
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

    // Missing numbers read as 0. Fractions are stored in thousandths.
    bool Exist(int key) const { return values_.Find(key); }
    int GetInt(int key) const { return Exist(key) ? *values_.Find(key) : 0; }
    void SetInt(int key, int value) { values_[key] = value; }
    float GetFloat(int key) const { return float(GetInt(key)) / 1000; }
    void SetFloat(int key, float value) { SetInt(key, Whole(value * 1000)); }

private:
    base::OrderedMap<int, int> values_;
};

class Land final : public Object {};

// Only scripts give tasks a meaning: the functions of this class do nothing.
class Task final : public Object {
public:
    bool isDone = false;
    bool Check() const { return false; }
    void OnStart() {}
    void OnUpdate() {}
    void OnDestroy() {}
};

// If several tasks have the same id, the one that was added first counts.
class TaskManager {
public:
    std::vector<std::shared_ptr<Task>> tasks;

    void AddTask(std::shared_ptr<Task> task);  // ignores null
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
    static std::shared_ptr<Object> CreateObject() { return std::make_shared<Object>(); }  // not in idToObj
    static std::shared_ptr<Object> GetObject(int objId) { return WorldDataManager::Instance().Get(objId); }
};

}  // namespace WorldMap
