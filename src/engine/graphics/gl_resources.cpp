/*
 * Makes the OpenGL counterparts of meshes, pictures, render targets and shaders. Mesh and picture
 * copies note the version of their source, so that a stale copy can be told from a current one. A
 * surface with antialiasing is drawn to in one framebuffer and resolved into its texture when
 * somebody asks to read it. Shader variants are compiled on first request and then kept. The code
 * needs a current context and changes bindings as it goes, so a caller that remembers bindings has
 * to restore them.
 */
#include "engine/graphics/gl_resources.h"

#include "base/log.h"
#include "engine/graphics/shadows.h"

namespace engine {

using namespace base;

namespace {

struct Vertex {
    Vector3 position;
    Vector3 normal;
    Vector2 uv;
    Color32 color;
    std::array<uint8_t, 4> bones;
    Vector4 boneWeights;
};

// Records the layout in the bound vertex array, for the buffer that is bound to GL_ARRAY_BUFFER at
// that moment. The position in the table is the attribute's number in the shader. Colors are
// normalized, so 255 arrives as 1.0, while bone indices aren't, so 7 arrives as 7.0.
void DescribeVertex() {
    struct Attribute {
        GLint size;
        GLenum type;
        GLboolean normalized;
        size_t offset;
    };
    static constexpr Attribute ATTRIBUTES[] = {{3, GL_FLOAT, false, offsetof(Vertex, position)},
                                               {3, GL_FLOAT, false, offsetof(Vertex, normal)},
                                               {2, GL_FLOAT, false, offsetof(Vertex, uv)},
                                               {4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color)},
                                               {4, GL_UNSIGNED_BYTE, false, offsetof(Vertex, bones)},
                                               {4, GL_FLOAT, false, offsetof(Vertex, boneWeights)}};
    for (GLuint i = 0; i < std::size(ATTRIBUTES); ++i) {
        const Attribute& at = ATTRIBUTES[i];
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, at.size, at.type, at.normalized, sizeof(Vertex),
                              reinterpret_cast<const void*>(at.offset));
    }
}

// The vertex attributes with the rows of the matrix that places an instance in the world.
constexpr GLuint FIRST_PLACE_ROW = 7, PLACE_ROWS = 3;

template <class T>
void Fill(GLenum kind, const std::vector<T>& data) {
    glBufferData(kind, GLsizeiptr(data.size() * sizeof(T)), data.data(), GL_STATIC_DRAW);
}

}  // namespace

GlMesh::GlMesh(const Mesh& mesh)
    : version(mesh.Version()),
      variant(mesh.Data().billboardOffsets.empty() ? GlShader::PLAIN : GlShader::FACES_CAMERA),
      array(MadeBy<glGenVertexArrays>()),
      vertices(MadeBy<glGenBuffers>()),
      indices(MadeBy<glGenBuffers>()) {
    const MeshData& data = mesh.Data();
    std::vector<Vertex> corners(data.vertices.size());
    // Lists that a mesh leaves empty get defaults, white in the case of colors, so that one vertex
    // layout serves all meshes. A list that isn't empty needs an entry for every vertex.
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = {data.vertices[i],
                      data.normals.empty() ? Vector3() : data.normals[i],
                      data.uvs.empty() ? Vector2() : data.uvs[i],
                      data.colors.empty() ? Color32{255, 255, 255, 255} : data.colors[i],
                      data.bones.empty() ? std::array<uint8_t, 4>{} : data.bones[i],
                      data.bones.empty() ? Vector4() : data.boneWeights[i]};
    std::vector<uint32_t> all;
    for (const SubMesh& part : data.subMeshes) {
        // All parts share one index buffer. The offset is taken before the part's indices are
        // appended, and counts bytes: after a first part of 6 indices, the second begins at 24.
        parts.push_back({GLenum(part.topology == Topology::Lines ? GL_LINES : GL_TRIANGLES),
                         GLsizei(part.indices.size()), all.size() * sizeof(uint32_t)});
        all.insert(all.end(), part.indices.begin(), part.indices.end());
    }

    // The vertex array must be bound first, because it records the index buffer and the attribute
    // pointers set below.
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    Fill(GL_ARRAY_BUFFER, corners);
    static constexpr GLuint BILLBOARD_OFFSET = 6;
    if (!data.billboardOffsets.empty()) {
        billboardOffsets = GlBuffer(MadeBy<glGenBuffers>());
        glBindBuffer(GL_ARRAY_BUFFER, billboardOffsets);
        Fill(GL_ARRAY_BUFFER, data.billboardOffsets);
        glEnableVertexAttribArray(BILLBOARD_OFFSET);
        glVertexAttribPointer(BILLBOARD_OFFSET, 4, GL_FLOAT, false, 0, nullptr);
        // DescribeVertex takes its pointers from the bound buffer, so the corners must be bound
        // again after the offsets.
        glBindBuffer(GL_ARRAY_BUFFER, vertices);
    }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    Fill(GL_ELEMENT_ARRAY_BUFFER, all);
    DescribeVertex();
    // A divisor of 1 moves these attributes on once for each instance instead of each vertex.
    // Their pointers are missing until Bind sets them.
    for (GLuint row = FIRST_PLACE_ROW; row < FIRST_PLACE_ROW + PLACE_ROWS; ++row) {
        glEnableVertexAttribArray(row);
        glVertexAttribDivisor(row, 1);
    }
    mesh.Uploaded();
}

// Points the three matrix rows at the first place of a draw, since OpenGL ES 3.0 has no draw call
// that starts at a later instance. For place 4 the offset is 192, so the rows start at 192, 208
// and 224, and the next instance follows 48 bytes on.
void GlMesh::Bind(GLuint places, size_t offset) const {
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, places);
    for (GLuint row = 0; row < PLACE_ROWS; ++row)
        glVertexAttribPointer(FIRST_PLACE_ROW + row, 4, GL_FLOAT, false, PLACE_ROWS * sizeof(Vector4),
                              reinterpret_cast<const void*>(offset + row * sizeof(Vector4)));
}

GlPicture::GlPicture(const Texture2D& texture)
    : version(texture.Version()), halvings(HalvingsOf(texture)), texture(MadeBy<glGenTextures>()) {
    Image smaller;
    const Image* image = &texture.Pixels();
    // Each round shrinks the previous result. The picture's own pixels stay untouched, as only the
    // pointer moves to the smaller image.
    for (int i = 0; i < halvings; ++i) {
        smaller = Halved(*image);
        image = &smaller;
    }
    glBindTexture(GL_TEXTURE_2D, this->texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, image->width, image->height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 image->pixels.data());
    glGenerateMipmap(GL_TEXTURE_2D);
    // The whole picture has just been uploaded, so the changes noted until now are dropped.
    texture.TakeChangedRows();
}

// A new letter in a font's atlas changes some rows of millions of pixels.
bool GlPicture::UploadChanges(const Texture2D& texture) {
    constexpr int LEVELS = 6, ROWS = 1 << LEVELS;  // so many rows become a single one in the last mipmap made here
    const Image& image = texture.Pixels();
    auto [begin, end] = texture.TakeChangedRows();
    // The result false means that nothing was uploaded and the picture needs a full copy. The
    // changed rows have been taken by then. Rows of a picture that was halved don't match those of
    // its copy, and a change of more than a quarter isn't handled in parts.
    if (begin == end || end - begin > image.height / 4 || halvings > 0) return false;
    // Both sides must be multiples of 64, so that they can be halved six times without a
    // remainder.
    if (image.width % ROWS != 0 || image.height % ROWS != 0) return false;
    // Widens the range to whole groups of 64 rows, so that no pixel of a mipmap mixes new rows
    // with rows left out. Rows 70 to 130 become 64 to 192. As the height is a multiple of 64, the
    // end can't pass it.
    begin = begin / ROWS * ROWS;
    end = (end + ROWS - 1) / ROWS * ROWS;
    Image part(image.width, end - begin);
    std::copy_n(&image.pixels[size_t(begin) * size_t(image.width)], part.pixels.size(), part.pixels.begin());
    glBindTexture(GL_TEXTURE_2D, this->texture);
    for (int level = 0; level <= LEVELS; ++level) {
        if (level > 0) part = Halved(part);
        // The first row halves with each level as the part does: a range of 64 to 192 is 128 rows
        // from row 64 in level 0, and 2 rows from row 1 in level 6.
        glTexSubImage2D(GL_TEXTURE_2D, level, 0, begin >> level, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        part.pixels.data());
    }
    // The device makes the other mipmaps, which are tiny.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, LEVELS);
    glGenerateMipmap(GL_TEXTURE_2D);
    // Shaders would otherwise treat level 6 as the full picture.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, 0);
    version = texture.Version();
    return true;
}

// A shadow map holds depths alone. Other textures get antialiasing only if they have a depth
// buffer.
GlSurface::GlSurface(const RenderTexture& texture)
    : GlSurface(dynamic_cast<const ShadowMap*>(&texture)
                    ? OfDepths(texture.Width(), texture.Height())
                    : GlSurface(texture.Width(), texture.Height(), texture.DepthBits() > 0,
                                texture.DepthBits() > 0 ? QualitySettings::Get().antiAliasing : 0)) {}

// A surface that holds only depths. Shaders read it through a sampler2DShadow: it compares a given depth with the
// pixels around a point, and returns the share of them (0 to 1) that aren't nearer.
GlSurface GlSurface::OfDepths(int width, int height) {
    GlSurface surface;
    surface.width_ = width;
    surface.height_ = height;
    surface.texture_ = GlTexture(MadeBy<glGenTextures>());
    glBindTexture(GL_TEXTURE_2D, surface.texture_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, width, height);
    for (auto [parameter, value] : {std::pair{GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE},
                                    {GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL},
                                    {GL_TEXTURE_MIN_FILTER, GL_LINEAR},
                                    {GL_TEXTURE_MAG_FILTER, GL_LINEAR},
                                    {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
                                    {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE}})
        glTexParameteri(GL_TEXTURE_2D, GLenum(parameter), value);
    surface.framebuffer_ = GlFramebuffer(MadeBy<glGenFramebuffers>());
    glBindFramebuffer(GL_FRAMEBUFFER, surface.framebuffer_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, surface.texture_, 0);
    return surface;
}

// With more than one sample there are two framebuffers: drawing goes to one made of renderbuffers,
// and Resolve copies its colors into the texture of the other. Otherwise drawing goes straight
// into the texture.
GlSurface::GlSurface(int width, int height, bool hasDepth, int samples)
    : width_(width), height_(height), samples_(samples), texture_(MadeBy<glGenTextures>()) {
    glBindTexture(GL_TEXTURE_2D, texture_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);

    GLint most = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    // Only the local number is capped. If 8 samples are asked for and the device offers 4, the
    // buffers get 4 while samples_ stays 8.
    samples = std::min(samples, most);
    auto attachDepth = [&] {
        if (!hasDepth) return;
        depth_ = GlRenderbuffer(MadeBy<glGenRenderbuffers>());
        glBindRenderbuffer(GL_RENDERBUFFER, depth_);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, sampled_ ? samples : 0, GL_DEPTH_COMPONENT24, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth_);
    };

    framebuffer_ = GlFramebuffer(MadeBy<glGenFramebuffers>());
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture_, 0);
    if (samples > 1) {
        sampled_ = GlFramebuffer(MadeBy<glGenFramebuffers>());
        glBindFramebuffer(GL_FRAMEBUFFER, sampled_);
        sampledColor_ = GlRenderbuffer(MadeBy<glGenRenderbuffers>());
        glBindRenderbuffer(GL_RENDERBUFFER, sampledColor_);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, sampledColor_);
    }
    // The depth buffer joins the framebuffer that is bound now, the one for drawing. Its sample
    // count must equal that of the color attachment, so this waits until sampled_ is decided.
    attachDepth();
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw std::runtime_error("The graphics device can't draw into a picture of " + std::to_string(width) + " x " +
                                 std::to_string(height));
    BeginDrawing();
    // New storage has undefined content, so it is cleared. The depth mask must be on for that to
    // reach the depths.
    glClearColor(0, 0, 0, 0);
    glDepthMask(true);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void GlSurface::BeginDrawing() {
    glBindFramebuffer(GL_FRAMEBUFFER, sampled_ ? sampled_ : framebuffer_);
    glViewport(0, 0, width_, height_);
    // Whoever begins to draw is assumed to change the samples, so the next read resolves them.
    isUnresolved_ = sampled_ != 0;
}

void GlSurface::Resolve() {
    // Resetting the flag makes further reads free until drawing begins again. The copy leaves
    // other framebuffers bound, so BeginDrawing must be called before more is drawn.
    if (!std::exchange(isUnresolved_, false)) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, sampled_);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer_);
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

GLuint GlSurface::Framebuffer() {
    Resolve();
    return framebuffer_;
}

GLuint GlSurface::TextureToRead() {
    Resolve();
    return texture_;
}

namespace {

// Serves shaders and programs alike, as their OpenGL functions have the same signatures. The
// length includes the closing null character; at least one character is kept, so an empty log
// gives an empty text.
std::string TextOf(GLuint object, decltype(&glGetShaderiv) measure, decltype(&glGetShaderInfoLog) read) {
    GLint length = 0;
    measure(object, GL_INFO_LOG_LENGTH, &length);
    std::string text(size_t(std::max(length, 1)), '\0');
    read(object, length, nullptr, text.data());
    return text.c_str();
}

void Compile(GLuint program, GLenum stage, const Shader& shader, size_t pass, int variant) {
    // The version must be the first line of the source. The defines come next, so that both the
    // shared code and the shader's own can test them.
    std::string text = "#version 300 es\n#define PASS " + std::to_string(pass) + "\n";
    if (stage == GL_VERTEX_SHADER) text += "#define VERTEX\n";
    for (auto [bit, name] : {std::pair{GlShader::FOLLOWS_BONES, "FOLLOWS_BONES"},
                             {GlShader::FACES_CAMERA, "FACES_CAMERA"},
                             {GlShader::IS_CLIPPED, "IS_CLIPPED"},
                             {GlShader::HAS_SEVERAL_LIGHTS, "HAS_SEVERAL_LIGHTS"},
                             {GlShader::RECEIVES_SHADOWS, "RECEIVES_SHADOWS"},
                             {GlShader::IS_SLICED, "IS_SLICED"}})
        if (variant & bit) text += std::string("#define ") + name + "\n";
    text += "#line 1\n" + Shader::Find("Surface")->Source();
    for (const std::string& uniform : shader.Uniforms()) text += "uniform " + uniform + ";\n";
    // Line numbers start again here, so that an error message names the line in the shader's own
    // source.
    text += "#line 1\n" + shader.Source();

    GLuint compiled = glCreateShader(stage);
    const char* source = text.c_str();
    glShaderSource(compiled, 1, &source, nullptr);
    glCompileShader(compiled);
    glAttachShader(program, compiled);
    // The program still holds the attached shader, so its status and log can be read below, and an
    // exception leaves nothing behind.
    glDeleteShader(compiled);  // it is freed together with the program
    GLint good = 0;
    glGetShaderiv(compiled, GL_COMPILE_STATUS, &good);
    if (!good) throw std::runtime_error(TextOf(compiled, glGetShaderiv, glGetShaderInfoLog));
}

std::vector<GlShader::Uniform> UniformsOf(GLuint program) {
    GLint count = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    std::vector<GlShader::Uniform> uniforms;
    int units = 0;
    for (GLint i = 0; i < count; ++i) {
        char name[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(program, i, sizeof name, nullptr, &size, &type, name);
        GLint location = glGetUniformLocation(program, name);
        // Uniforms inside blocks have no location, and those the engine sets itself have no
        // leading underscore.
        if (location < 0 || name[0] != '_') continue;  // not a material's property
        // Samplers get the units 0, 1, 2 and so on in the order in which they are found. The unit
        // is stored in the program once, so its program must be in use; drawing then only binds
        // textures.
        int unit = type == GL_SAMPLER_2D ? units++ : -1;
        if (unit >= 0) glUniform1i(location, unit);
        uniforms.push_back({name, location, unit, type});
    }
    return uniforms;
}

GlShader::Pass MakePass(const Shader& shader, size_t number, int variant) {
    GlShader::Pass pass;
    pass.program = GlProgram(glCreateProgram());
    pass.state = shader.Passes()[number];
    Compile(pass.program, GL_VERTEX_SHADER, shader, number, variant);
    Compile(pass.program, GL_FRAGMENT_SHADER, shader, number, variant);
    glLinkProgram(pass.program);
    GLint good = 0;
    glGetProgramiv(pass.program, GL_LINK_STATUS, &good);
    if (!good) throw std::runtime_error(TextOf(pass.program, glGetProgramiv, glGetProgramInfoLog));

    // glUniform1i writes to the program in use. Uniforms that a shader lacks have the location -1,
    // which OpenGL ignores, so they need no check.
    glUseProgram(pass.program);
    if (GLuint view = glGetUniformBlockIndex(pass.program, "View"); view != GL_INVALID_INDEX)
        glUniformBlockBinding(pass.program, view, 0);
    if (GLuint bones = glGetUniformBlockIndex(pass.program, "Bones"); bones != GL_INVALID_INDEX)
        glUniformBlockBinding(pass.program, bones, 1);
    pass.boneCount = glGetUniformLocation(pass.program, "BoneCount");
    pass.lightMask = glGetUniformLocation(pass.program, "LightMask");
    glUniform1i(glGetUniformLocation(pass.program, "ShadowMap"), GlShader::SHADOW_UNIT);
    pass.uniforms = UniformsOf(pass.program);
    return pass;
}

}  // namespace

const std::vector<GlShader::Pass>& GlShader::Passes(const Shader& shader, int variant) {
    // An unlit shader looks the same with or without these bits. Dropping them lets such requests
    // share one variant instead of compiling copies.
    if (!shader.IsLit()) variant &= ~(HAS_SEVERAL_LIGHTS | RECEIVES_SHADOWS);
    auto& known = variants_[size_t(variant)];
    if (known) return *known;
    // The entry exists before anything is compiled. If compiling fails, it stays as an empty list,
    // so the error is logged once for the variant and not at every draw.
    std::vector<Pass>& passes = known.emplace();
    try {
        for (size_t i = 0; i < shader.Passes().size(); ++i) passes.push_back(MakePass(shader, i, variant));
    } catch (const std::exception& error) {
        log::Error("Shader " + shader.Name() + ": " + error.what());
        const_cast<Shader&>(shader).SetSupported(false);
        // Passes made before the failure go too, so that a shader is never drawn in part.
        passes.clear();
    }
    return passes;
}

}  // namespace engine
