// The boards that float over battle units, such as health bars. Lower boards are drawn in front of higher ones.
#pragma once

#include "framework/module.h"
#include "ui/widget_kinds.h"

namespace XUI {

class XUIFightBoardManager final : public Framework::IModule {
public:
    using IsObject = void;
    using Board = std::shared_ptr<XUIScene>;
    static XUIFightBoardManager& Instance() { return engine::Current().Service<XUIFightBoardManager>(); }

    void Init() override { isInit_ = true; }
    bool IsInited() override { return isInit_; }
    void Fini() override;
    void LateUpdate() override;

    // The caller fills the board's context, places the board and opens it.
    static Board Create();
    static void Release(Board board);
    static void CloseAll();
    static void OpenAll();
    static void Clear();

private:
    bool isInit_ = false;
    std::vector<Board> boards_;
};

}  // namespace XUI
