// A player who does random things with the whole client, while scripts and the server do what they can do at any
// moment. Now and then he returns home to the map, where everything must be as it was: this finds faults in how the
// client's parts work together.
#include <deque>
#include <set>

#include "battle/battle_manager.h"
#include "battle/report/battle_report.h"
#include "battles.h"
#include "engine/assets/background.h"
#include "engine/audio/sound_list.h"
#include "engine/canvas/scroll_rect.h"
#include "engine/canvas/text.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/settings.h"
#include "engine/input.h"
#include "fill.h"
#include "resources/resource_manager.h"
#include "scene/take_over.h"
#include "tests/fuzz/fingers.h"
#include "tests/fuzz/home.h"
#include "tests/fuzz/seeds.h"
#include "tests/fuzz/story.h"
#include "ui/manager.h"
#include "worldmap/camera/world_map_camera.h"
#include "worldmap/scene/events.h"

namespace fuzz {
namespace {

using base::Vector2;
using Client::WorldMapCamera, Client::WorldMapCameraTools;
using engine::Camera, engine::Screen;
using XUI::XUIManager;
namespace Input = engine::Input;

// One frame lasts 33 ms unless a "frames" step changes it; BeUsual puts this value back before the
// way home.
constexpr double FRAME = 1.0 / 30;
// Written as the arguments of a "size" step: Rest splits "1280 720" into two numbers. LookAround
// sets 1280 by 720 again before it measures.
constexpr const char* SIZES[] = {"1280 720", "1024 768", "720 1280", "1080 2400"};
constexpr int MEMORIES[] = {1000, 8000};  // of the phone, in MB; with the larger one, closed pages are kept
// The empty name stands for the bare map: Tour opens nothing for it, and LookAround compares the
// map with the sight stored under it.
constexpr const char* PAGES[] = {"",
                                 "XUIWindowBattles",
                                 "XUIWindowHeroes",
                                 "XUIWindowMarket",
                                 "XUIDialogMerchant",
                                 "XUIWindowTalk",
                                 "XUIWindowMail",
                                 "XUIWindowWheel"};
constexpr double PACE = 100;  // how many times faster the client's clock runs than disk and servers

// What the game's scripts do at any moment, by themselves or for the server.
constexpr const char* SCRIPTS[] = {
    "U = Cinema.LuaCinemaUnit() U:PlayCinema('arrival') U:AutoDestroy()",
    "U = Cinema.LuaCinemaUnit() U:PlayCinema('battle/champion') U:AutoDestroy()",
    "local u = Cinema.LuaCinemaUnit() U = u u:Load('awakening', function() u:AutoDestroy() u:Play() end)",
    "if U then U:PlayCinema('battle/flash') U:AutoDestroy() end",
    "if U then U:PlayCinema('arrival') U:AutoDestroy() end",
    "if U then U:Finish() end",
    "if U then U:Destroy() end",
    "U, V = V, U",
    "if U and U.isDone then U:SetParent(XUI.XUIManager.XUIRootScene.transform) end",
    "local hero = U and U:GetActor('Hero') if hero then hero.object:Destroy() end",
    "require('Game.Awakening').Play()",
    "XUI.XUIManager.OpenUI('XUIWindowMail')",
    ("XUI.XUIManager.OpenUI('XUIWindowMail') local page = XUI.XUIManager.GetUI('XUIWindowMail').XUIRectTrans "
     "if page then page.localScale = Vector3() Framework.TweenScale.Begin(page.object, 1, Vector3(1, 1, 1)) end"),
    "XUI.XUIManager.OpenUI('XUIWindowTalk')",
    "XUI.XUIManager.OpenUI('XUIWindowHeroes')",
    "XUI.XUIManager.OpenUI('XUIWindowMarket')",
    "XUI.XUIManager.OpenUI('XUIWindowWheel')",
    "XUI.XUIManager.OpenUI('XUIDialogMerchant')",
    "XUI.XUIManager.CloseUI('XUIWindowMail')",
    "XUI.XUIManager.CloseUI('XUIWindowHeroes')",
    "XUI.XUIManager.CloseUI('XUIWindowWheel')",
    "XUI.XUIManager.CloseAllDialog()",
    "XUI.XUIManager.ChangeToWindow('XUIWindowMarket')",
    "Client.PurchaseManagerAgent.Instance:BuyProduct('sample.gems.60')",
    "require('Game.World').Show('12,9')",
    "XUI.XUIManager.ResetStateToMain()",
    "require('UI.Common.Note')('News!')",
    "require('Game.World').ChangeSky()",
    "require('Game.World').ChangeWeather()",
    "Client.Battle.ClientBattleManager.Instance:BattleReplay(1)",
    "Client.Battle.ClientBattleManager.Instance:BattleReplay(2)",
    "local b = Client.Battle.ClientBattleManager.Instance b.IsPauseGuideBattle = true b:BattleReplay(3)",
    "Client.Battle.ClientBattleManager.Instance:SkipBattle()",
    "Client.Battle.ClientBattleManager.Instance:ChangeSpeedLevel()",
    "local b = Client.Battle.ClientBattleManager.Instance b.IsPause = not b.IsPause",
    "Client.Battle.ClientBattleManager.Instance:FinishBattle()",
    ("if XUI.XUIManager.CurrentStateName ~= '' then "
     "Client.GameStateManager.Instance:Change(Client.WorldState()) end"),
    "Client.GameStateManager.Instance:Change(Client.ResetState())",
    "SettingGameManager.Instance.SFXMute = not SettingGameManager.Instance.SFXMute",
    "SettingGameManager.Instance.BGMusicMute = not SettingGameManager.Instance.BGMusicMute",
    "SettingGameManager.Instance.Quality = 'Low'",
    "SettingGameManager.Instance.Quality = 'High'",
};

// Scripts that register `act` as a callback. It runs one of the scripts above in the middle of something else.
constexpr const char* OCCASIONS[] = {
    "if U then U:RegEvtCb('OnLoadFinish', act) end",
    "if U then U:RegEvtCb('PrePlayFinish', act) end",
    "if U then U:RegEvtCb('AftPlay', act) end",
    "if U then U:RegEvtCb('PreDestroy', act) end",
    "if U then U:RegEvtCb('AftDestroy', act) end",
    "Framework.ResourceManager.Instance:LoadAsync('models/oak', act)",
    "Client.NetMessageLuaConnector.SendGroup(function() require('Game.Talk').Ask('anything') end, act)",
    "local b = SceneObject.Find('ButtonBack') if b then b:GetComponent('Button').onClick:Add(act) end",
    "local b = SceneObject.Find('ButtonSkip') if b then b:GetComponent('Button').onClick:Add(act) end",
};

// What the server may send without being asked.
constexpr const char* MESSAGES[] = {
    R"({"KickOut": {"reason": 1}})",
    R"({"KickOut": {"reason": 2}})",
    R"({"BattleGetReplay_Re": {}})",
    R"({"PurchaseResultNofity": {"status": 1, "productId": "sample.gems.60"}})",
    R"({"ServerTickSync_Re": {"servertick": 1577880060, "timescale": 1}})",
    R"({"FactionViewMap_Re": {"mapW": 8, "mapH": 8, "bigVersion": 1}})",
    R"({"20000002": "6e657773"})",
    R"({"20000010": "3630"})",
    R"({"20000099": ""})",
};

// Something that scripts do with the map's camera. `afterwards` names the move that undoes it.
struct CameraMove {
    // Serves both as the argument of a "camera" step and as the key by which MoveCamera finds the
    // move.
    const char* name;
    void (*move)(WorldMapCamera&);
    // If set, it must be the name of another entry of the table, because ComeHome hands it to
    // MoveCamera, which dereferences what it finds.
    const char* afterwards = nullptr;
};
constexpr CameraMove CAMERA_MOVES[] = {
    {"go", [](auto& camera) { camera.MoveTo(4, 5); }},
    {"fly", [](auto& camera) { camera.MoveAnim(9, 3, 2); }},
    {"feature",
     [](auto& camera) {
         camera.Feature({5, 0, 5}, {0.3f, 0.6f, 0});
     },
     "unfeature"},
    {"unfeature", [](auto& camera) { camera.UnFeature(); }},
    {"lock", [](auto& camera) { camera.LockFinger(true); }, "unlock"},
    {"unlock", [](auto& camera) { camera.LockFinger(false); }},
    {"load", [](auto& camera) { WorldMapCamera::Load(camera); }},
    {"rush", [](auto& camera) { camera.MoveAnimTo(12, 9, 1, 9, 3); }},
    {"disable", [](auto& camera) { camera.SetEnable(false); }, "enable"},
    {"enable", [](auto& camera) { camera.SetEnable(true); }},
};

// Takes seconds of the client's clock and sleeps for a hundredth of them: a disk stopped for 20
// seconds really blocks for 0.2.
void WaitReally(double seconds) {
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds / PACE));
}

// Messages that the server is to send. Its threads call Next after each answer.
class Messages {
public:
    // Counted in seconds of the client's clock. It is atomic because SlowServers sets it while the
    // server's threads read it in Next, outside the lock.
    std::atomic<double> delay = 0;

    void Add(const std::string& message) {
        std::lock_guard guard(lock_);
        waiting_.push_back(sample::MakeMessage(base::Json::parse(message)));
    }
    // Sleeps before it takes the lock, so that a slow server doesn't hold up Add, which runs
    // between the client's frames. Returns null if nothing is waiting.
    base::Shared<Vortel::IO::Protocol> Next() {
        WaitReally(delay);
        std::lock_guard guard(lock_);
        if (waiting_.empty()) return nullptr;
        auto next = std::move(waiting_.front());
        waiting_.pop_front();
        return next;
    }

private:
    std::mutex lock_;  // guards waiting_
    std::deque<base::Shared<Vortel::IO::Protocol>> waiting_;
};

// Plays one client through a story. Do looks up a line in STEPS, acts on it, and checks the
// battle, the lists and the log. Lines with a share are also collected in sinceHome_, so that
// DoAgain can repeat them. ComeHome undoes what the steps have changed and compares the map with
// sights_, which ArriveFirst measured after the first start. Any difference is thrown as an
// exception by Fail.
class Anyone {
public:
    Anyone() {
        WriteReports();
        ArriveFirst();
    }

    // After a step that begins with "+", the next one follows without a further frame.
    void Do(const std::string& line);

    // Time

    void Frame(double seconds) {
        Limit(true);
        // Sleeping after the step gives the threads for disk and servers real time in proportion
        // to the client's: a frame of 1/30 second leaves them a third of a millisecond.
        player_.Engine().Step(seconds);
        WaitReally(seconds);
    }
    // Runs whole frames and so may last longer than asked: with frames of 0.4 seconds, a wait of
    // 0.3 takes 0.4. The frame length must be above zero, or the loop wouldn't end.
    void Wait(double seconds) {
        for (; seconds > 0; seconds -= frame_) Frame(frame_);
    }
    void SetFrame(double seconds) { frame_ = seconds; }
    void Leave(double seconds) {
        // The sum grows even when the call is refused, and a restart doesn't reset it. Twelve
        // absences of 300 seconds make exactly 3600 and are allowed; the thirteenth and all later
        // ones do nothing.
        if ((left_ += seconds) > 3600) return;  // the map's light would be different afterwards
        player_.Engine().SetPaused(true);
        player_.Engine().GetHost().Advance(seconds);
        player_.Engine().SetPaused(false);
    }

    // Input

    Fingers fingers;
    void Drag(Vector2 from, Vector2 to, int frames) {
        // Differs from the fingers 1 to 3 that the random steps put down, so a tap can happen
        // while those are still held.
        constexpr int FINGER = 9;
        Input::BeginTouch(FINGER, from);
        // The client needs a frame with the finger down before it moves or lifts; otherwise touch
        // and release would fall into the same frame.
        Frame(frame_);
        // Frame is the loop's last expression, so one frame follows each move. With 8 frames, the
        // finger goes an eighth of the way each time and ends exactly at `to`. If both places are
        // equal, as in Tap, it doesn't move at all.
        for (int i = 1; from != to && i <= frames; ++i, Frame(frame_))
            Input::MoveTouch(FINGER, from + (to - from) * (float(i) / float(frames)));
        Input::EndTouch(FINGER);
        Frame(frame_);
    }
    void Tap(Vector2 place) { Drag(place, place, 1); }
    // Taps the first control of that name that a tap can hit, and tells whether there was one. It
    // returns right after the tap, because the frames run by Tap may destroy the controls in the
    // list.
    bool Press(const std::string& name) {
        for (auto* control : Reached())
            if (control->Name() == name) return Tap(MiddleOf(*control)), true;
        return false;
    }
    // Unlike Press, this leaves the finger down until a later step or BeUsual lifts it. Without a
    // reachable control of that name, nothing happens.
    void Hold(int finger, const std::string& name) {
        for (auto* control : Reached())
            if (control->Name() == name) return fingers.Touch(finger, MiddleOf(*control));
    }
    void Key(std::string_view key) {
        Input::Press(key);
        Frame(frame_);
        Input::Release(key);
    }

    // Scripts, disk and server

    void Run(const std::string& script) { player_.RunScript(script); }
    // Does nothing while there is no initialised map camera, for instance during a start. `how`
    // must be a name from CAMERA_MOVES, since the result of the search is dereferenced at once.
    void MoveCamera(const std::string& how) {
        auto camera = WorldMapCameraTools::GetInstance();
        if (!camera || !camera->IsInited()) return;
        auto& [name, move, afterwards] = *std::ranges::find(CAMERA_MOVES, how, &CameraMove::name);
        move(*camera);
        // The key is the undoing move, so locking twice is undone once. The camera is kept with
        // it, because the undoing makes sense only for the camera that was changed.
        if (afterwards) afterwards_[afterwards] = camera;
    }
    // Queues four tasks that do nothing but sleep. While they occupy background threads, other
    // work there has to wait.
    void StopDisk(double seconds) {
        for (int thread = 0; thread < 4; ++thread)
            engine::Background::Get().Run([seconds] { return WaitReally(seconds), nullptr; });
    }
    void SlowServers(double seconds) {
        messages_.delay = seconds;
        // HTTP wants real milliseconds, so the pace is applied here, whereas Next applies it to
        // the messages' delay itself. For 20 seconds, both come to 200 real milliseconds.
        player_.Files().Http().delay = int(1000 * seconds / PACE);
    }
    // The server calls Next after an answer, so the script asks it something to get the new
    // message sent.
    void Hear(const std::string& message) {
        messages_.Add(message);
        Run("require('Game.Talk').Ask('anything')");
    }
    void PlayReports() {
        if (XUIManager::CurrentStateName().empty()) return;  // the game hasn't begun
        Client::Battle::ClientBattleManager::Instance().LocalBattleReplay();
    }
    void LoseLink() { player_.LoseLink(); }
    // sights_ is kept, so ArriveFirst only brings the player home, and the new client is measured
    // against the first start of the old one.
    void StartAgain(int memory) {
        memory_ = memory;
        player_.StartAgain();
        ArriveFirst();
    }
    void HandOver(int role) {
        player_.HandOver(role);
        ArriveFirst();
    }

    void Watch() {
        LookForMovement();
        if (std::isnan(BattleFog())) return;
        Wait(3);  // at first, the fog still fades to that of the battle
        // If the battle ends during the wait, BattleFog gives NaN. Comparisons with NaN are false,
        // so that isn't taken for a wrong fog.
        if (const double fog = BattleFog(); std::abs(fog - battleFog_) > 1)
            Fail(fmt::format("the battle's fog ends at {}, in the first one at {}", fog, battleFog_));
    }

    // Home

    void ComeHome() {
        // DoAgain has taken its steps out before it calls this, so clearing the list doesn't lose
        // them.
        sinceHome_.clear();
        // Comes before GoHome, which needs free fingers, ordinary frames and quick servers to get
        // through the pages in its limited number of tries.
        BeUsual();
        GoHome();
        // The map is emptied before the loop, since MoveCamera may write to it. A camera that has
        // been replaced or destroyed in the meantime is skipped, because its lock or hold on the
        // fingers went with it.
        for (auto& [how, camera] : std::exchange(afterwards_, {}))
            if (camera.lock() == WorldMapCameraTools::GetInstance()) MoveCamera(how);
        Wait(15);  // until everything has ended
        // Something that was still loading or playing may have opened a page during the wait. Then
        // the whole return starts over.
        if (!WhyNotHome().empty()) return ComeHome();
        // IsHome silences the callbacks that Script has registered, which could otherwise disturb
        // the measuring. Sound must be on again, because AwaitMusic waits for an audible one.
        Run("IsHome = true local s = SettingGameManager.Instance s.SFXMute, s.BGMusicMute = false, false");
        LookAround();
    }
    // Repeats the steps since the last return home. Whatever grows each time is never released.
    void DoAgain() {
        // The steps must be moved out first: Do appends to sinceHome_ and ComeHome clears it, both
        // while this loop runs.
        const Steps steps = std::exchange(sinceHome_, {});
        std::vector<Measures> stocks;
        // The first stock is taken after the steps already done, and three more after one
        // repetition each.
        while (stocks.size() < 4) {
            if (!stocks.empty())
                for (auto& step : steps) Do(step);
            ComeHome();
            stocks.push_back(CountAll());
        }
        for (auto& [name, count] : Measures(stocks.back())) {
            // A kind that is absent from an earlier stock counts as 0 there.
            auto countThen = [&kind = name](Measures& stock) { return stock[kind]; };
            // With less_equal, the stocks count as sorted only if each is greater than the one
            // before. Counts of 5, 6, 7, 8 fail; 5, 6, 6, 7 pass, so a cache that fills up once
            // isn't reported.
            if (std::ranges::is_sorted(stocks, std::less_equal(), countThen))
                Fail(fmt::format("{} grows from {} to {}", name, countThen(stocks[0]), count));
        }
    }
    void LookAtPages() {
        for (auto& [page, sight] : Tour()) Compare(page, sight);
    }
    // Comes last, because it removes the scripts' callback for taps on the map.
    void TapTheMap() {
        int heard = 0;
        Worldmap::Event::SetPickupCallback([&](const base::Ray&) { ++heard; });
        Tap(At(0.5, 0.5));
        Wait(1);
        // The callback refers to the local counter, so it has to be removed before this method
        // returns or throws.
        Worldmap::Event::Clear();
        if (heard != 1) Fail(fmt::format("a tap on the map is heard {} times", heard));
    }

private:
    [[noreturn]] static void Fail(const std::string& what) { throw std::runtime_error(what); }

    // Writes the files for PlayReports.
    static void WriteReports() {
        // The files are named after the battles, "1.bin" and "3.bin", and hold the marshalled
        // bytes of the sample's reports.
        const std::string folder = Server::Battle::Report::BattleReportDataConverter::Folder();
        std::filesystem::create_directory(folder);
        for (int battle : {1, 3}) {
            Vortel::Common::OctetsStream bytes;
            sample::TellBattle(battle, 1001)->marshal(bytes);
            const std::string_view text(reinterpret_cast<const char*>(bytes.data()), size_t(bytes.size()));
            engine::Files::Write(folder + std::to_string(battle) + ".bin", text);
        }
    }

    // Runs after the first start, each restart and each handover. Only the first time does it go
    // on to measure the sights and the fog that later checks rely on.
    void ArriveFirst() {
        engine::Device::Get().memorySize = memory_;
        Input::SetHasTouchScreen(true);
        BeUsual();
        GoHome();
        AwaitMusic();
        if (!sights_.empty()) return;
        sights_ = Tour();
        // Component members that differ in a second tour are left out of later comparisons: their values change by
        // themselves, with the camera's place on the map, or in any battle.
        MoveCamera("go");
        Input::TurnWheel(2);
        Run("Client.Battle.ClientBattleManager.Instance:BattleReplay(2)");
        // The fog is read after every 3 seconds of waiting, until a battle is visible. That leaves
        // it time to fade, as in Watch.
        for (battleFog_ = NAN; std::isnan(battleFog_); battleFog_ = BattleFog()) Wait(3);
        GoHome();
        for (auto& [page, sight] : Tour())
            for (auto& [name, change] : Changes(page, sight))
                if (IsMember(name)) sights_[page][name] = NAN;
    }
    // Measures the map and every page.
    std::map<std::string, Measures> Tour() {
        std::map<std::string, Measures> sights;
        for (const std::string page : PAGES) {
            if (!page.empty()) Run("XUI.XUIManager.OpenUI('" + page + "')");
            AwaitMusic();
            sights[page] = Sight();
            GoHome();
        }
        return sights;
    }
    // Members are written with a dot. Without one, find gives npos, which is greater than any
    // size.
    static bool IsMember(const std::string& name) { return name.find('.') < name.size(); }
    // Takes its own copy of the new measures, because it adds the names that have vanished with
    // the value 0. In that way, something that is gone shows up as a change, too.
    std::map<std::string, std::string> Changes(const std::string& page, Measures now) {
        std::map<std::string, std::string> changes;
        for (auto& [name, before] : sights_[page]) now.try_emplace(name, 0);
        for (auto& [name, value] : now) {
            if (IsMember(name) && !sights_[page].contains(name)) continue;  // its component is new
            // A new name that isn't a member is entered here as 0, so anything that appears beyond
            // the tolerance is reported.
            const double before = sights_[page][name];
            // The tolerance is 5 percent and 0.01 more. If a value was 10, then 10.5 passes and
            // 10.6 is a change; if it was 0, anything above 0.01 is.
            if (std::abs(value - before) > 0.05 * std::abs(before) + 0.01)
                changes[name] = fmt::format("{}, was {}", value, before);
        }
        return changes;
    }
    void Compare(const std::string& page, const Measures& now) {
        for (auto& [name, change] : Changes(page, now)) Fail(fmt::format("{} {}: {}", page, name, change));
    }
    // Undoes the steps that act on the player's own state. The screen's size is left to
    // LookAround.
    void BeUsual() {
        fingers.LiftAll();
        frame_ = FRAME;
        SlowServers(0);
    }

    // Returns to the map as a sensible player would: goes back, closes what is open and waits for what plays.
    void GoHome() {
        std::string why;
        // Tries up to 150 times with 2 seconds after each, so the player has at least five minutes
        // of the client's time before this fails.
        for (int i = 0; !(why = WhyNotHome()).empty(); ++i) {
            if (i == 150) Fail("no way home: " + why);
            const char* ways[] = {"ButtonOk", "ButtonNo", "ButtonGuide", "ButtonSkip", "ButtonBack"};
            // Stops at the first button that can be pressed, so the order is a ranking: a dialog's
            // answer goes before skipping, and going back comes last.
            const bool isPressed = std::ranges::any_of(ways, [&](auto* name) { return Press(name); });
            // Without a known button, taps on the middle and the escape key take turns, as some
            // pages react to only one of them.
            if (!isPressed) i % 2 ? Key("escape") : Tap(At(0.5, 0.5));
            Wait(2);
        }
    }
    // Settled means that exactly one sound is left and that it is audible. After 90 more seconds
    // this gives up without failing; the comparison that follows shows whether something is wrong.
    void AwaitMusic() {
        Wait(5);
        const auto& sounds = engine::Sound::LastFrame();
        for (int i = 0; i < 90 && (sounds.size() != 1 || sounds[0].volume == 0); ++i) Wait(1);
    }

    void LookAround() {
        Screen::Get().SetResolution(1280, 720);
        AwaitMusic();
        // Must come before LookAtMap, whose drags move the camera and thereby change what is seen.
        Compare("", Sight());
        LookForMovement();
        LookAtMap();
    }
    void LookForMovement() {
        const Figures before = LookAtFigures();
        // Looks twice, because a clip that plays back and forth may show the same pose again.
        for (double seconds : {0.3, 0.1}) {
            Wait(seconds);
            // Both looks are compared with the same first one, 0.3 and about 0.4 seconds later.
            // Only if some figure stands still in both does this fail.
            if (!DoesAnyStandStill(before, LookAtFigures())) return;
        }
        Fail("a figure stands still while its clip goes on");
    }
    // Brings the client into the same condition before each count, as DoAgain can compare the
    // stocks only if camera and cached assets don't differ by chance.
    Measures CountAll() {
        MoveCamera("go");  // the map's models depend on the camera's place and zoom
        Input::TurnWheel(100);
        Framework::ResourceManager::Instance().Clean(Framework::ResourceManager::All);
        Wait(3);
        return Stock();
    }
    void LookAtMap() {
        auto target = [] {
            Vector2 place(0);
            if (auto camera = WorldMapCameraTools::GetInstance()) camera->GetCameraLogicPos(place.x, place.y);
            return place;
        };
        const base::Ray sight = Camera::Main()->ViewportRay({0.5f, 0.5f, 0});
        // Follows the line of sight to the ground, where y is 0. From a height of 10 with a
        // direction of -0.5 in y, the distance is 20, and 10 - 20 * 0.5 is 0.
        const base::Vector3 seen = sight.At(-sight.origin.y / sight.direction.y);
        if (glm::distance(Vector2(seen.x, seen.z), target()) > 1)
            Fail("the camera isn't where the map's camera put it");
        const Vector2 before = target();
        Drag(At(0.5, 0.5), At(0.8, 0.8), 8);
        // If the first drag has no effect, the opposite one must have, since the map can't end on
        // both sides.
        if (target() == before) Drag(At(0.5, 0.5), At(0.2, 0.2), 8);  // the camera was at the map's edge
        if (target() == before) Fail("a drag doesn't move the map");
        Wait(3);
    }
    // The sample's battles are fought far from the map.
    static void LookAtBattle() {
        const auto* eye = Camera::Main();
        // While something else has taken over the camera, its place says nothing about the battle.
        if (!eye || CurrentState() != "BattleState" || TakeOver::Get().Has(ClientPart::Camera)) return;
        if (eye->GetTransform().Position().x < 100) Fail("the battle isn't seen");
    }
    // The distance at which the battle's fog ends; NaN while no battle is visible.
    static double BattleFog() {
        const bool isSeen =
            Client::Battle::ClientBattleManager::Instance().Running && !TakeOver::Get().Has(ClientPart::Fog);
        return isSeen ? engine::RenderSettings::Get().fogEndDistance : NAN;
    }
    // Lists only have widgets for the rows near their viewport, with two texts each.
    static void LookAtLists() {
        if (!XUIManager::XUIRoot()) return;
        for (auto* list : XUIManager::XUIRoot()->GetAllBelow<engine::ScrollRect>(false))
            if (list->GetObject().GetAllBelow<engine::Text>(false).size() > 50)
                Fail("a list fills rows that nobody sees");
    }
    void LookAtLog() const {
        for (auto& error : player_.Errors())
            if (!error.starts_with("a connection ends")) Fail("log: " + error);  // logged by the sample server
    }

    // Declared before player_, whose callback uses it from the server's threads. So it exists
    // before they start and is destroyed after the player.
    Messages messages_;
    Client::Player player_{"worldmap", [this] { return messages_.Next(); }};
    double frame_ = FRAME;
    double battleFog_ = NAN;
    int memory_ = MEMORIES[1];  // of the phone, in MB
    double left_ = 0;           // seconds that the client has spent in the background
    // Filled by MoveCamera and emptied by ComeHome. The pointers are weak, so that the test
    // doesn't keep a camera alive that the client has released.
    std::map<std::string, std::weak_ptr<WorldMapCamera>> afterwards_;
    // The lines as given to Do, with their "+", so that a repetition has the same frames in
    // between.
    Steps sinceHome_;
    std::map<std::string, Measures> sights_;  // by page, as measured after the first start
};

// The arguments of a step.
struct Rest {
    // Reading stops at the first word that isn't a number: "2 ButtonBack" gives the number 2,
    // while the text keeps the whole. The text is copied, so the step's line needn't outlive this.
    explicit Rest(std::string_view rest) : text(rest) {
        std::istringstream words(text);
        for (double number; words >> number;) numbers.push_back(number);
    }
    // A missing argument counts as 0.
    double Number(size_t index) const { return index < numbers.size() ? numbers[index] : 0; }
    int Whole(size_t index) const { return int(Number(index)); }
    // The index counts numbers, not places: a drag has its places at 0 and 2, and its frames at 4.
    Vector2 Place(size_t index) const { return At(Number(index), Number(index + 1)); }

    std::string text;
    std::vector<double> numbers;
};

// Two numbers per place, with a margin to the screen's edges: a draw of 0 gives 0.02, and 96 gives
// 0.98. Each number brings a space along, and the first one is cut off, so count must be at least
// 1.
std::string Places(Dice& dice, int count) {
    std::string places;
    for (int i = 0; i < 2 * count; ++i) places += fmt::format(" {:.2f}", 0.02 + double(dice.Below(97)) / 100);
    return places.substr(1);
}
std::string Nothing(Dice&) {
    return "";
}
// Must stay a single digit, because "hold" finds the control's name by skipping two characters.
std::string Finger(Dice& dice) {
    return std::to_string(1 + dice.Below(3));
}
// Draws tenths of a second: 37 becomes "3.7".
std::string Seconds(Dice& dice, size_t most) {
    return fmt::format("{:.1f}", double(dice.Below(10 * most)) / 10);
}
template <class T, size_t N>
std::string OneOf(Dice& dice, const T (&list)[N]) {
    return fmt::format("{}", dice.Any(list));
}

// Depends on what is on the screen at this moment, so a step can be chosen only when the steps
// before it have been done. The line holds the control's name, not its place.
std::string AnyControl(Dice& dice) {
    const auto controls = Reached();
    return controls.empty() ? "ButtonOk" : dice.Any(controls)->Name();
}
std::string Script(Dice& dice) {
    const std::string script = dice.Any(SCRIPTS);
    if (!dice.OneIn(3)) return script;
    // A script may set off the very event that it is registered for, so act runs it at most twice:
    // `left` goes from 2 to 1 and 0, and then below zero. At home it does nothing.
    return "local left = 2 local function act() left = left - 1 if left >= 0 and not IsHome then " + script +
           " end end " + dice.Any(OCCASIONS);
}

struct Step {
    std::string_view verb;
    // With 0, a step is left out of the random choice, isn't recorded for DoAgain, and doesn't end
    // the state of being home.
    size_t share;  // how often it is chosen, relative to the others
    std::string (*choose)(Dice&);
    void (*act)(Anyone&, const Rest&);
};

const Step STEPS[] = {
    {"tap", 1, [](Dice& dice) { return Places(dice, 1); }, [](Anyone& he, const Rest& rest) { he.Tap(rest.Place(0)); }},
    {"drag", 1, [](Dice& dice) { return fmt::format("{} {}", Places(dice, 2), 1 + dice.Below(12)); },
     [](Anyone& he, const Rest& rest) { he.Drag(rest.Place(0), rest.Place(2), rest.Whole(4)); }},
    {"touch", 2, [](Dice& dice) { return Finger(dice) + " " + Places(dice, 1); },
     [](Anyone& he, const Rest& rest) { he.fingers.Touch(rest.Whole(0), rest.Place(1)); }},
    {"move", 1, [](Dice& dice) { return Finger(dice) + " " + Places(dice, 1); },
     [](Anyone& he, const Rest& rest) { he.fingers.Move(rest.Whole(0), rest.Place(1)); }},
    {"hold", 2, [](Dice& dice) { return Finger(dice) + " " + AnyControl(dice); },
     [](Anyone& he, const Rest& rest) { he.Hold(rest.Whole(0), rest.text.substr(2)); }},
    {"lift", 1, Finger, [](Anyone& he, const Rest& rest) { he.fingers.Lift(rest.Whole(0)); }},
    {"cancel", 1, Finger, [](Anyone& he, const Rest& rest) { he.fingers.Cancel(rest.Whole(0)); }},
    {"wheel", 1, [](Dice& dice) { return std::to_string(int(dice.Below(9)) - 4); },
     [](Anyone&, const Rest& rest) { Input::TurnWheel(float(rest.Number(0))); }},
    {"type", 1, [](Dice&) { return std::string("ab"); }, [](Anyone&, const Rest& rest) { Input::Type(rest.text); }},
    {"key", 1, [](Dice&) { return std::string("escape"); }, [](Anyone& he, const Rest& rest) { he.Key(rest.text); }},
    {"press", 5, AnyControl, [](Anyone& he, const Rest& rest) { he.Press(rest.text); }},

    {"wait", 2, [](Dice& dice) { return Seconds(dice, dice.OneIn(8) ? 60 : 10); },
     [](Anyone& he, const Rest& rest) { he.Wait(rest.Number(0)); }},
    {"watch", 2, Nothing, [](Anyone& he, const Rest&) { he.Watch(); }},
    {"stall", 1, [](Dice& dice) { return Seconds(dice, 5); },
     [](Anyone& he, const Rest& rest) { he.Frame(rest.Number(0)); }},
    {"frames", 1, [](Dice& dice) { return dice.OneIn(2) ? "0.033" : fmt::format("0.{:02}", 1 + dice.Below(40)); },
     [](Anyone& he, const Rest& rest) { he.SetFrame(rest.Number(0)); }},
    {"leave", 1, [](Dice& dice) { return std::string(dice.OneIn(2) ? "2" : "300"); },
     [](Anyone& he, const Rest& rest) { he.Leave(rest.Number(0)); }},
    {"size", 1, [](Dice& dice) { return OneOf(dice, SIZES); },
     [](Anyone&, const Rest& rest) { Screen::Get().SetResolution(rest.Whole(0), rest.Whole(1)); }},
    {"restart", 1, [](Dice& dice) { return OneOf(dice, MEMORIES); },
     [](Anyone& he, const Rest& rest) { he.StartAgain(rest.Whole(0)); }},
    {"handover", 1, [](Dice& dice) { return std::to_string(1001 + dice.Below(2)); },
     [](Anyone& he, const Rest& rest) { he.HandOver(rest.Whole(0)); }},

    {"script", 9, Script, [](Anyone& he, const Rest& rest) { he.Run(rest.text); }},
    {"camera", 1, [](Dice& dice) { return std::string(dice.Any(CAMERA_MOVES).name); },
     [](Anyone& he, const Rest& rest) { he.MoveCamera(rest.text); }},
    {"disk", 1, [](Dice& dice) { return Seconds(dice, 20); },
     [](Anyone& he, const Rest& rest) { he.StopDisk(rest.Number(0)); }},
    {"servers", 1, [](Dice& dice) { return Seconds(dice, 20); },
     [](Anyone& he, const Rest& rest) { he.SlowServers(rest.Number(0)); }},
    {"hear", 2, [](Dice& dice) { return OneOf(dice, MESSAGES); },
     [](Anyone& he, const Rest& rest) { he.Hear(rest.text); }},
    {"unlink", 1, Nothing, [](Anyone& he, const Rest&) { he.LoseLink(); }},
    {"report", 1, Nothing, [](Anyone& he, const Rest&) { he.PlayReports(); }},
    {"home", 0, Nothing, [](Anyone& he, const Rest&) { he.ComeHome(); }},
    {"again", 0, Nothing, [](Anyone& he, const Rest&) { he.DoAgain(); }},
    {"pages", 0, Nothing, [](Anyone& he, const Rest&) { he.LookAtPages(); }},
    {"pick", 0, Nothing, [](Anyone& he, const Rest&) { he.TapTheMap(); }},
};

void Anyone::Do(const std::string& line) {
    const bool isAlone = !line.starts_with("+");
    const std::string_view step = std::string_view(line).substr(isAlone ? 0 : 1);
    // Without a space, find gives npos, and the whole step is the verb.
    const size_t end = std::min(step.find(' '), step.size());
    const auto* found = std::ranges::find(STEPS, step.substr(0, end), &Step::verb);
    if (found == std::end(STEPS)) throw std::invalid_argument("there is no step like " + line);
    // Recorded before it acts, and with IsHome off, so that callbacks registered by scripts work
    // again from here on.
    if (found->share) {
        sinceHome_.push_back(line);
        Run("IsHome = false");
    }
    // A step without arguments, such as "home", ends at its own size. One further would be out of
    // range for substr, hence the limit.
    found->act(*this, Rest(step.substr(std::min(end + 1, step.size()))));
    if (isAlone) Frame(frame_);
    LookAtBattle();
    LookAtLists();
    LookAtLog();
}

std::string AnyStep(Dice& dice) {
    static const std::vector<const Step*> ALL = [] {
        std::vector<const Step*> all;
        // Each step is listed as often as its share says, so an even draw among the pointers
        // respects the shares: "script" is there nine times, "tap" once.
        for (auto& step : STEPS) all.insert(all.end(), step.share, &step);
        return all;
    }();
    const Step& step = *dice.Any(ALL);
    // Drawn in a statement of its own, before the draw for "+", so that the same seed uses its
    // dice in the same order.
    const std::string rest = step.choose(dice);
    return fmt::format("{}{}{}{}", dice.OneIn(8) ? "+" : "", step.verb, rest.empty() ? "" : " ", rest);
}

// A story has four stretches of eleven random steps and a return home, at i = 11, 23, 35 and 47.
// One return in eight repeats its stretch. Then 48 measures the pages and 49 taps the map, which
// has to be last; from 50 on, the line is empty.
Next AnySteps(uint64_t seed) {
    return [dice = Dice(seed)](size_t i) mutable -> std::string {
        constexpr size_t STRETCH = 12, STRETCHES = 4;
        if (i == STRETCH * STRETCHES) return "pages";
        if (i == STRETCH * STRETCHES + 1) return "pick";
        if (i > STRETCH * STRETCHES) return "";
        if ((i + 1) % STRETCH != 0) return AnyStep(dice);
        return dice.OneIn(8) ? "again" : "home";
    };
}

}  // namespace
}  // namespace fuzz

int main(int count, char** arguments) {
    return fuzz::TellStories<fuzz::Anyone>(count, arguments, 3, 2, fuzz::AnySteps);
}
