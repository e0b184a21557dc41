// Copies of meshes, textures and shaders on the graphics device. Each copy is made when it is first needed, renewed
// when its original changes, and freed when the original is gone.
#pragma once

#include <GLES3/gl3.h>

#include "engine/graphics/drawing.h"

namespace engine {

// An OpenGL object that frees itself; `Free` is the function that deletes it.
template <auto Free>
class GlObject {
public:
    GlObject() = default;
    explicit GlObject(GLuint id) : id_(id) {}
    GlObject(GlObject&& other) noexcept : id_(std::exchange(other.id_, 0)) {}
    GlObject& operator=(GlObject other) noexcept {
        std::swap(id_, other.id_);
        return *this;
    }
    ~GlObject() {
        if (id_) Free(id_);
    }
    operator GLuint() const { return id_; }

private:
    GLuint id_ = 0;
};

template <auto Function>
GLuint MadeBy() {
    GLuint id = 0;
    Function(1, &id);
    return id;
}
template <auto Function>
void FreeOne(GLuint id) {
    Function(1, &id);
}
using GlBuffer = GlObject<FreeOne<glDeleteBuffers>>;
using GlVertexArray = GlObject<FreeOne<glDeleteVertexArrays>>;
using GlTexture = GlObject<FreeOne<glDeleteTextures>>;
using GlFramebuffer = GlObject<FreeOne<glDeleteFramebuffers>>;
using GlRenderbuffer = GlObject<FreeOne<glDeleteRenderbuffers>>;
using GlProgram = GlObject<glDeleteProgram>;

struct GlMesh {
    struct Part {
        GLenum mode;
        GLsizei count;
        size_t offset;  // of the part's first index in `indices`, in bytes
    };

    explicit GlMesh(const Mesh& mesh);
    bool IsCurrent(const Mesh& mesh) const { return version == mesh.Version(); }

    // Binds the mesh and the matrices of its instances. The buffer `places` holds three rows of each matrix; those of
    // the first instance begin at `offset`.
    void Bind(GLuint places, size_t offset) const;

    uint32_t version;
    int variant;  // the bits of GlShader::Variant that the mesh needs; each draw adds its own
    GlVertexArray array;
    GlBuffer vertices, billboardOffsets, indices;
    std::vector<Part> parts;
};

struct GlPicture {
    explicit GlPicture(const Texture2D& texture);
    bool IsCurrent(const Texture2D& texture) {
        return halvings == HalvingsOf(texture) && (version == texture.Version() || UploadChanges(texture));
    }
    // Uploads only the rows that have changed. Returns false if a new copy takes less time.
    bool UploadChanges(const Texture2D& texture);
    static int HalvingsOf(const Texture2D& texture) {
        return texture.mayShrink ? std::clamp(QualitySettings::Get().masterTextureLimit, 0, 14) : 0;
    }

    uint32_t version;
    int halvings;
    GlTexture texture;
};

// A surface to draw into. With several samples for each pixel (antialiasing), the texture gets its pixels only when it
// is read.
class GlSurface {
public:
    GlSurface(int width, int height, bool hasDepth, int samples);
    static GlSurface OfDepths(int width, int height);
    explicit GlSurface(const RenderTexture& texture);
    bool IsCurrent(const RenderTexture&) const { return true; }
    bool Fits(int width, int height, int samples) const {
        return width == width_ && height == height_ && samples == samples_;
    }

    void BeginDrawing();
    GLuint Framebuffer();  // to read from
    GLuint TextureToRead();
    int Width() const { return width_; }
    int Height() const { return height_; }

private:
    GlSurface() = default;
    void Resolve();

    int width_ = 0, height_ = 0, samples_ = 0;
    GlTexture texture_;
    GlFramebuffer framebuffer_;
    GlRenderbuffer depth_;
    GlRenderbuffer sampledColor_;
    GlFramebuffer sampled_;
    bool isUnresolved_ = false;
};

struct GlShader {
    // Bits of a shader's variant. Code that only some draws need is compiled only into their variants, because on many
    // devices even a branch that isn't taken costs time.
    enum Variant {
        PLAIN = 0,
        FOLLOWS_BONES = 1,
        FACES_CAMERA = 2,
        IS_CLIPPED = 4,  // by the masks of a canvas
        HAS_SEVERAL_LIGHTS = 8,
        RECEIVES_SHADOWS = 16,
        IS_SLICED = 32,  // the mask has borders that aren't stretched
        VARIANTS = 64
    };
    static constexpr int SHADOW_UNIT = 7;  // the shadow map's texture unit, above those of materials

    struct Uniform {
        PropertyId id;
        GLint location;
        int unit;  // a texture's unit; -1 for other types
        GLenum type;
    };
    struct Pass {
        GlProgram program;
        ShaderPass state;
        GLint boneCount, lightMask;
        std::vector<Uniform> uniforms;
    };

    explicit GlShader(const Shader&) {}
    bool IsCurrent(const Shader&) const { return true; }
    // Compiles the variant when it is first needed. If that fails, the variant has no passes, the error is logged, and
    // the shader is marked as not supported.
    const std::vector<Pass>& Passes(const Shader& shader, int variant);

private:
    std::array<std::optional<std::vector<Pass>>, VARIANTS> variants_;
};

template <class Asset, class Copy>
class GlCopies {
public:
    Copy& Of(const Asset& asset) {
        auto found = copies_.find(&asset);
        if (found != copies_.end() && found->second.original && found->second.copy.IsCurrent(asset))
            return found->second.copy;
        if (found != copies_.end()) copies_.erase(found);
        return copies_.emplace(&asset, Entry{base::Onlooker(&asset), Copy(asset)}).first->second.copy;
    }
    void FreeOrphans() {
        std::erase_if(copies_, [](auto& entry) { return !entry.second.original; });
    }

private:
    struct Entry {
        base::Onlooker<const Asset> original;
        Copy copy;
    };
    std::unordered_map<const Asset*, Entry> copies_;
};

}  // namespace engine
