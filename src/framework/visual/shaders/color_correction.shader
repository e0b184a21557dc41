#pragma shader "Hidden/ScreenEffect/ColorCorrection"
#pragma texture _MainTex white
#pragma vector _Overlay 0 0 0 0
#pragma vector _Grayscale 0.3 0.59 0.11 0
#pragma pass depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() {
    vec4 color = texture(_MainTex, UV);
    Pixel = vec4(mix(color.rgb, _Overlay.rgb * dot(color.rgb, _Grayscale.rgb), _Overlay.a), color.a);
}
#endif
