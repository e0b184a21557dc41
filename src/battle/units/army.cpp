/*
 * Manages the soldiers that stand around a hero: creates them from the tables, passes state
 * changes on to them, and lets them die or revive as the army's strength changes. LoadSoldier
 * fills and shuffles soldierList_, and from then on the first liveSoldierCount_ entries are meant
 * to be the living ones. ResetSoldierCount moves that border and ResetStates restores the soldiers
 * to it. Queries about bones or the dynamic position are answered by the soldier at index 0.
 */
#include "battle/units/army.h"

#include "base/format.h"
#include "base/log.h"
#include "battle/config.h"
#include "battle/units/battle_unit_manager.h"
#include "config/tables/ModelTemplate.h"

namespace Client::Battle::Unit {

using namespace base;

// Expects an empty soldierList_, because the shuffle and liveSoldierCount_ cover just the indices
// from 0 to count - 1. If a template is missing, the army stays without soldiers.
void Army::LoadSoldier(int soldierId, const Framework::ResourceGroupRef& group) {
    auto& tables = ConfigDataManager::Instance();
    auto* soldier = tables.GetSoldierTemplate(soldierId);
    if (!soldier) return log::Error(Format("SoldierTemplate ID : {0} is invalid !!!", soldierId));
    auto* model = tables.GetModelTemplate(soldier->ModelId);
    if (!model) return log::Error(Format("modelTemplate ID : {0} is invalid !!!", soldier->ModelId));
    auto scene = Scene::SceneManager::Instance().GetCurScene<Scene::BattleScene>();
    const int count = scene ? scene->GetArmySize() : 0;
    for (int place = 0; place < count; ++place) MakeSoldier(*soldier, model->ModelPath, place, group);

    // A shuffle in which no soldier keeps its index, so that losses aren't in the order of the ranks.
    auto& random = engine::Current().GetRandom();
    // Drawing from i + 1 upwards is what rules out a soldier staying put: with four soldiers,
    // index 0 swaps with 1, 2 or 3, and index 2 with 3. The last index has no later partner, so
    // the loop stops before it.
    for (int i = 0; i + 1 < count; ++i) std::swap(soldierList_[i], soldierList_[random.Int(i + 1, count)]);
    liveSoldierCount_ = count;
}

void Army::MakeSoldier(GameConfiguration::SoldierTemplate& soldierTemplate, const std::string& modelPath, int place,
                       const Framework::ResourceGroupRef& group) {
    auto soldier = std::make_shared<Soldier>(hero_, soldierTemplate, place);
    BattleUnitManager::Instance().AddAnim(soldier);
    // The model may finish loading after the army is gone, so the callback holds only a weak
    // reference. The objects it collects are those that SetArmyLayer changes.
    soldier->LoadModel(modelPath, group, [weak = weak_from_this()](Unit& loaded) {
        auto self = std::static_pointer_cast<Army>(weak.lock());
        if (!self) return;
        loaded.QarnGameObject()->Walk(true, [&](engine::SceneObject& object) {
            self->allSoildersGOList_.emplace_back(&object);
            return true;
        });
    });
    AttachChild(soldier.get());
    // Added before the position is looked up, so the list has an entry for every place even if the
    // scene has no position for it. Such a soldier keeps its default place, scale and animation
    // speed.
    soldierList_.push_back(soldier);

    // The formation is aligned to the axes of the scene, and turned by 180 degrees for the upper side.
    auto scene = Scene::SceneManager::Instance().GetCurScene<Scene::BattleScene>();
    auto* position = scene ? scene->GetSoldierPosInfoByIndexType(place) : nullptr;
    if (!position) return;
    soldier->initPos = {position->X, position->Y, position->Z};
    if (hero_.PlayerUIPosType() == Client::PlayerUIPosType::E_Up) {
        // Negating X and Z is a half turn about the vertical axis: (2, 0, 3) becomes (-2, 0, -3).
        soldier->initPos *= Vector3(-1, 1, -1);
        soldier->SetForward(-FORWARD);
    }
    soldier->SetScale(position->Scale, Space::Self);
    auto& config = Config();
    auto& random = engine::Current().GetRandom();
    soldier->animSpeedScale = random.Float(config.SoldierRandomPlaySpeedMin, config.SoldierRandomPlaySpeedMax);
    // A random point in a flat circle with radius SoldierRandomRange; its second coordinate
    // becomes Z, so the height isn't changed.
    const Vector2 aside = random.InsideUnitCircle() * config.SoldierRandomRange;
    soldier->randPos = {aside.x, 0, aside.y};
}

void Army::Tick(float deltaTime) {
    TransformObject::Tick(deltaTime);
    // Works on a copy, so the loop stays valid if a soldier's tick changes the list.
    for (auto& soldier : std::vector(soldierList_)) soldier->Tick(deltaTime);
}

void Army::Destroy() {
    allSoildersGOList_.clear();
    // The list is emptied first, so code that runs during a soldier's Destroy no longer finds
    // soldiers in this army.
    for (auto& soldier : std::exchange(soldierList_, {})) soldier->Destroy();
    UnitBase::Destroy();
}

// The shuffle separates list index from place, so the place has to be searched for. A dead
// soldier's place gives null.
std::shared_ptr<Soldier> Army::GetSoldierByPosType(int place) const {
    for (auto& soldier : soldierList_)
        if (soldier->IndexType == place && !soldier->IsDead()) return soldier;
    return nullptr;
}

// The mean over living soldiers only, in world space. With none alive it is the zero vector, not
// the army's own position.
Army::Vector3 Army::GetArmyCenterPos() const {
    Vector3 sum(0);
    int count = 0;
    for (auto& soldier : soldierList_) {
        if (soldier->IsDead()) continue;
        sum += soldier->GetDynamicPosition(Space::World);
        ++count;
    }
    return count ? sum / float(count) : sum;
}

void Army::SetIsMoving(bool isMoving) {
    for (auto& soldier : soldierList_) soldier->IsMoving = isMoving;
}
void Army::SetIsClamor(bool isClamor) {
    for (auto& soldier : soldierList_) soldier->IsClamor = isClamor;
}
void Army::SetAnimationSpeed(float speed) {
    for (auto& soldier : soldierList_) soldier->SetAnimationSpeed(speed);
}
void Army::SetArmyLayer(int layer) {
    for (auto& object : allSoildersGOList_)
        if (object) object->SetLayer(layer);
}
void Army::SetArmyHiding(bool hidden) {
    for (auto& soldier : soldierList_) soldier->SetSoldierHiding(hidden);
}
void Army::TakePlaces() {
    for (auto& soldier : soldierList_)
        if (!soldier->IsDead()) soldier->TakePlace();
}
void Army::ResetStates() {
    for (int i = 0; i < int(soldierList_.size()); ++i) soldierList_[i]->ResetState(i < liveSoldierCount_);
}

// Rounds up, so an army with any strength left shows at least one soldier: of 10 soldiers, a ratio
// of 0.01 leaves 1 and 0.35 leaves 4. Soldiers fall from the end of the shuffled list and revive
// in the reverse direction, which keeps the living ones at the front.
void Army::ResetSoldierCount(float ratio) {
    const int target = int(std::ceil(float(soldierList_.size()) * std::clamp(ratio, 0.0f, 1.0f)));
    // An unchanged count ends here, so small changes of the ratio don't touch the soldiers.
    if (std::exchange(liveSoldierCount_, target) == target) return;
    for (int i = 0; i < int(soldierList_.size()); ++i) {
        auto& soldier = *soldierList_[i];
        if (i < target && soldier.IsDead()) soldier.Revive();
        if (i >= target && !soldier.IsDead()) soldier.Die();
    }
}

void Army::OnHit(int gethitEffectId) {
    for (auto& soldier : soldierList_)
        if (!soldier->IsDead()) soldier->OnHit(gethitEffectId);
}

void Army::DoAttack(const std::shared_ptr<Unit>& target) {
    for (auto& soldier : soldierList_) soldier->DoAttack(target);
}

// Index 0 is the last to fall in ResetSoldierCount, so it can stand for the army as long as anyone
// lives. Callers must handle null, which is returned for a destroyed, empty or fallen army.
const Soldier* Army::First() const {
    return IsDestroyed() || soldierList_.empty() || soldierList_[0]->IsDead() ? nullptr : soldierList_[0].get();
}

bool Army::HasBone(const std::string& bone) const {
    return First() && First()->HasBone(bone);
}

Army::Transform* Army::GetBoneTransform(const std::string& bone) const {
    return First() ? First()->GetBoneTransform(bone) : nullptr;
}

// Without a living first soldier, the army's own transform answers instead; GetDynamicRotation
// does the same.
Army::Vector3 Army::GetDynamicPosition(Space relativeTo) const {
    return First() ? First()->GetPosition(relativeTo) : GetPosition(relativeTo);
}

Army::Quaternion Army::GetDynamicRotation(Space relativeTo) const {
    return First() ? First()->GetRotation(relativeTo) : GetRotation(relativeTo);
}

}  // namespace Client::Battle::Unit
