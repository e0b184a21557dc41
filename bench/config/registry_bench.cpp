// Benchmarks for loading the configuration tables: the total time, compared with only decoding the same records, and
// the longest frame.
#include "bench/ratio.h"
#include "config/coded_stream.h"
#include "config/config_data_manager.h"
#include "config/config_loader.h"
#include "engine/test_host.h"

namespace {

using base::Kind;
using GameConfiguration::TableMember;

// Gives most fields a value of the usual size.
class Filler {
public:
    void Fill(base::Record& record) { Fill(record, record.GetSchema()); }

private:
    void Fill(base::Record& record, const base::Schema& schema) {
        if (schema.parent) Fill(record, *schema.parent);
        for (auto& field : schema.fields) Fill(*field.type, field.In(record));
    }
    void Fill(const base::ValueType& type, void* value) {
        // Counts lists and records as well as plain values, so that values differ from field to
        // field. On a new Filler, an int, a float and a string in that order get 1, 0.5 and
        // Text/Number/3.
        ++count_;
        switch (type.kind) {
            case Kind::Int:
                *static_cast<int32_t*>(value) = count_;
                break;
            case Kind::Float:
                *static_cast<float*>(value) = float(count_) / 4;
                break;
            case Kind::String:
                *static_cast<base::Text*>(value) = "Text/Number/" + std::to_string(count_);
                break;
            case Kind::List: {
                // renew gives room for three elements, whose type is known only through
                // type.element. The stride is in bytes, hence the char pointer: with a stride of
                // 4, the elements lie at 0, 4 and 8.
                auto element = static_cast<char*>(type.container->renew(value, 3));
                for (int i = 0; i < 3; ++i) Fill(*type.element, element + size_t(i) * type.container->stride);
                break;
            }
            case Kind::Record: {
                base::Record* record = type.record->create();
                *static_cast<base::SharedAny*>(value) = base::SharedAny(record);
                // The field already owns the record here, so the raw pointer stays valid. The
                // schemas mustn't contain themselves, even through a list, because this recursion
                // has no limit on its depth.
                Fill(*record);
                break;
            }
            default:  // other fields keep their default values
                break;
        }
    }
    int32_t count_ = 0;
};

struct File {
    // Points into ConfigDataManager::Members(), so that list must stay in place as long as a File
    // is used.
    const TableMember* member;
    std::string name;
    std::vector<uint8_t> bytes;
};

// The cast isn't checked: the member's schema has to create a type derived from
// IGameConfigurationBase.
base::Shared<IGameConfigurationBase> NewRecord(const TableMember& member) {
    return base::Shared<IGameConfigurationBase>(static_cast<IGameConfigurationBase*>(member.record->create()));
}

std::vector<File> MakeFiles(size_t megabytes) {
    std::vector<File> files;
    Filler filler;
    for (auto& member : ConfigDataManager::Members()) {
        if (!member.hasFile) continue;
        CodedOutputStream output;
        // Writes at least one record, and just one if the member isn't a table. For 50 megabytes,
        // a table grows until it reaches 50,000,000 / 113 = 442,477 bytes, so its last record may
        // take it past that size.
        do {
            auto record = NewRecord(member);
            filler.Fill(*record);
            output.WriteConfiguration(*record);
        } while (member.isTable && output.Bytes().size() < megabytes * 1'000'000 / 113);
        std::string name(member.record->name);
        // MemoryLoader files the bytes under this lower-case name.
        for (char& letter : name) letter = char(std::tolower(letter));
        files.push_back({&member, name, {output.Bytes().begin(), output.Bytes().end()}});
    }
    return files;
}

// Provides the table files from memory, and copies them each time that it is initialized.
class MemoryLoader final : public ConfigLoader {
public:
    explicit MemoryLoader(const std::vector<File>& files) : files_(files) {}
    bool IsValid() const override { return !datas_.empty(); }

protected:
    void OnInit() override {
        for (auto& file : files_)
            datas_[file.name] = std::make_shared<std::string>(file.bytes.begin(), file.bytes.end());
    }
    void OnFini() override {}

private:
    // Not a copy: the files have to exist whenever OnInit runs.
    const std::vector<File>& files_;
};

bench::Ratio loading("loading all configuration tables, 50 MB", 1.3, [] {
    auto engine = std::make_shared<engine::TestEngine>();
    // Being static, the files outlive this function, and decode can use them without a capture.
    static const std::vector<File> files = MakeFiles(50);
    ConfigLoader::SetInstance(std::make_shared<MemoryLoader>(files));
    auto load = [engine] {
        auto& tables = ConfigDataManager::Instance();
        tables.Init();
        tables.LoadData();
        if (tables.CostTemplates.size() == 0) throw std::runtime_error("The tables didn't load");
        // Ends the load, so that the next run starts over, as decode does once its records are
        // destroyed.
        tables.Release();
    };
    auto decode = [] {
        std::vector<base::Shared<IGameConfigurationBase>> records;
        for (auto& file : files)
            for (CodedInputStream input(file.bytes); !input.ReachedLimit();)
                input.ReadConfiguration(*records.emplace_back(NewRecord(*file.member)));
    };
    return bench::Measurement{load, decode};
});

bench::Figure slices("the longest frame while 174 MB of configuration tables load, milliseconds", 50, [] {
    engine::TestEngine engine;
    const std::vector<File> files = MakeFiles(174);
    ConfigLoader::SetInstance(std::make_shared<MemoryLoader>(files));
    auto& tables = ConfigDataManager::Instance();
    tables.Init();
    double longest = 0;
    // The step is in the loop's increment, outside the two clock readings, so the time covers
    // IsValid alone. The call that first returns true still counts.
    for (bool isValid = false; !isValid; engine.Step(0.02)) {
        const auto start = std::chrono::steady_clock::now();
        isValid = tables.IsValid();
        longest = std::max(longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return 1000 * longest;
});

}  // namespace
