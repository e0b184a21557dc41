#pragma shader "Hidden/ScreenEffect/ColorTwitch"
#pragma texture _MainTex white
#pragma vector _Param 0.5 0.5 0.01 1
#pragma pass depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() {
    vec2 away = UV - _Param.xy;
    float distance = length(away) * 2.0;
    vec2 drift = distance > 0.0001 ? away / distance * 2.0 * pow(distance, _Param.w) * _Param.z : vec2(0.0);
    vec4 color = texture(_MainTex, UV);
    Pixel = vec4(texture(_MainTex, UV + drift).r, color.g, texture(_MainTex, UV - drift).b, color.a);
}
#endif
