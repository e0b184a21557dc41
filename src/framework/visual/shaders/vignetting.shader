#pragma shader "Hidden/ScreenEffect/Vignetting"
#pragma queue Overlay
#pragma vector _Color 0 0 0 0
#pragma vector _Param 0 0 1 1
#pragma pass blend=alpha depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() {
    float distance = length(UV * 2.0 - 1.0 - _Param.xy);
    Pixel = vec4(_Color.rgb, _Color.a * clamp((distance - _Param.z) / max(_Param.w, 0.0001), 0.0, 1.0));
}
#endif
