// Component on the root of a view's template. It lists the texts and pictures of the view that depend on the player's
// language; the view's designer fills it in.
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
        std::string shown;  // name of the sprite, which may be unloaded while the view is hidden
    };
    struct XUIDropdownData {
        base::Ref<engine::Dropdown> dropdownComponent;
        std::vector<int> textIDList;  // one for each option
    };

    int textStageId = 0;  // stored for the design tools, unused at run time
    std::vector<XUITextData> textDataList;
    std::vector<XUIImageData> imageDataList;
    std::vector<XUIDropdownData> dropdownDataList;
    // Components whose text is a placeholder for the designer. It is cleared at run time.
    std::vector<XUITextData> ignoreTextDataList;
    std::vector<XUIDropdownData> ignoreDropdownDataList;

    void OnLocalization() override;
    void OnEmptyLocalization() override;
    void Clear() override;

    // Finds a text of textDataList by the name of its object, or by its component.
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
