/*
 * Reads, writes, measures and copies configuration records by walking their schemas. MergeFrom
 * with a stream leads to ReadRecord, which hands fields to ReadValue and ReadArray; a nested
 * record leads back to MergeFrom. WriteTo and CalculateSize walk the same fields through
 * WriteFields and SizeOf, and these two must agree on which fields are left out and how many bytes
 * a value takes. Numbers of four bytes have fast paths in both directions, which rely on tags and
 * values lying next to each other in the data.
 */
#include "config/configuration.h"

#include "base/describe.h"
#include "base/log.h"
#include "config/coded_stream.h"
#include "config/localization.h"
#include "config/tables/catalogue.h"

using base::As;
using base::Field;
using base::Kind;
using base::Schema;
using base::SharedAny;
using base::Text;
using base::ValueType;

const Schema IGameConfigurationBase::SCHEMA{.name = "IGameConfigurationBase"};
const Schema GameConfiguration::Template::SCHEMA{.name = "Template", .parent = &IGameConfigurationBase::SCHEMA};

Text LocalizedText::Get() const {
    return LocalizationManager::Get(Key);
}

namespace {

// The value is of no interest: the comma expression exists to run Register while the program's
// statics are initialized.
const bool KNOWN_TO_SCRIPTS =
    (base::Type::Register("GameConfiguration", GameConfiguration::Schemas(), GameConfiguration::Enums()), true);

// A field without a record is left out by IsWritten, but a list can't leave out an element, so a
// missing one is an error.
const IGameConfigurationBase& RecordIn(const void* value) {
    auto record = static_cast<const IGameConfigurationBase*>(As<SharedAny>(value).Object());
    if (!record) throw std::logic_error("A record in a list is missing");
    return *record;
}

// A record begins with the fields of its base class, as a nested record. Returns that class; nullptr if there is none.
const Schema* BasePart(const Schema& schema) {
    // A parent that can't be created, such as an abstract one, counts as none and puts no nested
    // record into the data.
    return schema.parent && schema.parent->create ? schema.parent : nullptr;
}

// True for numbers of four bytes, which most fields are.
bool IsNumber(const ValueType& type) {
    return type.kind == Kind::Int || type.kind == Kind::Enum || type.kind == Kind::Float;
}

// Reading.

// Fast path for the most common case: a number behind the expected tag.
bool TakeNumber(CodedInputStream& input, uint16_t tag, const ValueType& type, void* value) {
    // On false nothing has been consumed, so the caller can go on with the ordinary way of
    // reading.
    if (!IsNumber(type) || !input.TakeNumber(tag, value)) return false;
    if (type.kind == Kind::Enum && !type.enumeration->Has(As<int32_t>(value))) As<int32_t>(value) = 0;
    return true;
}

void ReadArray(CodedInputStream& input, const Field& field, void* value);

void ReadValue(CodedInputStream& input, const Field& field, const ValueType& type, void* value) {
    switch (type.kind) {
        case Kind::Int:
        case Kind::Float:
            // A float passes through the integer with its bits unchanged, so both kinds share this
            // line.
            As<int32_t>(value) = input.ReadInt();
            break;
        case Kind::Enum: {
            int32_t number = input.ReadInt();
            As<int32_t>(value) = type.enumeration->Has(number) ? number : 0;
            break;
        }
        case Kind::Long:
            As<int64_t>(value) = input.ReadLong();
            break;
        case Kind::Bool:
            As<bool>(value) = input.ReadBool();
            break;
        case Kind::String:
            As<Text>(value) = input.ReadText();
            break;
        case Kind::Record: {
            auto record = static_cast<IGameConfigurationBase*>(type.record->create());
            // The field owns the new record before it is read, so it isn't lost if reading throws.
            // It replaces what the field held.
            As<SharedAny>(value) = SharedAny(record);
            record->MergeFrom(input);
            break;
        }
        case Kind::List:
            ReadArray(input, field, value);
            break;
        default:
            throw std::logic_error("a value that configuration files don't hold");
    }
}

void ReadArray(CodedInputStream& input, const Field& field, void* value) {
    auto& type = *field.type->element;
    // Counting ahead lets the container get its final size at once, so elements don't move while
    // they are filled. Three ints take 3 * (2 + 4) = 18 bytes, followed by the end tag of 2 bytes.
    size_t size = input.CountElements(type);
    auto element = static_cast<char*>(field.type->container->renew(value, size));
    for (; size > 0; --size, element += field.type->container->stride) {
        if (TakeNumber(input, field.elementTag, type, element)) continue;
        // The result needs no test, because the count says that an element follows.
        input.ReadElementTag();
        ReadValue(input, field, type, element);
    }
    // Consumes the end tag, so that the record goes on with its next field.
    input.ReadElementTag();
}

// Must directly follow the ReadTag that returned `tag`, because SkipLastField works on the last
// tag read. Tags listed in oldTags are skipped without a warning.
void SkipUnknown(CodedInputStream& input, const Schema& schema, uint16_t tag) {
    input.SkipLastField();
    if (std::find(schema.oldTags.begin(), schema.oldTags.end(), tag) != schema.oldTags.end()) return;
    base::log::Warning(std::string(schema.name) + " 与代码存在不匹配现象");
}

// Fields mostly stand in the order of the schema, so the search begins at the one expected next.
const Field* FindByTag(const Schema& schema, uint16_t tag, size_t expected) {
    // The search wraps around: with 5 fields and 3 expected, it tries 3, 4, 0, 1, 2. `expected`
    // may equal the size, which means starting at 0, but must not exceed it.
    size_t size = schema.fields.size();
    for (size_t i = 0; i < size; ++i, ++expected)
        if (auto& field = schema.fields[expected < size ? expected : expected - size]; field.tag == tag) return &field;
    return nullptr;
}

void ReadRecord(CodedInputStream& input, const Schema& schema, base::Record& record) {
    // The limit makes ReadTag return 0 at this record's end, even if more data follows. PopLimit
    // brings back the limit of the enclosing record.
    int64_t oldLimit = input.PushLimit(input.ReadLength());
    // The base part fills the same object, but has its own length in front and thus its own limit.
    if (auto base = BasePart(schema)) ReadRecord(input, *base, record);
    auto fields = schema.fields;
    for (size_t expected = 0;;) {
        // Takes a run of numbers without searching for their tags. It stops at the first field
        // that is no number or has another tag, which ReadTag then sees.
        while (expected < fields.size() &&
               TakeNumber(input, fields[expected].tag, *fields[expected].type, fields[expected].In(record)))
            ++expected;
        uint16_t tag = input.ReadTag();
        if (tag == 0) break;
        const Field* field = FindByTag(schema, tag, expected);
        if (!field) {
            SkipUnknown(input, schema, tag);
            continue;
        }
        ReadValue(input, *field, *field->type, field->In(record));
        // Continues behind the field found. If the file lacks field 2, the tag of field 3 is found
        // at the second try, and field 4 is expected next. An unknown tag leaves the expectation
        // as it was.
        expected = field - fields.data() + 1;
    }
    input.PopLimit(oldLimit);
}

// Writing.

bool IsWritten(const ValueType& type, const void* value) {
    if (type.kind == Kind::String) return !As<Text>(value).IsNull();
    if (type.kind == Kind::Record) return bool(As<SharedAny>(value));
    return type.kind != Kind::List || !type.container->isNull(value);
}

void WriteRecord(CodedOutputStream& output, const Schema& schema, const base::Record& record);

// Numbers of four bytes and lists don't come here, as WriteNumbers and WriteArray handle them;
// they would end in the exception.
void WriteValue(CodedOutputStream& output, const ValueType& type, const void* value) {
    switch (type.kind) {
        case Kind::Long:
            return output.WriteLong(As<int64_t>(value));
        case Kind::Bool:
            return output.WriteBool(As<bool>(value));
        case Kind::String:
            return output.WriteString(As<Text>(value));
        case Kind::Record:
            return WriteRecord(output, RecordIn(value).GetSchema(), RecordIn(value));
        default:
            throw std::logic_error("a value that configuration files don't hold");
    }
}

void WriteArray(CodedOutputStream& output, const Field& field, const void* value) {
    auto elements = field.type->container->elements(value);
    // A null list writes nothing, but an empty one writes its start and end tags.
    if (elements.size == 0 && field.type->container->isNull(value)) return;
    output.WriteTag(field.tag);
    if (IsNumber(*field.type->element)) {
        auto element = static_cast<const int32_t*>(elements.first);
        output.WriteNumbers(elements.size, [&](size_t i) { return std::pair(field.elementTag, element[i]); });
    } else {
        auto element = static_cast<const char*>(elements.first);
        for (size_t i = 0; i < elements.size; ++i, element += field.type->container->stride) {
            output.WriteTag(field.elementTag);
            WriteValue(output, *field.type->element, element);
        }
    }
    // EndGroup follows StartGroup in TagType, so for field id 3 the list's tags are 3 << 4 | 4 =
    // 52 and 53.
    output.WriteTag(uint16_t(field.tag + 1));
}

void WriteFields(CodedOutputStream& output, const Schema& schema, const base::Record& record) {
    if (auto base = BasePart(schema)) WriteRecord(output, *base, record);
    size_t run = 1;
    for (auto field = schema.fields.begin(); field != schema.fields.end(); field += run) {
        // `run` counts the number fields written together from here. They must lie side by side in
        // the record, since they are read as one array: a run of 3 writes 18 bytes and moves on by
        // 3 fields. For other fields it must be 1, because only one is written.
        run = field->run;
        const void* value = field->In(record);
        if (IsNumber(*field->type)) {
            output.WriteNumbers(
                run, [&](size_t i) { return std::pair(field[i].tag, static_cast<const int32_t*>(value)[i]); });
            continue;
        }
        if (field->type->kind == Kind::List) {
            WriteArray(output, *field, value);
        } else if (IsWritten(*field->type, value)) {
            output.WriteTag(field->tag);
            WriteValue(output, *field->type, value);
        }
    }
}

void WriteRecord(CodedOutputStream& output, const Schema& schema, const base::Record& record) {
    // The length is known only after the fields are written, so its place is reserved first.
    // Nested records each keep their own `begun`.
    size_t begun = output.BeginLength();
    WriteFields(output, schema, record);
    output.EndLength(begun);
}

int32_t SizeOf(const ValueType& type, const void* value) {
    using Output = CodedOutputStream;
    switch (type.kind) {
        case Kind::String:
            return Output::ComputeStringSize(As<Text>(value));
        case Kind::Record:
            return Output::ComputeConfigurationSize(RecordIn(value));
        case Kind::List:
            // Adds the end tag; the caller counts the start tag, as for other fields.
            return Output::ComputeArraySize(type, value) + Output::ComputeTagSize();
        default:
            return int32_t(type.size);
    }
}

// Doesn't count a length in front of the record itself, only that of the base part. With one int
// in the base and one in the class, the size is 4 + 6 + 6 = 16.
int32_t SizeOf(const Schema& schema, const base::Record& record) {
    int32_t size = 0;
    if (auto base = BasePart(schema)) size = CodedOutputStream::ComputeLengthSize() + SizeOf(*base, record);
    for (auto& field : schema.fields)
        if (const void* value = field.In(record); IsWritten(*field.type, value))
            size += CodedOutputStream::ComputeTagSize() + SizeOf(*field.type, value);
    return size;
}

// Goes through the base classes too, and gives each empty record field a new record. The new
// records are not searched in turn.
void FillMissingRecords(const Schema& schema, base::Record& record) {
    if (schema.parent) FillMissingRecords(*schema.parent, record);
    for (auto& field : schema.fields) {
        if (field.type->kind != Kind::Record) continue;
        auto& held = As<SharedAny>(field.In(record));
        if (!held) held = SharedAny(field.type->record->create());
    }
}

}  // namespace

DESCRIBE(IGameConfigurationBase, "IGameConfigurationBase") {
    using Base = IGameConfigurationBase;
    MEMBERS(WriteTo, CalculateSize);
    type.method("MergeFrom", [](Base& record, const Base* source) { record.MergeFrom(source); });
    type.method("MergeFrom", [](Base& record, CodedInputStream& input) { record.MergeFrom(input); });
}
DESCRIBE(GameConfiguration::Template, "GameConfiguration.Template") {
    MEMBERS(GetId);
}

int32_t CodedOutputStream::ComputeArraySize(const ValueType& type, const void* array) {
    auto elements = type.container->elements(array);
    auto element = static_cast<const char*>(elements.first);
    int32_t size = 0;
    for (size_t i = 0; i < elements.size; ++i, element += type.container->stride)
        size += ComputeTagSize() + SizeOf(*type.element, element);
    return size;
}

// Fields that the data lacks keep their values.
void IGameConfigurationBase::MergeFrom(CodedInputStream& input) {
    ReadRecord(input, GetSchema(), *this);
}

// A null source or one of an unrelated class leaves this record unchanged.
void IGameConfigurationBase::MergeFrom(const IGameConfigurationBase* source) {
    if (source && source->GetSchema().Is(GetSchema())) CopyFrom(*source);
}

// Writes no length in front, although MergeFrom expects one; WriteConfiguration adds it.
void IGameConfigurationBase::WriteTo(CodedOutputStream& output) const {
    WriteFields(output, GetSchema(), *this);
}

int32_t IGameConfigurationBase::CalculateSize() const {
    return SizeOf(GetSchema(), *this);
}

void IGameConfigurationBase::CopyFrom(const base::Record& other) {
    Record::CopyFrom(other);
    // Has to follow the copy, which can leave record fields empty. WriteTo then writes the filled
    // ones as well.
    FillMissingRecords(GetSchema(), *this);
}
