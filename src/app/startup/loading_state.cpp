/*
 * Runs the part that the startup states share: request a file, poll it in each update, hand its
 * content to TakeIn, and report a failure in a message box. The functions at the top give access
 * to the update screen and its texts, which live in NetDataManager and are replaced whenever the
 * language is chosen again.
 */
#include "app/startup/loading_state.h"

#include "app/game.h"
#include "app/startup/start_states.h"
#include "base/format.h"
#include "base/log.h"
#include "core/net_data_manager.h"
#include "engine/scene.h"
#include "engine/time.h"

namespace Client {

using namespace base;

XUIUpdate& UpdateScreen() {
    static Ref<XUIUpdate> nothing;
    // The real screen is looked up on each call, so it takes over from the substitute as soon as
    // it exists.
    if (XUIUpdate* screen = XUIUpdate::Instance()) return *screen;
    if (!nothing) nothing = &engine::SceneObject::Create("No update screen").Add<XUIUpdate>();
    return *nothing;
}

Text UpdateText(const std::string& key) {
    return NetDataManager::Instance().UpdateUILocalizationData.GetByKey(key);
}

void FillUpdateTexts(const std::string& language) {
    NetDataManager& data = NetDataManager::Instance();
    data.UpdateUILocalizationData.Clear();
    const Json& texts = data.RuntimeEnvironmentData.UpdateUILocalizationRawData;
    auto found = texts.find(language);
    if (found == texts.end() || !found->is_object()) return;
    // A value that isn't a string is stored as a null text, so one bad entry doesn't spoil the
    // others.
    for (auto& [key, text] : found->items())
        data.UpdateUILocalizationData.SetKeyValue(key, text.is_string() ? Text(text.get<std::string>()) : nullptr);
}

void OpenFailureBox(const std::string& kind) {
    UpdateScreen().OpenMessageBox(UpdateText(kind + "Title"), UpdateText(kind + "Content"), UpdateText(kind + "Button"),
                                  &StartAgain);
}

void StartAgain() {
    UpdateScreen().CloseMessageBox();
    GameStateManager::Instance().Change(std::make_shared<InitializationState>());
}

void StartState::NativeOnEnter() {
    // With no module initialised this is a fresh start. Otherwise ResetState has to shut the
    // modules down first, and it leads back to InitializationState.
    if (Game::Instance().GetInitedModuleCount() == 0) return Begin();
    // A script may also call this on a state that isn't the current one.
    if (GameStateManager::Instance().CurrentState().get() != this)
        throw std::logic_error(Name() + " can't begin: the client has started already");
    GameStateManager::Instance().Change(std::make_shared<ResetState>());
}

void LoadingState::Begin() {
    XUIUpdate& screen = UpdateScreen();
    screen.SetText(screen.Text() + ".");
    if (timeout_ > 0) enterTime_ = engine::Time::Now();
    // The URL is kept because Url() may differ on the next call, as with the distribution's
    // timestamp, and the log should name the one requested.
    url_ = Url();
    Request(url_);
}

void LoadingState::NativeOnUpdate() {
    CheckTime();
    if (!IsRequested() || !IsDone()) return;
    try {
        const std::string content = Content();
        // Closing first means that IsRequested() is false from here on, so the content is taken in
        // once even if TakeIn leaves the state unchanged.
        Close();
        TakeIn(content);
    } catch (const std::exception& error) {
        // Content() may have thrown before the request was closed. If it stayed open, the same
        // error would be reported again in the next update.
        Close();
        log::Error(Format(failure_, url_, error));
        ShowFailure();
    }
}

void LoadingState::CheckTime() {
    if (!enterTime_ || engine::Time::Now() <= *enterTime_ + timeout_) return;
    // Clearing the time makes the limit fire once. With a timeout of 20 and an entry at 100, that
    // is the first update after 120. The request itself goes on.
    enterTime_ = std::nullopt;
    if (!UpdateScreen().IsMessageBoxOpen()) OpenFailureBox("ConnectFailed");
}

std::string LoadingState::Content() {
    if (!request_->Error().empty()) throw std::runtime_error(request_->Error());
    return request_->TakeBytes();
}

}  // namespace Client
