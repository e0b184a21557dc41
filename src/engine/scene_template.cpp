/*
 * Turns JSON into trees of objects outside the scene: a single template, or the roots of a whole
 * scene. A Builder first makes the objects and components and records which JSON belongs to which
 * component. Complete then sets the members, so a reference can lead to something that is listed
 * later. Faulty data throws an error that names the object, and the Builder destroys its
 * unfinished roots, while unknown keys and component types only give a warning. The JSON must stay
 * unchanged until Complete is done, because the records point into it.
 */
#include "engine/scene_template.h"

#include "engine/assets/asset_kind.h"
#include "engine/world.h"

namespace engine {

using namespace base;

namespace {

// Bounds the recursion of Make. A root has depth 1, so level 100 is accepted and level 101 fails.
constexpr int MAX_DEPTH = 100;

// Accepts a number or a name. A number isn't checked here, because SetLayer throws when it is out
// of range.
int ReadLayer(const Json& json) {
    if (!json.is_string()) return FromJson<int>(json);
    const int layer = SceneObject::LayerByName(json.get_ref<const std::string&>());
    if (layer < 0) throw ValueError("there is no layer " + json.dump());
    return layer;
}

// The setters for the keys of an object. Keys without a setter are read elsewhere.
using SetKey = void (*)(SceneObject& object, const Json& value);
// The keys with a null setter are listed so that Make doesn't report them as unknown.
const std::unordered_map<std::string_view, SetKey> OBJECT_KEYS{
    {"name", [](SceneObject& object, const Json& value) { object.SetName(FromJson<std::string>(value)); }},
    {"tag", [](SceneObject& object, const Json& value) { object.SetTag(FromJson<std::string>(value)); }},
    // If the object is a copy of an asset, all objects of the copy get the layer. The children that this JSON lists are
    // added later, with layers of their own.
    {"layer", [](SceneObject& object, const Json& value) { object.SetLayer(ReadLayer(value), true); }},
    {"active", [](SceneObject& object, const Json& value) { object.SetActive(FromJson<bool>(value)); }},
    {"position",
     [](SceneObject& object, const Json& value) { object.GetTransform().SetLocalPosition(FromJson<Vector3>(value)); }},
    {"euler",
     [](SceneObject& object, const Json& value) { object.GetTransform().SetLocalEuler(FromJson<Vector3>(value)); }},
    {"scale",
     [](SceneObject& object, const Json& value) { object.GetTransform().SetLocalScale(FromJson<Vector3>(value)); }},
    {"$asset", nullptr},
    {"components", nullptr},
    {"children", nullptr},
};

// Builds in two passes: first all objects with their components, then the components' data, which may refer to them.
class Builder {
public:
    explicit Builder(const std::string& name) : name_(name) {}
    // Runs with isComplete_ still false when an exception leaves either pass, and then removes
    // what has been built so far.
    ~Builder() {
        if (isComplete_) return;
        for (SceneObject* root : roots_) root->Destroy();
    }

    SceneObject& AddRoot(const Json& json) {
        // The root is recorded before Make can throw, so that the destructor finds it.
        SceneObject& root = *roots_.emplace_back(&SceneObject::CreateTemplate("(unnamed)"));
        Make(root, json, 1);
        return root;
    }

    // `find` resolves the path in a reference.
    using Finder = std::function<Transform*(const std::string& path)>;
    void Complete(const Finder& find) {
        for (auto& [component, json] : components_) Fill(*component, *json, find);
        // Set only after the last Fill. From here on, the roots belong to whoever receives them.
        isComplete_ = true;
    }

private:
    void Make(SceneObject& object, const Json& json, int depth) {
        if (depth > MAX_DEPTH) Fail(object, "is nested too deeply");
        if (!json.is_object()) Fail(object, "expected a record, got " + json.dump().substr(0, 40));
        // A root has no parent to clone an asset into; AddChild handles "$asset" for the levels
        // below.
        if (depth == 1 && json.contains("$asset")) Fail(object, "only an object below another can be a copy");
        for (auto& [key, value] : json.items()) {
            auto known = OBJECT_KEYS.find(key);
            if (known == OBJECT_KEYS.end())
                LeaveOut(object, "an object has no " + key);
            else if (known->second)
                Guard(object, key, [&, &value = value] { known->second(object, value); });
        }
        // An object's components come before its children, so their entries in components_ lie
        // next to each other. HasData relies on that.
        for (const Json& component : List(object, json, "components")) Add(object, component);
        for (const Json& child : List(object, json, "children")) Make(AddChild(object, child), child, depth + 1);
    }

    SceneObject& AddChild(SceneObject& parent, const Json& json) {
        auto asset = json.is_object() ? json.find("$asset") : json.end();
        // An entry that is no record gets a plain object as well, and Make then reports the error
        // with a path. The parent is in a template, so nothing created here becomes active yet.
        if (asset == json.end()) return SceneObject::Create("(unnamed)", &parent.GetTransform());
        SceneObject* copy = nullptr;
        Guard(parent, "$asset", [&] {
            // No finder is needed, because Resolve returns for "$asset" before it would look up a
            // path.
            const Object found = Resolve(Json{{"$asset", *asset}}, &Type::Of<SceneObject>(), nullptr);
            auto* original = static_cast<SceneObject*>(found.type->Cast(found.address, Type::Of<SceneObject>()));
            if (!original) throw ValueError(asset->dump() + " is no template");
            copy = &original->Clone(&parent.GetTransform());
        });
        // Never null: if the clone wasn't made, Guard has thrown.
        return *copy;
    }

    void Add(SceneObject& object, const Json& json) {
        // dump() keeps the quotes, which tell a string from other values: "Camera" has 8
        // characters with them, and the substr below takes the 6 between. A missing type becomes
        // null, has no quotes and ends in the warning.
        const std::string typeName = json.is_object() ? json.value("type", Json()).dump() : json.dump();
        const Type* type = typeName.size() > 2 && typeName[0] == '"'
                               ? Type::Find(std::string_view(typeName).substr(1, typeName.size() - 2))
                               : nullptr;
        if (!type) return LeaveOut(object, "there is no component " + typeName.substr(0, 80));
        // The object already has its transform, and perhaps components that others have added in OnAttach. The first
        // entry of such a type fills the existing component instead of adding a second one.
        Component* present = object.Get(*type);
        // With two entries of a type that OnAttach of another component has already added, the
        // first takes over the existing component. For the second, HasData is true, so it goes
        // through Add.
        Guard(object, type->Name(),
              [&] { components_.emplace_back(present && !HasData(*present) ? present : &object.Add(*type), &json); });
    }

    bool HasData(const Component& component) const {
        // Searches backwards and stops at the first entry of another object, so the cost depends
        // on this object's components and not on the size of the scene.
        for (auto at = components_.rbegin(); at != components_.rend(); ++at) {
            if (&at->first->GetObject() != &component.GetObject()) return false;
            if (at->first == &component) return true;
        }
        return false;
    }

    void Fill(Component& component, const Json& json, const Finder& find) {
        const Type& type = component.GetType();
        // JSON references among the values are resolved when a setter reads them. By then, the
        // first pass has made every object that a path could name.
        JsonValues values([&](const Json& reference, const Type* wanted) { return Resolve(reference, wanted, find); });
        for (auto& [key, value] : json.items()) {
            if (key == "type") continue;
            const std::string place = type.Name() + "." + key;
            const Member* member = type.FindMember(key);
            // A member that is missing, can't be set or is static is skipped with a warning, and
            // the other keys are still applied.
            if (!member || !member->set || member->kind == MemberKind::StaticProperty) {
                LeaveOut(component.GetObject(), "there is no " + place + " to set");
                continue;
            }
            if (member->value.type) LogUnknownFields(value, *member->value.type, Place(component.GetObject(), place));
            Guard(component.GetObject(), place, [&, &value = value] {
                // The setter expects the class that declares the member, which may be a base at
                // another address. So the pointer goes to the complete object first and from there
                // to the owner.
                member->set(type.Cast(dynamic_cast<void*>(&component), *member->owner), values, values.Add(value));
            });
        }
    }

    static Object Resolve(const Json& reference, const Type* wanted, const Finder& find) {
        if (reference.empty()) throw ValueError("unknown reference " + reference.dump());
        // The first key decides the kind of reference, and a "component" key may follow it.
        const std::string& key = reference.begin().key();
        const Json& value = reference.front();
        if (!value.is_string() || (key != "$path" && key != "$asset"))
            throw ValueError("unknown reference " + reference.dump());
        const std::string& path = value.get_ref<const std::string&>();
        if (key == "$asset") return ObjectOf(&FindAsset(path));
        Transform* found = find(path);
        if (!found) throw ValueError("there is no object " + path);
        // A component named in the reference takes precedence over the type that the member wants.
        // For {"$path": "UI/Main", "component": "Camera"}, the result is the Camera of that
        // object, or an error if it has none.
        if (auto named = reference.find("component"); named != reference.end()) {
            wanted = named->is_string() ? Type::Find(named->get_ref<const std::string&>()) : nullptr;
            if (!wanted) throw ValueError("unknown component " + named->dump());
        }
        // Without a wanted type, the path stands for the object itself.
        if (!wanted || wanted->Is(Type::Of<SceneObject>())) return ObjectOf(&found->GetObject());
        Component* component = found->GetObject().Get(*wanted);
        if (!component) throw ValueError(path + " has no " + wanted->Name());
        return ObjectOf(component);
    }

    const Json& List(const SceneObject& object, const Json& json, const char* key) const {
        // Static, because a reference to it is returned. The reference is also needed for lists
        // that are present: Add stores the addresses of their elements, and those of a copy would
        // dangle.
        static const Json NONE = Json::array();
        auto found = json.find(key);
        if (found == json.end()) return NONE;
        if (!found->is_array()) Fail(object, std::string(key) + " are no list");
        return *found;
    }

    template <class Work>
    void Guard(const SceneObject& object, const std::string& place, Work work) const {
        // Adds the object and the key to the message of whatever goes wrong inside. The result is
        // a ValueError, whatever the type of the first exception.
        try {
            work();
        } catch (const std::exception& error) {
            Fail(object, place + ": " + error.what());
        }
    }
    [[noreturn]] void Fail(const SceneObject& object, const std::string& what) const {
        throw ValueError(Place(object, what));
    }
    void LeaveOut(const SceneObject& object, const std::string& what) const { log::Warning(Place(object, what)); }
    std::string Place(const SceneObject& object, const std::string& what) const {
        // Gives messages such as "level.json: UI/Main: an object has no colour".
        return name_ + ": " + object.GetTransform().Path() + ": " + what;
    }

    std::string name_;
    std::vector<SceneObject*> roots_;
    std::vector<std::pair<Component*, const Json*>> components_;
    bool isComplete_ = false;
};

}  // namespace

// For a list or map of records, `type` is the type of the records.
void LogUnknownFields(const Json& record, const Type& type, const std::string& place) {
    // Plain values end the recursion here, and so do types without stored members, for which no
    // key could be judged.
    if (!record.is_structured() || !type.HasStored()) return;
    if (record.is_array()) {
        // The elements share one place, so a warning doesn't tell which of them is meant.
        for (const Json& element : record) LogUnknownFields(element, type, place);
        return;
    }
    if (!record.empty() && record.begin().key().starts_with('$')) return;  // a reference, such as {"$asset": "..."}
    for (auto& [key, value] : record.items()) {
        const Member* member = type.FindMember(key);
        if (member && member->stored) {
            if (!member->value.type) continue;
            // The keys of a map are free names, not fields. Checking them against the type would
            // report every one, so only the values are checked.
            const bool isMap = value.is_object() && member->value.name.starts_with("map of");
            if (!isMap) LogUnknownFields(value, *member->value.type, place + "." + key);
            if (isMap)
                for (const Json& element : value) LogUnknownFields(element, *member->value.type, place + "." + key);
        } else if (key != "type") {
            log::Warning(place + " has no " + key);
        }
    }
}

SceneObject& BuildTemplate(const Json& json, const std::string& name) {
    Builder builder(name);
    // Taken after AddRoot, because a component derived from Transform replaces the object's first
    // transform during that call.
    Transform& root = builder.AddRoot(json).GetTransform();
    // Paths start below the root, and the empty path means the root itself.
    builder.Complete([&](const std::string& path) { return path.empty() ? &root : root.Find(path); });
    return root.GetObject();
}

std::vector<Ref<SceneObject>> BuildScene(const Json& json, const std::string& name) {
    if (!json.is_object() || json.size() != 1 || !json.contains("objects") || !json["objects"].is_array())
        throw ValueError(name + R"(: a scene is {"objects": [...]})");
    Builder builder(name);
    std::vector<Ref<SceneObject>> objects;
    // Every root is made before Complete runs, so references can cross from one root to another in
    // either direction.
    for (const Json& object : json["objects"]) objects.emplace_back(&builder.AddRoot(object));
    builder.Complete([&](const std::string& path) -> Transform* {
        // For "UI/Main/Title", slash is 2: the root must be called "UI", and "Main/Title" is
        // searched below it. If several roots have that name, the search goes on with the next one
        // when the rest isn't found.
        const size_t slash = path.find('/');
        for (auto& object : objects) {
            if (object->Name() != path.substr(0, slash)) continue;
            if (slash == path.npos) return &object->GetTransform();
            if (Transform* found = object->GetTransform().Find(path.substr(slash + 1))) return found;
        }
        return nullptr;
    });
    return objects;
}

}  // namespace engine
