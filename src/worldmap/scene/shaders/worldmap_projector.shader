#pragma shader "Worldmap Projector"
// Projects a picture onto a model from above.
#pragma queue 2920
#pragma texture _MainTex white
#pragma vector _TintColor 1 1 1 0.1
#pragma matrix _Rotation
#pragma vector _ScaleAndOffset 1 1 0.5 0.5
#pragma vector _Model 0 0 0 1
#pragma vector _DepthBias 0 0 0 0
#pragma pass blend=alpha depth=read

#ifdef VERTEX
void main() {
    PlaceInWorld();
    vec2 place = _Model.xz + vec2(_ScaleAndOffset.z - 0.5, 0.5 - _ScaleAndOffset.w);
    UV = mat2(_Rotation) * (Position.xz - place) * _ScaleAndOffset.xy + 0.5;
    gl_Position.z -= _DepthBias.y * gl_Position.w;
}
#else
void main() {
    if (UV != clamp(UV, 0.0, 1.0)) discard;
    vec4 color = texture(_MainTex, UV);
    Pixel = vec4(Fogged(color.rgb * _TintColor.rgb), color.a);
}
#endif
