#pragma shader "Lit"
#pragma queue Solid
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma vector _TintColor 1 1 1 0.1
#pragma pass

#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() {
    vec4 color = texture(_MainTex, Placed(UV, _MainTex_Placement)) * _Color * Tint;
    Pixel = vec4(Fogged(color.rgb * _TintColor.rgb * Light()), 1.0);
}
#endif
