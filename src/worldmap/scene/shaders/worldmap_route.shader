#pragma shader "Worldmap Route"
// Repeats the picture _Param.x times along the route. The part that the troops have left behind, up to _Param.y, is
// fainter.
#pragma queue 2910
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma vector _Param 1 0 0 0
#pragma pass blend=alpha depth=read cull=none

#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() {
    vec4 color = texture(_MainTex, Placed(vec2(UV.x, UV.y * _Param.x), _MainTex_Placement)) * _Color;
    float strength = UV.y < _Param.y ? 0.35 : 1.0;
    Pixel = vec4(Fogged(color.rgb), color.a * strength);
}
#endif
