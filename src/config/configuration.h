// The base of the configuration records: all of them are read, written and copied here, by their schemas.
#pragma once

#include "base/schema.h"
#include "config/localized_text.h"

class CodedInputStream;
class CodedOutputStream;

// Record classes are generated from the tables in schema/config/.
class IGameConfigurationBase : public base::Record {
public:
    static const base::Schema SCHEMA;

    // Reads one record with its length. Fields that the data lack keep their values; unknown ones are skipped with a
    // warning.
    virtual void MergeFrom(CodedInputStream& input);
    // Copies a record of this class or one derived from it; ignores others and none.
    virtual void MergeFrom(const IGameConfigurationBase* source);
    virtual void WriteTo(CodedOutputStream& output) const;  // without the length
    virtual int32_t CalculateSize() const;                  // of what WriteTo writes

    // A missing record becomes an empty one in the copy.
    void CopyFrom(const base::Record& other) override;
};

namespace GameConfiguration {

// A record that is filed by its id.
class Template : public IGameConfigurationBase {
public:
    static const base::Schema SCHEMA;
    virtual int32_t GetId() const = 0;
};

}  // namespace GameConfiguration
