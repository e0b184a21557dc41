// The draw calls of a canvas. Parts that look alike are batched, because a draw call costs far more than what is in it.
#pragma once

#include "engine/canvas/canvas_renderer.h"

namespace engine {

class CanvasDraws {
public:
    struct Part {
        base::Ref<CanvasRenderer> renderer;
        size_t setting;                    // index in Canvas::settings_: the groups and masks around it
        base::Ref<const CanvasMask> mask;  // the mask on the same object, if there is one
        float alpha = 1;                   // opacity of the groups around it; 0 if `mask` hides its own graphic
        const ClipArea* clip = nullptr;    // nullptr: not clipped
    };
    // Takes the canvas's current parts, in the order of drawing. Reuses the last call's batches as far as possible.
    void Update(const std::vector<Part>& parts, const Transform& canvas);
    void AddTo(DrawList& list, int cullingMask);

private:
    struct Look {
        const Texture* texture;
        base::Color color;
        const ClipArea* clip;
        int layer;
        bool isPlain;  // default material and a simple mesh: only such parts are batched
        bool operator==(const Look&) const = default;
    };
    // Tells whether a part has changed: `shape` is the unique number of its mesh's content, `place` its
    // Transform::Version.
    struct Content {
        uint64_t shape;
        uint32_t place;
        bool operator==(const Content&) const = default;
    };
    struct Area {  // in the space of the canvas
        base::Vector2 low, high;
        bool Overlaps(const Area& other) const {
            return other.low.x < high.x && low.x < other.high.x && other.low.y < high.y && low.y < other.high.y;
        }
        bool Holds(const Area& other) const {
            return low.x <= other.low.x && low.y <= other.low.y && high.x >= other.high.x && high.y >= other.high.y;
        }
    };
    struct Piece {
        const Part* part;
        Look look;
        Content content;
        Area bounds;
        size_t draw;
    };
    struct Draw {
        std::vector<size_t> pieces;
        size_t textured;  // the piece whose texture all use; pieces without a texture use a white pixel of it
        size_t vertices = 0;
        MaterialPropertyBlock block = {};
        std::unique_ptr<Mesh> mesh = nullptr;  // the joined mesh of several pieces, in world space
        std::vector<Content> contents = {};    // what the joined mesh was made of
    };

    static Area AreaOf(const base::Matrix4& worldToCanvas, const CanvasRenderer& renderer);
    bool Follow(std::vector<Piece>& previous, const Transform& canvas);
    bool FitsItsDraw(size_t piece) const;
    void Share();
    size_t DrawFor(const Piece& piece) const;
    bool LookAlike(const Piece& a, const Piece& b) const;
    void Join(Draw& draw) const;

    std::vector<Piece> pieces_;
    std::vector<Draw> draws_;
};

}  // namespace engine
