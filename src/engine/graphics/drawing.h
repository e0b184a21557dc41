// What is drawn in a frame, as a list of commands that a graphics device executes and tests read.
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

// The shadows that one of a view's lights throws. The shadow map holds how far that light reaches; it is drawn before
// the view that uses it.
struct ShadowView {
    base::Ref<RenderTexture> map;  // nullptr: there are no shadows
    base::Matrix4 worldToMap{1};
    int light = -1;
    float strength = 0;
    float bias = 0, normalBias = 0;  // in units of the world
    float distance = 0;              // from the camera; there are no shadows beyond it
    float softness = 0;              // size of a pixel as a fraction of the map, for soft edges; 0 for hard ones
};

// Begins a picture: the draws that follow belong to it. `camera` is nullptr for shadow maps, and for the user interface
// that is drawn over the pictures of all cameras.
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
    // A texture of the target's size. Its depth buffer is copied into the target, which isn't cleared then.
    base::Ref<RenderTexture> depths = {};
};

struct DrawCommand {
    base::Ref<const Mesh> mesh;
    base::Matrix4 matrix{1};
    base::Ref<const Material> material;
    int subMesh = 0;
    int pass = -1;  // -1: all passes
    int layer = 0;
    MaterialPropertyBlock block = {};       // overrides the material's values
    MaterialPropertyBlock properties = {};  // the material's values when the draw was added
    bool castsShadows = true;
    bool receivesShadows = true;
    bool isClipped = false;                  // by the masks of a canvas; the block says where
    bool isSliced = false;                   // the mask's shape has borders that aren't stretched
    std::vector<base::Matrix4> pose = {};    // for each bone, the matrix from the mesh to the world
    std::vector<base::Matrix4> others = {};  // matrices of further instances; their bones follow in `pose`
};

// A picture drawn over the whole target; the material knows it as "_MainTex".
struct CopyCommand {
    base::Ref<const Texture> source;
    Target target;
    base::Ref<const Material> material;
    int pass = -1;
    MaterialPropertyBlock properties;
};

// Copies a picture, also that on the screen, into a texture of the same size without a depth buffer.
struct SnapshotCommand {
    Target source;
    base::Ref<RenderTexture> texture;
};

// The texture's content isn't needed any more.
struct DiscardCommand {
    base::Ref<RenderTexture> texture;
};

using DrawList = std::vector<std::variant<ViewCommand, DrawCommand, CopyCommand, SnapshotCommand, DiscardCommand>>;

class GraphicsDevice {
public:
    virtual ~GraphicsDevice() = default;
    virtual void Draw(const DrawList& list) = 0;
    virtual Image Read(const Target& target) = 0;
};

namespace Graphics {

// Draws the mesh in this frame for the cameras that see its layer: for all or, if `only` isn't null, just for that one.
// The values of the material and of `draw.block` are copied, so the caller may set others for the next call.
void DrawMesh(DrawCommand draw, const Camera* only = nullptr);

// These calls are executed in their order. Inside the callbacks of a camera, DrawNow draws into its picture.
void DrawNow(const Mesh& mesh, const base::Matrix4& matrix, const Material& material, int pass = 0);
void Copy(const Texture& source, RenderTexture* target, const Material* material = nullptr, int pass = -1);
void Discard(RenderTexture& texture);
const Mesh& ScreenQuad();  // from -1 to 1: covers the whole picture when the shader doesn't move it

// Makes the list of draw commands for the scene as it is now, and has the device draw it.
void DrawFrame();
const DrawList& LastFrame();

// Without a device nothing is seen, and pictures read as black.
void SetDevice(std::unique_ptr<GraphicsDevice> device);
Image ReadPixels(const Target& target = {});

}  // namespace Graphics

}  // namespace engine
