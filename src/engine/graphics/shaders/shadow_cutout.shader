#pragma shader "Hidden/Shadow Cutout"
// As Hidden/Shadow, for things with holes. It uses the values of their own materials.
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma float _Cutoff 0.5
#pragma pass cull=none

#ifdef VERTEX
void main() {
    PlaceInWorld();
    gl_Position.z = max(gl_Position.z, -gl_Position.w);
}
#else
void main() {
    if ((texture(_MainTex, Placed(UV, _MainTex_Placement)) * _Color * Tint).a < _Cutoff) discard;
    Pixel = vec4(0.0);
}
#endif
