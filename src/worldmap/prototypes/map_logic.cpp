/*
 * Runs the model step by step: UpdateAllUser calls the users, they call their fortresses, and a
 * fortress updates its own state and then the forces standing in it. A force changes place by
 * entering a StateTransfer, which moves it at once and returns it to idle at the next update.
 * Owners hold shared pointers downwards, while the links back up are weak, so no cycle keeps
 * objects alive.
 */
#include "worldmap/prototypes/map_logic.h"

namespace MapLogic {

const std::shared_ptr<State> Idle::main = std::make_shared<Idle>();

void StateMachine::Set(std::shared_ptr<State> state) {
    if (state == current_) return;
    // OnExit runs while the old state is still current, OnEnter when the new one already is. A
    // null state is allowed and leaves the machine with nothing to run.
    if (current_) current_->OnExit();
    current_ = std::move(state);
    if (current_) current_->OnEnter();
}
// Keeps a reference to the state, because the state may replace itself while it runs.
void StateMachine::Update() {
    if (auto state = current_) state->OnUpdate();
}

bool City::AddForce(std::shared_ptr<Force> force) {
    if (Space() < 1) return false;
    childForceTable.push_back(std::move(force));
    return true;
}

void Force::SetOwner(const std::shared_ptr<Fortress>& newFortress) {
    // Checked before the old fortress is left, so a force that finds no space stays where it is.
    // With space left in the fortress it already stands in, it only moves to the end of the list.
    if (newFortress->Space() < 1) return;
    if (auto old = fortress.lock()) std::erase(old->forceTable, shared_from_this());
    newFortress->forceTable.push_back(shared_from_this());
    fortress = newFortress;
}

void User::Update() {
    // Runs over the list itself, so no state may add or remove fortresses of this user during the
    // update.
    for (auto& fortress : fortressTable) fortress->Update();
}
// Goes through a copy of the list, because a force may leave the fortress meanwhile.
void Fortress::Update() {
    state.Update();
    for (auto& force : std::vector(forceTable)) force->Update();
}

bool StateTransfer::Check() {
    auto moved = force.lock();
    auto to = dest.lock();
    if (!moved || !to || moved->fortress.lock() == to) return false;
    return std::find(to->forceTable.begin(), to->forceTable.end(), moved) != to->forceTable.end();
}
void StateTransfer::OnEnter() {
    auto moved = force.lock();
    auto to = dest.lock();
    if (moved && to) moved->SetOwner(to);
}
void StateTransfer::OnUpdate() {
    if (auto moved = force.lock()) moved->state.Set(Idle::main);
}

template <class Object>
static std::shared_ptr<Object> Make() {
    auto object = std::make_shared<Object>();
    object->objId = MapUtil::Instance().AllocObjId();
    return object;
}

std::shared_ptr<User> LogicController::CreateUser() {
    // The caller has to put the user into `userTable`, or UpdateAllUser won't reach it.
    return Make<User>();
}

std::shared_ptr<City> LogicController::CreateCity(const std::shared_ptr<User>& user, int x, int y, bool isPrimaryCity) {
    auto city = Make<City>();
    city->user = user;
    city->x = x;
    city->y = y;
    city->primaryCity = isPrimaryCity;
    user->fortressTable.push_back(city);
    return city;
}

std::shared_ptr<Force> LogicController::CreateForce(const std::shared_ptr<City>& city) {
    if (city->Space() < 1) return nullptr;
    // The new force has a city but no fortress yet; SetOwner puts it where updates reach it.
    auto force = Make<Force>();
    force->city = city;
    city->AddForce(force);
    return force;
}

std::shared_ptr<Role> LogicController::CreateRole(const std::shared_ptr<User>& user, int roleDataTableId) {
    auto role = Make<Role>();
    role->user = user;
    role->dataTableId = roleDataTableId;
    return user->roleTable.emplace_back(role);
}

bool LogicController::Exist(const User& user, const std::shared_ptr<Role>& role) {
    return std::find(user.roleTable.begin(), user.roleTable.end(), role) != user.roleTable.end();
}
bool LogicController::Exist(const Force& force, const std::shared_ptr<Role>& role) {
    return std::find(force.roleTable.begin(), force.roleTable.end(), role) != force.roleTable.end();
}

bool LogicController::EnterForce(const std::shared_ptr<Force>& force, int socketIndex,
                                 const std::shared_ptr<Role>& role) {
    if (socketIndex < 0 || size_t(socketIndex) >= force->roleTable.size()) return false;
    auto& socket = force->roleTable[size_t(socketIndex)];
    if (socket) return false;
    socket = role;
    role->force = force;
    return true;
}

void LogicController::UpdateAllUser() {
    for (auto& user : manager.userTable) user->Update();
}

}  // namespace MapLogic
