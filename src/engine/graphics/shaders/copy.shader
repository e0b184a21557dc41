#pragma shader "Copy"
#pragma texture _MainTex white
#pragma pass depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() { Pixel = texture(_MainTex, UV); }
#endif
