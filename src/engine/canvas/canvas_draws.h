// What a canvas has drawn. Neighbours that look alike share a draw: each costs far more than what is in it.
#pragma once

#include "engine/canvas/canvas_renderer.h"

namespace engine {

class CanvasDraws {
public:
    struct Part {
        base::Ref<CanvasRenderer> renderer;
        size_t setting;                    // the groups and masks that it stands in (Canvas)
        base::Ref<const CanvasMask> mask;  // that it gives its shape
        float alpha = 1;                   // that they leave it
        const ClipArea* clip = nullptr;    // none where all is seen
    };
    // The parts in the order of drawing, as they are now. Only what has changed since the last time is made anew.
    void Update(const std::vector<Part>& parts, const Transform& canvas);
    void AddTo(DrawList& list, int cullingMask);

private:
    struct Look {
        const Texture* texture;
        base::Color color;
        const ClipArea* clip;
        int layer;
        bool isPlain;  // only what is drawn with the plain material shares a draw
        bool operator==(const Look&) const = default;
    };
    // No two shapes have the same number; a place has another one whenever it changes.
    struct Content {
        uint64_t shape;
        uint32_t place;
        bool operator==(const Content&) const = default;
    };
    struct Area {  // on the canvas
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
        size_t textured;  // the piece whose texture serves all; plain areas find white in it
        size_t vertices = 0;
        MaterialPropertyBlock block = {};
        std::unique_ptr<Mesh> mesh = nullptr;  // of several pieces, in the world
        std::vector<Content> contents = {};    // of that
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
