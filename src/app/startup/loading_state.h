// What the states of the start have in common.
#pragma once

#include "core/game_state.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/web_request.h"
#include "ui/startup/update_screen.h"

namespace Client {

// The update screen, or one that shows nothing where the scene has none.
XUIUpdate& UpdateScreen();
// One of its texts, in the player's language.
base::Text UpdateText(const std::string& key);
// Refills them for that language. One that there are no texts for has none.
void FillUpdateTexts(const std::string& language);
// A message box whose texts are called `kind` + "Title", "Content" and "Button". Its button starts the client again.
void OpenFailureBox(const std::string& kind);
void StartAgain();

// A step of the start. A script may enter one at any time: while modules are up, the client then starts afresh.
class StartState : public GameState {
public:
    void NativeOnEnter() final;

protected:
    using GameState::GameState;
    virtual void Begin() = 0;
};

// Fetches one file, takes in what it says and goes on to the next state. A failure stops here, with a message box.
class LoadingState : public StartState {
public:
    void NativeOnUpdate() override;
    void NativeOnLeave() override { Close(); }

protected:
    // `failure` is the log's line for a failure. After `timeout` seconds a box opens, but what still comes counts.
    LoadingState(const std::string& name, const char* failure, double timeout = 0)
        : StartState(name), failure_(failure), timeout_(timeout) {}

    void Begin() override;
    virtual std::string Url() const = 0;
    // Stores what the file says, and changes the state. Whatever is wrong with the file is an exception.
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
    std::optional<double> enterTime_;  // until the time is up
    std::shared_ptr<engine::WebRequest> request_;
};

}  // namespace Client
