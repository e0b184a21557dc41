#include "config/config_data_manager.h"

#include <fmt/format.h>

#include "base/log.h"
#include "config/coded_stream.h"
#include "config/config_loader.h"
#include "config/xml_records.h"

using namespace GameConfiguration;

namespace {

// HeroTemplate is read from "herotemplate".
std::string FileName(const base::Schema& record) {
    std::string name(record.name);
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    return name;
}

template <class Record = IGameConfigurationBase>
base::Shared<Record> NewRecord(const base::Schema& type) {
    return base::Shared<Record>(static_cast<Record*>(type.create()));
}

}  // namespace

ConfigDataManager::ConfigDataManager() {
    for (auto& member : Members()) {
        if (member.isTable)
            tables_[member.record] = &member.Table(*this);
        else
            member.Single(*this) = NewRecord(*member.record);
    }
}

void ConfigDataManager::Init() {
    ConfigLoader::Instance().Init();
}

bool ConfigDataManager::IsValid() {
    if (!isValid_ && ConfigLoader::Instance().IsValid()) {
        LoadData();
        isValid_ = true;
    }
    return isValid_;
}

void ConfigDataManager::LoadData() {
    for (auto& member : Members()) {
        std::string name = FileName(*member.record);
        auto file = member.hasFile ? ConfigLoader::Instance().Find(name) : nullptr;
        if (!file) continue;
        try {
            if (member.isTable)
                LoadTable(member, *file);
            else
                LoadSingle(member, *file);
        } catch (const std::exception&) {
            base::log::Info("Load Failed: " + name);
        }
    }
}

void ConfigDataManager::LoadTable(const TableMember& table, std::span<const uint8_t> file) {
    try {
        CodedInputStream input(file);
        while (!input.ReachedLimit()) {
            auto record = NewRecord<Template>(*table.record);
            input.ReadConfiguration(*record);
            File(record, *table.record);
        }
    } catch (const std::exception&) {
        for (auto& record : ReadXmlTable(file, *table.record)) File(base::SharedCast<Template>(record), *table.record);
    }
}

void ConfigDataManager::LoadSingle(const TableMember& single, std::span<const uint8_t> file) {
    auto& record = static_cast<IGameConfigurationBase&>(*single.Single(*this).Object());
    try {
        CodedInputStream(file).ReadConfiguration(record);
    } catch (const std::exception&) {
        record.MergeFrom(ReadXmlRecord(file, *single.record).get());
    }
}

// A card is an item too, so it stands in both tables.
void ConfigDataManager::File(const base::Shared<Template>& record, const base::Schema& type) {
    for (auto schema = &type; schema != &Template::SCHEMA; schema = schema->parent) tables_.at(schema)->Add(record);
}

void ConfigDataManager::Release() {
    ConfigLoader::Instance().Fini();
    isValid_ = false;
    for (auto& member : Members()) {
        if (member.isTable)
            member.Table(*this).Clear();
        else
            member.Single(*this) = NewRecord(*member.record);
    }
}

void ConfigDataTools::Missing(std::string_view type, int32_t id, bool throwEx) {
    const std::string text = fmt::format("{}不存在 或 其中不存在ID = {} 的项", type, id);
    if (throwEx) throw std::runtime_error(text);
    base::log::Warning(text);
}
