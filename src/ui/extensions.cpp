/*
 * Starts four asynchronous loads and keeps their resources until Release. Sounds and colours
 * arrive as scene objects: each is cloned, and a component of the clone is handed out. The two
 * name lists are used in place and looked up again at each query, so a query needs no flag that
 * tells whether loading is done.
 */
#include "ui/extensions.h"

#include "base/format.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using Framework::ResourceManager, Framework::ResourceRef;

namespace {

constexpr const char* FOLDER = "prefabs/ui/Extend/";

// An asset that lists names of views.
class XUINameList : public engine::Asset {
public:
    std::vector<std::string> listName;
};
// The two lists differ only in type, which lets ListOf reject an asset of the wrong kind.
class XUIViewMatch final : public XUINameList {};
class XUIWorldRenderControl final : public XUINameList {};

// Null if there is no resource, or if its asset is null or of another type.
template <class List>
const List* ListOf(const ResourceRef& resource) {
    return resource ? dynamic_cast<const List*>(resource->Asset()) : nullptr;
}

bool Has(const XUINameList& list, const std::string& name) {
    return std::find(list.listName.begin(), list.listName.end(), name) != list.listName.end();
}

}  // namespace

void XUIExtensions::Load() {
    Load(audio_, "XUIAudioDefault", "XUIAudio");
    Load(color_, "XUIColor", "XUIColor");
    Load<XUIWorldRenderControl>(worldRender_, "XUIWorldRenderControl");
    Load<XUIViewMatch>(viewMatch_, "XUIViewMatch");
}

// The callback writes into `extension` later, so the object that holds it must stay in place while
// the load is pending. It keeps `component` as a bare pointer, which suits literals only.
template <class T>
void XUIExtensions::Load(Extension<T>& extension, const char* file, const char* component) {
    extension.resource =
        ResourceManager::Instance().LoadAsync(std::string(FOLDER) + file, [=, &extension](const ResourceRef& resource) {
            auto* original = dynamic_cast<engine::SceneObject*>(resource->Asset());
            if (!original) return log::Warning(Format("XUI Error:Load {0}Default resource faild!", component));
            extension.object = &original->Clone();
            extension.object->KeepAcrossScenes();
            extension.component = extension.object->template Get<T>();
            // The clone is kept even without the component; the getter then returns null.
            if (!extension.component) log::Error(Format("XUI Error:{0}Default No Have {0} Component!!!", component));
        });
}

template <class List>
void XUIExtensions::Load(ResourceRef& resource, const char* name) {
    // Only checks the type, for the sake of the warning; the resource itself is stored by the
    // assignment.
    resource = ResourceManager::Instance().LoadAsync(std::string(FOLDER) + name, [name](const ResourceRef& loaded) {
        if (!ListOf<List>(loaded)) log::Warning(Format("XUI Error:Load {0} resource faild!", name));
    });
}

void XUIExtensions::Release() {
    Release(audio_);
    Release(color_);
    for (auto* resource : {&worldRender_, &viewMatch_})
        ResourceManager::Instance().Unload(std::exchange(*resource, nullptr));
}

template <class T>
void XUIExtensions::Release(Extension<T>& extension) {
    // The clone goes before the resource that it was made from.
    if (extension.object) extension.object->Destroy();
    ResourceManager::Instance().Unload(extension.resource);
    extension = {};
}

bool XUIExtensions::HasWideVariant(const std::string& view) const {
    auto* list = ListOf<XUIViewMatch>(viewMatch_);
    return list && Has(*list, view);
}

bool XUIExtensions::ShowsWorld(const std::string& window) const {
    auto* list = ListOf<XUIWorldRenderControl>(worldRender_);
    // Without a list every window shows the world, whereas HasWideVariant then says no to every
    // view.
    return !list || Has(*list, window);
}

DESCRIBE(XUINameList, "XUI.XUINameList") {
    type.base<engine::Asset>();
    MEMBERS(listName);
}
DESCRIBE(XUIViewMatch, "XUI.XUIViewMatch") {
    type.base<XUINameList>();
}
DESCRIBE(XUIWorldRenderControl, "XUI.XUIWorldRenderControl") {
    type.base<XUINameList>();
}

}  // namespace XUI
