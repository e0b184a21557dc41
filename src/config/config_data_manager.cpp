/*
 * Fills the registry of tables from the files that ConfigLoader holds, in a coroutine that can
 * spread over many frames. IsValid starts it once the loader has its files and resumes it on later
 * calls, setting a new deadline in pause_ each time, while LoadData runs it without one. LoadAll
 * goes through the members and gives each file to LoadTable or LoadSingle, which read the tagged
 * format first and fall back to XML if that throws.
 */
#include "config/config_data_manager.h"

#include <fmt/format.h>

#include "base/log.h"
#include "config/coded_stream.h"
#include "config/config_loader.h"
#include "config/xml_records.h"

using namespace GameConfiguration;

namespace {

// The name of a table's file: "herotemplate" for HeroTemplate.
std::string FileName(const base::Schema& record) {
    std::string name(record.name);
    // The parameter is an unsigned char because tolower is undefined for negative values.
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
        // Single records exist from the start, because LoadSingle fills the one in place.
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
    if (isValid_ || !ConfigLoader::Instance().IsValid()) return isValid_;
    pause_ = Clock::now() + std::chrono::milliseconds(20);
    const bool goesOn = loading_ ? loading_->Resume(false) : loading_.emplace(LoadAll()).Start();
    isValid_ = !goesOn;
    if (isValid_) loading_.reset();
    return isValid_;
}

void ConfigDataManager::LoadData() {
    // The clock doesn't pass this time, so LoadTable has no reason to wait and the routine ends
    // within Start.
    pause_ = Clock::time_point::max();
    LoadAll().Start();
}

engine::Routine ConfigDataManager::LoadAll() {
    for (auto& member : Members()) {
        std::string name = FileName(*member.record);
        const auto bytes = ConfigLoader::Instance().Find(name);  // shared, as the loader may release it
        if (!member.hasFile || !bytes) continue;
        const std::span file(reinterpret_cast<const uint8_t*>(bytes->data()), bytes->size());
        try {
            if (member.isTable)
                co_await LoadTable(member, file);
            else
                LoadSingle(member, file);
        } catch (const std::exception&) {
            // A file that fails in both formats is logged, and the loop goes on with the next
            // member.
            base::log::Info("Load Failed: " + name);
        }
    }
}

engine::Routine ConfigDataManager::LoadTable(const TableMember& table, std::span<const uint8_t> file) {
    constexpr int BETWEEN_LOOKS = 16;  // number of records between two looks at the clock
    try {
        CodedInputStream input(file);
        for (int i = 1; !input.ReachedLimit(); ++i) {
            // The first look comes at i = 16, after 15 records. The reader keeps its place during
            // the wait, and LoadAll still holds the bytes.
            if (i % BETWEEN_LOOKS == 0 && Clock::now() > pause_) co_await engine::NextFrame();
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

// Adds a record to the tables of its class and of all base classes: a card is also an item.
void ConfigDataManager::File(const base::Shared<Template>& record, const base::Schema& type) {
    // A class without a table makes `at` throw, which LoadTable takes for malformed data.
    for (auto schema = &type; schema != &Template::SCHEMA; schema = schema->parent) tables_.at(schema)->Add(record);
}

void ConfigDataManager::Release() {
    // Dropping the routine first keeps it from filling tables after they are cleared; the next
    // loading starts anew.
    loading_.reset();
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
