#pragma shader "Hidden/ScreenEffect/Bloom"
#pragma texture _MainTex white
#pragma texture _SubTex black
#pragma vector _Param 0.6 0.02 0.58 -0.34
#pragma pass depth=ignore cull=none
#pragma pass depth=ignore cull=none
#pragma pass depth=ignore cull=none
#pragma pass depth=ignore cull=none
#pragma pass depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() {
#if PASS == 0
    vec4 color = texture(_MainTex, UV);
    float light = max(max(color.r, color.g), color.b);
    float shine = light < _Param.x ? light * _Param.y : light * _Param.z + _Param.w;
    // Divided by 3, because the blurred pictures of three sizes are added up.
    Pixel = vec4(color.rgb * (shine / 3.0 / max(light, 0.0001)), color.a);
#elif PASS == 1
    Pixel = Shrunk(_MainTex);
#elif PASS == 2
    Pixel = Blurred(_MainTex, vec2(1.0, 0.0));
#elif PASS == 3
    Pixel = Blurred(_MainTex, vec2(0.0, 1.0));
#else
    Pixel = texture(_MainTex, UV) + vec4(texture(_SubTex, UV).rgb, 0.0);
#endif
}
#endif
