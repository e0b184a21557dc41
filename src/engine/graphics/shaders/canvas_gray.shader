#pragma shader "Canvas Gray"
#pragma queue Overlay
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma float _Opaque 0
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
    vec4 picture = texture(_MainTex, UV);
    picture.a = max(picture.a, _Opaque);
    Pixel = picture * Tint;
    Pixel.rgb = vec3(dot(Pixel.rgb, vec3(0.299, 0.587, 0.114)));
#ifdef IS_CLIPPED
    Pixel.a *= Unmasked(_ClipArea, _ClipShape, _ClipShape_Placement, _ClipSlices);
#endif
}
#endif
