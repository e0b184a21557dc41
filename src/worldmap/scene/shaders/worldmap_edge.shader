#pragma shader "Worldmap Edge"
// Strips along the sides of cells. The texture holds the style of the border, the vertex colours show its owner.
#pragma queue 2900
#pragma texture _MainTex white
#pragma vector _Color 1 1 1 1
#pragma pass blend=alpha depth=read cull=none

#ifdef VERTEX
void main() { PlaceInWorld(); }
#else
void main() {
    vec4 color = texture(_MainTex, UV) * _Color;
    Pixel = vec4(Fogged(color.rgb * Tint.rgb), color.a);
}
#endif
