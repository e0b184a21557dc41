#pragma shader "Canvas Picture"
// For render textures: what cameras have drawn there is already multiplied by its opacity, and light that effects have
// added has none.
#pragma queue Overlay
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma matrix _ClipArea
#pragma texture _ClipShape white
#pragma matrix _ClipSlices
#pragma pass blend=premultiplied depth=read cull=none

#ifdef VERTEX
void main() {
    PlaceInWorld();
    UV = Placed(UV, _MainTex_Placement);
    Tint *= _Color;
}
#else
void main() {
    Pixel = texture(_MainTex, UV) * vec4(Tint.rgb, 1.0) * Tint.a;
#ifdef IS_CLIPPED
    Pixel *= Unmasked(_ClipArea, _ClipShape, _ClipShape_Placement, _ClipSlices);
#endif
}
#endif
