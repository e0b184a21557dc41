// Texts of chats, mails and notices, with links to tap and small pictures between the words.
#pragma once

#include "engine/canvas/button.h"
#include "engine/canvas/text.h"
#include "resources/resource_manager.h"
#include "ui/text/rich_text_format.h"

namespace XUI {

// A picture that texts refer to by its name.
struct XUIRichTextSpriteInfo {
    int id = 0;
    std::string name;
    base::Vector2 pivot{0};
    base::Rect rect;
    base::Ref<engine::Sprite> sprite;  // the part of the atlas that is drawn; `rect` above isn't used
};
std::string ToText(const XUIRichTextSpriteInfo& info);

class XUIRichTextSprite final : public engine::Asset {
public:
    base::Ref<engine::Texture> texture;  // the atlas
    std::vector<XUIRichTextSpriteInfo> listSpriteInfo;

    const XUIRichTextSpriteInfo* FindAssetInfoByName(const std::string& name) const;
};

// Draws the pictures of a text, on top of it.
class XUIRichTextGraphic final : public engine::Graphic {
public:
    base::Ref<XUIRichTextSprite> spriteAsset;

    void Show(engine::MeshData pictures);

protected:
    void FillMesh(engine::MeshData& mesh, float) override { mesh = pictures_; }
    base::Ref<engine::Texture> DrawnTexture() const override { return spriteAsset ? spriteAsset->texture : nullptr; }

private:
    engine::MeshData pictures_;
};

// A text with links, <a type=2 value=77>words to tap</a>, and pictures, <quad name=3 size=50 width=1/>. It also
// understands the markup that all texts have (engine/canvas/text_markup.h).
class XUIRichText final : public engine::Text, public engine::PointerClickHandler {
public:
    struct HrefAttr {
        int hrefType = 1;
        std::string hrefValue;
        size_t startIndex = 0, endIndex = 0;  // first and last vertex of its letters in the mesh
        std::vector<base::Rect> boxes;        // bounding boxes, one for each line of text that the link covers
    };
    using HrefClickEvent = base::Event<int, std::string>;

    const std::string& RichText() const { return richText_; }
    void SetRichText(const std::string& text);
    void AnalyText(const std::string& text);  // shows `text`, but leaves RichText() as it is

    bool Interactable = true;
    std::vector<engine::BoundCall> calls;  // called at each tap on a link, before the callbacks below
    HrefClickEvent onHrefClick;            // gets the type and the value of the link
    base::Callback<void(int, std::string)> HrefClickFun;
    const std::vector<HrefAttr>& Links() const { return links_; }
    void Fini();  // removes links, pictures, HrefClickFun and the listeners of onHrefClick

    // These convert what players write. PosToAnalyFormat turns positions such as "120,45" into links, FaceToAnalyFormat
    // turns emoticons such as "face3" into pictures, and TextToAnalyFormat does both. InsertPlaceholder only puts
    // positions into brackets.
    static std::string TextToAnalyFormat(const std::string& text) { return FaceToAnalyFormat(PosToAnalyFormat(text)); }
    static std::string PosToAnalyFormat(const std::string& text) { return PlacesToLinks(text, &CheckPosIsValid); }
    static std::string FaceToAnalyFormat(const std::string& text) { return FacesToPictures(text); }
    static std::string InsertPlaceholder(const std::string& text) { return PlacesInBrackets(text, &CheckPosIsValid); }
    static bool CheckPosIsValid(const base::Vector2& point);  // whether the map has that cell
    // Returns how many columns and rows the world map has. Set at startup, because this library doesn't know the map.
    static std::function<base::Vector2()> MapSize;

    void OnPointerClick(engine::PointerEvent& event) override;

protected:
    void OnCreate() override { SetReadsMarkup(true); }
    void OnDestroy() override;
    void FillMesh(engine::MeshData& mesh, float pixelsPerUnit) override;

private:
    void OnLoadedSprites(const Framework::ResourceRef& loaded);
    void PassOn(engine::PointerEvent& event) const;
    void MeasureLinks(const engine::MeshData& mesh);
    void ShowPictures(const engine::MeshData& mesh);

    std::string richText_;
    std::vector<HrefAttr> links_;
    std::vector<RichTextContent::Picture> pictures_;
    Framework::ResourceRef sprites_;  // loaded as soon as a text contains a picture
    base::Ref<XUIRichTextGraphic> graphic_;
};

}  // namespace XUI
