R"(// The interface: tinted pictures, possibly in perspective, and plain colours (third texture coordinate 0).
#ifdef VERTEX
out vec3 uvq;
out vec4 tint;
void main() {
    uvq = uv0.xyz;
    tint = color;
    gl_Position = vec4(position.xy * _View.xy + _View.zw, 0.0, 1.0);
}
#else
in vec3 uvq;
in vec4 tint;
void main() {
    result = Fade(vec4(tint.rgb, 1.0), tint.a);
    if (uvq.z != 0.0) result *= texture(_MainTex, uvq.xy / uvq.z);
}
#endif
)"
