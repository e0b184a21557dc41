#pragma shader "Hidden/ScreenEffect/TiltShift"
#pragma texture _MainTex white
#pragma texture _SubTex black
#pragma vector _Param 0 0 0.2 0.5
#pragma pass depth=ignore cull=none
#pragma pass depth=ignore cull=none
#pragma pass depth=ignore cull=none
#pragma pass depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() {
#if PASS == 0
    Pixel = Shrunk(_MainTex);
#elif PASS == 1
    Pixel = Blurred(_MainTex, vec2(1.0, 0.0));
#elif PASS == 2
    Pixel = Blurred(_MainTex, vec2(0.0, 1.0));
#else
    float distance = length(UV * 2.0 - 1.0 - _Param.xy);
    float blur = clamp((distance - _Param.z) / max(_Param.w, 0.0001), 0.0, 1.0);
    Pixel = mix(texture(_MainTex, UV), texture(_SubTex, UV), blur);
#endif
}
#endif
