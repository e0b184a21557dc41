// The base class of the configuration records. It reads, writes and copies all of them by their schemas.
#pragma once

#include "base/schema.h"
#include "config/localized_text.h"

class CodedInputStream;
class CodedOutputStream;

// Record classes are generated from the tables in schema/config/.
class IGameConfigurationBase : public base::Record {
public:
    static const base::Schema SCHEMA;

    // Reads one record with its length. Fields that the data lack keep their values; unknown ones are skipped, with a
    // warning unless the schema lists their tags as old.
    virtual void MergeFrom(CodedInputStream& input);
    // Copies a record of this class or a derived one. Ignores other records and nullptr.
    virtual void MergeFrom(const IGameConfigurationBase* source);
    virtual void WriteTo(CodedOutputStream& output) const;  // without the length
    virtual int32_t CalculateSize() const;                  // of what WriteTo writes

    // If a field that holds a record is null in `other`, it gets an empty record here.
    void CopyFrom(const base::Record& other) override;
};

namespace GameConfiguration {

// A record with an id, by which its table finds it.
class Template : public IGameConfigurationBase {
public:
    static const base::Schema SCHEMA;
    virtual int32_t GetId() const = 0;
};

}  // namespace GameConfiguration
