/*
 * Keeps the list of cinemas, updates them each frame and offers them to scripts. A LuaCinemaUnit
 * enters the list when it is created or starts to load, and on destruction it is noted in a second
 * list. Update() applies those removals before its loop, so a cinema destroyed during the loop
 * doesn't shift the others. The manager also loads a table of the optional assets that cinemas
 * need, from which IsValid() answers.
 */
#include "cinema/cinema_manager.h"

#include "base/json.h"
#include "base/text.h"
#include "cinema/client/client_proxy.h"
#include "config/local_storage.h"
#include "engine/assets/text_asset.h"
#include "framework/helpers/linq.h"
#include "resources/optional_resources.h"

namespace Cinema {

using Framework::ResourceManager;

// Life cycle, and the assets of each cinema

void CinemaManager::Init() {
    // Fini() doesn't reset the flag, so a later Init() loads the table again but keeps the client
    // proxy.
    if (!std::exchange(mIsInited, true)) IClientProxy::Make<ClientProxy>();
    auto loaded = [this](const Framework::ResourceRef& resource) { OnLoadCallback(resource); };
    list_ = ResourceManager::Instance().LoadAsync(RESOURCE_PATH, loaded);
}

void CinemaManager::OnLoadCallback(const Framework::ResourceRef& resource) {
    // The resource is given back at the end of this method, so Fini() must no longer find it in
    // list_.
    list_ = nullptr;
    if (!resource) return;
    try {
        KeyValuesSSDataList list;
        if (auto* text = dynamic_cast<engine::TextAsset*>(resource->Asset()))
            base::FromJson(base::ParseJson(text->Text(), RESOURCE_PATH), list);
        for (auto& [cinema, assets] : list.list) cinemaBriefInfos[cinema] = assets;
    } catch (const std::exception& error) {
        base::log::Error(error.what());  // without the list, all cinemas count as valid
    }
    ResourceManager::Instance().Unload(resource);
}

void CinemaManager::Fini() {
    if (auto list = std::exchange(list_, nullptr)) ResourceManager::Instance().Unload(list);
    cinemaBriefInfos.clear();
    ApplyRemovals();
    // Destroying a cinema can change the manager's lists, so a copy is walked, the newest cinema
    // first. Cinemas noted for removal have been taken out before and aren't destroyed again.
    auto cinemas = mCinemaList;
    for (auto cinema = cinemas.rbegin(); cinema != cinemas.rend(); ++cinema) (*cinema)->Destroy();
    mCinemaList.clear();
    mRemoveList.clear();
}

// Cinemas that are added during the loop wait for the next frame. Those that are removed are still updated in this one.
void CinemaManager::Update() {
    ApplyRemovals();
    // The count is taken once, which leaves out cinemas added by an update. The second test is for
    // an update that shortens the list, as Fini() does.
    for (size_t i = 0, count = mCinemaList.size(); i < count && i < mCinemaList.size(); ++i) {
        auto cinema = mCinemaList[i];
        cinema->Update();
    }
}

bool CinemaManager::IsValid(const std::string& path) const {
    // A path with an extension is brought into the form of the table's keys: "Act\Boss.bytes"
    // becomes "act/boss". A name without a point is looked up as it is.
    size_t point = path.rfind('.');
    auto entry = cinemaBriefInfos.find(
        point == std::string::npos ? path : base::ToLower(base::Replace(path.substr(0, point), "\\", "/")));
    if (entry == cinemaBriefInfos.end()) return true;
    auto& optional = Client::OptionalResourceManager::Instance();
    return LinqUtils::Linq::All(entry->second, [&](const std::string& asset) { return optional.IsValid(asset); });
}

// The list of cinemas

void CinemaManager::AddCinema(const std::shared_ptr<CinemaUnit>& cinema) {
    // A cinema that is destroyed and loaded again before the next Update() would otherwise be
    // taken out by the removal that is still waiting.
    std::erase(mRemoveList, cinema);
    if (std::find(mCinemaList.begin(), mCinemaList.end(), cinema) == mCinemaList.end()) mCinemaList.push_back(cinema);
}

void CinemaManager::DelCinama(std::shared_ptr<CinemaUnit> cinema) {
    mRemoveList.push_back(std::move(cinema));
}

void CinemaManager::ApplyRemovals() {
    for (auto& removed : std::exchange(mRemoveList, {})) std::erase(mCinemaList, removed);
}

std::shared_ptr<LuaCinemaUnit> CinemaManager::FindCinema(std::string_view cinemaName) const {
    // ResName() contains the folder that Load() and PlayCinema() put in front, so it is removed
    // before comparing. The first match wins, and a destroyed cinema can still be found until the
    // removals are applied.
    for (auto& cinema : mCinemaList)
        if (base::Replace(cinema->ResName(), LuaCinemaUnit::FOLDER, "") == cinemaName)
            return std::dynamic_pointer_cast<LuaCinemaUnit>(cinema);
    return nullptr;
}

void CinemaManager::StopCutscenes() {
    for (auto& cinema : std::vector(mCinemaList)) cinema->LeaveCamera();
}

// LuaCinemaUnit

std::shared_ptr<LuaCinemaUnit> LuaCinemaUnit::Create() {
    // The manager's list shares ownership, so the cinema lives on when the script drops its own
    // pointer.
    auto cinema = std::make_shared<LuaCinemaUnit>();
    CinemaManager::Instance().AddCinema(cinema);
    return cinema;
}

std::shared_ptr<LuaCinemaUnit> LuaCinemaUnit::GetCinemaUnit(const std::string& cinemaName) {
    return CinemaManager::Instance().FindCinema(cinemaName);
}

void LuaCinemaUnit::Load(const std::string& cinemaName, CinemaLoadCallback callback) {
    CinemaUnit::Load(std::string(FOLDER) + cinemaName, std::move(callback));
}

void LuaCinemaUnit::PlayCinema(const std::string& cinemaName) {
    CinemaUnit::Play(std::string(FOLDER) + cinemaName);
}

void LuaCinemaUnit::OnStartLoad() {
    // Puts a cinema back that left the list when it was destroyed; one that is still listed isn't
    // added twice.
    CinemaManager::Instance().AddCinema(shared_from_this());
}

void LuaCinemaUnit::OnDestroy() {
    // shared_from_this() needs a living owner, so this method must not be reached from the
    // destructor.
    CinemaManager::Instance().DelCinama(shared_from_this());
    CinemaUnit::OnDestroy();
}

// Descriptions for scripts

DESCRIBE(CinemaManager, "Cinema.CinemaManager") {
    MEMBERS(IsInited, IsValid, FindCinema);
    PROPERTIES(Instance);
    auto flag = [&](const char* name, ClientPart part) {
        // Asks TakeOver at each read, so scripts see the current state and not the one at the time
        // of the description.
        type.property(name, [part](const CinemaManager&) { return TakeOver::Get().Has(part); });
    };
    flag("IsTakeOverFog", ClientPart::Fog);
    flag("IsTakeOverLight", ClientPart::Light);
    flag("IsTakeOverShadow", ClientPart::Shadow);
    flag("IsTakeOverAmbient", ClientPart::Ambient);
    flag("IsTakeOverSound", ClientPart::Sound);
    flag("IsTakeOverCamera", ClientPart::Camera);
}

DESCRIBE(CinemaLoadRes, "Cinema.CinemaLoadRes") {
    type.constructor<>();
    MEMBERS(error);
}

DESCRIBE(LuaCinemaUnit, "Cinema.LuaCinemaUnit") {
    using Unit = LuaCinemaUnit;
    type.constructor(&Unit::Create);
    MEMBERS(GetCinemaUnit, PlayCinema, Finish, AutoDestroy, Destroy, AttachActor, GetActor, SetParent);
    type.method(
        "Load",
        [](Unit& self, const std::string& name, CinemaLoadCallback callback) {
            // Load() returns nothing, so scripts get a fixed true, which doesn't tell whether the
            // load succeeds.
            self.Load(name, std::move(callback));
            return true;
        },
        CinemaLoadCallback());
    type.method("Play", [](Unit& self) { self.Play(); });
    type.method(
        "ExeCmd",
        [](Unit& self, const std::string& name, std::vector<base::Value> args) { self.cmdParse.ExeCmd(name, args); },
        std::vector<base::Value>());
    type.method("RegEvtCb", [](Unit& self, const std::string& name, EventNotify::Handler handler) {
        self.evtNotify.Register(name, std::move(handler));
    });
    type.method("UnRegEvt", [](Unit& self, const std::string& name, const EventNotify::Handler& handler) {
        self.evtNotify.UnRegister(name, handler);
    });
    type.method("AttachModel", [](Unit&, const std::string&, const std::string&, EventNotify::Handler) {});
    type.property("transform", &Unit::GetTransform);
    type.property("isDone", &Unit::IsDone).property("error", &Unit::Error).property("length", &Unit::Length);
}

}  // namespace Cinema
