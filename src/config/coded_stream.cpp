/*
 * Reads and writes records in a binary form where a 16-bit tag before each value holds its field
 * ID and wire type. The wire type tells how far a value reaches, so a reader can skip fields that
 * it doesn't know. Nested records begin with their length, which PushLimit() and PopLimit() turn
 * into a temporary end of the data; arrays run from a start tag to an end tag instead. The
 * DESCRIBE blocks at the end offer the streams and tags to scripts.
 */
#include "config/coded_stream.h"

#include "base/describe.h"
#include "config/configuration.h"

using namespace base;
using TagType = TagWrapper::TagType;

const std::map<Kind, TagType> TagWrapper::basicTypeName{
    {Kind::Int, TagType::Int32}, {Kind::String, TagType::String}, {Kind::Float, TagType::Single},
    {Kind::Bool, TagType::Bool}, {Kind::Long, TagType::Long},     {Kind::Short, TagType::Int16},
    {Kind::Byte, TagType::Byte},
};

TagType TagWrapper::ConvertType(const base::ValueType& t, bool isEnd) {
    auto basic = basicTypeName.find(t.kind);
    if (basic != basicTypeName.end()) return basic->second;
    if (IsConfiguration(t)) return TagType::LengthDelimited;
    // Only lists use `isEnd`: an array has one tag at each end.
    if (t.kind == Kind::List) return isEnd ? TagType::EndGroup : TagType::StartGroup;
    return TagType::Int32;
}

// Narrows the stream to the next `byteLimit` bytes and returns the old limit, which the caller
// must give back to PopLimit(). At offset 10 with the limit 100, PushLimit(20) sets the limit to
// 30 and returns 100. All checks come before the first change, so a refused call leaves the stream
// as it was.
int64_t CodedInputStream::PushLimit(int64_t byteLimit) {
    if (byteLimit < 0) throw CodedStreamError("Buffer Size Negative");
    if (byteLimit > limit_ - at_) throw CodedStreamError("TruncatedMessage");
    if (nesting_ == MAXIMUM_NESTING) throw CodedStreamError("Records nested too deeply");
    ++nesting_;
    int64_t oldLimit = limit_ - start_;
    limit_ = at_ + byteLimit;
    return oldLimit;
}

void CodedInputStream::PopLimit(int64_t oldLimit) {
    // The restored limit may lie neither before the reading position nor behind the end of the
    // data. The position itself doesn't move, so unread bytes of the inner record would be read
    // next.
    if (nesting_ == 0 || oldLimit < at_ - start_ || oldLimit > end_ - start_)
        throw CodedStreamError("That is no limit of an enclosing record");
    limit_ = start_ + oldLimit;
    --nesting_;
}

uint16_t CodedInputStream::PeekTag() {
    uint16_t tag = 0;
    // 0 means that no whole tag is left before the limit. A stored tag of 0 throws below, so the
    // two can't be confused.
    if (limit_ - at_ < int(sizeof tag)) return 0;
    memcpy(&tag, at_, sizeof tag);
    if (tag == 0) throw CodedStreamError("InvalidTag");
    return tag;
}

uint16_t CodedInputStream::ReadTag() {
    // The 0 at the end is remembered too, because CheckReadEndOfStreamTag() looks for it.
    lastTag_ = PeekTag();
    if (lastTag_) at_ += sizeof lastTag_;
    return lastTag_;
}

void CodedInputStream::CheckReadEndOfStreamTag() const {
    if (lastTag_ != 0) throw CodedStreamError("MoreDataAvailable");
}

void CodedInputStream::SkipRawBytes(int32_t length) {
    if (length < 0) throw CodedStreamError("NegativeSize");
    if (length > limit_ - at_) {
        // The stream moves to its limit before the error, so nothing more of this record can be
        // read afterwards.
        at_ = limit_;
        throw CodedStreamError("TruncatedMessage");
    }
    at_ += length;
}

// Expects that the tag has been read already, and passes over the value behind it. `depth` counts
// the arrays around the value.
void CodedInputStream::SkipValue(uint16_t tag, int depth) {
    if (tag == 0) throw CodedStreamError("End of a Stream");
    switch (TagWrapper::GetTagWrapType(tag)) {
        case TagType::Int32:
        case TagType::Single:
            return SkipRawBytes(4);
        case TagType::Bool:
        case TagType::Byte:
            return SkipRawBytes(1);
        case TagType::Int16:
            return SkipRawBytes(2);
        case TagType::Long:
            return SkipRawBytes(8);
        case TagType::String:
            ReadText();
            return;
        case TagType::StartGroup:
            return SkipGroup(tag, depth + 1);
        // SkipGroup() consumes the end tag of its own array, so one that arrives here has no
        // start.
        case TagType::EndGroup:
            throw CodedStreamError("SkipLastField called on an end-group tag");
        case TagType::LengthDelimited:
            // A negative length is refused by SkipRawBytes().
            return SkipRawBytes(ReadInt());
    }
}

void CodedInputStream::SkipGroup(uint16_t startGroupTag, int depth) {
    // SkipValue() and SkipGroup() call each other, so this bounds the recursion for any input.
    if (depth > MAXIMUM_NESTING) throw CodedStreamError("Arrays nested too deeply");
    for (;;) {
        uint16_t tag = ReadTag();
        if (tag == 0) throw CodedStreamError("Truncated Message");
        if (TagWrapper::GetTagWrapType(tag) != TagType::EndGroup) {
            SkipValue(tag, depth);
            continue;
        }
        // Inner arrays have consumed their own end tags in SkipValue(), so this one must carry the
        // field ID of the array being skipped.
        if (TagWrapper::GetTagFieldID(tag) == TagWrapper::GetTagFieldID(startGroupTag)) return;
        throw CodedStreamError("Mismatched end-group tag.");
    }
}

// Each byte gives seven bits, lowest group first, and its high bit says that another follows. The
// bytes 0x85 0x01 give 5 + (1 << 7) = 133. A fifth byte that still asks for more is an error.
uint32_t CodedInputStream::ReadVariable() {
    uint32_t value = 0;
    for (int shift = 0; shift <= 28; shift += 7) {
        uint8_t group = ReadByte();
        value |= uint32_t(group & 0x7F) << shift;
        if (group < 0x80) return value;
    }
    throw CodedStreamError("Malformed number");
}

std::string_view CodedInputStream::ReadText(uint32_t length) {
    Need(length);
    at_ += length;
    // The view points into the stream's bytes and isn't a copy, so it is valid only as long as
    // they are.
    return {reinterpret_cast<const char*>(at_ - length), length};
}

// An element may have any tag, and any end tag closes the array.
bool CodedInputStream::ReadElementTag() {
    uint16_t tag = ReadTag();
    // Inside an array, reaching the limit is an error, because the end tag must come first.
    if (tag == 0) throw CodedStreamError("Truncated Message");
    return TagWrapper::GetTagWrapType(tag) != TagType::EndGroup;
}

size_t CodedInputStream::CountElements(const base::ValueType& type) const {
    // The count runs on a copy, so this stream stays at the first element's tag.
    CodedInputStream ahead = *this;
    size_t count = 0;
    for (; ahead.ReadElementTag(); ++count) {
        if (type.kind == Kind::String)
            ahead.ReadText();
        else
            ahead.SkipRawBytes(type.kind == Kind::Record ? ahead.ReadInt() : int32_t(type.size));
    }
    return count;
}

void CodedInputStream::ReadConfiguration(IGameConfigurationBase& builder) {
    builder.MergeFrom(*this);
}

void CodedInputStream::EndOfData() {
    throw CodedStreamError("Unable to read beyond the end of the stream.");
}

void CodedOutputStream::WriteConfiguration(const IGameConfigurationBase& builder) {
    // The length is known only after the record is written, so its place is reserved first and
    // filled in by EndLength().
    size_t begun = BeginLength();
    builder.WriteTo(*this);
    EndLength(begun);
}

void CodedOutputStream::MakeRoom(size_t size) {
    // Doubling keeps reallocations rare: with 200 bytes used and 100 more needed, the new room is
    // 600.
    room_ = std::max<size_t>(256, (size_ + size) * 2);
    auto bytes = static_cast<uint8_t*>(std::realloc(bytes_.get(), room_));
    // If realloc() fails, the old block is still valid and stays owned by bytes_. After a success
    // it has been given up already, so bytes_ must release it without freeing it again.
    if (!bytes) throw std::bad_alloc();
    (void)bytes_.release();
    bytes_.reset(bytes);
}

void CodedOutputStream::EndLength(size_t begun) {
    auto length = int32_t(size_ - begun);
    // `begun` is the offset just behind the length. With `begun` 10 and 35 bytes written, 25 is
    // stored at offsets 6 to 9.
    memcpy(bytes_.get() + begun - sizeof length, &length, sizeof length);
}

int32_t CodedOutputStream::ComputeStringSize(std::string_view text) {
    int32_t prefix = 1;
    // One byte for each seven bits of the length, as ReadVariable() expects: a text of 300 bytes
    // needs 2 + 300 = 302.
    for (size_t length = text.size(); length >= 0x80; length >>= 7) ++prefix;
    return prefix + int32_t(text.size());
}

int32_t CodedOutputStream::ComputeConfigurationSize(const IGameConfigurationBase& record) {
    return ComputeLengthSize() + record.CalculateSize();
}

// A reader for scripts owns its bytes, because scripts may keep it for any length of time.
namespace {

struct OwnBytes {
    explicit OwnBytes(std::vector<uint8_t> given) : bytes(std::move(given)), reader(bytes) {}
    // Must stay before `reader`, which is constructed from it.
    std::vector<uint8_t> bytes;
    CodedInputStream reader;
};

std::shared_ptr<CodedInputStream> MakeReader(std::vector<uint8_t> bytes) {
    auto own = std::make_shared<OwnBytes>(std::move(bytes));
    // The pointer leads to the reader but shares ownership of the whole OwnBytes, so the bytes
    // live as long as anyone holds the reader.
    return {own, &own->reader};
}

}  // namespace

void ParseBytes(std::vector<uint8_t> bytes, FunctionRef<void(const std::shared_ptr<CodedInputStream>&)> parse) {
    auto reader = MakeReader(std::move(bytes));
    // The destructor disposes of the reader even if `parse` throws, and also if a script has kept
    // the pointer.
    struct Disposer {
        CodedInputStream& reader;
        ~Disposer() { reader.Dispose(); }
    } disposer{*reader};
    parse(reader);
}

DESCRIBE(CodedInputStream, "CodedInputStream") {
    using Reader = CodedInputStream;
    type.constructor(&MakeReader);
    MEMBERS(Dispose, PushLimit, PopLimit, CheckReadEndOfStreamTag, PeekTag, ReadTag, SkipLastField, SkipUntilLimit,
            ReadInt, ReadFloat, ReadString, ReadLong, ReadShort, ReadByte, ReadBool, ReadLength, ReadConfiguration);
    PROPERTIES(ReachedLimit);
    // Leaves out `depth`, so that a script's call begins with the default.
    type.method("SkipGroup", [](Reader& reader, uint16_t startGroupTag) { reader.SkipGroup(startGroupTag); });
}

DESCRIBE(CodedOutputStream, "CodedOutputStream") {
    type.constructor<>();
    type.property("Bytes", [](CodedOutputStream& writer) {
        auto bytes = writer.Bytes();
        // A copy, because MakeRoom() may move the writer's own bytes later.
        return std::vector<uint8_t>(bytes.begin(), bytes.end());
    });
}

DESCRIBE(TagWrapper::TagType, "TagWrapper.TagType") {
    VALUES(Int32, Single, String, Bool, StartGroup, EndGroup, LengthDelimited, Long, Int16, Byte);
}

static base::OrderedMap<std::string, TagType> BasicTypes() {
    static const std::map<Kind, std::string> NAMES{
        {Kind::Int, "int"},   {Kind::String, "string"}, {Kind::Float, "float"}, {Kind::Bool, "bool"},
        {Kind::Long, "long"}, {Kind::Short, "short"},   {Kind::Byte, "byte"}};
    base::OrderedMap<std::string, TagType> types;
    // Built from basicTypeName, so both tables agree. A kind that is added there needs an entry in
    // NAMES too, or at() throws.
    for (auto& [kind, wireType] : TagWrapper::basicTypeName) types[NAMES.at(kind)] = wireType;
    return types;
}

static bool IsConfiguration(const Type* type) {
    return type && !type->IsEnum() && !type->collection;
}

DESCRIBE(TagWrapper, "TagWrapper") {
    MEMBERS(GetTagWrapType, GetTagFieldID, MakeTag);
    // Scripts pass either the name of a type as the schema writes it, such as "int" or "string[]", or a class.
    type.function("ConvertType", [](const std::string& name, bool isEnd) {
        if (name.ends_with("[]")) return isEnd ? TagType::EndGroup : TagType::StartGroup;
        const auto types = BasicTypes();
        const TagType* basic = types.Find(name);
        // A name that isn't basic counts as Int32, even if it belongs to a record; for records,
        // scripts must pass the class.
        return basic ? *basic : TagType::Int32;
    });
    type.function("ConvertType", [](const Type* type, bool) {
        // Enumerations, collections and a null type give Int32.
        return IsConfiguration(type) ? TagWrapper::TagType::LengthDelimited : TagWrapper::TagType::Int32;
    });
    type.function("IsConfiguration", &IsConfiguration);
    type.staticProperty("basicTypeName", &BasicTypes);
}
