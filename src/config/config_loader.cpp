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

void ConfigLoader::LoadConfigData(std::string_view name, const Parse& parse) const {
    if (auto* bytes = Find(name)) ParseBytes(*bytes, parse);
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
    type.staticProperty("Instance", &ConfigLoader::Instance, &ConfigLoader::SetInstance);
    type.property("IsValid", &ConfigLoader::IsValid);
    type.method("Init", &ConfigLoader::Init).method("Fini", &ConfigLoader::Fini);
    type.method("GetRootPath", &ConfigLoader::GetRootPath).method("GetListFilePath", &ConfigLoader::GetListFilePath);
    type.method("LoadData", [](const ConfigLoader& loader, const std::string& name,
                               const Callback<void(std::vector<uint8_t>)>& handler) {
        if (auto* bytes = loader.Find(name); bytes && handler) handler(*bytes);
    });
    type.method("LoadConfigData", &ConfigLoader::LoadConfigData);
}

DESCRIBE(CodedInputStream, "CodedInputStream") {
    using Reader = CodedInputStream;
    type.constructor(&MakeReader);
    type.method("Dispose", &Reader::Dispose);
    type.method("PushLimit", &Reader::PushLimit).method("PopLimit", &Reader::PopLimit);
    type.method("CheckReadEndOfStreamTag", &Reader::CheckReadEndOfStreamTag);
    type.method("PeekTag", &Reader::PeekTag).method("ReadTag", &Reader::ReadTag);
    type.method("SkipLastField", &Reader::SkipLastField).method("SkipUntilLimit", &Reader::SkipUntilLimit);
    type.method("SkipGroup", [](Reader& reader, uint16_t startGroupTag) { reader.SkipGroup(startGroupTag); });
    type.method("ReadInt", &Reader::ReadInt).method("ReadFloat", &Reader::ReadFloat);
    type.method("ReadString", &Reader::ReadString).method("ReadLong", &Reader::ReadLong);
    type.method("ReadShort", &Reader::ReadShort).method("ReadByte", &Reader::ReadByte);
    type.method("ReadBool", &Reader::ReadBool).method("ReadLength", &Reader::ReadLength);
    type.method("ReadConfiguration", &Reader::ReadConfiguration);
    type.property("ReachedLimit", &Reader::ReachedLimit);
}

DESCRIBE(CodedOutputStream, "CodedOutputStream") {
    type.constructor<>();
    type.property("Bytes", [](CodedOutputStream& writer) {
        auto bytes = writer.Bytes();
        return std::vector<uint8_t>(bytes.begin(), bytes.end());
    });
}

DESCRIBE(TagWrapper::TagType, "TagWrapper.TagType") {
    using TagType = TagWrapper::TagType;
    type.value("Int32", TagType::Int32).value("Single", TagType::Single).value("String", TagType::String);
    type.value("Bool", TagType::Bool).value("StartGroup", TagType::StartGroup).value("EndGroup", TagType::EndGroup);
    type.value("LengthDelimited", TagType::LengthDelimited).value("Long", TagType::Long);
    type.value("Int16", TagType::Int16).value("Byte", TagType::Byte);
}

static std::map<std::string, TagWrapper::TagType> BasicTypes() {
    static const std::map<Kind, std::string> NAMES{{Kind::Int, "int"},   {Kind::String, "string"}, {Kind::Float, "float"},
                                                   {Kind::Bool, "bool"}, {Kind::Long, "long"},     {Kind::Short, "short"},
                                                   {Kind::Byte, "byte"}};
    std::map<std::string, TagWrapper::TagType> types;
    for (auto& [kind, wireType] : TagWrapper::basicTypeName) types[NAMES.at(kind)] = wireType;
    return types;
}

static bool IsConfiguration(const Type* type) {
    return type && !type->IsEnum() && !type->collection;
}

DESCRIBE(TagWrapper, "TagWrapper") {
    type.function("GetTagWrapType", &TagWrapper::GetTagWrapType);
    type.function("GetTagFieldID", &TagWrapper::GetTagFieldID);
    type.function("MakeTag", &TagWrapper::MakeTag);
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
