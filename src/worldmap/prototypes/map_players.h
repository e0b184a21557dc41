// A stand-alone model of players who build fortresses and send forces from one to another. Their tasks take time:
// whoever uses the model sets MapUtil::Time.
#pragma once

#include "engine/component.h"
#include "engine/engine.h"
#include "worldmap/data/hex.h"

struct MapUtil {
    static MapUtil& Instance() { return engine::Current().Service<MapUtil>(); }
    int Time = 0;
    int AllocFortressId() { return nextFortressId++; }
    int AllocForceId() { return nextForceId++; }
    int nextFortressId = 0, nextForceId = 0;
};

enum class MapForceState { Idle, Attack, Back, Fallback, Transfer, Fight, Guard, Farm };

struct MapObject {
    bool IsValid = true;
    void Dispose() { IsValid = false; }
};

struct MapFortress : MapObject {
    Point point;
    int fortressId = -1, dataTableId = -1;
    int level = 0, hp = 0, hpMax = 0;
    bool building = true;
    std::vector<int> forceTable;  // ids of forces
};

struct MapForce : MapObject {
    MapForceState state = MapForceState::Idle;
    int forceId = -1;
    std::shared_ptr<MapFortress> fortress, baseFortress;
    bool isMarching = false;
    int marchId = -1;
    std::vector<int> heroTable;
};

class MapTask {
public:
    virtual ~MapTask() = default;
    bool IsDone = false;
    virtual bool CheckValid() { return true; }
    virtual void Start() {}
    virtual void Update() {}
};

class MapTimingTask : public MapTask {
public:
    int beginTime = 0, timeLength = 0;
    void Update() override { IsDone = MapUtil::Instance().Time >= beginTime + timeLength; }
};

class MapTaskBuildFortress final : public MapTimingTask {
public:
    MapTaskBuildFortress(std::shared_ptr<MapFortress> fortress, int timeLength);
    void Start() override { fortress->building = true; }
    void Update() override;

    std::shared_ptr<MapFortress> fortress;
};

class MapMarch : public MapTimingTask {
public:
    MapForceState forceState = MapForceState::Idle;
    std::shared_ptr<MapForce> force;
    std::vector<Point> pathPoints;
};

// Sends a force from one valid fortress to another. Without a timeLength, the force arrives at the next update.
class MapTaskTransfer final : public MapMarch {
public:
    MapTaskTransfer(std::shared_ptr<MapForce> force, std::shared_ptr<MapFortress> current,
                    std::shared_ptr<MapFortress> dest);
    bool CheckValid() override;
    void Start() override { force->state = MapForceState::Transfer; }
    void Update() override;

    std::shared_ptr<MapFortress> current, dest;
};

class MayPlayerController;

struct MapPlayer {
    std::vector<std::shared_ptr<MapFortress>> fortressTable;
    std::vector<std::shared_ptr<MapForce>> forceTable;
    std::vector<std::shared_ptr<MapTask>> taskTable;
    MayPlayerController controller();
};

class MayPlayerController {
public:
    explicit MayPlayerController(MapPlayer& player) : player_(player) {}
    std::shared_ptr<MapFortress> AddFortress();
    std::shared_ptr<MapForce> AddForce(std::shared_ptr<MapFortress> baseFortress,
                                       std::shared_ptr<MapFortress> fortress);
    bool RunTask(std::shared_ptr<MapTask> task);  // false if the task isn't valid; throws if it is already done
    void UpdateTask();                            // also removes the tasks that are done

private:
    MapPlayer& player_;
};

struct MapLogicManager {
    std::vector<std::shared_ptr<MapPlayer>> allPlayer;
    void Update();
};

// Has no behaviour, but scenes may contain it.
class MapPlayerLogic final : public engine::Component {};
