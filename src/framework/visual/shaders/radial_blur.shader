#pragma shader "Hidden/ScreenEffect/RadialBlur"
#pragma texture _MainTex white
#pragma vector _Param 0.5 0.5 0.1 1
#pragma pass depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
const int SAMPLES = 12;

void main() {
    vec2 way = (_Param.w > 0.5 ? _Param.xy - UV : _Param.xy) * _Param.z;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < SAMPLES; ++i) sum += texture(_MainTex, UV + way * (float(i) / float(SAMPLES - 1)));
    Pixel = sum / float(SAMPLES);
}
#endif
