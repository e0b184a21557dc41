// How surfaces are drawn. A shader is one GLSL ES 3.00 text, whose #pragma lines say what isn't GLSL:
//
//   #pragma shader "Water"            its name
//   #pragma queue Transparent         Background, Solid (the default), Transparent, Overlay or a number
//   #pragma texture _MainTex white    properties: uniforms of the same name, with the value that a new material has;
//   #pragma vector _Color 1 1 1 1     a texture's is white or black
//   #pragma float _Speed 0.5
//   #pragma matrix _Turn              the identity
//   #pragma pass blend=alpha depth=read cull=none     one line for each pass
//
// The text is compiled twice for each pass: as a vertex shader with VERTEX defined, and as a fragment shader without.
// PASS is the number of the pass. surface.shader, which has what all shaders share, is put in front of the text. All
// .shader files in src are built into the client.
#pragma once

#include "engine/graphics/asset.h"
#include "engine/graphics/properties.h"

namespace engine {

enum RenderQueue { BACKGROUND = 1000, SOLID = 2000, TRANSPARENT = 3000, OVERLAY = 4000 };

struct ShaderPass {
    enum class Blend { None, Alpha, Premultiplied, Add, Multiply } blend = Blend::None;
    enum class Depth { Write, Read, Ignore } depth = Depth::Write;
    enum class Cull { Back, Front, None } cull = Cull::Back;
};

class Shader : public Asset {
public:
    // nullptr when there is none of that name.
    static Shader* Find(std::string_view name);
    // Fails with a message that names the line at fault. Replaces a shader of the same name.
    static Shader& Add(std::string source);

    explicit Shader(std::string source);
    const std::string& Source() const { return source_; }
    const std::vector<ShaderPass>& Passes() const { return passes_; }
    const MaterialPropertyBlock& Properties() const { return properties_; }
    const std::vector<std::string>& Uniforms() const { return uniforms_; }
    int Queue() const { return queue_; }
    bool IsLit() const { return isLit_; }  // its text calls Light()

    // Whether the graphics device can run it. False once the device has failed to compile it; tests set it, too.
    bool IsSupported() const { return supported_; }
    void SetSupported(bool supported) { supported_ = supported; }

private:
    std::string source_;
    std::vector<ShaderPass> passes_;
    MaterialPropertyBlock properties_;
    std::vector<std::string> uniforms_;  // the properties' declarations in GLSL
    int queue_ = SOLID;
    bool isLit_;
    bool supported_ = true;
};

// Adds the text of a shader file that is built into the client.
struct BuiltInShader {
    explicit BuiltInShader(const char* source);
};

}  // namespace engine
