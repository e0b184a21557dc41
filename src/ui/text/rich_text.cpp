#include "ui/text/rich_text.h"

#include "base/format.h"
#include "base/text.h"
#include "engine/scene_object.h"

namespace XUI {

using namespace base;
using engine::MeshData;
using Framework::ResourceManager;

DESCRIBE(XUIRichTextSpriteInfo, "XUI.XUIRichTextSpriteInfo") {
    using Info = XUIRichTextSpriteInfo;
    type.field("id", &Info::id).field("name", &Info::name).field("sprite", &Info::sprite);
}

DESCRIBE(XUIRichTextSprite, "XUI.XUIRichTextSprite") {
    type.base<engine::Asset>();
    type.field("texture", &XUIRichTextSprite::texture).field("listSpriteInfo", &XUIRichTextSprite::listSpriteInfo);
}

DESCRIBE(XUIRichTextGraphic, "XUI.XUIRichTextGraphic") {
    type.base<engine::Graphic>();
    type.field("spriteAsset", &XUIRichTextGraphic::spriteAsset);
}

DESCRIBE(XUIRichText, "XUI.XUIRichText") {
    using Self = XUIRichText;
    type.base<engine::Text>();
    type.stored("RichText", &Self::RichText, &Self::SetRichText).field("Interactable", &Self::Interactable);
    type.event("onHrefClick", &Self::onHrefClick).field("HrefClickFun", &Self::HrefClickFun);
    type.method("Fini", &Self::Fini).method("SetVerticesDirty", &Self::MarkDirty);
    type.method("GetTextHight", [](const Self& self, float extentsWidth, const std::string& text) {
        return self.Measure(text, extentsWidth).height;
    });
    type.function("TextToAnalyFormat", &Self::TextToAnalyFormat).function("PosToAnalyFormat", &Self::PosToAnalyFormat);
    type.function("FaceToAnalyFormat", &Self::FaceToAnalyFormat);
    type.function("InsertPlaceholder", &Self::InsertPlaceholder);
}

std::function<Vector2()> XUIRichText::MapSize;

// What players write

namespace {

constexpr std::string_view DIGITS = "0123456789.";

// Where the number ends that begins there. The full stop of a sentence doesn't belong to it.
size_t EndOfNumber(std::string_view text, size_t begin) {
    size_t end = std::min(text.find_first_not_of(DIGITS, begin), text.size());
    while (end > begin && text[end - 1] == '.') --end;
    return end;
}

struct MapPlace {
    size_t begin, end;  // in the text
    float x, y;
    bool IsOnMap() const {
        const Vector2 size = XUIRichText::MapSize ? XUIRichText::MapSize() : Vector2(0);
        return x >= 1 && y >= 1 && std::trunc(x) <= size.x && std::trunc(y) <= size.y;
    }
};

std::optional<MapPlace> FindPlace(std::string_view text, size_t from) {
    for (;;) {
        const size_t begin = text.find_first_of(DIGITS, from);
        const size_t comma = text.find_first_not_of(DIGITS, begin);
        if (begin == text.npos || comma == text.npos) return std::nullopt;
        from = comma;
        for (const std::string_view separator : {",", "，"}) {
            if (!text.substr(comma).starts_with(separator)) continue;
            const size_t second = comma + separator.size();
            const size_t end = EndOfNumber(text, second);
            if (end == second) continue;
            auto read = [&](size_t start, size_t stop) {
                return Parse<float>(text.substr(start, stop - start)).value_or(0.0f);
            };
            return MapPlace{begin, end, read(begin, comma), read(second, end)};
        }
    }
}

template <class Write>
std::string ReplacePlaces(const std::string& text, Write write) {
    std::string result;
    size_t done = 0;
    while (const auto place = FindPlace(text, done)) {
        result += text.substr(done, place->begin - done);
        result += place->IsOnMap() ? write(*place) : text.substr(place->begin, place->end - place->begin);
        done = place->end;
    }
    return result + text.substr(done);
}

}  // namespace

std::string XUIRichText::PosToAnalyFormat(const std::string& text) {
    return ReplacePlaces(
        text, [](const MapPlace& place) { return Format("<a type=1 value={0},{1}>[{0},{1}]</a>", place.x, place.y); });
}

std::string XUIRichText::InsertPlaceholder(const std::string& text) {
    return ReplacePlaces(text, [&](const MapPlace& place) {
        const bool isOpened = place.begin > 0 && text[place.begin - 1] == '(';
        const bool isClosed = place.end < text.size() && text[place.end] == ')';
        return Format("{0}{1},{2}{3}", isOpened ? "" : "(", place.x, place.y, isClosed ? "" : ")");
    });
}

std::string XUIRichText::FaceToAnalyFormat(const std::string& text) {
    constexpr std::string_view FACE = "face";
    std::string result;
    size_t done = 0;
    for (size_t at = text.find(FACE); at != text.npos; at = text.find(FACE, at + 1)) {
        const size_t code = at + FACE.size(), end = EndOfNumber(text, code);
        if (end == code) continue;
        result += text.substr(done, at - done);
        result += "<quad name=" + text.substr(code, end - code) + " size=50 width=1/>";
        done = end;
    }
    return result + text.substr(done);
}

// What is shown of it

namespace {

// Takes `mark` off the front of the text.
bool Take(std::string_view& text, std::string_view mark) {
    if (!text.starts_with(mark)) return false;
    text.remove_prefix(mark.size());
    return true;
}

// Takes what stands before the first of these letters; nothing when that is nothing or there is no such letter.
std::string_view TakeUntil(std::string_view& text, std::string_view letters) {
    const size_t end = text.find_first_of(letters);
    if (end == text.npos) return {};
    const std::string_view taken = text.substr(0, end);
    text.remove_prefix(end);
    return taken;
}

struct Link {
    std::string_view type, value, shown;
    size_t length;  // of all of it
};
std::optional<Link> ReadLink(std::string_view text) {
    constexpr std::string_view END = "</a>", NOT_INSIDE = "> \t\r\n\v\f";
    std::string_view rest = text;
    Link link{};
    if (!Take(rest, "<a type=") || (link.type = TakeUntil(rest, NOT_INSIDE)).empty()) return std::nullopt;
    if (!Take(rest, " value=") || (link.value = TakeUntil(rest, NOT_INSIDE)).empty()) return std::nullopt;
    const size_t end = rest.find(END);
    if (!Take(rest, ">") || end == rest.npos) return std::nullopt;
    link.shown = rest.substr(0, end - 1);
    link.length = text.size() - rest.size() + link.shown.size() + END.size();
    return link;
}

std::optional<std::string_view> ReadQuadName(std::string_view text) {
    std::string_view rest = text;
    if (!Take(rest, "<quad name=")) return std::nullopt;
    const std::string_view name = TakeUntil(rest, " >");
    if (name.empty() || !Take(rest, " size=") || TakeUntil(rest, " >").empty()) return std::nullopt;
    if (!Take(rest, " width=") || TakeUntil(rest, "/>").empty() || !Take(rest, "/>")) return std::nullopt;
    return name;
}

size_t CountLetters(std::string_view text) {
    size_t count = 0;
    for (; !text.empty(); ++count) TakeCharacter(text);
    return count;
}

constexpr size_t CORNERS = 4;  // of each letter in the mesh

}  // namespace

void XUIRichText::SetRichText(const std::string& text) {
    richText_ = text;
    std::string shown;
    size_t letters = 0;  // in that
    auto add = [&](std::string_view part) {
        shown += part;
        letters += CountLetters(part);
    };
    std::vector<HrefAttr> links;
    std::string_view rest = richText_;
    while (!rest.empty()) {
        add(rest.substr(0, rest.find('<')));
        rest.remove_prefix(std::min(rest.find('<'), rest.size()));
        const auto link = ReadLink(rest);
        if (!link) {
            add(rest.substr(0, 1));
            rest.remove_prefix(std::min<size_t>(1, rest.size()));
            continue;
        }
        const auto linkType = Parse<int>(link->type);
        if (!linkType) throw std::runtime_error(Format("The type of a link is no number: {0}", link->type));
        add("<color=#00ffffff>");
        const size_t start = letters;
        add(link->shown);
        links.push_back({*linkType, std::string(link->value), start * CORNERS, letters * CORNERS - 1, {}});
        add("</color>");
        rest.remove_prefix(link->length);
    }

    std::vector<QuadAttr> quads;
    for (size_t at = shown.find('<'); at != shown.npos; at = shown.find('<', at + 1))
        if (const auto name = ReadQuadName(std::string_view(shown).substr(at)))
            quads.push_back({CountLetters(std::string_view(shown).substr(0, at)), std::string(*name)});

    links_ = std::move(links);
    quads_ = std::move(quads);
    SetText(std::move(shown));
    MarkDirty();
    if (!quads_.empty() && !sprites_)
        sprites_ = ResourceManager::Instance().LoadAsync("prefabs/ui/Extend/XUIRichText",
                                                         {Ref(this), &XUIRichText::OnLoadedSprites});
}

void XUIRichText::FillMesh(MeshData& mesh, float pixelsPerUnit) {
    Text::FillMesh(mesh, pixelsPerUnit);
    MeasureLinks(mesh);
    ShowPictures(mesh);
}

// Links

void XUIRichText::MeasureLinks(const MeshData& mesh) {
    for (HrefAttr& link : links_) {
        link.boxes.clear();
        float lastLeft = 0;
        for (size_t i = link.startIndex; i < link.endIndex && i + CORNERS <= mesh.vertices.size(); i += CORNERS) {
            const Vector2 low = mesh.vertices[i], high = mesh.vertices[i + 2];
            const bool isNewLine = link.boxes.empty() || low.x < lastLeft;
            lastLeft = low.x;
            if (isNewLine) link.boxes.push_back({low.x, low.y, 0, 0});
            Rect& box = link.boxes.back();
            const Vector2 corner = glm::min(box.Position(), low);
            const Vector2 size = glm::max(Vector2(box.Right(), box.Top()), high) - corner;
            box = {corner.x, corner.y, size.x, size.y};
        }
    }
}

void XUIRichText::OnPointerClick(engine::PointerEvent& event) {
    const auto point = engine::PointOn(GetTransform(), event.position, event.pressHit.camera.Get());
    if (!Interactable || !point) return;
    for (const HrefAttr& link : links_) {
        const bool isHit =
            std::any_of(link.boxes.begin(), link.boxes.end(), [&](const Rect& box) { return box.Contains(*point); });
        if (!isHit) continue;
        const auto [hrefType, value, start, end, boxes] = link;  // whoever is told may change the text
        const auto call = HrefClickFun;
        onHrefClick(hrefType, value);
        if (call) call(hrefType, value);
        return;
    }
}

void XUIRichText::Fini() {
    links_.clear();
    quads_.clear();
    onHrefClick.Clear();
    HrefClickFun = nullptr;
}

void XUIRichText::OnDestroy() {
    Fini();
    ResourceManager::Instance().Unload(std::exchange(sprites_, nullptr));
}

// Pictures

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
    rect.SetAnchorMin(Vector2(0));
    rect.SetAnchorMax(Vector2(1));
    rect.SetSizeDelta(Vector2(0));
    rect.SetAnchoredPosition3D(Vector3(0));
    graphic_ = rect.GetObject().Get<XUIRichTextGraphic>();
    MarkDirty();
}

void XUIRichText::ShowPictures(const MeshData& mesh) {
    if (!graphic_) return;
    // Both have the same rectangle, but not the same pivot.
    const Vector2 offset = graphic_->GetRectTransform().GetRect().Position() - GetRectTransform().GetRect().Position();
    MeshData pictures;
    for (const QuadAttr& quad : quads_) {
        const size_t first = quad.triIdx * CORNERS;
        const auto* info = graphic_->spriteAsset ? graphic_->spriteAsset->FindAssetInfoByName(quad.texName) : nullptr;
        if (!info || !info->sprite || !info->sprite->texture || first + CORNERS > mesh.vertices.size()) continue;
        const Vector2 low = mesh.vertices[first], size = Vector2(mesh.vertices[first + 2]) - low;
        const Vector2 place = low + offset;
        const Rect& part = info->sprite->rect;
        const Vector2 whole(info->sprite->texture->Width(), info->sprite->texture->Height());
        engine::AddRect(pictures, {place.x, place.y, size.x, size.y},
                        {part.x / whole.x, part.y / whole.y, part.width / whole.x, part.height / whole.y},
                        Color::WHITE);
    }
    graphic_->Show(std::move(pictures));
}

}  // namespace XUI
