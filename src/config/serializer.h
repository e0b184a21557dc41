// Serialization with a single function for each record, which both reads and writes its fields.
#pragma once

#include "config/coded_stream.h"

class ISerialiable;

class ISeriailizer {
public:
    virtual ~ISeriailizer() = default;
    virtual bool IsWrite() const = 0;
    // Each writes the value, or replaces it by the value read.
    virtual void Mount(std::vector<uint32_t>& values) = 0;
    virtual void Mount(std::span<ISerialiable* const> records) = 0;  // reading fills the given records
    virtual void Mount(uint32_t& value) = 0;
    virtual void Mount(int32_t& value) = 0;
    virtual void Mount(float& value) = 0;
    virtual void Mount(base::Text& value) = 0;
};

class ISerialiable {
public:
    virtual ~ISerialiable() = default;
    virtual void Serialize(ISeriailizer& serializer) = 0;
};

class WriteSerializer : public ISeriailizer {
public:
    explicit WriteSerializer(CodedOutputStream& writer) : writer_(writer) {}
    bool IsWrite() const override { return true; }
    void Mount(std::vector<uint32_t>& values) override;
    void Mount(std::span<ISerialiable* const> records) override;
    void Mount(uint32_t& value) override { writer_.WriteVariable(value); }
    void Mount(int32_t& value) override { writer_.WriteInt(value); }
    void Mount(float& value) override { writer_.WriteFloat(value); }
    void Mount(base::Text& value) override;

private:
    CodedOutputStream& writer_;
};

// Throws CodedStreamError for malformed data.
class ReadSerializer : public ISeriailizer {
public:
    explicit ReadSerializer(CodedInputStream& reader) : reader_(reader) {}
    bool IsWrite() const override { return false; }
    void Mount(std::vector<uint32_t>& values) override;
    void Mount(std::span<ISerialiable* const> records) override;
    void Mount(uint32_t& value) override { value = reader_.ReadVariable(); }
    void Mount(int32_t& value) override { value = reader_.ReadInt(); }
    void Mount(float& value) override { value = reader_.ReadFloat(); }
    void Mount(base::Text& value) override;

private:
    CodedInputStream& reader_;
};
