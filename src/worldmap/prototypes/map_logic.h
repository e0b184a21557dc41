// A stand-alone model of users with cities, forces and roles, driven by small state machines.
#pragma once

#include "engine/engine.h"

namespace MapLogic {

struct MapUtil {
    static MapUtil& Instance() { return engine::Current().Service<MapUtil>(); }
    int Time = 0;
    int AllocObjId() { return nextObjId++; }
    int nextObjId = 0;
};

class State {
public:
    virtual ~State() = default;
    virtual bool Check() { return false; }
    virtual void OnEnter() {}
    virtual void OnUpdate() {}
    virtual void OnExit() {}
};

class Idle final : public State {
public:
    static const std::shared_ptr<State> main;
};

class StateMachine {
public:
    void Set(std::shared_ptr<State> state);  // does nothing if it is the current state
    void Update();
    const std::shared_ptr<State>& Current() const { return current_; }

private:
    std::shared_ptr<State> current_;
};

struct User;
struct Force;

struct MapObj {
    int objId = 0;
};

struct Role : MapObj {
    std::weak_ptr<User> user;
    std::weak_ptr<Force> force;
    int dataTableId = 0;
    int hp = 100, hpMax = 100, power = 100, level = 1;
};

struct Fortress : MapObj {
    virtual ~Fortress() = default;
    std::weak_ptr<User> user;
    int x = 0, y = 0;
    int level = 1;
    int ForceSpaceCount = 1;
    std::vector<std::shared_ptr<Force>> forceTable;
    StateMachine state;

    int Space() const { return ForceSpaceCount - int(forceTable.size()); }
    void Update();
};

struct City final : Fortress {
    bool primaryCity = false;
    std::vector<std::shared_ptr<Force>> childForceTable;
    bool AddForce(std::shared_ptr<Force> force);  // false if there is no space
};

struct Force final : MapObj, std::enable_shared_from_this<Force> {
    Force() { state.Set(Idle::main); }
    std::weak_ptr<Fortress> fortress;
    std::weak_ptr<City> city;
    std::array<std::shared_ptr<Role>, 3> roleTable;
    StateMachine state;

    void SetOwner(const std::shared_ptr<Fortress>& newFortress);  // does nothing if the fortress has no space
    void Update() { state.Update(); }
};

struct User final : MapObj {
    std::vector<std::shared_ptr<Role>> roleTable;
    std::vector<std::shared_ptr<Fortress>> fortressTable;
    void Update();
};

// Moves a force to another fortress.
class StateTransfer final : public State {
public:
    StateTransfer(const std::shared_ptr<Force>& force, const std::shared_ptr<Fortress>& dest)
        : force(force), dest(dest) {}
    bool Check() override;
    void OnEnter() override;
    void OnUpdate() override;

    std::weak_ptr<Force> force;
    std::weak_ptr<Fortress> dest;
};

struct SceneManager {
    std::vector<std::shared_ptr<User>> userTable;
};

class LogicController {
public:
    SceneManager manager;

    static std::shared_ptr<User> CreateUser();
    static std::shared_ptr<City> CreateCity(const std::shared_ptr<User>& user, int x, int y, bool isPrimaryCity);
    static std::shared_ptr<Force> CreateForce(const std::shared_ptr<City>& city);  // null if the city has no space
    static std::shared_ptr<Role> CreateRole(const std::shared_ptr<User>& user, int roleDataTableId);
    static bool Exist(const User& user, const std::shared_ptr<Role>& role);
    static bool Exist(const Force& force, const std::shared_ptr<Role>& role);
    // Returns false if there is no such socket, or if it is taken.
    static bool EnterForce(const std::shared_ptr<Force>& force, int socketIndex, const std::shared_ptr<Role>& role);
    void UpdateAllUser();

    // Not implemented yet.
    static std::shared_ptr<Fortress> CreateFortress() { return nullptr; }
    static bool ExitForce() { return false; }
    static std::shared_ptr<State> StartTransfer() { return nullptr; }
};

}  // namespace MapLogic
