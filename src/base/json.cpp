#include "base/json.h"

namespace base {

Json ParseJson(std::string_view text, std::string_view nameOfDocument) {
    try {
        return Json::parse(text);
    } catch (const Json::exception& error) {
        throw ValueError(std::string(nameOfDocument) + ": " + error.what());
    }
}

int JsonValues::Add(const Json& node) {
    slots_.push_back(&node);
    return int(slots_.size()) - 1;
}

Json JsonValues::TakePushed() {
    return std::exchange(open_.front(), Json());
}

ValueKind JsonValues::Kind(int slot) {
    const Json& node = *slots_[slot];
    switch (node.type()) {
        case Json::value_t::boolean:
            return ValueKind::Boolean;
        case Json::value_t::number_integer:
        case Json::value_t::number_unsigned:
            return ValueKind::Integer;
        case Json::value_t::number_float:
            return ValueKind::Number;
        case Json::value_t::string:
            return ValueKind::Text;
        case Json::value_t::array:
            return ValueKind::List;
        case Json::value_t::object:
            return resolver_ && !node.empty() && node.begin().key()[0] == '$' ? ValueKind::Object : ValueKind::Record;
        default:
            return ValueKind::Null;
    }
}

bool JsonValues::Boolean(int slot) {
    return slots_[slot]->get<bool>();
}
int64_t JsonValues::Integer(int slot) {
    const Json& node = *slots_[slot];
    if (node.is_number_integer()) return node.get<int64_t>();
    double value = node.get<double>();
    if (!(std::abs(value) < 9.2e18)) Refuse(slot, "an integer in range");
    return int64_t(value);
}
double JsonValues::Number(int slot) {
    return slots_[slot]->get<double>();
}
std::string_view JsonValues::Text(int slot) {
    return slots_[slot]->get_ref<const std::string&>();
}

Object JsonValues::GetObject(int slot) {
    return resolver_ ? resolver_(*slots_[slot]) : Object();
}
void* JsonValues::Address(int slot, const Type& type) {
    if (Kind(slot) != ValueKind::Object) return nullptr;
    Object object = GetObject(slot);
    return object.IsMissing() ? nullptr : object.type->Cast(object.address, type);
}

std::shared_ptr<ForeignFunction> JsonValues::Function(int) {
    return nullptr;
}
size_t JsonValues::Length(int slot) {
    return slots_[slot]->size();
}
int JsonValues::Element(int slot, size_t index) {
    return Add((*slots_[slot])[index]);
}

int JsonValues::Member(int slot, const char* name) {
    const Json& node = *slots_[slot];
    auto found = node.find(name);
    return found == node.end() ? -1 : Add(*found);
}

void JsonValues::Drop(int slot) {
    slots_.resize(slot);
}

void JsonValues::Push(Json value) {
    Json& list = open_.back();
    if (open_.size() == 1)
        list = std::move(value);
    else
        list.push_back(std::move(value));
}

void JsonValues::PushObject(const Object& object) {
    if (object.IsMissing()) return PushNull();
    PushValue(object.address, *object.type);
}

void JsonValues::PushValue(const void* address, const Type& type) {
    Json record = Json::object();
    if (const Type* base = type.FirstBase()) {
        PushValue(type.Cast(const_cast<void*>(address), *base), *base);
        record = TakeLast();
    }
    for (const auto& member : type.Members()) {
        if (!member.stored || !member.get) continue;
        JsonValues inner;
        member.get(const_cast<void*>(address), inner);
        record[member.name] = inner.TakePushed();
    }
    Push(std::move(record));
}

Json JsonValues::TakeLast() {
    if (open_.size() == 1) return TakePushed();
    Json last = std::move(open_.back().back());
    open_.back().erase(open_.back().size() - 1);
    return last;
}

void JsonValues::PushFunction(std::function<void(Values&, int)>) {
    throw ValueError("A function can't be written to JSON");
}
void JsonValues::BeginList(size_t) {
    open_.push_back(Json::array());
}
void JsonValues::EndList() {
    Json list = std::move(open_.back());
    open_.pop_back();
    Push(std::move(list));
}

}  // namespace base
