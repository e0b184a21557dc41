#include "net/octets_stream.h"

#include "base/unicode.h"

namespace Vortel::Common {

OctetsStream OctetsStream::wrap(Octets& o) {
    OctetsStream stream;
    stream.swap(o);
    return stream;
}

int32_t OctetsStream::position(int32_t p) {
    if (p < 0 || p > size()) throw std::out_of_range("read position " + std::to_string(p));
    return pos_ = p;
}

OctetsStream& OctetsStream::Begin() {
    tranpos_ = pos_;
    return *this;
}

OctetsStream& OctetsStream::Rollback() {
    pos_ = tranpos_;
    return *this;
}

OctetsStream& OctetsStream::Commit() {
    if (pos_ >= MAXSPARE) {
        erase(0, pos_);
        pos_ = 0;
    }
    return *this;
}

OctetsStream& OctetsStream::push(std::string_view str, std::string_view charset) {
    try {
        return push(Octets::wrap(str, charset));
    } catch (const std::invalid_argument& unknown) {
        throw MarshalException(unknown.what());
    }
}

std::optional<Octets> OctetsStream::unmarshal_Octets() {
    if (!unmarshal_presence()) return std::nullopt;
    return Octets(PopBytes());
}

std::optional<std::string> OctetsStream::unmarshal_String() {
    if (!unmarshal_presence()) return std::nullopt;
    return popString();
}

OctetsStream& OctetsStream::unmarshal(Octets& os) {
    os.replace(PopBytes());
    return *this;
}

std::string OctetsStream::popString() {
    Bytes bytes = PopBytes();
    return base::ToUtf8(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

std::string OctetsStream::popString(std::string_view charset) {
    Octets bytes(PopBytes());
    try {
        return bytes.getString(charset);
    } catch (const std::invalid_argument& unknown) {
        throw MarshalException(unknown.what());
    }
}

void OctetsStream::ThrowTooShort() {
    throw MarshalException();
}

}  // namespace Vortel::Common
