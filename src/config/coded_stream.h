// The tagged format of the configuration files: little-endian values, each field behind a tag of field id and wire
// type.
#pragma once

#include "base/callback.h"
#include "base/schema.h"

class IGameConfigurationBase;

class TagWrapper {
public:
    enum class TagType : uint16_t {
        Int32,
        Single,
        String,
        Bool,
        StartGroup,
        EndGroup,
        LengthDelimited,
        Long,
        Int16,
        Byte
    };
    static constexpr int TagTypeBits = 4;
    static constexpr uint16_t TYPE_MASK = 15;
    static const std::map<base::Kind, TagType> basicTypeName;

    static constexpr TagType GetTagWrapType(uint16_t tag) { return TagType(tag & TYPE_MASK); }
    static constexpr uint16_t GetTagFieldID(uint16_t tag) { return uint16_t(tag >> TagTypeBits); }
    static constexpr uint16_t MakeTag(int fieldId, TagType tType) {
        return uint16_t(fieldId << TagTypeBits | uint16_t(tType));
    }
    static TagType ConvertType(const base::ValueType& t, bool isEnd);
    static bool IsConfiguration(const base::ValueType& type) { return type.kind == base::Kind::Record; }
};

// Thrown for malformed data; the text says what is wrong.
struct CodedStreamError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Reads bytes that the caller owns and keeps alive. Within a record, nothing is read beyond the record's end.
class CodedInputStream {
public:
    explicit CodedInputStream(std::span<const uint8_t> bytes)
        : start_(bytes.data()), at_(start_), limit_(start_ + bytes.size()), end_(limit_) {}

    int32_t ReadLength() { return ReadInt(); }
    int64_t PushLimit(int64_t byteLimit);  // allows only so many more bytes; returns the earlier limit, for PopLimit
    void PopLimit(int64_t oldLimit);
    bool ReachedLimit() const { return at_ >= limit_; }

    uint16_t ReadTag();  // 0 at the end of the record or the data
    uint16_t PeekTag();
    void CheckReadEndOfStreamTag() const;
    void SkipLastField() { SkipValue(lastTag_, 0); }
    void SkipGroup(uint16_t startGroupTag) { SkipGroup(startGroupTag, 0); }
    void SkipRawBytes(int32_t length);
    void SkipUntilLimit() { at_ = limit_; }

    // Reads a number of four bytes if it comes next, behind the given tag.
    bool TakeNumber(uint16_t tag, void* number) {
        if (limit_ - at_ < 6 || memcmp(at_, &tag, 2) != 0) return false;
        memcpy(number, at_ + 2, 4);
        at_ += 6;
        return true;
    }
    int32_t ReadInt() { return Read<int32_t>(); }
    float ReadFloat() { return Read<float>(); }
    int64_t ReadLong() { return Read<int64_t>(); }
    int16_t ReadShort() { return Read<int16_t>(); }
    uint8_t ReadByte() { return Read<uint8_t>(); }
    bool ReadBool() { return Read<uint8_t>() != 0; }
    std::string ReadString() { return std::string(ReadText()); }
    std::string_view ReadText() { return ReadText(ReadVariable()); }  // points into the bytes that are read
    std::string_view ReadText(uint32_t length);
    uint32_t ReadVariable();  // a number in groups of seven bits
    template <class Enum>
    Enum ReadEnum() {  // 0 in place of a value that has no name
        int32_t value = ReadInt();
        return Enum(base::EnumOf<Enum>::SCHEMA.Has(value) ? value : 0);
    }
    // The elements after an array's start tag, each read by `func`.
    template <class Function>
    auto ReadArray(Function func) {
        std::vector<decltype(func())> array;
        while (ReadElementTag()) array.push_back(func());
        return array;
    }
    bool ReadElementTag();                                    // false at the array's end
    size_t CountElements(const base::ValueType& type) const;  // of the array whose elements begin here
    void ReadConfiguration(IGameConfigurationBase& builder);

    void Dispose() { start_ = at_ = limit_ = end_ = nullptr; }

    using IsObject = void;

private:
    static constexpr int MAXIMUM_NESTING = 1000;

    template <class T>
    T Read() {
        Need(sizeof(T));
        T value;
        memcpy(&value, at_, sizeof value);
        at_ += sizeof value;
        return value;
    }
    void Need(size_t size) const {
        if (size_t(limit_ - at_) < size) [[unlikely]]
            EndOfData();
    }
    [[noreturn]] static void EndOfData();
    void SkipValue(uint16_t tag, int depth);
    void SkipGroup(uint16_t startGroupTag, int depth);

    const uint8_t* start_;
    const uint8_t* at_;
    const uint8_t* limit_;
    const uint8_t* end_;
    uint16_t lastTag_ = 0;
    int nesting_ = 0;
};

// Calls `parse`, usually a script's function, with a reader of the bytes. After the call, the reader reads as empty.
void ParseBytes(std::vector<uint8_t> bytes, base::FunctionRef<void(const std::shared_ptr<CodedInputStream>&)> parse);

class CodedOutputStream {
public:
    std::span<const uint8_t> Bytes() const { return {bytes_.get(), size_}; }
    void Clear() { size_ = 0; }

    void WriteTag(uint16_t tag) { Write(tag); }
    // Writes numbers of four bytes, each behind its tag. `at` returns the tag and the number for an index.
    template <class Function>
    void WriteNumbers(size_t count, Function at) {
        uint8_t* to = Extend(6 * count);
        for (size_t i = 0; i < count; ++i, to += 6) {
            auto [tag, value] = at(i);
            memcpy(to, &tag, 2);
            memcpy(to + 2, &value, 4);
        }
    }
    void WriteInt(int32_t value) { Write(value); }
    void WriteLength(int32_t length) { Write(length); }
    template <class Enum>
    void WriteEnum(Enum value) {
        Write(int32_t(value));
    }
    void WriteFloat(float value) { Write(value); }
    void WriteLong(int64_t value) { Write(value); }
    void WriteShort(int16_t value) { Write(value); }
    void WriteByte(uint8_t value) { Write(value); }
    void WriteBool(bool value) { Write(uint8_t(value)); }
    void WriteString(std::string_view text) {
        WriteVariable(uint32_t(text.size()));
        WriteRawBytes(text);
    }
    void WriteRawBytes(std::string_view bytes) { std::copy(bytes.begin(), bytes.end(), Extend(bytes.size())); }
    void WriteVariable(uint32_t value) {
        for (; value >= 0x80; value >>= 7) WriteByte(uint8_t(value | 0x80));
        WriteByte(uint8_t(value));
    }
    void WriteConfiguration(const IGameConfigurationBase& builder);  // with its length in front
    template <class Array, class Function>
    void WriteArray(const Array& array, Function func) {
        for (auto& element : array) func(element);
    }
    // BeginLength reserves space for a length. EndLength fills in the number of bytes written since.
    size_t BeginLength() {
        WriteLength(0);
        return size_;
    }
    void EndLength(size_t begun);

    // The number of bytes that each kind of value takes up when it is written.
    static constexpr int32_t ComputeTagSize() { return 2; }
    static constexpr int32_t ComputeIntSize() { return 4; }
    static constexpr int32_t ComputeLengthSize() { return 4; }
    static constexpr int32_t ComputeEnumSize() { return 4; }
    static constexpr int32_t ComputeFloatSize() { return 4; }
    static constexpr int32_t ComputeLongSize() { return 8; }
    static constexpr int32_t ComputeShortSize() { return 2; }
    static constexpr int32_t ComputeUshortSize() { return 2; }
    static constexpr int32_t ComputeByteSize() { return 1; }
    static constexpr int32_t ComputeBoolSize() { return 1; }
    static int32_t ComputeStringSize(std::string_view text);
    static int32_t ComputeConfigurationSize(const IGameConfigurationBase& record);
    // For an array's elements with their tags, without the start and end tags of the array.
    template <class T>
    static int32_t ComputeArraySize(const base::List<T>& array) {
        return ComputeArraySize(base::ValueOf<base::List<T>>::TYPE, &array);
    }
    static int32_t ComputeArraySize(const base::ValueType& type, const void* array);

private:
    template <class T>
    void Write(T value) {
        memcpy(Extend(sizeof value), &value, sizeof value);
    }
    uint8_t* Extend(size_t size) {
        if (room_ - size_ < size) [[unlikely]]
            MakeRoom(size);
        size_ += size;
        return bytes_.get() + size_ - size;
    }
    void MakeRoom(size_t size);

    // The buffer is allocated by realloc, which can enlarge a large block without copying it.
    struct Free {
        void operator()(uint8_t* bytes) const { std::free(bytes); }
    };
    std::unique_ptr<uint8_t[], Free> bytes_;
    size_t size_ = 0, room_ = 0;
};
