#pragma shader "Hidden/ScreenEffect/InvertColor"
#pragma texture _MainTex white
#pragma vector _Grayscale 0.3 0.59 0.11 0
#pragma pass depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() {
    vec4 color = texture(_MainTex, UV);
    vec3 source = mix(color.rgb, vec3(dot(color.rgb, _Grayscale.rgb)), _Grayscale.a);
    Pixel = vec4(1.0 - source, color.a);
}
#endif
