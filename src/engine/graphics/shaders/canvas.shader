#pragma shader "Canvas"
#pragma queue Overlay
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma float _IsClipped 0
#pragma matrix _ClipArea
#pragma texture _ClipShape white
#pragma pass blend=alpha depth=read cull=none

#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() {
    Pixel = texture(_MainTex, Placed(UV, _MainTex_Placement)) * _Color * Tint;
    if (_IsClipped > 0.0) Pixel.a *= Unmasked(_ClipArea, _ClipShape, _ClipShape_Placement);
}
#endif
