/*
 * Shows texts with tappable links and inline pictures. AnalyText has ReadRichText split the markup
 * into shown words, links and pictures, both given as letter positions. Each FillMesh then turns
 * these positions into places, since the letters' corners are known only once the mesh is built:
 * links get boxes for OnPointerClick to test, and pictures go to a child XUIRichTextGraphic that
 * draws them. That child appears only after an asynchronous load, so a text can be shown for a
 * while without its pictures.
 */
#include "ui/text/rich_text.h"

#include "base/format.h"
#include "base/value_list.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::MeshData;
using Framework::ResourceManager;

constexpr size_t CORNERS = 4;  // vertices of each letter in the mesh

// The number that a property of the object holds.
static float NumberOf(const Object& object, const char* property) {
    // An object without a type, and a property that is missing or can't be read, both end in the
    // ValueError below.
    const Member* member = object.type ? object.type->FindMember(property) : nullptr;
    ValueList values;
    if (!member || !member->get) throw ValueError(std::string("A place on the map needs ") + property);
    member->get(object.address, values);
    return Convert<float>::Read(values, 0);
}

DESCRIBE(XUIRichTextSpriteInfo, "XUI.XUIRichTextSpriteInfo") {
    MEMBERS(id, name, pivot, rect, sprite);
}

DESCRIBE(XUIRichTextSprite, "XUI.XUIRichTextSprite") {
    type.base<engine::Asset>();
    MEMBERS(texture, listSpriteInfo);
}

DESCRIBE(XUIRichTextGraphic, "XUI.XUIRichTextGraphic") {
    type.base<engine::Graphic>();
    MEMBERS(spriteAsset);
}

DESCRIBE(XUIRichText, "XUI.XUIRichText") {
    using Self = XUIRichText;
    type.base<engine::Text>();
    type.property("RichText", &Self::RichText, &Self::SetRichText);
    type.stored("mRichText", &Self::RichText, &Self::SetRichText);
    // The same member as in Text, listed again so that it is set after mRichText, which changes the shown text.
    type.stored("text", &Self::GetText, &Self::SetText);
    MEMBERS(Interactable, calls, onHrefClick, HrefClickFun, Fini, TextToAnalyFormat, PosToAnalyFormat,
            FaceToAnalyFormat, InsertPlaceholder);
    type.method("SetVerticesDirty", &Self::MarkDirty);
    type.method("GetTextHight", [](const Self& self, float extentsWidth, const std::string& text) {
        return self.Measure(text, extentsWidth).height;
    });
    // `point` is a cell of the world map, whose class this library doesn't know, so its members are read by name.
    type.function("CheckPosIsValid", [](const Object& point) {
        return Self::CheckPosIsValid({NumberOf(point, "x"), NumberOf(point, "y")});
    });
}

std::function<Vector2()> XUIRichText::MapSize;

// Cells count from 1 up to and including the map's size, and fractions are cut off at the upper
// edge. On a map of 500 columns, x = 500.7 is valid, while 501 and 0.5 aren't. Until MapSize is
// set the size is 0, so no position is valid.
bool XUIRichText::CheckPosIsValid(const Vector2& point) {
    const Vector2 size = MapSize ? MapSize() : Vector2(0);
    return point.x >= 1 && point.y >= 1 && std::trunc(point.x) <= size.x && std::trunc(point.y) <= size.y;
}

void XUIRichText::SetRichText(const std::string& text) {
    richText_ = text;
    AnalyText(text);
}

void XUIRichText::AnalyText(const std::string& text) {
    RichTextContent content = ReadRichText(text);
    links_.clear();
    // Letter positions become vertex positions. A link over letters 17 and 18 has begin 17 and end
    // 19, which gives the vertices 68 to 75.
    for (RichTextContent::Link& link : content.links)
        links_.push_back({link.type, std::move(link.value), link.begin * CORNERS, link.end * CORNERS - 1, {}});
    pictures_ = std::move(content.pictures);
    SetText(std::move(content.shown));
    // The new links have no boxes until FillMesh runs, so a new mesh is needed even if the shown
    // words are the same as before.
    MarkDirty();
    // Loaded at the first text with a picture. The handle is kept, so later texts don't start
    // another load.
    if (!pictures_.empty() && !sprites_)
        sprites_ = ResourceManager::Instance().LoadAsync("prefabs/ui/Extend/XUIRichText",
                                                         {Ref(this), &XUIRichText::OnLoadedSprites});
}

void XUIRichText::FillMesh(MeshData& mesh, float pixelsPerUnit) {
    // Must come first, because the two steps after it read the letters' vertices from the finished
    // mesh.
    Text::FillMesh(mesh, pixelsPerUnit);
    MeasureLinks(mesh);
    ShowPictures(mesh);
}

// Links

void XUIRichText::MeasureLinks(const MeshData& mesh) {
    for (HrefAttr& link : links_) {
        link.boxes.clear();
        float lastLeft = 0;
        // Stops early if the mesh has fewer letters than the text. A link without words has
        // endIndex below startIndex, so it gets no box and can't be hit.
        for (size_t i = link.startIndex; i < link.endIndex && i + CORNERS <= mesh.vertices.size(); i += CORNERS) {
            const Vector2 low = mesh.vertices[i], high = mesh.vertices[i + 2];
            // A letter further left than the one before it starts a new line: after left edges of
            // 10, 22 and 34, a 4 opens a second box.
            const bool isNewLine = link.boxes.empty() || low.x < lastLeft;
            lastLeft = low.x;
            if (isNewLine) link.boxes.push_back({low.x, low.y, 0, 0});
            Rect& box = link.boxes.back();
            // Grows the box to take in the letter. A box from (10, 0) to (22, 12) and a letter
            // from (22, -2) to (30, 12) give the corner (10, -2) and the size (20, 14).
            const Vector2 corner = glm::min(box.Position(), low);
            const Vector2 size = glm::max(Vector2(box.Right(), box.Top()), high) - corner;
            box = {corner.x, corner.y, size.x, size.y};
        }
    }
}

// Passes a click that no link takes on to the nearest ancestor that handles clicks, such as a button.
void XUIRichText::PassOn(engine::PointerEvent& event) const {
    // The search starts at the parent, because this text handles clicks itself and could otherwise
    // be found again.
    const engine::Transform* above = GetTransform().Parent();
    if (!above) return;
    if (auto* next = FindHandler(&above->GetObject(), engine::EventKind::PointerClick))
        Tell(*next, engine::EventKind::PointerClick, event);
}

void XUIRichText::OnPointerClick(engine::PointerEvent& event) {
    const auto point = engine::PointOn(GetTransform(), event.position, event.pressHit.camera.Get());
    if (!Interactable || !point) return PassOn(event);
    // The first link that contains the point takes the click, and no other handler gets it.
    for (const HrefAttr& link : links_) {
        const bool isHit =
            std::any_of(link.boxes.begin(), link.boxes.end(), [&](const Rect& box) { return box.Contains(*point); });
        if (!isHit) continue;
        const auto [hrefType, value, start, end, boxes] = link;  // a copy, because the callbacks may change the text
        CallEach(std::vector(calls));
        onHrefClick.CallEach(hrefType, value);
        // Read only now, so it is the callback as the earlier ones left it. The local copy stays
        // alive even if the call runs Fini, which resets the member.
        if (const auto call = HrefClickFun) call(hrefType, value);
        return;
    }
    PassOn(event);
}

// The shown words, `calls` and the loaded sprites stay.
void XUIRichText::Fini() {
    links_.clear();
    pictures_.clear();
    onHrefClick.Clear();
    HrefClickFun = nullptr;
}

void XUIRichText::OnDestroy() {
    Fini();
    ResourceManager::Instance().Unload(std::exchange(sprites_, nullptr));
}

// Pictures

std::string ToText(const XUIRichTextSpriteInfo& info) {
    // The last value tells whether the sprite is missing.
    return Format("{0} -- {1} {2}:{3}", info.id, info.name, info.sprite ? info.sprite->Name() : "", !info.sprite);
}

// The pointer leads into listSpriteInfo, so it is valid only until that list changes. With
// duplicate names the first entry wins.
const XUIRichTextSpriteInfo* XUIRichTextSprite::FindAssetInfoByName(const std::string& name) const {
    for (const XUIRichTextSpriteInfo& info : listSpriteInfo)
        if (info.name == name) return &info;
    return nullptr;
}

void XUIRichTextGraphic::Show(MeshData pictures) {
    pictures_ = std::move(pictures);
    MarkDirty();
}

void XUIRichText::OnLoadedSprites(const Framework::ResourceRef& loaded) {
    auto* original = loaded ? dynamic_cast<engine::SceneObject*>(loaded->Asset()) : nullptr;
    if (!original) return log::Warning("<color=yello>XUI Error:Load SpriteGraphic.prefab faild!</color>");
    auto& rect = original->Clone(&GetTransform()).GetOrAdd<engine::RectTransform>();
    rect.SetLocalScale(Vector3(1));
    rect.SetPivot(Vector2(0.5f));
    // Anchors from 0 to 1 with no size delta stretch the graphic over the text's whole rectangle,
    // which ShowPictures relies on.
    rect.SetAnchorMin(Vector2(0));
    rect.SetAnchorMax(Vector2(1));
    rect.SetSizeDelta(Vector2(0));
    rect.SetAnchoredPosition3D(Vector3(0));
    graphic_ = rect.GetObject().Get<XUIRichTextGraphic>();
    // Meshes built before the load finished skipped their pictures, so the text is built once
    // more.
    MarkDirty();
}

void XUIRichText::ShowPictures(const MeshData& mesh) {
    if (!graphic_) return;
    // The text and the graphic have the same rectangle, but their pivots may differ.
    const Vector2 offset = graphic_->GetRectTransform().GetRect().Position() - GetRectTransform().GetRect().Position();
    MeshData pictures;
    // A picture covers the quad of its tag's first letter. It is left out if its name is unknown,
    // its sprite or texture is missing, or the mesh ends before that letter.
    for (const RichTextContent::Picture& picture : pictures_) {
        const size_t first = picture.letter * CORNERS;
        const auto* info = graphic_->spriteAsset ? graphic_->spriteAsset->FindAssetInfoByName(picture.name) : nullptr;
        if (!info || !info->sprite || !info->sprite->texture || first + CORNERS > mesh.vertices.size()) continue;
        const Vector2 low = mesh.vertices[first], size = Vector2(mesh.vertices[first + 2]) - low;
        const Vector2 place = low + offset;
        const Rect& part = info->sprite->rect;
        const Vector2 whole(info->sprite->texture->Width(), info->sprite->texture->Height());
        // Texture coordinates are fractions of the atlas: a part at x = 128 that is 64 wide, in a
        // texture 512 wide, gives 0.25 and 0.125.
        engine::AddRect(pictures, {place.x, place.y, size.x, size.y},
                        {part.x / whole.x, part.y / whole.y, part.width / whole.x, part.height / whole.y},
                        Color::WHITE);
    }
    // Also called with no pictures, which removes those of the previous text.
    graphic_->Show(std::move(pictures));
}

// A test aid for the designers of views: it logs which links are tapped.
class RichTextTest final : public engine::Component {
protected:
    void OnCreate() override { text_ = GetObject().Get<XUIRichText>(); }
    // Paired with OnDisable, so that enabling the object again doesn't add a second listener.
    void OnEnable() override {
        if (text_) text_->onHrefClick.Add({this, &RichTextTest::TellTapped});
    }
    void OnDisable() override {
        if (text_) text_->onHrefClick.Remove({this, &RichTextTest::TellTapped});
    }

private:
    void TellTapped(int type, const std::string& value) {
        log::Info(Format("点击了超链接 herfType =  {0} hrefValue = {1}", type, value));
    }
    Ref<XUIRichText> text_;
};

DESCRIBE(RichTextTest, "XUI.RichTextTest") {
    type.base<engine::Component>();
}

}  // namespace XUI
