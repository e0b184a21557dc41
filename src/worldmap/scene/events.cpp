#include "worldmap/scene/events.h"

#include "base/describe.h"
#include "base/log.h"
#include "framework/scene/scene_manager.h"
#include "resources/resource_manager.h"

using namespace Framework;

namespace Worldmap {
namespace {

// Scripts load and unload models as scene nodes come and go, so unused resources are cleaned up from time to time.
struct NewsCount {
    uint32_t value = 0;
};
void CountNews() {
    uint32_t& count = engine::Current().Service<NewsCount>().value;
    if (++count % Event::EVENT_RESOURCE_GC_THRESHOLD == 0)
        ResourceManager::Instance().Clean(ResourceManager::ResourceGC);
}

// Logs the error of a callback, so that the events that follow are still sent.
template <class... Args>
void Tell(const base::Callback<void(Args...)>& listener, const std::type_identity_t<Args>&... args) {
    const auto current = listener;  // a copy, because the callback may replace itself
    try {
        if (current) current(args...);
    } catch (const std::exception& error) {
        base::log::Write(base::LogLevel::Exception, error.what() + std::string(" (news of the world map)"));
    }
}

// Receives one kind of message about scene nodes and passes the node's box to the callback.
template <class News>
class Listener {
public:
    void Set(Event::BoxCallback callback) {
        callback_ = std::move(callback);
        auto bus = SceneManager::Instance().Messager();
        const bool isRegistered = bus && bus == bus_.lock();  // a reset of the game makes a new bus
        if (callback_ && bus && !isRegistered) bus->Register<News>({this, &Listener::OnNews});
        if (!callback_ && isRegistered) bus->Unregister<News>({this, &Listener::OnNews});
        bus_ = callback_ ? bus : nullptr;
    }

private:
    void OnNews(Message& news) {
        if (!callback_) return;
        Tell(callback_, dynamic_cast<News&>(news).SceneNodeAABB);
        CountNews();
    }

    Event::BoxCallback callback_;
    std::weak_ptr<MessageManager> bus_;
};

struct Listeners {
    Listener<SceneNodeVisible> nodeVisible;
    Listener<SceneNodeInvisible> nodeInvisible;
    base::Callback<void(int)> routeVisible, routeInvisible;
    base::Callback<void(const base::Ray&)> pickup;
};
Listeners& All() {
    return engine::Current().Service<Listeners>();
}

}  // namespace

void Event::SetSceneNodeVisibleCallback(BoxCallback callback) {
    All().nodeVisible.Set(std::move(callback));
}
void Event::SetSceneNodeInvisibleCallback(BoxCallback callback) {
    All().nodeInvisible.Set(std::move(callback));
}
void Event::SetAttackRouteVisibleCallback(base::Callback<void(int)> callback) {
    All().routeVisible = std::move(callback);
}
void Event::SetAttackRouteInvisibleCallback(base::Callback<void(int)> callback) {
    All().routeInvisible = std::move(callback);
}
void Event::SetPickupCallback(base::Callback<void(const base::Ray&)> callback) {
    All().pickup = std::move(callback);
}

void Event::Clear() {
    SetSceneNodeVisibleCallback(nullptr);
    SetSceneNodeInvisibleCallback(nullptr);
    All().routeVisible = All().routeInvisible = nullptr;
    All().pickup = nullptr;
}

void Event::AttackRouteVisible(int id) {
    Tell(All().routeVisible, id);
}
void Event::AttackRouteInvisible(int id) {
    Tell(All().routeInvisible, id);
}
void Event::OnPickup(const base::Ray& ray) {
    Tell(All().pickup, ray);
}

DESCRIBE(Event, "Worldmap.Event") {
    type.constructor<>();
    MEMBERS(SetSceneNodeVisibleCallback, SetSceneNodeInvisibleCallback, SetAttackRouteVisibleCallback,
            SetAttackRouteInvisibleCallback, SetPickupCallback);
}

}  // namespace Worldmap
