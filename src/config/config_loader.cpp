#include "config/config_loader.h"

#include "base/describe.h"
#include "base/format.h"
#include "base/log.h"
#include "config/config_loaders.h"
#include "config/configuration.h"

using namespace base;

static std::shared_ptr<ConfigLoader>& Current() {
    return engine::Current().Service<std::shared_ptr<ConfigLoader>>();
}

static std::string NameOf(const ConfigLoader& loader) {
    const Type* type = Type::Find(std::type_index(typeid(loader)));
    return type ? type->Name() : "ConfigLoader";
}

ConfigLoader& ConfigLoader::Instance() {
    if (!Current()) {
        log::Info("new EditorConfigLoader()");
        Make<EditorConfigLoader>();
    }
    return *Current();
}

void ConfigLoader::SetInstance(std::shared_ptr<ConfigLoader> loader) {
    auto& current = Current();
    if (loader == current) return;
    auto old = std::exchange(current, std::move(loader));
    if (!old) return;
    if (current) log::Error(Format("ConfigLoader changed:{0}->{1}", NameOf(*old), NameOf(*current)));
    old->Fini();
}

std::optional<std::span<const uint8_t>> ConfigLoader::Find(std::string_view name) const {
    auto found = datas_.find(name);
    if (found == datas_.end()) return std::nullopt;
    const std::string& bytes = *found->second;
    return std::span(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
}

void ConfigLoader::LoadConfigData(std::string_view name, const Parse& parse) const {
    if (auto bytes = Find(name)) ParseBytes({bytes->begin(), bytes->end()}, parse);
}

// Scripts may keep a reader for as long as they like, so it keeps its bytes.
namespace {

struct OwnBytes {
    explicit OwnBytes(std::vector<uint8_t> given) : bytes(std::move(given)), reader(bytes) {}
    std::vector<uint8_t> bytes;
    CodedInputStream reader;
};

std::shared_ptr<CodedInputStream> MakeReader(std::vector<uint8_t> bytes) {
    auto own = std::make_shared<OwnBytes>(std::move(bytes));
    return {own, &own->reader};
}

}  // namespace

void ParseBytes(std::vector<uint8_t> bytes, FunctionRef<void(const std::shared_ptr<CodedInputStream>&)> parse) {
    auto reader = MakeReader(std::move(bytes));
    struct Disposer {
        CodedInputStream& reader;
        ~Disposer() { reader.Dispose(); }
    } disposer{*reader};
    parse(reader);
}

DESCRIBE(ConfigLoader, "ConfigLoader") {
    MEMBERS(Init, Fini, GetRootPath, GetListFilePath, LoadConfigData);
    PROPERTIES(IsValid);
    type.staticProperty("Instance", &ConfigLoader::Instance, &ConfigLoader::SetInstance);
    type.method("LoadData", [](const ConfigLoader& loader, const std::string& name,
                               const Callback<void(std::vector<uint8_t>)>& handler) {
        if (auto bytes = loader.Find(name); bytes && handler) handler({bytes->begin(), bytes->end()});
    });
}

DESCRIBE(CodedInputStream, "CodedInputStream") {
    using Reader = CodedInputStream;
    type.constructor(&MakeReader);
    MEMBERS(Dispose, PushLimit, PopLimit, CheckReadEndOfStreamTag, PeekTag, ReadTag, SkipLastField, SkipUntilLimit,
            ReadInt, ReadFloat, ReadString, ReadLong, ReadShort, ReadByte, ReadBool, ReadLength, ReadConfiguration);
    PROPERTIES(ReachedLimit);
    type.method("SkipGroup", [](Reader& reader, uint16_t startGroupTag) { reader.SkipGroup(startGroupTag); });
}

DESCRIBE(CodedOutputStream, "CodedOutputStream") {
    type.constructor<>();
    type.property("Bytes", [](CodedOutputStream& writer) {
        auto bytes = writer.Bytes();
        return std::vector<uint8_t>(bytes.begin(), bytes.end());
    });
}

DESCRIBE(TagWrapper::TagType, "TagWrapper.TagType") {
    VALUES(Int32, Single, String, Bool, StartGroup, EndGroup, LengthDelimited, Long, Int16, Byte);
}

static std::map<std::string, TagWrapper::TagType> BasicTypes() {
    static const std::map<Kind, std::string> NAMES{
        {Kind::Int, "int"},   {Kind::String, "string"}, {Kind::Float, "float"}, {Kind::Bool, "bool"},
        {Kind::Long, "long"}, {Kind::Short, "short"},   {Kind::Byte, "byte"}};
    std::map<std::string, TagWrapper::TagType> types;
    for (auto& [kind, wireType] : TagWrapper::basicTypeName) types[NAMES.at(kind)] = wireType;
    return types;
}

static bool IsConfiguration(const Type* type) {
    return type && !type->IsEnum() && !type->collection;
}

DESCRIBE(TagWrapper, "TagWrapper") {
    MEMBERS(GetTagWrapType, GetTagFieldID, MakeTag);
    // Scripts name a type by its class, or as the data definitions do: "int", "string[]".
    type.function("ConvertType", [](const std::string& name, bool isEnd) {
        using TagType = TagWrapper::TagType;
        if (name.ends_with("[]")) return isEnd ? TagType::EndGroup : TagType::StartGroup;
        auto types = BasicTypes();
        auto found = types.find(name);
        return found == types.end() ? TagType::Int32 : found->second;
    });
    type.function("ConvertType", [](const Type* type, bool) {
        return IsConfiguration(type) ? TagWrapper::TagType::LengthDelimited : TagWrapper::TagType::Int32;
    });
    type.function("IsConfiguration", &IsConfiguration);
    type.staticProperty("basicTypeName", &BasicTypes);
}
