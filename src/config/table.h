// The tables that the registry is made of. Which there are is generated from schema/config/.
#pragma once

#include "config/configuration.h"

namespace GameConfiguration {

// Records by their id, in the order in which they were filed.
class AnyTable {
public:
    // The first record with an id keeps it: false, and no change, for a later one.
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
    // The record, or none.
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

// A member of ConfigTables.
struct TableMember {
    std::string_view name;       // HeroTemplates, AudioConstConfigRef
    const base::Schema* record;  // the class of its records
    size_t offset;
    bool isTable;  // many records, an AnyTable; else one, which is always there
    bool hasFile;

    AnyTable& Table(struct ConfigTables& tables) const {
        return *reinterpret_cast<AnyTable*>(reinterpret_cast<char*>(&tables) + offset);
    }
    base::SharedAny& Single(struct ConfigTables& tables) const {
        return *reinterpret_cast<base::SharedAny*>(reinterpret_cast<char*>(&tables) + offset);
    }
};

}  // namespace GameConfiguration
