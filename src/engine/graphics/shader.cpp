#include "engine/graphics/shader.h"

#include <sstream>

#include "base/describe.h"
#include "engine/engine.h"

namespace engine {

using namespace base;

namespace {

std::vector<std::string>& BuiltIn() {
    // Made at the first call, so that a global BuiltInShader can add its text whatever the order
    // in which globals are constructed.
    static std::vector<std::string> sources;
    return sources;
}

struct Shaders {
    std::vector<Ref<Shader>> all;
    // How many texts of BuiltIn() this engine has taken so far. Texts are only appended, so the
    // number is enough to go on from.
    size_t builtInAdded = 0;
    std::map<std::string, Ref<Texture>> plainTextures;
};

Shaders& Known() {
    return Current().Service<Shaders>();
}

template <class Value, size_t COUNT>
Value Choose(const std::pair<const char*, Value> (&choices)[COUNT], const std::string& word) {
    for (auto& [name, value] : choices)
        if (word == name) return value;
    // The comparison is exact, so "Alpha" isn't "alpha". An empty word ends here, too.
    throw std::runtime_error("\"" + word + "\" is none of its values");
}

constexpr std::pair<const char*, int> QUEUES[] = {
    {"Background", BACKGROUND}, {"Solid", SOLID}, {"Transparent", TRANSPARENT}, {"Overlay", OVERLAY}};
constexpr std::pair<const char*, ShaderPass::Blend> BLENDS[] = {{"none", ShaderPass::Blend::None},
                                                                {"alpha", ShaderPass::Blend::Alpha},
                                                                {"premultiplied", ShaderPass::Blend::Premultiplied},
                                                                {"add", ShaderPass::Blend::Add},
                                                                {"multiply", ShaderPass::Blend::Multiply}};
constexpr std::pair<const char*, ShaderPass::Depth> DEPTHS[] = {
    {"write", ShaderPass::Depth::Write}, {"read", ShaderPass::Depth::Read}, {"ignore", ShaderPass::Depth::Ignore}};
constexpr std::pair<const char*, ShaderPass::Cull> CULLS[] = {
    {"back", ShaderPass::Cull::Back}, {"front", ShaderPass::Cull::Front}, {"none", ShaderPass::Cull::None}};

std::string ReadWord(std::istream& line) {
    std::string word;
    if (!(line >> word)) throw std::runtime_error("something is missing");
    return word;
}

int ReadQueue(std::istream& line) {
    std::string word = ReadWord(line);
    // "2450" is taken as a number and "Transparent" becomes 3000. A sign isn't a digit, so "-5" is
    // looked up as a name and fails. ReadWord() never returns an empty word, so there is a first
    // character.
    return std::isdigit(uint8_t(word[0])) ? std::atoi(word.c_str()) : Choose(QUEUES, word);
}

ShaderPass ReadPass(std::istream& line) {
    ShaderPass pass;
    for (std::string word; line >> word;) {
        // For "blend=alpha", equals is 5, which gives "blend" and "alpha". Without a "=", it is
        // the length of the word: the key is the whole word and the value is empty. The second min
        // keeps substr from starting beyond the end, where it would throw a message of its own.
        size_t equals = std::min(word.find('='), word.size());
        std::string key = word.substr(0, equals), value = word.substr(std::min(equals + 1, word.size()));
        if (key == "blend")
            pass.blend = Choose(BLENDS, value);
        else if (key == "depth")
            pass.depth = Choose(DEPTHS, value);
        else if (key == "cull")
            pass.cull = Choose(CULLS, value);
        else
            throw std::runtime_error("a pass has no \"" + key + "\"");
    }
    return pass;
}

Vector4 ReadVector(std::istream& line) {
    Vector4 value;
    // Fewer than four numbers are no error: once the line has ended, the other components stay as
    // they were constructed. Lines for a float rely on this.
    line >> value.x >> value.y >> value.z >> value.w;
    return value;
}

Ref<Texture> PlainTexture(const std::string& color) {
    static constexpr std::pair<const char*, uint8_t> SHADES[] = {{"white", 255}, {"black", 0}};
    // Comes before the map is touched, so an unknown colour throws without leaving an entry.
    uint8_t shade = Choose(SHADES, color);
    // A reference into the map, so that the new texture is kept for the next shader that asks for
    // this colour.
    Ref<Texture>& texture = Known().plainTextures[color];
    if (!texture) {
        texture = &Asset::Make<Texture2D>(1, 1, Color32{shade, shade, shade, 255});
        texture->SetName(color);
    }
    return texture;
}

}  // namespace

BuiltInShader::BuiltInShader(const char* source) {
    BuiltIn().push_back(source);
}

Shader* Shader::Find(std::string_view name) {
    // The count goes up before Add() runs, so a built-in text that fails throws once and isn't
    // tried again by the next call.
    Shaders& known = Known();
    while (known.builtInAdded < BuiltIn().size()) Add(BuiltIn()[known.builtInAdded++]);
    for (auto& shader : known.all)
        if (shader && shader->Name() == name) return shader.Get();
    return nullptr;
}

Shader& Shader::Add(std::string source) {
    // Reading the text comes first: if it fails, the shader that has the name so far stays in the
    // list.
    Shader& added = Make<Shader>(std::move(source));
    auto& all = Known().all;
    std::erase_if(all, [&](auto& known) { return !known || known->Name() == added.Name(); });
    all.push_back(&added);
    return added;
}

// The search has to use source_, because the parameter has been moved from. It is a plain text
// search, which also finds "Light()" in a GLSL comment.
Shader::Shader(std::string source) : source_(std::move(source)), isLit_(source_.find("Light()") != std::string::npos) {
    std::istringstream lines(source_);
    int number = 0;
    for (std::string text; std::getline(lines, text);) {
        ++number;
        std::istringstream line(text);
        std::string word, kind;
        if (!(line >> word >> kind) || word != "#pragma") continue;
        try {
            if (kind == "shader") {
                size_t first = text.find('"'), last = text.rfind('"');
                if (first == last) throw std::runtime_error("the name stands between quotation marks");
                SetName(text.substr(first + 1, last - first - 1));
            } else if (kind == "queue") {
                queue_ = ReadQueue(line);
            } else if (kind == "pass") {
                passes_.push_back(ReadPass(line));
            } else {
                std::string name = ReadWord(line);
                if (kind == "texture") {
                    properties_.SetTexture(name, PlainTexture(ReadWord(line)));
                    // A scale of 1 and an offset of 0 show the texture unchanged.
                    properties_.SetVector(PropertyId(name).Placement(), {1, 1, 0, 0});
                    uniforms_.push_back("sampler2D " + name);
                    uniforms_.push_back("vec4 " + PropertyId(name).Placement().Name());
                } else if (kind == "vector") {
                    properties_.SetVector(name, ReadVector(line));
                    uniforms_.push_back("vec4 " + name);
                } else if (kind == "float") {
                    // GetFloat() reads x of a vector, so a float is stored as one.
                    properties_.SetVector(name, ReadVector(line));
                    uniforms_.push_back("float " + name);
                } else if (kind == "matrix") {
                    properties_.SetMatrix(name, Matrix4(1));
                    uniforms_.push_back("mat4 " + name);
                } else {
                    throw std::runtime_error("\"" + kind + "\" is not known");
                }
            }
        } catch (const std::exception& error) {
            // Lines count from 1 in the shader's own text. The name is still empty if the fault
            // comes before the line that sets it.
            throw std::runtime_error("Shader " + Name() + ", line " + std::to_string(number) + ": " + error.what());
        }
    }
    if (Name().empty()) throw std::runtime_error("A shader has no name");
}

DESCRIBE(Shader, "Shader") {
    type.base<Asset>();
    MEMBERS(Find);
    type.property("isSupported", &Shader::IsSupported);
}

}  // namespace engine
