// The classes of ConfigDataManager's tables. The tables themselves are generated from schema/config/.
#pragma once

#include "config/configuration.h"

namespace GameConfiguration {

// Records by id, in the order in which they were added.
class AnyTable {
public:
    // Returns false and changes nothing if there already is a record with the same id.
    bool Add(const base::Shared<Template>& record) { return records_.Add(record->GetId(), record); }
    void Clear() { records_.Clear(); }
    size_t size() const { return records_.size(); }

protected:
    using Records = base::OrderedMap<int32_t, base::Shared<Template>>;
    Records records_;
};

template <class Record>
class Table : public AnyTable {
public:
    Record* Find(int32_t id) const {
        auto found = records_.Find(id);
        return found ? static_cast<Record*>(found->get()) : nullptr;
    }

    struct Iterator {
        Records::const_iterator at;
        Record& operator*() const { return static_cast<Record&>(*at->second); }
        Iterator& operator++() { return ++at, *this; }
        bool operator==(const Iterator&) const = default;
    };
    Iterator begin() const { return {records_.begin()}; }
    Iterator end() const { return {records_.end()}; }
};

// Describes a member of ConfigTables, which is a table or a single record.
struct TableMember {
    std::string_view name;       // such as HeroTemplates or AudioConstConfigRef
    const base::Schema* record;  // the class of its records
    size_t offset;
    bool isTable;  // true for an AnyTable, false for a single record, which is never null
    bool hasFile;

    AnyTable& Table(struct ConfigTables& tables) const {
        return *reinterpret_cast<AnyTable*>(reinterpret_cast<char*>(&tables) + offset);
    }
    base::SharedAny& Single(struct ConfigTables& tables) const {
        return *reinterpret_cast<base::SharedAny*>(reinterpret_cast<char*>(&tables) + offset);
    }
};

}  // namespace GameConfiguration
