// What is drawn, frame by frame, as a list that a graphics device goes through and tests read.
#pragma once

#include "engine/graphics/camera.h"
#include "engine/graphics/material.h"
#include "engine/graphics/mesh.h"
#include "engine/graphics/settings.h"

namespace engine {

// Where something is drawn to: a render texture or, without one, the screen.
struct Target {
    base::Ref<RenderTexture> texture;
    bool isScreen = true;

    Target(RenderTexture* texture = nullptr) : texture(texture), isScreen(!texture) {}
    bool operator==(const Target&) const = default;
};

struct LightView {
    base::Vector4 position;  // w is 0 where xyz is the direction towards the light
    base::Color color;
    float range;
    int cullingMask;
    float shadowStrength;
    float shadowBias;
    float shadowNormalBias;
};

// Where one of the lights doesn't reach. The map holds how far it does; it is drawn before the view that uses it.
struct ShadowView {
    base::Ref<RenderTexture> map;  // none: there are no shadows
    base::Matrix4 worldToMap{1};
    int light = -1;
    float strength = 0;
    float bias = 0, normalBias = 0;  // in the world
    float distance = 0;              // from the camera; beyond it there are none
    float softness = 0;              // of the edges, as a part of the map
};

// A camera begins to draw: what follows is seen by it. Without a camera, it lies over the finished picture.
struct ViewCommand {
    static constexpr size_t MOST_LIGHTS = 8;

    base::Ref<const Camera> camera;
    Target target;
    ClearFlags clear;
    base::Color background;
    base::Matrix4 worldToCamera;
    base::Matrix4 projection;
    std::vector<LightView> lights;
    RenderSettings settings;
    ShadowView shadow = {};
    base::Ref<RenderTexture> depths = {};  // of the same size: the target begins with its depths instead of none
};

struct DrawCommand {
    base::Ref<const Mesh> mesh;
    base::Matrix4 matrix{1};
    base::Ref<const Material> material;
    int subMesh = 0;
    int pass = -1;  // all of them
    int layer = 0;
    MaterialPropertyBlock block = {};       // goes before the material's values
    MaterialPropertyBlock properties = {};  // the material's values of that moment
    bool castsShadows = true;
    bool receivesShadows = true;
    bool isClipped = false;                  // by the masks of a canvas, which stand in the block
    std::vector<base::Matrix4> pose = {};    // of a mesh that follows bones: where they put it in the world
    std::vector<base::Matrix4> others = {};  // where the same is drawn again; the pose goes on with theirs
};

// A picture drawn over the whole target; the material knows it as "_MainTex".
struct CopyCommand {
    base::Ref<const Texture> source;
    Target target;
    base::Ref<const Material> material;
    int pass = -1;
    MaterialPropertyBlock properties;
};

// Nobody needs what the texture holds any more.
struct DiscardCommand {
    base::Ref<RenderTexture> texture;
};

using DrawList = std::vector<std::variant<ViewCommand, DrawCommand, CopyCommand, DiscardCommand>>;

class GraphicsDevice {
public:
    virtual ~GraphicsDevice() = default;
    virtual void Draw(const DrawList& list) = 0;
    virtual Image Read(const Target& target) = 0;
};

namespace Graphics {

// Draws the mesh in this frame, for the one camera or for all that see its layer. The list keeps copies of the values,
// so that the block may serve for the next call.
void DrawMesh(DrawCommand draw, const Camera* only = nullptr);

// These are done in the order of the calls. Inside a camera's callbacks they belong to its picture.
void DrawNow(const Mesh& mesh, const base::Matrix4& matrix, const Material& material, int pass = 0);
void Copy(const Texture& source, RenderTexture* target, const Material* material = nullptr, int pass = -1);
void Discard(RenderTexture& texture);
const Mesh& ScreenQuad();  // from -1 to 1: with a shader that leaves it so, it covers the whole picture

// Makes the list of what the scene looks like now and has the device draw it.
void DrawFrame();
const DrawList& LastFrame();

// Without a device nothing is seen, and pictures read as black.
void SetDevice(std::unique_ptr<GraphicsDevice> device);
Image ReadPixels(const Target& target = {});

}  // namespace Graphics

}  // namespace engine
