/*
 * Keeps the boards from Create in one list until Release or Clear returns them to their group.
 * LateUpdate orders their views by height, so that a lower board comes later among its siblings.
 */
#include "ui/fight_boards.h"

#include "ui/manager.h"

namespace XUI {

void XUIFightBoardManager::Fini() {
    isInit_ = false;
    Clear();
}

XUIFightBoardManager::Board XUIFightBoardManager::Create() {
    auto board = std::static_pointer_cast<XUIScene>(XUIManager::CreateWidgetFromGroup("XUISceneFight"));
    return Instance().boards_.emplace_back(board);
}

void XUIFightBoardManager::Release(Board board) {
    std::erase(Instance().boards_, board);
    XUIManager::ReleaseWidgetToGroup(board);
}

void XUIFightBoardManager::CloseAll() {
    // Walks over a copy, because closing a board may lead to a Release, which changes the list.
    for (auto& board : std::vector(Instance().boards_)) board->CloseWidget();
}

void XUIFightBoardManager::OpenAll() {
    for (auto& board : std::vector(Instance().boards_)) board->OpenWidget();
}

void XUIFightBoardManager::Clear() {
    for (auto& board : std::exchange(Instance().boards_, {})) XUIManager::ReleaseWidgetToGroup(board);
}

void XUIFightBoardManager::LateUpdate() {
    std::vector<engine::Transform*> views;
    // Boards that have no object at the moment are left out of the order.
    for (auto& board : boards_)
        if (auto* view = board->XUIObject()) views.push_back(&view->GetTransform());
    // Heights 30, 10 and 20 get the indexes 0, 2 and 1. Being stable, the sort keeps boards of
    // equal height in their order.
    std::stable_sort(views.begin(), views.end(),
                     [](auto* a, auto* b) { return a->LocalPosition().y > b->LocalPosition().y; });
    for (size_t i = 0; i < views.size(); ++i) views[i]->SetSiblingIndex(int(i));
}

DESCRIBE(XUIFightBoardManager, "XUI.XUIFightBoardManager") {
    type.base<Framework::IModule>();
    MEMBERS(Create, Release, Clear, CloseAll, OpenAll);
    PROPERTIES(Instance);
}

}  // namespace XUI
