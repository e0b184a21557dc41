// Base classes and functions for the game states that run at startup.
#pragma once

#include "core/game_state.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/web_request.h"
#include "ui/startup/update_screen.h"

namespace Client {

// The update screen, or a substitute that shows nothing if the scene has none.
XUIUpdate& UpdateScreen();
// A text of the update screen, in the player's language.
base::Text UpdateText(const std::string& key);
// Replaces the update screen's texts by those of `language`. If there are none, no text remains.
void FillUpdateTexts(const std::string& language);
// Opens a message box whose texts are called `kind` + "Title", "Content" and "Button". Its button starts the client
// again.
void OpenFailureBox(const std::string& kind);
void StartAgain();

// A game state that begins at startup, before any module is initialised. If a script enters it later, the modules are
// shut down, and the client starts again from the first state.
class StartState : public GameState {
public:
    void NativeOnEnter() final;
    // Nobody plays yet, so there is no session to begin anew. The login asks who plays.
    bool LeadsTo(std::string_view state) const override { return state != "ReconnectState"; }

protected:
    using GameState::GameState;
    virtual void Begin() = 0;
};

// Loads one file, stores its content and goes on to the next state. If that fails, a message box opens and the start
// stops.
class LoadingState : public StartState {
public:
    void NativeOnUpdate() override;
    void NativeOnLeave() override { Close(); }

protected:
    // `failure` is the format string of the error that is logged; it gets the URL and the reason. After `timeout`
    // seconds a message box opens, but a later answer still counts; 0 means no limit.
    LoadingState(const std::string& name, const char* failure, double timeout = 0)
        : StartState(name), failure_(failure), timeout_(timeout) {}

    void Begin() override;
    virtual std::string Url() const = 0;
    // Stores the content of the file and changes the state. Throws if anything is wrong with the file.
    virtual void TakeIn(const std::string& content) = 0;

    virtual void Request(const std::string& url) { request_ = engine::WebRequest::Start(url, {.mostBytes = 16 << 20}); }
    virtual bool IsRequested() const { return bool(request_); }
    virtual bool IsDone() const { return request_->IsDone(); }
    virtual std::string Content();
    virtual void Close() { request_ = nullptr; }
    virtual void ShowFailure() { OpenFailureBox("LoadFailed"); }

private:
    void CheckTime();

    const char* failure_;
    double timeout_;
    std::string url_;
    std::optional<double> enterTime_;  // empty without a limit, and once the time is up
    std::shared_ptr<engine::WebRequest> request_;
};

}  // namespace Client
