#pragma shader "Surface"
// What all shaders share. This text is put in front of each of them.

precision highp float;
precision highp int;

layout(std140) uniform View {
    mat4 WorldToClip;
    mat4 ClipToWorld;
    vec4 CameraPosition;
    vec4 AmbientSky;
    vec4 AmbientEquator;
    vec4 AmbientGround;
    vec4 FogColor;
    vec4 Fog;                // mode (0 is none), start, end, density
    vec4 LightPosition[8];   // w is 0 where xyz is the direction towards the light
    vec4 LightColor[8];      // a is its range
    mat4 WorldToShadow;      // to the map's x, y and depth
    vec4 Shadow;             // index of the light (-1 is none), strength, bias, bias along the normal
    vec4 ShadowReach;        // distance from the camera at which shadows end, softness
};
uniform int LightMask;       // a bit for each of the lights that shine on the object

vec2 Placed(vec2 uv, vec4 placement) {
    return uv * placement.xy + placement.zw;
}

#ifdef VERTEX

layout(location = 0) in vec3 VertexPosition;
layout(location = 1) in vec3 VertexNormal;
layout(location = 2) in vec2 VertexUV;
layout(location = 3) in vec4 VertexColor;
out vec3 Position;  // in the world
out vec3 Normal;
out vec2 UV;
out vec4 Tint;

#ifdef FOLLOWS_BONES
layout(location = 4) in vec4 VertexBones;
layout(location = 5) in vec4 VertexBoneWeights;
layout(std140) uniform Bones {
    vec4 BoneRows[768];  // three for each bone
};
uniform int BoneCount;   // of one instance

mat4 PlaceOfVertex() {
    vec4 x = vec4(0.0), y = vec4(0.0), z = vec4(0.0);
    for (int i = 0; i < 4; ++i) {
        int row = (gl_InstanceID * BoneCount + int(VertexBones[i])) * 3;
        x += BoneRows[row] * VertexBoneWeights[i];
        y += BoneRows[row + 1] * VertexBoneWeights[i];
        z += BoneRows[row + 2] * VertexBoneWeights[i];
    }
    return transpose(mat4(x, y, z, vec4(0.0, 0.0, 0.0, 1.0)));
}
#else
layout(location = 7) in vec4 PlaceX;  // the rows of the matrix that leads to the world
layout(location = 8) in vec4 PlaceY;
layout(location = 9) in vec4 PlaceZ;

mat4 PlaceOfVertex() {
    return transpose(mat4(PlaceX, PlaceY, PlaceZ, vec4(0.0, 0.0, 0.0, 1.0)));
}
#endif

#ifdef FACES_CAMERA
layout(location = 6) in vec4 VertexReach;

// The offset that turns a billboard's vertex towards the camera.
vec3 Reach(mat4 place) {
    if (VertexReach.w == 0.0) {
        vec3 right = vec3(WorldToClip[0].x, WorldToClip[1].x, WorldToClip[2].x);
        vec3 up = vec3(WorldToClip[0].y, WorldToClip[1].y, WorldToClip[2].y);
        return normalize(right) * VertexReach.x + normalize(up) * VertexReach.y;
    }
    vec3 side = cross(mat3(place) * VertexReach.xyz, CameraPosition.xyz - Position);
    return side * (VertexReach.w / max(length(side), 0.000001));
}
#endif

void PlaceInWorld() {
    mat4 place = PlaceOfVertex();
    Position = (place * vec4(VertexPosition, 1.0)).xyz;
#ifdef FACES_CAMERA
    Position += Reach(place);
#endif
    // This normal stays perpendicular to the surface whatever the scale, even when the object is scaled flat.
    vec3 x = place[0].xyz, y = place[1].xyz, z = place[2].xyz;
    Normal = mat3(cross(y, z), cross(z, x), cross(x, y)) * VertexNormal * (dot(x, cross(y, z)) < 0.0 ? -1.0 : 1.0);
    UV = VertexUV;
    Tint = VertexColor;
    gl_Position = WorldToClip * vec4(Position, 1.0);
}

// For a quad from -1 to 1: it covers the whole picture.
void PlaceOnScreen(float depth) {
    vec4 place = vec4(VertexPosition.xy, depth, 1.0);
    vec4 world = ClipToWorld * place;
    Position = world.xyz / world.w;
    Normal = vec3(0.0);
    UV = VertexPosition.xy * 0.5 + 0.5;
    Tint = VertexColor;
    gl_Position = place;
}

#else

in vec3 Position;
in vec3 Normal;
in vec2 UV;
in vec4 Tint;
out vec4 Pixel;
uniform highp sampler2DShadow ShadowMap;

// How much light the shadow map lets through at a place, with soft edges: the mean of 3 x 3 lookups around it. Each
// lookup blends 2 x 2 pixels of the map, so four lookups between the right pixels give the same.
float Lit(vec3 place) {
    if (ShadowReach.y == 0.0) return texture(ShadowMap, place);
    vec2 pixel = place.xy / ShadowReach.y - 0.5;
    vec2 part = fract(pixel);
    vec2 before = 2.0 - part, after = 1.0 + part;  // weights of the lookups on either side
    vec2 low = (floor(pixel) - 0.5 + 1.0 / before) * ShadowReach.y;
    vec2 high = (floor(pixel) + 1.5 + part / after) * ShadowReach.y;
    return (texture(ShadowMap, vec3(low, place.z)) * before.x * before.y +
            texture(ShadowMap, vec3(high.x, low.y, place.z)) * after.x * before.y +
            texture(ShadowMap, vec3(low.x, high.y, place.z)) * before.x * after.y +
            texture(ShadowMap, vec3(high, place.z)) * after.x * after.y) / 9.0;
}

// The part of the light that reaches the surface in spite of shadows.
float Unshadowed(vec3 normal, vec3 towards) {
    float left = ShadowReach.x - length(Position - CameraPosition.xyz);
    if (left <= 0.0) return 1.0;
    vec3 place = (WorldToShadow * vec4(Position + normal * Shadow.w + towards * Shadow.z, 1.0)).xyz;
    if (any(lessThan(place, vec3(0.0))) || any(greaterThan(place, vec3(1.0)))) return 1.0;
    return 1.0 - (1.0 - Lit(place)) * Shadow.y * min(left * 10.0 / ShadowReach.x, 1.0);
}

vec3 From(int light, vec3 normal) {
    vec3 towards = LightPosition[light].xyz - Position * LightPosition[light].w;
    float distance = length(towards);
    float near = LightPosition[light].w == 0.0 ? 1.0 : clamp(1.0 - distance / LightColor[light].a, 0.0, 1.0);
    float reaching = max(dot(normal, towards / distance), 0.0) * near * near;
#ifdef RECEIVES_SHADOWS
    if (light == int(Shadow.x) && reaching > 0.0) reaching *= Unshadowed(normal, towards);
#endif
    return LightColor[light].rgb * reaching;
}

vec3 Light() {
    vec3 normal = length(Normal) > 0.0 ? normalize(gl_FrontFacing ? Normal : -Normal) : vec3(0.0);
    vec3 light = mix(AmbientEquator.rgb, normal.y > 0.0 ? AmbientSky.rgb : AmbientGround.rgb, abs(normal.y));
#ifdef HAS_SEVERAL_LIGHTS
    for (int i = 0; (LightMask >> i) != 0; ++i)
        if (((LightMask >> i) & 1) != 0) light += From(i, normal);
#else
    if (LightMask != 0) light += From(0, normal);
#endif
    return light;
}

vec3 Fogged(vec3 color) {
    float distance = length(Position - CameraPosition.xyz);
    float thickness = distance * Fog.w;
    float clear = Fog.x == 0.0   ? 1.0
                  : Fog.x == 1.0 ? (Fog.z - distance) / max(Fog.z - Fog.y, 0.0001)
                  : Fog.x == 2.0 ? exp(-thickness)
                                 : exp(-thickness * thickness);
    return mix(FogColor.rgb, color, clamp(clear, 0.0, 1.0));
}

// The opacity that the masks of a canvas leave at this pixel. `slices`: see ClipArea.
#ifndef IS_SLICED
float Unmasked(mat4 area, sampler2D shape, vec4 shapePlacement, mat4 slices) {
    vec2 place = (area * vec4(Position, 1.0)).xy;
    if (any(lessThan(place, vec2(0.0))) || any(greaterThan(place, vec2(1.0)))) return 0.0;
    return texture(shape, Placed(place, shapePlacement)).a;
}
#else
// The placement of a rectangle's point in the picture that is stretched over it, except for the picture's borders:
// left, below, right and above.
vec4 SliceAt(vec2 place, vec4 borders, vec4 pictureBorders) {
    vec2 low = borders.xy, high = 1.0 - borders.zw, least = vec2(0.00001);
    // Borders that meet leave no middle, also where rounding leaves a gap.
    bvec2 isBefore = lessThan(place, low), isBehind = greaterThan(place, high - least);
    vec2 middle = (1.0 - pictureBorders.xy - pictureBorders.zw) / max(high - low, least);
    vec2 size = mix(middle, pictureBorders.xy / max(low, least), isBefore);
    size = mix(size, pictureBorders.zw / max(borders.zw, least), isBehind);
    return vec4(size, mix(mix(pictureBorders.xy - low * size, vec2(0.0), isBefore), 1.0 - size, isBehind));
}

float Unmasked(mat4 area, sampler2D shape, vec4 shapePlacement, mat4 slices) {
    vec2 inArea = (area * vec4(Position, 1.0)).xy, place = Placed(inArea, slices[0]);
    vec4 slice = SliceAt(place, slices[1], slices[2]);
    vec2 uv = Placed(Placed(place, slice), shapePlacement), size = slice.xy * shapePlacement.xy;
    // Says how much the shape is shrunk here, because neighbouring pixels may lie in another slice.
    float opacity = textureGrad(shape, uv, dFdx(place) * size, dFdy(place) * size).a;
    return inArea == clamp(inArea, 0.0, 1.0) ? opacity : 0.0;
}
#endif

// The mean of the 16 pixels around UV.
vec4 Shrunk(sampler2D picture) {
    vec2 pixel = 1.0 / vec2(textureSize(picture, 0));
    return (texture(picture, UV + pixel * vec2(-1.0, -1.0)) + texture(picture, UV + pixel * vec2(1.0, -1.0)) +
            texture(picture, UV + pixel * vec2(-1.0, 1.0)) + texture(picture, UV + pixel * vec2(1.0, 1.0))) * 0.25;
}

// Blurs over nine pixels in a row. A lookup between two pixels reads both.
vec4 Blurred(sampler2D picture, vec2 direction) {
    vec2 near = direction * 1.384615 / vec2(textureSize(picture, 0));
    vec2 far = direction * 3.230769 / vec2(textureSize(picture, 0));
    return texture(picture, UV) * 0.227027 +
           (texture(picture, UV + near) + texture(picture, UV - near)) * 0.316216 +
           (texture(picture, UV + far) + texture(picture, UV - far)) * 0.070270;
}

#endif
