// Fills messages with test values. Derived classes may choose other values.
#pragma once

#include "net/messages/GPosition.h"
#include "net/messages/KeepAlive.h"

namespace Vortel {

class Filler {
public:
    virtual ~Filler() = default;
    void Fill(Common::MarshalData& data) {
        for (auto& field : data.GetSchema().fields) Fill(*field.type, field.In(data));
    }

protected:
    // By default every number and text gets a value of its own, and every list and map two elements.
    virtual int64_t Number(base::Kind kind) {
        const int64_t count = ++count_;
        return kind == base::Kind::Long ? -(count << 32) : kind == base::Kind::Int ? count << 8 : count;
    }
    virtual std::string Text() { return "text " + std::to_string(++count_); }
    virtual size_t Elements() { return 2; }
    virtual base::Shared<Common::MarshalData> AnyRecord() { return base::MakeShared<Realm::GPosition>(); }
    virtual base::Shared<Common::MarshalData> AnyMessage() { return base::MakeShared<Realm::KeepAlive>(); }
    virtual bool IsMissing() { return false; }  // true leaves a record or octets null

private:
    void Fill(const base::ValueType& type, void* value) {
        using base::Kind;
        switch (type.kind) {
            case Kind::Bool:
                *static_cast<bool*>(value) = Number(type.kind) != 0;
                break;
            case Kind::Byte:
                *static_cast<uint8_t*>(value) = static_cast<uint8_t>(Number(type.kind));
                break;
            case Kind::Short:
                *static_cast<int16_t*>(value) = static_cast<int16_t>(Number(type.kind));
                break;
            case Kind::Int:
                *static_cast<int32_t*>(value) = static_cast<int32_t>(Number(type.kind));
                break;
            case Kind::Long:
                *static_cast<int64_t*>(value) = Number(type.kind);
                break;
            case Kind::Double:
                *static_cast<double*>(value) = double(Number(type.kind)) / 4;
                break;
            case Kind::String:
                *static_cast<base::Text*>(value) = Text();
                break;
            case Kind::Octets:
                if (!IsMissing()) *static_cast<base::Nullable<Common::Octets>*>(value) = Common::Octets(Text());
                break;
            case Kind::Record: {
                base::Shared<Common::MarshalData> record;
                if (!IsMissing()) {
                    record = type.record == &Common::MarshalData::SCHEMA ? AnyRecord()
                             : type.record == &IO::Protocol::SCHEMA
                                 ? AnyMessage()
                                 : base::Shared(static_cast<Common::MarshalData*>(type.record->create()));
                    Fill(*record);
                }
                *static_cast<base::SharedAny*>(value) = record;
                break;
            }
            case Kind::Box:
                Fill(*type.element, type.unbox(value));
                break;
            case Kind::List:
            case Kind::Map: {
                const size_t size = Elements();
                auto* element = static_cast<char*>(type.container->renew(value, size));
                for (size_t i = 0; i < size; ++i, element += type.container->stride) {
                    if (type.key) Fill(*type.key, element);
                    Fill(*type.element, element + type.container->valueOffset);
                }
                // A map in which a key occurs twice is invalid, so it is emptied.
                if (type.key && !type.container->index(value)) type.container->renew(value, 0);
                break;
            }
            default:
                throw std::logic_error("no such values on the wire");
        }
    }

    int32_t count_ = 0;
};

}  // namespace Vortel
