// The records of cinema files. Visit() lists a record's fields once, in the order of the file. Reading, writing,
// comparing and the JSON form all use that list.
#pragma once

#include "base/color.h"
#include "base/curve.h"

namespace Cinema {

class Fields;
enum class CurveType : uint8_t { LINE = 0, BEZIER = 1 };

class StreamDataBase {
public:
    virtual ~StreamDataBase() = default;
    virtual int32_t TypeId() const = 0;
    virtual void Visit(Fields& fields) = 0;  // fields of the base class first
};

// Access to a list of records for code that doesn't know their class.
class RecordList {
public:
    virtual ~RecordList() = default;
    virtual size_t Size() const = 0;
    virtual StreamDataBase& At(size_t index) const = 0;
    virtual void Clear() = 0;
    virtual StreamDataBase* Add(int32_t typeId) = 0;  // nullptr, and nothing added, if the list can't hold the type
};

class Fields {
public:
    static constexpr int16_t LATEST_VERSION = 6;
    static constexpr const char* INLINE = "";  // as `name`: in JSON, the record's fields stand in the outer record

    virtual ~Fields() = default;

    virtual void operator()(const char* name, int32_t& value) = 0;
    virtual void operator()(const char* name, CurveType& value) = 0;
    virtual void operator()(const char* name, float& value) = 0;
    virtual void operator()(const char* name, bool& value) = 0;
    virtual void operator()(const char* name, std::string& value) = 0;
    virtual void operator()(const char* name, base::Vector2& value) = 0;
    virtual void operator()(const char* name, base::Vector3& value) = 0;
    virtual void operator()(const char* name, base::Quaternion& value) = 0;
    virtual void operator()(const char* name, base::Color& value) = 0;
    virtual void operator()(const char* name, base::Curve& value) = 0;
    virtual void operator()(const char* name, std::vector<base::Vector3>& value) = 0;
    virtual void operator()(const char* name, StreamDataBase& record) = 0;

    // `make` creates a record from its type number, or returns nullptr if the list can't hold the type.
    template <class Record, class Make>
    void operator()(const char* name, std::vector<std::shared_ptr<Record>>& list, const Make& make) {
        struct List final : RecordList {
            List(std::vector<std::shared_ptr<Record>>& list, const Make& make) : list(list), make(make) {}
            size_t Size() const override { return list.size(); }
            StreamDataBase& At(size_t index) const override { return *list[index]; }
            void Clear() override { list.clear(); }
            StreamDataBase* Add(int32_t typeId) override {
                std::shared_ptr<Record> record = make(typeId);
                return record ? list.emplace_back(std::move(record)).get() : nullptr;
            }
            std::vector<std::shared_ptr<Record>>& list;
            const Make& make;
        } records(list, make);
        Records(name, records);
    }

    // Layout version of the current record.
    virtual int Version() const { return LATEST_VERSION; }
    // For a field that was added later: a record from an older file ends before it, and the value stays as it is.
    template <class Value>
    void Later(const char* name, Value& value) {
        if (HasMore()) (*this)(name, value);
    }

protected:
    virtual void Records(const char* name, RecordList& list) = 0;
    virtual bool HasMore() const { return true; }
};

}  // namespace Cinema
