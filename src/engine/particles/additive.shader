#pragma shader "Custom/Particles/Additive"
#pragma queue Transparent
#pragma texture _MainTex white
#pragma vector _TintColor 1 1 1 1
#pragma pass blend=add depth=read cull=none

#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() { Pixel = texture(_MainTex, Placed(UV, _MainTex_Placement)) * _TintColor * Tint; }
#endif
