/*
 * Draws controls anew in each frame and tells at once whether they were clicked. State holds what
 * lasts between calls: the pointer, the focus, the stack of areas and the list of pieces. A
 * control places its rectangle in the innermost area, compares it with the pointer and adds areas
 * of colour and letters to the list. Groups, ScrollViews and Disabled change the state for the
 * controls called while they live. Draw has to come after the frame's controls, since it turns the
 * pieces into meshes and empties the list.
 */
#include "engine/gui/gui.h"

#include "base/describe.h"
#include "base/unicode.h"
#include "engine/assets/assets.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/text_lines.h"
#include "engine/graphics/screen.h"
#include "engine/input.h"
#include "engine/time.h"

namespace engine {

using namespace base;

namespace {

constexpr float MARGIN = 6;  // between a control's edge and its text

// The part that both rectangles cover. If they lie apart, the size becomes 0 rather than negative.
Rect Common(const Rect& a, const Rect& b) {
    const Vector2 low = max(a.Position(), b.Position());
    const Vector2 high = min(a.Position() + a.Size(), b.Position() + b.Size());
    const Vector2 size = max(high - low, Vector2(0));
    return {low.x, low.y, size.x, size.y};
}

// A letter, or an area of one colour.
struct Piece {
    // For a letter, x is the pen's position, y the baseline, and both sizes are the font size;
    // AddPiece finds the real box.
    Rect place;
    Rect clip;
    Color color;
    Ref<Font> font = nullptr;
    char32_t letter = 0;
    int pixels = 0;
};

struct Area {
    Vector2 origin;
    Rect clip;
    float scale = 1;
};

struct State {
    // The pointer is read once a frame, so that its state is the same for all controls.
    static State& Get() {
        State& state = Current().Service<State>();
        if (std::exchange(state.frame, Time::FrameCount()) != Time::FrameCount()) state.BeginFrame();
        return state;
    }

    void BeginFrame() {
        const Vector2 screen(Screen::Get().width, Screen::Get().height);
        areas = {{Vector2(0), {0, 0, screen.x, screen.y}}};
        const Vector2 before = pointer;
        pointer = {Input::PointerPosition().x, screen.y - Input::PointerPosition().y};
        movement = pointer - before;
        if (Input::WentDown(Input::POINTER)) {
            pressed = pointer;
            // A new touch can start far from the last one; this jump mustn't count as dragging.
            movement = Vector2(0);
            isDragged = false;
        } else if (!Input::IsDown(Input::POINTER) && !Input::WentUp(Input::POINTER)) {
            // Runs only from the frame after the release on, because WasClicked still needs the
            // place of the press in the frame of the release.
            pressed.reset();
        }
        if (pressed && glm::distance(*pressed, pointer) > Screen::Get().TapSlack()) isDragged = true;
    }

    Rect OnScreen(const Rect& place) const {
        // In an area at 100, 50 with a scale of 2, a place at 10, 10 lies at 120, 70.
        const Vector2 corner = place.Position() * Scale() + areas.back().origin;
        return {corner.x, corner.y, place.width * Scale(), place.height * Scale()};
    }
    float Scale() const { return areas.back().scale; }
    Rect Seen(const Rect& place) const { return Common(OnScreen(place), areas.back().clip); }
    bool IsPressed(const Rect& seen) const { return !isDisabled && pressed && seen.Contains(*pressed); }
    bool WasClicked(const Rect& place) const {
        const Rect seen = Seen(place);
        // The press has to begin and end on the visible part, so moving away before the release
        // cancels it.
        return Input::WentUp(Input::POINTER) && !isScrolled && IsPressed(seen) && seen.Contains(pointer);
    }
    void Fill(const Rect& place, const Color& color) { pieces.push_back({OnScreen(place), areas.back().clip, color}); }

    int frame = -1;
    Ref<const GuiSkin> skin;
    std::vector<Area> areas;
    bool isDisabled = false;

    Vector2 pointer{0, 0}, movement{0, 0};
    std::optional<Vector2> pressed;  // where the press began; kept up to the frame in which it ends
    bool isDragged = false;
    bool isScrolled = false;  // the press moves a ScrollView, so it clicks nothing

    std::string focus;
    size_t cursor = 0;  // index of a letter in the field that has the focus

    std::vector<Piece> pieces;
    std::vector<std::unique_ptr<Mesh>> meshes;
    Ref<Material> material;
};

}  // namespace

const GuiSkin& Gui::Skin() {
    State& state = State::Get();
    // Loaded on first use, and again after SetSkin(nullptr). If the asset isn't a GuiSkin, a
    // default one takes its place.
    if (!state.skin) {
        const auto load = Assets::LoadAsync("fonts/gui");
        Assets::WaitFor(*load);
        const auto* usual = dynamic_cast<const GuiSkin*>(load->Asset());
        state.skin = usual ? usual : &Asset::Make<GuiSkin>();
    }
    return *state.skin;
}

void Gui::SetSkin(const GuiSkin* skin) {
    State::Get().skin = skin;
}

// Texts

namespace {

float SizeOf(const Gui::Style& style) {
    return style.fontSize > 0 ? style.fontSize : Gui::Skin().fontSize;
}

// Writes the lines from the upper left corner of `place` on. Lines that are clipped away are skipped.
void Write(const Rect& place, const TextLines& text, const Gui::Style& style) {
    State& state = State::Get();
    const Ref<Font>& font = Gui::Skin().font;
    const float scale = state.Scale(), size = SizeOf(style) * scale, lineHeight = font->LineHeight() * size;
    const Color color = style.color.value_or(Gui::Skin().textColor);
    // The corner and the ascent are rounded, so that the first baseline lies on a whole pixel.
    const Vector2 corner = glm::round(state.OnScreen(place).Position());
    const Rect clip = state.areas.back().clip;
    float baseline = corner.y + std::round(font->Ascent() * size);
    for (const TextLines::Line& line : text.lines) {
        // With a line height of 20 and a clip from 100 to 200, baselines between 80 and 220 are
        // drawn, which leaves room for letters above and below them.
        if (baseline + lineHeight > clip.y && baseline - lineHeight < clip.Top())
            for (size_t i = line.begin; i < line.end; ++i)
                state.pieces.push_back({{corner.x + text.places[i] * scale, baseline, size, size},
                                        clip,
                                        color,
                                        font,
                                        text.letters[i],
                                        int(std::lround(size))});
        baseline += lineHeight;
    }
}

// Writes the text vertically centred in `place`.
void WriteCentered(const Rect& place, std::string_view text, const Gui::Style& style = {},
                   float width = std::numeric_limits<float>::infinity()) {
    const Ref<Font>& font = Gui::Skin().font;
    if (!font) return;
    const TextLines lines = BreakLines(text, *font, SizeOf(style), width);
    const float height = font->LineHeight() * SizeOf(style) * float(lines.lines.size());
    Write({place.x, place.y + (place.height - height) / 2, place.width, height}, lines, style);
}

}  // namespace

void Gui::Box(const Rect& place) {
    State::Get().Fill(place, Skin().boxColor);
}

void Gui::Label(const Rect& place, std::string_view text, const Style& style) {
    if (const Ref<Font>& font = Skin().font) Write(place, BreakLines(text, *font, SizeOf(style), place.width), style);
}

float Gui::TextHeight(std::string_view text, float width, const Style& style) {
    const Ref<Font>& font = Skin().font;
    if (!font) return 0;
    return font->LineHeight() * SizeOf(style) * float(BreakLines(text, *font, SizeOf(style), width).lines.size());
}

// Controls

bool Gui::Button(const Rect& place, std::string_view text, const Color& tint) {
    State& state = State::Get();
    Color color = Skin().buttonColor * tint;
    if (state.IsPressed(state.Seen(place)) && !state.isScrolled) color = Lerp(color, Color::WHITE, 0.3f);
    state.Fill({place.x + 1, place.y + 1, place.width - 2, place.height - 2}, color);
    // Clips the text to the button. From here on, places are relative to its corner, therefore
    // WasClicked gets 0, 0.
    const Group inside(place);
    WriteCentered({MARGIN, 0, place.width, place.height}, text, {}, place.width - MARGIN * 2);
    return state.WasClicked({0, 0, place.width, place.height});
}

bool Gui::Toggle(const Rect& place, bool isOn, std::string_view text) {
    State& state = State::Get();
    const float side = std::min(place.height, SizeOf({}) * 1.2f);
    const Rect box{place.x, place.y + (place.height - side) / 2, side, side};
    state.Fill(box, Skin().buttonColor);
    if (isOn) state.Fill({box.x + side / 4, box.y + side / 4, side / 2, side / 2}, Skin().textColor);
    WriteCentered({place.x + side + MARGIN, place.y, place.width, place.height}, text);
    return state.WasClicked(place) ? !isOn : isOn;
}

namespace {

std::u32string Letters(std::string_view text) {
    std::u32string letters;
    while (!text.empty()) letters += TakeCharacter(text).value_or(U'\uFFFD');
    return letters;
}

std::string Joined(const std::u32string& letters) {
    std::string text;
    for (char32_t letter : letters) AppendCharacter(text, letter);
    return text;
}

void Edit(std::u32string& letters, size_t& cursor) {
    // Focus sets the largest number, which becomes the end of the text here. The text may also
    // have become shorter since the last frame.
    cursor = std::min(cursor, letters.size());
    for (char32_t letter : Letters(Input::TypedText()))
        if (letter >= U' ') letters.insert(cursor++, 1, letter);
    if (Input::WentDown("backspace") && cursor > 0) letters.erase(--cursor, 1);
    if (Input::WentDown("delete") && cursor < letters.size()) letters.erase(cursor, 1);
    if (Input::WentDown("left") && cursor > 0) --cursor;
    if (Input::WentDown("right") && cursor < letters.size()) ++cursor;
    if (Input::WentDown("home")) cursor = 0;
    if (Input::WentDown("end")) cursor = letters.size();
}

}  // namespace

std::string Gui::TextField(std::string_view name, const Rect& place, std::string text, std::string_view placeholder) {
    State& state = State::Get();
    if (state.WasClicked(place)) Focus(name);
    // The focus is known by name alone, so fields shown together need different names.
    const bool hasFocus = state.focus == name;
    if (hasFocus && !state.isDisabled) {
        std::u32string letters = Letters(text);
        Edit(letters, state.cursor);
        text = Joined(letters);
    }
    state.Fill({place.x + 1, place.y + 1, place.width - 2, place.height - 2}, Skin().fieldColor);
    const Ref<Font>& font = Skin().font;
    if (!font) return text;

    const Group inside(place);
    if (text.empty() && !placeholder.empty())
        WriteCentered({MARGIN, 0, place.width, place.height}, placeholder,
                      {.color = Skin().textColor * Color(1, 1, 1, 0.5f)});
    const TextLines line = BreakLines(text, *font, SizeOf({}));
    // Without the focus, the cursor belongs to another field and may lie beyond this text.
    const size_t cursor = std::min(state.cursor, line.letters.size());
    const float before =
        cursor == 0 ? 0 : line.places[cursor - 1] + font->Advance(line.letters[cursor - 1]) * SizeOf({});
    // A long text moves to the left so that the cursor stays in sight.
    const float shift = hasFocus ? std::max(0.0f, before + MARGIN * 2 - place.width) : 0;
    // With a width of 100 and 120 before the cursor, shift is 120 + 12 - 100 = 32. The cursor is
    // then drawn at 6 - 32 + 120 = 94, a margin away from the right edge.
    WriteCentered({MARGIN - shift, 0, place.width, place.height}, text);
    if (hasFocus) state.Fill({MARGIN - shift + before, place.height * 0.15f, 2, place.height * 0.7f}, Skin().textColor);
    return text;
}

void Gui::Focus(std::string_view name) {
    State& state = State::Get();
    state.focus = name;
    state.cursor = std::numeric_limits<size_t>::max();
}

// Areas

Gui::Group::Group(const Rect& place, float scale) {
    State& state = State::Get();
    // Computed in the outer area: scales multiply, and the clip can only shrink. The destructor
    // removes the last area, so Groups have to end in the reverse order of their start.
    state.areas.push_back({state.OnScreen(place).Position(), state.Seen(place), state.Scale() * scale});
}

Gui::Group::~Group() {
    State::Get().areas.pop_back();
}

Gui::Disabled::Disabled(bool isDisabled) : before_(State::Get().isDisabled) {
    State::Get().isDisabled |= isDisabled;
}

Gui::Disabled::~Disabled() {
    State::Get().isDisabled = before_;
}

Gui::ScrollView::ScrollView(const Rect& place, float& offset, float contentHeight, float barWidth)
    : height_(place.height) {
    State& state = State::Get();
    const float most = std::max(0.0f, contentHeight - place.height);
    const Rect bar{place.Right() - barWidth, place.y, barWidth, place.height};
    // With a place 100 high and content of 400, most is 300, the thumb is 100 * 100 / 400 = 25
    // long and has a way of 75.
    const float thumb = std::max(barWidth, place.height * place.height / std::max(contentHeight, place.height));
    const float way = place.height - thumb;
    // The content may have shrunk since the last frame. This happens ahead of the copy in before,
    // so it doesn't count as a move.
    offset = std::clamp(offset, 0.0f, most);
    const float before = offset;
    if (state.IsPressed(state.Seen(bar))) {
        // Puts the middle of the thumb under the pointer: with the numbers above, a pointer at 50
        // gives (50 - 12.5) / 75 * 300 = 150. When everything fits, way is 0 and can't be divided
        // by.
        if (way > 0) offset = ((state.pointer.y - state.OnScreen(bar).y) / state.Scale() - thumb / 2) / way * most;
        state.isScrolled = true;
    } else if (state.IsPressed(state.Seen(place)) && state.isDragged) {
        offset -= state.movement.y / state.Scale();
        // Set before the content's controls run, so that none of them takes the drag for a click.
        state.isScrolled = true;
    }
    if (!state.isDisabled && state.Seen(place).Contains(state.pointer)) offset -= Input::Wheel() * SizeOf({}) * 3;
    // Compared before the clamp, so pulling beyond an end counts as a move, too.
    wasMoved_ = offset != before;
    offset = std::clamp(offset, 0.0f, most);
    offset_ = offset;

    state.Fill(bar, Skin().fieldColor);
    if (most > 0) state.Fill({bar.x + 2, bar.y + way * offset / most, barWidth - 4, thumb}, Skin().buttonColor);
    // The window clips what lies outside, and the content lies in it, shifted up by offset.
    window_.emplace(Rect{place.x, place.y, place.width - barWidth, place.height});
    content_.emplace(Rect{0, -offset, place.width - barWidth, std::max(contentHeight, place.height)});
}

// Drawing

namespace {

// When a letter finds no room in a font's atlas, the font begins a new one, and all letters have to be drawn again.
void PrepareLetters(const std::vector<Piece>& pieces) {
    // Only a pass without a new atlas proves that all letters are in the same one. After five
    // passes it gives up, as the letters may not fit together at all.
    bool isComplete = false;
    for (int tries = 0; tries < 5 && !isComplete; ++tries) {
        isComplete = true;
        for (const Piece& piece : pieces) {
            if (!piece.font) continue;
            const int era = piece.font->Era();
            piece.font->Draw(piece.letter, piece.pixels);
            isComplete = isComplete && era == piece.font->Era();
        }
    }
}

void AddPiece(MeshData& mesh, const Piece& piece) {
    Rect place = piece.place, uv{0, 0, 1, 1};
    if (piece.font) {
        const Font::Glyph& glyph = piece.font->Draw(piece.letter, piece.pixels);
        const float size = place.width;
        // A glyph's box is in units of the font size, with y going up from the baseline. At size
        // 20, a box from -0.2 to 0.6 starts 12 above the baseline and is 16 high.
        place = {place.x + glyph.box.x * size, place.y - glyph.box.Top() * size, glyph.box.width * size,
                 glyph.box.height * size};
        uv = {glyph.uv.x, glyph.uv.Top(), glyph.uv.width, -glyph.uv.height};  // in textures, y goes upwards
    }
    const Rect seen = Common(place, piece.clip);
    // Also ends here for a glyph without area, which would divide by 0 below.
    if (seen.width <= 0 || seen.height <= 0) return;
    const Vector2 start = (seen.Position() - place.Position()) / place.Size(), part = seen.Size() / place.Size();
    const Vector2 corner = uv.Position() + uv.Size() * start, size = uv.Size() * part;
    AddRect(mesh, seen, {corner.x, corner.y, size.x, size.y}, piece.color);
}

}  // namespace

void Gui::Draw(DrawList& list) {
    State& state = State::Get();
    // Comes after the controls, so in the frame of the release they still see that the press
    // scrolled.
    if (!Input::IsDown(Input::POINTER)) state.isScrolled = false;
    const std::vector<Piece> pieces = std::exchange(state.pieces, {});
    if (pieces.empty()) return;
    PrepareLetters(pieces);

    ViewCommand view{};
    view.clear = ClearFlags::Depth;
    view.worldToCamera = Matrix4(1);
    // Bottom and top are swapped so that y goes down from the upper edge.
    view.projection = Orthographic(0, float(Screen::Get().width), float(Screen::Get().height), 0, -1, 1);
    list.push_back(std::move(view));
    if (!state.material) state.material = &Asset::Make<Material>(*Shader::Find("Canvas"));

    size_t next = 0;
    // Neighbouring pieces with the same font share a mesh. They aren't sorted by font, because
    // later pieces have to cover earlier ones: box, text, box make three meshes.
    for (size_t begin = 0, end = 0; begin < pieces.size(); begin = end) {
        MeshData data;
        const Ref<Font>& font = pieces[begin].font;
        for (; end < pieces.size() && pieces[end].font == font; ++end) AddPiece(data, pieces[end]);
        if (data.vertices.empty()) continue;
        if (next == state.meshes.size()) state.meshes.push_back(std::make_unique<Mesh>());
        // Meshes are kept between frames. The commands point to them, and these pointers stay
        // valid when the vector grows, because it holds unique_ptrs.
        Mesh& mesh = *state.meshes[next++];
        mesh.Set(std::move(data));
        DrawCommand draw{.mesh = &mesh, .material = state.material.Get(), .properties = *state.material};
        if (font) draw.block.SetTexture("_MainTex", const_cast<Texture2D*>(&font->Atlas()));
        list.push_back(std::move(draw));
    }
}

DESCRIBE(GuiSkin, "GuiSkin") {
    type.base<Asset>();
    MEMBERS(font, fontSize, textColor, boxColor, buttonColor, fieldColor, scrollbarWidth);
}

}  // namespace engine
