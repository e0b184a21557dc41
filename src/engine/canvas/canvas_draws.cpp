/*
 * Turns the parts of a canvas into draw commands and merges parts that look alike into one mesh.
 * Update() makes a piece of each visible part, then Follow() tries to keep the last batches; if it
 * can't, Share() deals the pieces out anew. Join() then rebuilds the merged meshes whose contents
 * have changed, and AddTo() adds a command for each batch whose layer the mask lets through.
 * Pieces point into the vector given to Update(), and batches hold indices of pieces, so that
 * vector must stay as it is until the last AddTo() before the next Update().
 */
#include "engine/canvas/canvas_draws.h"

#include "engine/scene_object.h"

namespace engine {

using namespace base;

namespace {

const PropertyId& ColorId() {
    static const PropertyId COLOR("_Color");
    return COLOR;
}

Material& PlainMaterial() {
    struct Plain {
        Ref<Material> material;
    };
    Ref<Material>& material = Current().Service<Plain>().material;
    if (!material) material = &Asset::Make<Material>(*Shader::Find("Canvas"));
    return *material;
}

// Join() copies only vertices, uvs, colours and the indices of one submesh as triangles. A mesh
// with bones, billboard offsets, more submeshes or another topology would lose them in a batch.
bool IsSimple(const MeshData& mesh) {
    return mesh.subMeshes.size() == 1 && mesh.subMeshes[0].topology == Topology::Triangles &&
           mesh.billboardOffsets.empty() && mesh.bones.empty();
}

void Clip(MaterialPropertyBlock& block, const ClipArea& clip) {
    static const PropertyId AREA("_ClipArea"), SHAPE("_ClipShape"), SLICES("_ClipSlices");
    block.SetMatrix(AREA, clip.worldToRect);
    block.SetTexture(SHAPE, clip.shape);
    block.SetVector(SHAPE.Placement(), clip.shapePlacement);
    block.SetMatrix(SLICES, clip.slices);
}

}  // namespace

void CanvasDraws::Update(const std::vector<Part>& parts, const Transform& canvas) {
    std::vector<Piece> previous = std::exchange(pieces_, {});
    pieces_.reserve(parts.size());
    const Color plainColor = PlainMaterial().GetColor(ColorId());
    for (const Part& part : parts) {
        const CanvasRenderer* renderer = part.renderer.Get();
        if (!renderer || !renderer->mesh_ || renderer->mesh_->SubMeshCount() == 0) continue;
        const Material* material = renderer->material_.Get();
        // The material's colour is multiplied in here because AddTo() sets the result as _Color
        // for the whole batch.
        Color color = renderer->color_ * (material ? material->GetColor(ColorId()) : plainColor);
        color.a *= part.alpha;
        // A part that fades to 0 or back changes the number of pieces, and so makes Follow() give
        // up the old batches.
        if (color.a <= 0) continue;
        const bool isPlain = !material && IsSimple(renderer->mesh_->Data());
        pieces_.push_back({&part,
                           {renderer->texture_.Get(), color, part.clip, renderer->GetObject().Layer(), isPlain},
                           {renderer->shape_, renderer->GetTransform().Version()},
                           {},
                           0});
    }
    if (!Follow(previous, canvas)) Share();
    // A batch of one piece needs no joined mesh: AddTo() draws the renderer's own.
    for (Draw& draw : draws_)
        if (draw.pieces.size() > 1) Join(draw);
}

// The part of the canvas that a mesh covers. A mesh that is tilted, or stands in front of the canvas, may cover
// anything.
CanvasDraws::Area CanvasDraws::AreaOf(const Matrix4& worldToCanvas, const CanvasRenderer& renderer) {
    constexpr float FLAT = 1e-3f, FAR = std::numeric_limits<float>::infinity();
    const Area everywhere{Vector2(-FAR), Vector2(FAR)};
    const Matrix4 toCanvas = worldToCanvas * renderer.GetTransform().LocalToWorld();
    const Vector3 low = renderer.GetMesh()->Bounds().Min(), high = renderer.GetMesh()->Bounds().Max();
    if (high.z - low.z > FLAT) return everywhere;
    // Inside out at first, so that the first corner sets both ends.
    Area area{Vector2(FAR), Vector2(-FAR)};
    for (const Vector3& corner : {low, Vector3{low.x, high.y, low.z}, high, Vector3{high.x, low.y, low.z}}) {
        const Vector3 place = TransformPoint(toCanvas, corner);
        if (std::abs(place.z) > FLAT) return everywhere;
        area = {min(area.low, Vector2(place)), max(area.high, Vector2(place))};
    }
    constexpr float EDGE = 0.01f;  // areas that only touch may share a pixel
    return {area.low - EDGE, area.high + EDGE};
}

// Keeps the pieces in the batches of the last update. Returns false if they have to be batched anew: if their number or
// looks have changed, if many have moved or grown, or if one that has moved or grown now overlaps another piece and the
// batches draw the two in the wrong order.
bool CanvasDraws::Follow(std::vector<Piece>& previous, const Transform& canvas) {
    const Matrix4 worldToCanvas = canvas.WorldToLocal();
    bool isSame = pieces_.size() == previous.size();
    std::vector<size_t> changed;
    for (size_t i = 0; i < pieces_.size(); ++i) {
        Piece& piece = pieces_[i];
        const Piece* before = i < previous.size() ? &previous[i] : nullptr;
        // Equal sizes mean that `before` is set for each piece; otherwise isSame is already false
        // and `before` isn't touched here.
        isSame = isSame && before->look == piece.look;
        if (before) piece.draw = before->draw;
        // Numbers of shapes are unique, so equal contents mean the same mesh at the same place,
        // even if the pieces before it have shifted.
        if (before && before->content == piece.content) {
            piece.bounds = before->bounds;
        } else {
            piece.bounds = AreaOf(worldToCanvas, *piece.part->renderer);
            // A piece that stays within its old area keeps that area and doesn't count as changed,
            // so shrinking and growing back costs no new batches. Bounds may thus be larger than
            // the mesh.
            if (isSame && before->bounds.Holds(piece.bounds))
                piece.bounds = before->bounds;
            else
                changed.push_back(i);
        }
    }
    // Each changed piece is checked against all others, hence the limit: of 40 pieces 40 / 8 + 1 =
    // 6 may change, of 3 only one.
    return isSame && changed.size() <= pieces_.size() / 8 + 1 &&
           std::all_of(changed.begin(), changed.end(), [&](size_t piece) { return FitsItsDraw(piece); });
}

bool CanvasDraws::FitsItsDraw(size_t index) const {
    const Piece& piece = pieces_[index];
    for (size_t i = 0; i < pieces_.size(); ++i) {
        const Piece& other = pieces_[i];
        // Batches are drawn by their number, and pieces within one by their index. If piece 3 is
        // in batch 2 and piece 5 in batch 1, piece 5 is drawn first, which only matters where they
        // overlap.
        const bool isInOrder = other.draw == piece.draw || (i < index) == (other.draw < piece.draw);
        if (!isInOrder && other.bounds.Overlaps(piece.bounds)) return false;
    }
    return true;
}

void CanvasDraws::Share() {
    std::vector<Draw> previous = std::exchange(draws_, {});
    for (size_t i = 0; i < pieces_.size(); ++i) {
        Piece& piece = pieces_[i];
        piece.draw = DrawFor(piece);
        if (piece.draw == draws_.size()) draws_.push_back({{}, i});
        Draw& draw = draws_[piece.draw];
        // As long as no piece of the batch has a texture, this moves on to the newest; the first
        // piece with a texture then keeps the role.
        if (!pieces_[draw.textured].look.texture) draw.textured = i;
        draw.pieces.push_back(i);
        draw.vertices += piece.part->renderer->mesh_->Data().vertices.size();
    }
    for (size_t i = 0; i < std::min(draws_.size(), previous.size()); ++i) {
        // Meshes pass on by the batch's number. If only later batches differ, Join() finds the
        // earlier ones current and leaves them alone.
        draws_[i].mesh = std::move(previous[i].mesh);
        draws_[i].contents = std::move(previous[i].contents);
    }
}

bool CanvasDraws::LookAlike(const Piece& a, const Piece& b) const {
    auto isWhiteIn = [](const Piece& plain, const Piece& other) {
        return !plain.look.texture && other.part->renderer->white_;
    };
    Look look = a.look;
    // Makes the textures equal, so that the comparison below covers everything else. Textures may
    // differ only if one piece has none and the other's has a white pixel.
    look.texture = b.look.texture;
    return look == b.look && (a.look.texture == b.look.texture || isWhiteIn(a, b) || isWhiteIn(b, a));
}

// Returns the index of the batch that the piece joins: the last one with its look. If the piece overlaps a later batch,
// it has to be drawn after that one, and gets a new batch.
size_t CanvasDraws::DrawFor(const Piece& piece) const {
    constexpr size_t MOST_VERTICES = 4096;  // in a batch, so that making it anew costs little
    constexpr size_t LOOKS_BACK = 1000;     // after searching this many pieces, a new batch is begun
    size_t seen = 0;
    // A piece that isn't plain skips the search and gets a batch of its own.
    for (size_t i = draws_.size(); i-- > 0 && piece.look.isPlain && seen < LOOKS_BACK;) {
        const Draw& draw = draws_[i];
        // Checked before overlaps, because a piece that joins is drawn last in its batch and may
        // cover the others there. The limit applies before joining: a batch of 4095 vertices still
        // takes a mesh of 500.
        if (LookAlike(pieces_[draw.textured], piece) && draw.vertices < MOST_VERTICES) return i;
        for (size_t other : draw.pieces)
            if (pieces_[other].bounds.Overlaps(piece.bounds)) return draws_.size();
        seen += draw.pieces.size();
    }
    return draws_.size();
}

void CanvasDraws::Join(Draw& draw) const {
    // Compares the number of pieces too, so a batch that gained or lost one is joined anew.
    const bool isCurrent = draw.mesh && std::equal(draw.pieces.begin(), draw.pieces.end(), draw.contents.begin(),
                                                   draw.contents.end(), [&](size_t piece, const Content& content) {
                                                       return pieces_[piece].content == content;
                                                   });
    if (isCurrent) return;
    draw.contents.clear();
    const std::optional<Vector2>& white = pieces_[draw.textured].part->renderer->white_;
    MeshData all;
    all.vertices.reserve(draw.vertices);
    all.uvs.reserve(draw.vertices);
    all.colors.reserve(draw.vertices);
    std::vector<uint32_t>& indices = all.subMeshes.emplace_back().indices;
    // Fits quads: 4 vertices need 4 * 3 / 2 = 6 indices.
    indices.reserve(draw.vertices * 3 / 2);
    for (size_t index : draw.pieces) {
        const Piece& piece = pieces_[index];
        draw.contents.push_back(piece.content);
        const MeshData& mesh = piece.part->renderer->mesh_->Data();
        const Matrix4& toWorld = piece.part->renderer->GetTransform().LocalToWorld();
        const auto first = uint32_t(all.vertices.size());
        // Pieces have different transforms, so vertices go to world space here, and AddTo() draws
        // the result with the identity matrix.
        for (const Vector3& vertex : mesh.vertices) all.vertices.emplace_back(toWorld * Vector4(vertex, 1));
        if (piece.look.texture || !white) all.uvs.insert(all.uvs.end(), mesh.uvs.begin(), mesh.uvs.end());
        // Fills whatever is still lacking: all uvs of a piece without a texture then point at the
        // white pixel, which leaves its colour unchanged.
        all.uvs.resize(all.vertices.size(), white.value_or(Vector2(0)));
        all.colors.insert(all.colors.end(), mesh.colors.begin(), mesh.colors.end());
        all.colors.resize(all.vertices.size(), {255, 255, 255, 255});
        // Indices count from the piece's own first vertex: corner 2 of a second quad becomes 4 + 2
        // = 6.
        for (uint32_t corner : mesh.subMeshes[0].indices) indices.push_back(first + corner);
    }
    if (!draw.mesh) draw.mesh = std::make_unique<Mesh>();
    draw.mesh->Set(std::move(all));
}

void CanvasDraws::AddTo(DrawList& list, int cullingMask) {
    static const PropertyId PICTURE("_MainTex");
    for (Draw& draw : draws_) {
        const Piece& first = pieces_[draw.pieces[0]];
        const CanvasRenderer& renderer = *pieces_[draw.textured].part->renderer;
        // One piece can speak for the batch, since LookAlike() demands the same layer, colour and
        // clip.
        if (!(cullingMask >> first.look.layer & 1)) continue;
        const bool isJoined = draw.pieces.size() > 1;
        const Material& material = renderer.material_ ? *renderer.material_ : PlainMaterial();
        draw.block.SetColor(ColorId(), first.look.color);
        // Nothing is taken out of the block again. Share() begins with empty blocks, and Follow()
        // keeps a batch only while its looks are the same.
        if (renderer.texture_) draw.block.SetTexture(PICTURE, renderer.texture_);
        if (first.part->clip) Clip(draw.block, *first.part->clip);
        list.push_back(DrawCommand{.mesh = isJoined ? draw.mesh.get() : renderer.GetMesh(),
                                   .matrix = isJoined ? Matrix4(1) : renderer.GetTransform().LocalToWorld(),
                                   .material = &material,
                                   .layer = first.look.layer,
                                   .block = draw.block,
                                   .properties = material,
                                   .isClipped = first.part->clip != nullptr,
                                   .isSliced = first.part->clip && first.part->clip->IsSliced()});
    }
}

}  // namespace engine
