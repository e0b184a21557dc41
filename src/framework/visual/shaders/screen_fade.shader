#pragma shader "Hidden/ScreenEffect/ScreenFade"
#pragma queue Overlay
#pragma vector _FadeColor 0 0 0 0
#pragma pass blend=alpha depth=ignore cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(0.0); }
#else
void main() { Pixel = _FadeColor; }
#endif
