#pragma shader "Sky"
#pragma queue Background
#pragma vector _SkyColor 0.25 0.5 0.85 1
#pragma vector _HorizonColor 0.8 0.88 0.95 1
#pragma vector _GroundColor 0.45 0.45 0.42 1
#pragma pass depth=read cull=none

#ifdef VERTEX
void main() { PlaceOnScreen(1.0); }
#else
void main() {
    float height = normalize(Position - CameraPosition.xyz).y;
    vec4 far = height > 0.0 ? _SkyColor : _GroundColor;
    Pixel = mix(_HorizonColor, far, 1.0 - exp(-abs(height) * 5.0));
}
#endif
