// Runes that light up from below. _Progress is how much of them is lit, from 0 to 1.
#pragma shader "Custom/Special/Rune"
#pragma queue Transparent
#pragma texture _MainTex white
#pragma vector _TintColor 1 1 1 1
#pragma float _Progress 1
#pragma pass blend=add depth=read cull=none

#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() {
    const float EDGE = 0.1;
    float lit = clamp((_Progress * (1.0 + EDGE) - UV.y) / EDGE, 0.0, 1.0);
    Pixel = texture(_MainTex, Placed(UV, _MainTex_Placement)) * _TintColor * Tint * lit;
}
#endif
