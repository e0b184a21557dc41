#include "ui/controls/input_field.h"

#include "base/text.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;

std::shared_ptr<XUIInputField> XUIInputField::Create(engine::InputField* field) {
    if (field) return std::make_shared<XUIInputField>(*field);
    log::Warning("XUIWarning: Create InputField using null!");
    return nullptr;
}

XUIInputField::XUIInputField(engine::InputField& field) : characterLimit(field.CharacterLimit()), field_(&field) {
    field.SetCharacterLimit(0);
    field.onValueChanged.Add({this, &XUIInputField::TellChanged});
    field.onEndEdit.Add({this, &XUIInputField::TellEnd});
}

XUIInputField::~XUIInputField() {
    if (!field_) return;
    field_->onValueChanged.Remove({this, &XUIInputField::TellChanged});
    field_->onEndEdit.Remove({this, &XUIInputField::TellEnd});
}

void XUIInputField::Release(const std::shared_ptr<XUIInputField>& field) {
    if (!field) return;
    field->onValueChanged.Clear();
    field->onEndEdit.Clear();
    if (field->field_) {
        field->field_->onValueChanged.Clear();
        field->field_->onEndEdit.Clear();
        field->field_->onValidateInput = nullptr;
    }
    field->field_ = nullptr;
}

static int WidthOf(char16_t unit, XUIInputField::SplitType type) {
    switch (type) {
        case XUIInputField::SplitType::ASCII:
            return unit < 0x80 && unit != '?' ? 1 : 2;
        case XUIInputField::SplitType::GB:
            return unit < 0x80 ? 1 : 2;
        case XUIInputField::SplitType::Unicode:
            return unit < 0x100 ? 1 : 2;
        case XUIInputField::SplitType::UTF8:
            return unit < 0x80 ? 1 : 3;
    }
    return 0;
}

std::string XUIInputField::SplitString(const std::string& text) const {
    if (characterLimit <= 0) return text;
    if (splitType < SplitType::ASCII || splitType > SplitType::UTF8) return {};
    int width = 0;
    size_t kept = 0;
    for (const char16_t unit : ToUtf16(text)) {
        width += WidthOf(unit, splitType);
        if (width > characterLimit) return std::string(Sub16(text, 0, kept));
        ++kept;
    }
    return text;
}

std::string XUIInputField::GetRichTextTag(std::string_view text) {
    // What it begins with, what ends that on the same line, and what closes it anywhere behind.
    struct Tag {
        std::string_view name, begin, end, close;
    };
    static constexpr Tag TAGS[] = {
        {"<b>", "<b>", "", "</b>"},
        {"<i>", "<i>", "", "</i>"},
        {"<size>", "<size=", ">", "</size>"},
        {"<color>", "<color=", ">", "</color>"},
        {"<material>", "<material=", ">", "</material>"},
        {"< quad >", "<quad", "/>", ""},
    };
    const std::string all = ToLower(text);
    for (const Tag& tag : TAGS)
        for (size_t begin = all.find(tag.begin); begin != all.npos;) {
            const size_t lineEnd = std::min(all.find('\n', begin), all.size());
            const size_t end = std::string_view(all).substr(0, lineEnd).find(tag.end, begin + tag.begin.size());
            if (end == all.npos) {
                begin = all.find(tag.begin, lineEnd);
                continue;
            }
            if (all.find(tag.close, end + tag.end.size()) != all.npos) return std::string(tag.name);
            break;  // what closes none here closes none farther on
        }
    return {};
}

DESCRIBE(XUIInputField::SplitType, "XUI.XUIInputField.SplitType") {
    using enum XUIInputField::SplitType;
    type.value("ASCII", ASCII).value("GB", GB).value("Unicode", Unicode).value("UTF8", UTF8);
}

DESCRIBE(XUIInputField, "XUI.XUIInputField") {
    using Self = XUIInputField;
    type.function("Create", &Self::Create).function("Release", &Self::Release);
    type.function("CheckRichTextTag", &Self::CheckRichTextTag).function("GetRichTextTag", &Self::GetRichTextTag);
    type.method("SplitString", &Self::SplitString).method("OnEndEditCheck", &Self::OnEndEditCheck);
    type.field("characterLimit", &Self::characterLimit).field("SplitType", &Self::splitType);
    type.event("onValueChanged", &Self::onValueChanged).event("onValueChange", &Self::onValueChanged);
    type.event("onEndEdit", &Self::onEndEdit).property("InputField", &Self::InputField);
    type.property("gameObject", [](const Self& self) { return &self.InputField()->GetObject(); });
    type.property("transform", [](const Self& self) { return &self.InputField()->GetTransform(); });
    type.property("placeholder", [](const Self& self) { return self.InputField()->placeholder; });
    type.property(
        "enable", [](const Self& self) { return self.InputField()->IsEnabled(); },
        [](Self& self, bool enabled) { self.InputField()->SetEnabled(enabled); });
    type.property(
        "interactable", [](const Self& self) { return self.InputField()->interactable; },
        [](Self& self, bool interactable) { self.InputField()->interactable = interactable; });
    type.property(
        "text", [](const Self& self) { return self.InputField()->GetText(); },
        [](Self& self, const std::optional<std::string>& text) {
            if (text) self.InputField()->SetText(*text);
        });
    type.property(
        "onValidateInput", [](const Self& self) { return self.InputField()->onValidateInput; },
        [](Self& self, base::Callback<int(std::string, int, int)> check) {
            self.InputField()->onValidateInput = std::move(check);
        });
}

}  // namespace XUI
