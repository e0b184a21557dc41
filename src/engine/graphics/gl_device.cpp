// Executes draw lists with OpenGL ES 3.
#include <glm/gtc/matrix_access.hpp>

#include "engine/graphics/gl_context.h"
#include "engine/graphics/gl_resources.h"
#include "engine/graphics/screen.h"

namespace engine {

using namespace base;

namespace {

// Laid out like the block View in surface.shader.
struct ViewBlock {
    // Only matrices and four-component vectors appear here, because they are laid out alike in C++
    // and in a std140 uniform block. A lone float or a three-component vector could shift the
    // members after it.
    Matrix4 worldToClip;
    Matrix4 clipToWorld;
    Vector4 cameraPosition;
    Vector4 ambientSky, ambientEquator, ambientGround;
    Vector4 fogColor;
    Vector4 fog;
    Vector4 lightPosition[ViewCommand::MOST_LIGHTS];
    Vector4 lightColor[ViewCommand::MOST_LIGHTS];
    Matrix4 worldToShadow;
    Vector4 shadow;
    Vector4 shadowReach;
};

ViewBlock BlockOf(const ViewCommand& view) {
    ViewBlock block{};
    // Points are multiplied from the right, so worldToCamera acts first and the projection second.
    block.worldToClip = view.projection * view.worldToCamera;
    // Without an inverse, the camera sees nothing anyway.
    block.clipToWorld = Inverse(block.worldToClip).value_or(Matrix4());
    // The last column of the camera-to-world matrix is where the camera's origin lands, and thus
    // its position.
    block.cameraPosition = Inverse(view.worldToCamera).value_or(Matrix4())[3];
    const RenderSettings& settings = view.settings;
    bool flat = settings.ambientMode == AmbientMode::Flat;
    block.ambientSky = Vector4(settings.ambientSkyColor);
    block.ambientEquator = Vector4(flat ? settings.ambientSkyColor : settings.ambientEquatorColor);
    block.ambientGround = Vector4(flat ? settings.ambientSkyColor : settings.ambientGroundColor);
    block.fogColor = Vector4(settings.fogColor);
    // The first component is 0 without fog and the number of the mode otherwise, so one float
    // carries both the switch and the choice. The start, the end and the density follow.
    block.fog = {settings.fog ? float(settings.fogMode) : 0.0f, settings.fogStartDistance, settings.fogEndDistance,
                 settings.fogDensity};
    for (size_t i = 0; i < view.lights.size(); ++i) {
        const LightView& light = view.lights[i];
        block.lightPosition[i] = light.position;
        block.lightColor[i] = {light.color.r, light.color.g, light.color.b, light.range};
    }
    const ShadowView& shadow = view.shadow;
    block.worldToShadow = shadow.worldToMap;
    // A light index of -1 stands for a view without a shadow map, since 0 is already the index of
    // the first light.
    block.shadow = {shadow.map ? float(shadow.light) : -1.0f, shadow.strength, shadow.bias, shadow.normalBias};
    block.shadowReach = {shadow.distance, shadow.softness, 0, 0};
    return block;
}

// The first three rows of a matrix that transforms into world space. The fourth is always 0, 0, 0, 1.
using Place = std::array<Vector4, 3>;
// glm stores columns, so each row is gathered from all four of them. A move by (5, 6, 7) gives (1,
// 0, 0, 5), (0, 1, 0, 6) and (0, 0, 1, 7). That takes 48 bytes for each matrix instead of 64.
Place PlaceOf(const Matrix4& matrix) {
    return {glm::row(matrix, 0), glm::row(matrix, 1), glm::row(matrix, 2)};
}
using BoneBlock = std::array<Place, Mesh::MOST_BONES>;

// Walks a draw list once, with one overload of Do for each kind of command. A ViewCommand sets the
// target, the uniform block and the light masks, which stay in force for the draws after it until
// the next view. The device also remembers what it last bound, so code that changes the
// framebuffer or the program in another way must reset drawnTo_ or pass_, or later draws skip a
// binding they need.
class GlDevice final : public GraphicsDevice {
public:
    // The context must be current already, because the body calls OpenGL at once. The binding
    // points 0 and 1 are the ones that MakePass gives to the blocks View and Bones.
    explicit GlDevice(std::unique_ptr<GlContext> context) : context_(std::move(context)) {
        viewBuffer_ = GlBuffer(MadeBy<glGenBuffers>());
        glBindBufferBase(GL_UNIFORM_BUFFER, 0, viewBuffer_);
        placeBuffer_ = GlBuffer(MadeBy<glGenBuffers>());
        boneBuffer_ = GlBuffer(MadeBy<glGenBuffers>());
        glBindBufferBase(GL_UNIFORM_BUFFER, 1, boneBuffer_);
        // glBindBufferBase has also bound boneBuffer_ to the general target, so this call sizes
        // that buffer. The binding point has memory behind it even before the first skinned draw.
        glBufferData(GL_UNIFORM_BUFFER, sizeof(BoneBlock), nullptr, GL_STREAM_DRAW);
        auto text = [](GLenum what) { return reinterpret_cast<const char*>(glGetString(what)); };
        GraphicsInfo::Get() = {text(GL_RENDERER), text(GL_VENDOR), text(GL_VERSION), true};
    }

    void Draw(const DrawList& list) override {
        // A list may begin with work that belongs to no camera.
        target_ = {};
        // Pointers kept from the last list can't be trusted to match the present bindings. Null
        // makes the first DrawTo and Use set everything.
        drawnTo_ = nullptr;
        pass_ = nullptr;
        // Commands before the first ViewCommand need a filled uniform block and light masks too.
        // The masks have no initial values of their own.
        SetView(ViewCommand{});
        // This must come before the loop, because each DrawCommand finds its matrices in this
        // buffer by counting.
        SetPlaces(list);
        for (const auto& command : list) std::visit([&](auto& each) { Do(each); }, command);
        ShowInWindow();
        meshes_.FreeOrphans();
        pictures_.FreeOrphans();
        surfaces_.FreeOrphans();
        shaders_.FreeOrphans();
    }

    // The target must be the screen or have a texture, for SurfaceOf dereferences it. Framebuffer
    // resolves the samples first, so the pixels read are the final ones. OpenGL delivers the
    // bottom row first.
    Image Read(const Target& target) override {
        GlSurface& surface = SurfaceOf(target);
        Image image(surface.Width(), surface.Height());
        glBindFramebuffer(GL_READ_FRAMEBUFFER, surface.Framebuffer());
        glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
        drawnTo_ = nullptr;
        // Blending may leave any alpha in the screen's surface, but a picture of the screen should
        // be opaque.
        if (target.isScreen)
            for (Color32& pixel : image.pixels) pixel.a = 255;
        return image;
    }

private:
    void Do(const ViewCommand& view) {
        if (view.shadow.map) {
            // MakePass points the sampler ShadowMap at this same unit, so binding the map once
            // here serves the draws of the view.
            const GLuint map = SurfaceOf(view.shadow.map.Get()).TextureToRead();
            glActiveTexture(GL_TEXTURE0 + GlShader::SHADOW_UNIT);
            glBindTexture(GL_TEXTURE_2D, map);
            glActiveTexture(GL_TEXTURE0);  // a texture that is made later is bound to the active unit
        }
        target_ = view.target;
        // target_ is set before this check on purpose: if the texture is gone, the view's draws
        // fail their own DrawTo and are skipped as well, instead of landing in the previous
        // target.
        if (!DrawTo(target_)) return;
        SetView(view);
        // After a clear there is nothing that could hide a draw, so SetState can leave the depth
        // test off until a pass writes depths. Depths that were copied or kept count from the
        // start.
        hasDepths_ = view.depths || view.clear == ClearFlags::Nothing;
        if (view.depths) return CopyDepths(SurfaceOf(view.depths.Get()));
        if (view.clear == ClearFlags::Nothing) return;
        // glClear obeys the depth mask, which the last SetState may have turned off.
        glDepthMask(true);
        glClearColor(view.background.r, view.background.g, view.background.b, view.background.a);
        glClear(GL_DEPTH_BUFFER_BIT | (view.clear == ClearFlags::Depth ? 0 : GL_COLOR_BUFFER_BIT));
    }

    void Do(const DrawCommand& draw) {
        // The index advances before any early return, so that a skipped draw still uses up its
        // matrices and the later ones stay in step with SetPlaces. Draws with 0, 2 and 0 others
        // start at places 0, 1 and 4.
        const size_t place = std::exchange(nextPlace_, nextPlace_ + 1 + draw.others.size());
        if (!draw.mesh || !draw.material || !draw.material->GetShader() || !DrawTo(target_)) return;
        const GlMesh& mesh = meshes_.Of(*draw.mesh);
        if (size_t(draw.subMesh) >= mesh.parts.size()) return;
        const GlMesh::Part& part = mesh.parts[draw.subMesh];
        const GLsizei count = GLsizei(1 + draw.others.size());
        if (!draw.pose.empty()) SetBones(draw.pose);
        const auto& passes = PassesFor(*draw.material, mesh.variant | VariantOf(draw));
        mesh.Bind(placeBuffer_, place * sizeof(Place));
        // Billboards face the camera however their object is turned, and bones place a skinned mesh without its object.
        const Matrix4& turn = draw.pose.empty() ? draw.matrix : draw.pose[0];
        // A negative determinant means that the matrix mirrors, as a scale of (-1, 1, 1) does with
        // -1, which reverses the winding of the triangles. The first instance decides for the
        // whole draw, so its instances must all be mirrored alike.
        const bool isMirrored = !(mesh.variant & GlShader::FACES_CAMERA) && glm::determinant(glm::mat3(turn)) < 0;
        for (size_t i = 0; i < passes.size(); ++i) {
            // A negative pass number draws all passes.
            if (draw.pass >= 0 && size_t(draw.pass) != i) continue;
            const GlShader::Pass& pass = passes[i];
            Use(pass, draw.properties, draw.block);
            SetState(pass.state, isMirrored);
            // This has to follow SetState, which sets culling anew for every pass.
            if (draw.material->isDoubleSided) glDisable(GL_CULL_FACE);
            // The pose holds the bones of all instances one after another. With 60 matrices and 3
            // instances, each instance has 20 bones.
            glUniform1i(pass.boneCount, GLint(draw.pose.size()) / count);
            // The mask keeps the index within the 32 entries of lightMasks_.
            glUniform1i(pass.lightMask, lightMasks_[draw.layer & 31]);
            glDrawElementsInstanced(part.mode, part.count, GL_UNSIGNED_INT, reinterpret_cast<const void*>(part.offset),
                                    count);
        }
    }

    // The bits choose which variant of the shader is compiled. A light mask of 0 or 1 means no
    // light or just the first, which needs no loop over lights. A mask of 2 is a single light too,
    // but not the first, so it takes the variant for several.
    int VariantOf(const DrawCommand& draw) const {
        return (draw.pose.empty() ? 0 : GlShader::FOLLOWS_BONES) | (draw.isClipped ? GlShader::IS_CLIPPED : 0) |
               (lightMasks_[draw.layer & 31] > 1 ? GlShader::HAS_SEVERAL_LIGHTS : 0) |
               (draw.receivesShadows && hasShadows_ ? GlShader::RECEIVES_SHADOWS : 0) |
               (draw.isSliced ? GlShader::IS_SLICED : 0);
    }

    // Draws one quad over the copy's own target and leaves target_ alone. The next DrawCommand
    // calls DrawTo(target_) and so returns to the view's surface.
    void Do(const CopyCommand& copy) {
        if (!copy.source || !copy.material || !copy.material->GetShader() || !DrawTo(copy.target)) return;
        const GlMesh& quad = meshes_.Of(Graphics::ScreenQuad());
        const auto& passes = PassesFor(*copy.material, quad.variant);
        quad.Bind(placeBuffer_, 0);
        for (size_t i = 0; i < passes.size(); ++i) {
            if (copy.pass >= 0 && size_t(copy.pass) != i) continue;
            Use(passes[i], copy.properties, {});
            // Only the blending comes from the pass. Depth and culling are overridden, so that
            // neither earlier depths nor the quad's winding can hide the copy.
            SetState({passes[i].state.blend, ShaderPass::Depth::Ignore, ShaderPass::Cull::None}, false);
            glDrawElements(GL_TRIANGLES, quad.parts[0].count, GL_UNSIGNED_INT, nullptr);
        }
    }

    void Do(const SnapshotCommand& snapshot) {
        if (!snapshot.texture || !(snapshot.source.isScreen || snapshot.source.texture)) return;
        GlSurface& source = SurfaceOf(snapshot.source);
        const GLint width = source.Width(), height = source.Height();
        // Framebuffer may resolve samples, which rebinds both the read and the draw framebuffer.
        // It therefore runs before DrawTo, and drawnTo_ is cleared so that DrawTo really binds the
        // destination again.
        const GLuint pixels = source.Framebuffer();
        drawnTo_ = nullptr;
        DrawTo(snapshot.texture.Get());
        glBindFramebuffer(GL_READ_FRAMEBUFFER, pixels);
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }

    void Do(const DiscardCommand& discard) {
        // After this the texture's colors are undefined, so it must be cleared or fully drawn
        // again before anything reads it.
        if (!discard.texture || !DrawTo(discard.texture.Get())) return;
        const GLenum color = GL_COLOR_ATTACHMENT0;
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &color);
    }

    // Copies a depth buffer into the surface that is drawn to.
    static void CopyDepths(GlSurface& from) {
        const GLint width = from.Width(), height = from.Height();
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from.Framebuffer());
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    }

    void SetView(const ViewCommand& view) {
        ViewBlock block = BlockOf(view);
        hasShadows_ = bool(view.shadow.map);
        glBindBuffer(GL_UNIFORM_BUFFER, viewBuffer_);
        glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
        // Turns the layers of each light into the lights of each layer. If light 0 has the culling
        // mask 1 and light 1 has 5, layer 0 gets 3, layer 1 gets 0 and layer 2 gets 2.
        for (size_t layer = 0; layer < lightMasks_.size(); ++layer) {
            lightMasks_[layer] = 0;
            for (size_t i = 0; i < view.lights.size(); ++i)
                if (view.lights[i].cullingMask >> layer & 1) lightMasks_[layer] |= 1 << i;
        }
    }

    // Uploads the matrices of all draws, in the order of the list. There is always at least one, because a CopyCommand
    // binds the first matrix, though it doesn't use it.
    void SetPlaces(const DrawList& list) {
        places_.clear();
        for (const auto& command : list)
            if (auto* draw = std::get_if<DrawCommand>(&command)) {
                places_.push_back(PlaceOf(draw->matrix));
                for (const Matrix4& other : draw->others) places_.push_back(PlaceOf(other));
            }
        if (places_.empty()) places_.emplace_back();
        glBindBuffer(GL_ARRAY_BUFFER, placeBuffer_);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(places_.size() * sizeof(Place)), places_.data(), GL_STREAM_DRAW);
        nextPlace_ = 0;
    }

    // The first request for a variant compiles it. The list is empty if that failed, and then the
    // loops over passes draw nothing.
    const std::vector<GlShader::Pass>& PassesFor(const Material& material, int variant) {
        const Shader& shader = *material.GetShader();
        return shaders_.Of(shader).Passes(shader, variant);
    }

    void SetBones(const std::vector<Matrix4>& pose) {
        BoneBlock block;
        // A pose longer than the block is cut, and only the matrices that are there get uploaded:
        // 20 bones take 960 bytes.
        const size_t count = std::min(pose.size(), block.size());
        std::transform(pose.begin(), pose.begin() + ptrdiff_t(count), block.begin(), PlaceOf);
        glBindBuffer(GL_UNIFORM_BUFFER, boneBuffer_);
        // New memory, because the last draw may still read the old.
        glBufferData(GL_UNIFORM_BUFFER, sizeof block, nullptr, GL_STREAM_DRAW);
        glBufferSubData(GL_UNIFORM_BUFFER, 0, GLsizeiptr(count * sizeof block[0]), &block);
    }

    // Makes later draws go to the target. False when its texture is gone.
    bool DrawTo(const Target& target) {
        if (!target.isScreen && !target.texture) return false;
        GlSurface& surface = SurfaceOf(target);
        // SurfaceOf has already run here, so a screen surface that was just replaced has set
        // drawnTo_ to null and is bound as new.
        if (std::exchange(drawnTo_, &surface) == &surface) return true;
        surface.BeginDrawing();
        // Makes Use bind the textures again: they may have been drawn to, or unbound while the surface was created.
        pass_ = nullptr;
        return true;
    }

    GlSurface& SurfaceOf(const Target& target) {
        if (!target.isScreen) return surfaces_.Of(*target.texture);
        const Screen& screen = Screen::Get();
        int samples = QualitySettings::Get().antiAliasing;
        // The screen's surface is made again when its size or the antialiasing setting no longer
        // fits. Its content is lost then, and references to the old surface end. drawnTo_ may be
        // one of them, hence the reset.
        if (!screen_ || !screen_->Fits(screen.width, screen.height, samples)) {
            screen_ = std::make_unique<GlSurface>(screen.width, screen.height, true, samples);
            drawnTo_ = nullptr;
        }
        return *screen_;
    }

    void Use(const GlShader::Pass& pass, const MaterialPropertyBlock& properties, const MaterialPropertyBlock& block) {
        if (pass_ != &pass) glUseProgram(pass.program);
        // This compares with the previous call, so it must be worked out before the members are
        // overwritten. Uniform values belong to a program and last until they are set again, so an
        // unchanged pass with unchanged blocks needs no work.
        bool same = pass_ == &pass && properties_ == properties.Identity() && block_ == block.Identity();
        pass_ = &pass;
        properties_ = properties.Identity();
        block_ = block.Identity();
        if (same) return;
        for (const GlShader::Uniform& uniform : pass.uniforms) {
            // A value in the draw's own block wins over the one in the material's properties.
            const auto* value = block.Find(uniform.id);
            if (!value) value = properties.Find(uniform.id);
            if (value) Set(uniform, *value);
        }
    }

    // A value whose type doesn't suit the uniform is ignored. Single floats arrive as a Vector4,
    // of which only x is used.
    void Set(const GlShader::Uniform& uniform, const MaterialPropertyBlock::Value& value) {
        if (uniform.type == GL_SAMPLER_2D) {
            if (auto* texture = std::get_if<Ref<Texture>>(&value)) Bind(uniform.unit, texture->Get());
        } else if (auto* matrix = std::get_if<Matrix4>(&value)) {
            if (uniform.type == GL_FLOAT_MAT4) glUniformMatrix4fv(uniform.location, 1, false, &(*matrix)[0][0]);
        } else if (auto* vector = std::get_if<Vector4>(&value)) {
            if (uniform.type == GL_FLOAT_VEC4) glUniform4fv(uniform.location, 1, &vector->x);
            if (uniform.type == GL_FLOAT) glUniform1f(uniform.location, vector->x);
        }
    }

    void Bind(int unit, const Texture* texture) {
        GLuint id = 0;
        bool hasMipmaps = false;
        // The unit is chosen first, because making or updating the texture's copy below binds
        // textures too. Those bindings land in this unit and are replaced at the end.
        glActiveTexture(GL_TEXTURE0 + unit);
        if (auto* picture = dynamic_cast<const Texture2D*>(texture)) {
            id = pictures_.Of(*picture).texture;
            hasMipmaps = true;
        } else if (auto* rendered = dynamic_cast<const RenderTexture*>(texture)) {
            GlSurface* drawnTo = drawnTo_;
            id = surfaces_.Of(*rendered).TextureToRead();
            // Making or resolving the texture's surface may have changed where the next draw goes.
            if (drawnTo) drawnTo->BeginDrawing();
        }
        glBindTexture(GL_TEXTURE_2D, id);
        // Without a texture, 0 has just been bound and there are no settings to apply.
        if (!texture) return;
        bool smooth = texture->filter != FilterMode::Point;
        // Only pictures get mipmaps; a surface has a single level. OpenGL keeps these settings
        // with the texture, so they are passed on at each binding to follow changes of filter and
        // wrap.
        GLint shrunk = !smooth                                   ? GL_NEAREST
                       : !hasMipmaps                             ? GL_LINEAR
                       : texture->filter == FilterMode::Bilinear ? GL_LINEAR_MIPMAP_NEAREST
                                                                 : GL_LINEAR_MIPMAP_LINEAR;
        GLint edge = texture->wrap == WrapMode::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, shrunk);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    }

    static void Switch(GLenum feature, bool on) { on ? glEnable(feature) : glDisable(feature); }

    void SetState(const ShaderPass& state, bool isMirrored) {
        // Alpha blending uses other factors for the alpha channel so that coverage adds up: 0.5
        // drawn over 0.5 gives 0.5 + 0.5 * 0.5 = 0.75. Add and Multiply leave the target's alpha
        // as it was.
        Switch(GL_BLEND, state.blend != ShaderPass::Blend::None);
        if (state.blend == ShaderPass::Blend::Alpha)
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (state.blend == ShaderPass::Blend::Premultiplied) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (state.blend == ShaderPass::Blend::Add) glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        if (state.blend == ShaderPass::Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);

        // OpenGL writes no depths while the depth test is off. A writing pass must therefore set
        // hasDepths_ before the next line, so that its own test is switched on.
        hasDepths_ |= state.depth == ShaderPass::Depth::Write;
        Switch(GL_DEPTH_TEST, state.depth != ShaderPass::Depth::Ignore && hasDepths_);
        glDepthMask(state.depth == ShaderPass::Depth::Write);
        glDepthFunc(GL_LEQUAL);

        Switch(GL_CULL_FACE, state.cull != ShaderPass::Cull::None);
        glCullFace(state.cull == ShaderPass::Cull::Front ? GL_FRONT : GL_BACK);
        // Front faces are wound clockwise, and a mirroring matrix turns them counterclockwise.
        glFrontFace(isMirrored ? GL_CCW : GL_CW);
    }

    // Stretches the screen's surface over the window if the context reports a size, and does
    // nothing otherwise. The window becomes the draw framebuffer, so drawnTo_ no longer holds
    // afterwards.
    void ShowInWindow() {
        auto size = context_->WindowSize();
        if (!size) return;
        GlSurface& screen = SurfaceOf({});
        glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Framebuffer());
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, screen.Width(), screen.Height(), 0, 0, size->first, size->second, GL_COLOR_BUFFER_BIT,
                          GL_LINEAR);
        drawnTo_ = nullptr;
        context_->Show();
    }

    // Members are destroyed in reverse order, so the context, declared first, outlives the OpenGL
    // objects below.
    std::unique_ptr<GlContext> context_;
    GlBuffer viewBuffer_;
    GlBuffer boneBuffer_;
    GlBuffer placeBuffer_;
    GlCopies<Mesh, GlMesh> meshes_;
    GlCopies<Texture2D, GlPicture> pictures_;
    GlCopies<RenderTexture, GlSurface> surfaces_;
    GlCopies<Shader, GlShader> shaders_;
    std::unique_ptr<GlSurface> screen_;

    std::vector<Place> places_;       // reused to save allocations
    size_t nextPlace_ = 0;            // index of the next draw's first place
    Target target_;                   // of the present view
    std::array<int, 32> lightMasks_;  // by layer: a bit for each light that shines on it
    bool hasShadows_ = false;
    bool hasDepths_ = false;  // the depth buffer may hide later draws
    // The present OpenGL state: what hasn't changed isn't set again.
    GlSurface* drawnTo_ = nullptr;
    const GlShader::Pass* pass_ = nullptr;
    const void* properties_ = nullptr;
    const void* block_ = nullptr;
};

}  // namespace

std::unique_ptr<GraphicsDevice> MakeGlDevice(std::unique_ptr<GlContext> context) {
    return std::make_unique<GlDevice>(std::move(context));
}

}  // namespace engine
