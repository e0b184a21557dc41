/*
 * Builds the triangles with which a canvas shows a sprite. FillMesh decides which rectangle the
 * picture covers and which part of the texture it shows, then passes both to AddRect, Slice or
 * Fill. Those cut position and texture coordinates by fractions from 0 to 1, so the two stay in
 * step whatever the rectangle's proportions. Pixels become canvas units through UNITS_PER_METRE /
 * pixelsPerUnit, both in the sizes reported for layout and in the borders that are drawn.
 */
#include "engine/canvas/graphic.h"
#include "engine/scene_object.h"

namespace engine {

using namespace base;

DESCRIBE(SpriteImage::Type, "Image.Type") {
    VALUES(Simple, Sliced, Tiled, Filled);
}

DESCRIBE(SpriteImage::FillMethod, "Image.FillMethod") {
    VALUES(Horizontal, Vertical, Radial90, Radial180, Radial360);
}

DESCRIBE(SpriteImage, "Image") {
    using Self = SpriteImage;
    type.base<Graphic>();
    type.stored("sprite", &Self::GetSprite, &Self::SetSprite);
    // In scene data, the image type is "imageType", because "type" is the component's class there.
    type.stored("imageType", &Self::GetImageType, &Self::SetImageType);
    type.property("type", &Self::GetImageType, &Self::SetImageType);
    type.stored("preserveAspect", &Self::PreservesAspect, &Self::SetPreservesAspect);
    type.stored("fillCenter", &Self::FillsCenter, &Self::SetFillsCenter);
    type.stored("fillMethod", &Self::GetFillMethod, &Self::SetFillMethod);
    type.stored("fillOrigin", &Self::FillOrigin, &Self::SetFillOrigin);
    type.stored("fillAmount", &Self::FillAmount, &Self::SetFillAmount);
    type.stored("fillClockwise", &Self::FillsClockwise, &Self::SetFillsClockwise);
    MEMBERS(SetNativeSize);
}

namespace {

constexpr float UNITS_PER_METRE = 100;  // width on a canvas of a sprite that is one metre wide in the scene

struct Quad {
    Rect place, uv;
};

// The part of a quad between two corners, given from 0 to 1.
Quad PartOf(const Quad& whole, const Vector2& from, const Vector2& to) {
    // For a rectangle that starts at x = 10 and is 40 wide, 0.25 to 0.75 gives one that starts at
    // 20 and is 20 wide.
    auto part = [&](const Rect& rect) {
        const Vector2 corner = rect.Position() + rect.Size() * from, size = rect.Size() * (to - from);
        return Rect{corner.x, corner.y, size.x, size.y};
    };
    return {part(whole.place), part(whole.uv)};
}

// A sprite of 64 by 32 pixels with 50 pixels per unit has a scale of 100 / 50 = 2, and so takes
// 128 by 64 units.
Vector2 UnitsOf(const Sprite& sprite) {
    return sprite.rect.Size() * (UNITS_PER_METRE / sprite.pixelsPerUnit);
}

}  // namespace

Vector2 SpriteImage::NativeSize() const {
    return SeenSprite() ? UnitsOf(*SeenSprite()) : Vector2(0);
}

void SpriteImage::SetNativeSize() {
    if (!sprite_) return;
    // The anchors are brought together first, so that the size delta is the whole size and isn't
    // added to a distance between them.
    GetRectTransform().SetAnchorMax(GetRectTransform().AnchorMin());
    GetRectTransform().SetSizeDelta(UnitsOf(*sprite_));
}

float SpriteImage::PreferredSize(Axis axis) const {
    const Ref<Sprite>& sprite = SeenSprite();
    if (!sprite) return 0;
    // Sliced and tiled pictures ask only for the room of their two facing borders, as the middle
    // can shrink to nothing. Borders of 12 and 8 pixels at 50 pixels per unit need 20 * 100 / 50 =
    // 40 units.
    if (type_ == Type::Simple || type_ == Type::Filled) return NativeSize()[int(axis)];
    const Vector4& border = sprite->border;
    const float pixels = axis == Axis::Horizontal ? border.x + border.z : border.y + border.w;
    return pixels * UNITS_PER_METRE / sprite->pixelsPerUnit;
}

void SpriteImage::FillMesh(MeshData& mesh, float) {
    const Ref<Sprite>& sprite = SeenSprite();
    Quad whole{GetRectTransform().GetRect(), {0, 0, 1, 1}};
    // Slice reads the sprite without checking it, so without a sprite or texture, sliced and tiled
    // pictures also become one plain rectangle in the picture's color.
    if (!sprite || !sprite->texture) {
        if (type_ == Type::Filled) return Fill(mesh, whole.place, whole.uv);
        return AddRect(mesh, whole.place, whole.uv, GetColor());
    }
    // Texture coordinates are shares of the whole texture: a sprite 64 pixels wide at x = 128 in a
    // texture of 512 starts at 0.25 and is 0.125 wide.
    const Vector2 texture(sprite->texture->Width(), sprite->texture->Height());
    const Vector2 corner = sprite->rect.Position() / texture, size = sprite->rect.Size() / texture;
    whole.uv = {corner.x, corner.y, size.x, size.y};
    // This returns before the aspect is looked at, so preservesAspect_ affects only simple and
    // filled pictures.
    if (type_ == Type::Sliced || type_ == Type::Tiled) return Slice(mesh, whole.place, whole.uv);

    const Vector2 native = NativeSize(), room = whole.place.Size();
    if (preservesAspect_ && native.x > 0 && native.y > 0) {
        // The smaller ratio makes the picture touch two sides without leaving the rectangle, and
        // the pivot shares out the room left over. A picture of 200 by 100 in 300 by 300 is scaled
        // by 1.5 to 300 by 150; with a pivot of 0.5, 75 units stay free on either side of it.
        const Vector2 used = native * std::min(room.x / native.x, room.y / native.y);
        const Vector2 start = whole.place.Position() + (room - used) * GetRectTransform().Pivot();
        whole.place = {start.x, start.y, used.x, used.y};
    }
    if (type_ == Type::Filled) return Fill(mesh, whole.place, whole.uv);
    AddRect(mesh, whole.place, whole.uv, GetColor());
}

// Borders that find no room shrink in proportion.
SpriteImage::Borders SpriteImage::SlicedBorders() const {
    const Ref<Sprite>& sprite = SeenSprite();
    if (!sprite || (type_ != Type::Sliced && type_ != Type::Tiled)) return {};
    // At least one pixel, because the borders are divided by it below.
    const Vector2 pixels = max(sprite->rect.Size(), Vector2(1)), size = GetRectTransform().Size();
    const float scale = UNITS_PER_METRE / sprite->pixelsPerUnit;
    Borders borders;
    for (int side = 0; side < 4; ++side) {
        // Sides 0 and 2 lie at the low and high end of the horizontal axis, 1 and 3 at those of
        // the vertical one. So `axis` and `axis + 2` are the two borders that share the same room.
        const int axis = side % 2;
        const float both = (sprite->border[axis] + sprite->border[axis + 2]) * scale;
        // Borders of 30 and 10 units in a width of 20 shrink by 0.5 to 15 and 5. They then take
        // 0.75 and 0.25 of the width, and the middle column gets none. The lower limits of 0.001
        // prevent divisions by zero.
        const float room = std::max(size[axis], 0.001f), shrink = std::min(1.0f, room / std::max(both, 0.001f));
        // The share of the sprite isn't shrunk, so a border that is squeezed still shows its whole
        // part of the picture.
        borders.ofSprite[side] = sprite->border[side] / pixels[axis];
        borders.ofRect[side] = sprite->border[side] * scale * shrink / room;
    }
    return borders;
}

// The borders keep their width; what is between them is stretched or repeated.
void SpriteImage::Slice(MeshData& mesh, const Rect& place, const Rect& uv) {
    const Ref<Sprite>& sprite = SeenSprite();
    const Vector2 pixels = max(sprite->rect.Size(), Vector2(1));
    const float scale = UNITS_PER_METRE / sprite->pixelsPerUnit;
    // Where the borders end, from 0 to 1, in the sprite (`from`) and in the rectangle (`to`).
    auto ends = [](const Vector4& part) {
        // Four cuts for each axis, with cell i between cuts i and i + 1. Borders of 0.25 on both
        // sides give 0, 0.25, 0.75 and 1.
        return std::array{Vector2(0), Vector2(part), Vector2(1 - part.z, 1 - part.w), Vector2(1)};
    };
    const Borders borders = SlicedBorders();
    const std::array<Vector2, 4> from = ends(borders.ofSprite), to = ends(borders.ofRect);
    constexpr float MOST_TILES = 4000;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const bool isCenter = row == 1 && column == 1;
            const Quad source =
                PartOf({place, uv}, {from[column].x, from[row].y}, {from[column + 1].x, from[row + 1].y});
            const Quad cell = PartOf({place, uv}, {to[column].x, to[row].y}, {to[column + 1].x, to[row + 1].y});
            if ((isCenter && !fillsCenter_) || cell.place.width <= 0 || cell.place.height <= 0) continue;
            // The size in canvas units that this part of the sprite has when it is neither
            // stretched nor squeezed.
            const Vector2 tile =
                Vector2(from[column + 1].x - from[column].x, from[row + 1].y - from[row].y) * pixels * scale;
            Vector2 tiles(1);
            // Only the middle column repeats sideways and only the middle row upwards, so corners
            // appear once and edges repeat along their length. A part without any size keeps a
            // count of 1, which avoids dividing by zero.
            if (type_ == Type::Tiled && column == 1 && tile.x > 0) tiles.x = cell.place.width / tile.x;
            if (type_ == Type::Tiled && row == 1 && tile.y > 0) tiles.y = cell.place.height / tile.y;
            // Each tile is a rectangle of its own in the mesh. Beyond this number the cell is
            // stretched instead, so a tiny sprite on a huge rectangle can't flood the mesh.
            if (tiles.x * tiles.y > MOST_TILES) tiles = Vector2(1);
            const Quad stretched{cell.place, source.uv};
            // The 0.001 keeps rounding from adding a sliver: 3.0004 tiles are drawn as 3.
            for (float y = 0; y < tiles.y - 0.001f; ++y)
                for (float x = 0; x < tiles.x - 0.001f; ++x) {
                    const Vector2 seen = min(tiles - Vector2(x, y), Vector2(1));  // the last tile may be cut off
                    // With 2.5 tiles, the last one covers 0.8 to 1 of the cell and shows only the
                    // first half of the source, so it is cut off, not squeezed.
                    const Quad part = PartOf(stretched, Vector2(x, y) / tiles, (Vector2(x, y) + seen) / tiles);
                    AddRect(mesh, part.place, PartOf(stretched, {0, 0}, seen).uv, GetColor());
                }
        }
}

// Draws the filled part of the picture. Radial methods sweep over it with a line that turns about a point, like the
// hand of a clock.
void SpriteImage::Fill(MeshData& mesh, const Rect& place, const Rect& uv) {
    const float amount = Clamp01(fillAmount_);
    if (amount <= 0) return;
    // The comparison needs Horizontal and Vertical to come first in the enum. A full radial
    // picture also goes this way, as it is the whole rectangle.
    if (fillMethod_ <= FillMethod::Vertical || amount >= 1) {
        const int axis = fillMethod_ == FillMethod::Vertical;
        Vector2 from(0), to(1);
        // Origin 0 fills from the low end, any other from the high end: an amount of 0.3 shows 0
        // to 0.3 or 0.7 to 1.
        fillOrigin_ == 0 ? to[axis] = amount : from[axis] = 1 - amount;
        const Quad part = PartOf({place, uv}, from, to);
        return AddRect(mesh, part.place, part.uv, GetColor());
    }

    // The point about which the line turns, and the angle in degrees at which it begins when it turns counterclockwise.
    struct Clock {
        Vector2 center;
        float begin;
    };
    // Indexed by the fill origin, with points in a square from 0 to 1. Fill later stretches that
    // square over the rectangle, so the line at 45 degrees from a corner meets the opposite corner
    // in any proportions.
    static const std::map<FillMethod, std::array<Clock, 4>> CLOCKS{
        {FillMethod::Radial90, {{{{0, 0}, 0}, {{0, 1}, -90}, {{1, 1}, 180}, {{1, 0}, 90}}}},
        {FillMethod::Radial180, {{{{0.5f, 0}, 0}, {{0, 0.5f}, -90}, {{0.5f, 1}, 180}, {{1, 0.5f}, 90}}}},
        {FillMethod::Radial360, {{{{0.5f, 0.5f}, -90}, {{0.5f, 0.5f}, 0}, {{0.5f, 0.5f}, 90}, {{0.5f, 0.5f}, 180}}}},
    };
    const auto& [center, begin] = CLOCKS.at(fillMethod_)[std::clamp(fillOrigin_, 0, 3)];
    const float whole = fillMethod_ == FillMethod::Radial90 ? 90.0f : fillMethod_ == FillMethod::Radial180 ? 180 : 360;
    // Clockwise, the filled part lies at the far end of the sweep. For Radial360 with origin 0 and
    // an amount of 0.25, it runs from -90 + 270 = 180 to 270 degrees, the quarter that a hand
    // pointing down passes first.
    const float first = fillsClockwise_ ? begin + whole * (1 - amount) : begin, last = first + whole * amount;

    // Follows the angle from the center to the nearest side of the square. A direction almost
    // parallel to an axis skips the sides it can't reach: the cosine of 90 degrees may be rounded
    // to just below zero, which would give a distance of 0 from a center at x = 0. The 2 exceeds
    // every distance within the square.
    auto edgeAt = [&center = center](float angle) {
        const Vector2 direction(std::cos(glm::radians(angle)), std::sin(glm::radians(angle)));
        float distance = 2;
        for (int axis : {0, 1})
            if (std::abs(direction[axis]) > 1e-4f)
                distance = std::min(distance, (float(direction[axis] > 0) - center[axis]) / direction[axis]);
        return center + direction * distance;
    };
    std::vector<std::pair<float, Vector2>> edge{{first, edgeAt(first)}, {last, edgeAt(last)}};
    // Corners that the line has passed must be points of the outline, or the triangles would cut
    // them off. In the example of a quarter from 180 to 270 degrees, the corner (0, 0) is at -135,
    // becomes 225 and is added. One exactly at `first` or `last` is left out, because edgeAt
    // already gives it.
    for (const Vector2& corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        if (corner == center) continue;
        float angle = glm::degrees(std::atan2(corner.y - center.y, corner.x - center.x));
        while (angle <= first) angle += 360;
        if (angle < last) edge.emplace_back(angle, corner);
    }
    std::sort(edge.begin(), edge.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    const auto start = uint32_t(mesh.vertices.size());
    auto add = [&](const Vector2& point) {
        mesh.vertices.emplace_back(place.Position() + place.Size() * point, 0);
        mesh.uvs.push_back(uv.Position() + uv.Size() * point);
        mesh.colors.push_back(ToColor32(GetColor()));
    };
    add(center);
    for (const auto& [angle, point] : edge) add(point);
    // A fan around the center, which is vertex `start`; point i of the sorted outline is vertex
    // start + 1 + i. The outline has at least two points, so there is at least one triangle.
    for (uint32_t i = 1; i < edge.size(); ++i) mesh.AddTriangles({start, start + i + 1, start + i});
}

}  // namespace engine
