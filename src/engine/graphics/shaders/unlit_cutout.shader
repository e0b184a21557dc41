#pragma shader "Unlit Cutout"
#pragma queue Solid
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma float _Cutoff 0.5
#pragma pass

#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() {
    vec4 color = texture(_MainTex, Placed(UV, _MainTex_Placement)) * _Color * Tint;
    if (color.a < _Cutoff) discard;
    Pixel = vec4(Fogged(color.rgb), 1.0);
}
#endif
