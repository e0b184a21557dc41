// A shader with values for its properties.
#pragma once

#include "base/json.h"
#include "engine/graphics/shader.h"

namespace engine {

class Material : public Asset, public MaterialPropertyBlock {
public:
    // Begins with the shader's own values for its properties.
    explicit Material(Shader& shader);
    static Material& CopyOf(const Material& other);
    // Reads { "shader": "Lit", "queue": 2500, "properties": { "_Color": [1, 0, 0, 1], "_Shine": 0.5,
    // "_MainTex": {"$asset": "stone", "scale": [2, 2], "offset": [0, 0]} } }. An error's message names the material
    // and the faulty place.
    using TextureFinder = std::function<Texture&(const std::string& path)>;
    static Material& Read(const base::Json& json, const std::string& name, const TextureFinder& findTexture);

    Shader* GetShader() const { return shader_.Get(); }
    void SetShader(Shader& shader);  // keeps the material's values

    // Materials of a lower queue are drawn first. Within a queue from TRANSPARENT on, what is farther is drawn first.
    // The shader's queue is used unless another one is set.
    int Queue() const { return queue_ >= 0 || !shader_ ? queue_ : shader_->Queue(); }
    void SetQueue(int queue) { queue_ = queue; }

    bool isDoubleSided = false;  // drawn from behind, too, whatever the shader says

    base::Color MainColor() const { return GetColor("_Color"); }
    void SetMainColor(const base::Color& color) { SetColor("_Color", color); }
    base::Ref<Texture> MainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(base::Ref<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }
    base::Vector2 MainTextureScale() const { return GetTextureScale("_MainTex"); }
    void SetMainTextureScale(const base::Vector2& scale) { SetTextureScale("_MainTex", scale); }
    base::Vector2 MainTextureOffset() const { return GetTextureOffset("_MainTex"); }
    void SetMainTextureOffset(const base::Vector2& offset) { SetTextureOffset("_MainTex", offset); }

private:
    base::Ref<Shader> shader_;
    int queue_ = -1;
};

}  // namespace engine
