#pragma shader "Canvas Picture"
// For render textures: what cameras have drawn there is already multiplied by its opacity, and light that effects have
// added has none. So one pass darkens what lies behind the picture, and the next adds the picture.
#pragma queue Overlay
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma matrix _ClipArea
#pragma texture _ClipShape white
#pragma pass blend=alpha depth=read cull=none
#pragma pass blend=add depth=read cull=none

#ifdef VERTEX
void main() {
    PlaceInWorld();
    UV = Placed(UV, _MainTex_Placement);
    Tint *= _Color;
}
#else
void main() {
    vec4 picture = texture(_MainTex, UV);
    float opacity = Tint.a;
#ifdef IS_CLIPPED
    opacity *= Unmasked(_ClipArea, _ClipShape, _ClipShape_Placement);
#endif
#if PASS == 0
    Pixel = vec4(0.0, 0.0, 0.0, picture.a * opacity);
#else
    Pixel = vec4(picture.rgb * Tint.rgb, opacity);
#endif
}
#endif
