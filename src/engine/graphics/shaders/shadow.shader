#pragma shader "Hidden/Shadow"
// What a light sees of the things that throw shadows: only their depths count.
#pragma pass cull=none

#ifdef VERTEX
void main() {
    PlaceInWorld();
    gl_Position.z = max(gl_Position.z, -gl_Position.w);  // keeps what is nearer to the light than the near plane
}
#else
void main() { Pixel = vec4(0.0); }
#endif
