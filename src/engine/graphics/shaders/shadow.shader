#pragma shader "Hidden/Shadow"
// What a light sees of the things that cast shadows: only their depths count.
#pragma pass cull=none

#ifdef VERTEX
void main() {
    PlaceInWorld();
    gl_Position.z = max(gl_Position.z, -gl_Position.w);  // whatever stands between the light and the picture counts
}
#else
void main() { Pixel = vec4(0.0); }
#endif
