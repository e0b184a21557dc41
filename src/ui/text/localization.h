// On the root of a view's template: what stands on the view in the player's language. Whoever makes the view lists it.
#pragma once

#include "engine/canvas/dropdown.h"
#include "ui/view.h"

namespace XUI {

class XUILocalization final : public XUILocalizedContent {
public:
    struct XUITextData {
        base::Ref<engine::Transform> Trans;
        base::Ref<engine::Text> TextComponent;
        int TextId = -1;
        bool IsExist() const { return Trans && TextComponent; }
    };
    struct XUIImageData {
        base::Ref<engine::SpriteImage> ImageComponent;
    };
    struct XUIDropdownData {
        base::Ref<engine::Dropdown> dropdownComponent;
        std::vector<int> textIDList;  // one for each option
    };

    int textStageId = 0;  // its maker's
    std::vector<XUITextData> textDataList;
    std::vector<XUIImageData> imageDataList;
    std::vector<XUIDropdownData> dropdownDataList;
    // What they say is there for their maker only; the player gets to see them empty.
    std::vector<XUITextData> ignoreTextDataList;
    std::vector<XUIDropdownData> ignoreDropdownDataList;

    void OnLocalization() override;
    void OnEmptyLocalization() override;
    void Clear() override;

    // By the object's name or by the control; none when it isn't listed.
    std::optional<XUITextData> GetTextData(const std::string& name) const;
    std::optional<XUITextData> GetTextData(const engine::Text* text) const;
    bool IsIgnoreText(const std::string& name) const;
    bool IsIgnoreDropdown(const std::string& name) const;
    // Whether a font has a variant for each language.
    static bool IsNeedLocalizeFont(std::string_view fontName) { return fontName.find("XUI") != fontName.npos; }

protected:
    void OnDestroy() override { Clear(); }
};

}  // namespace XUI
