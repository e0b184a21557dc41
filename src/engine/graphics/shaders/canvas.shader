#pragma shader "Canvas"
#pragma queue Overlay
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma matrix _ClipArea
#pragma texture _ClipShape white
#pragma matrix _ClipSlices
#pragma pass blend=alpha depth=read cull=none

#ifdef VERTEX
void main() {
    PlaceInWorld();
    UV = Placed(UV, _MainTex_Placement);
    Tint *= _Color;
}
#else
void main() {
    Pixel = texture(_MainTex, UV) * Tint;
#ifdef IS_CLIPPED
    Pixel.a *= Unmasked(_ClipArea, _ClipShape, _ClipShape_Placement, _ClipSlices);
#endif
}
#endif
