R"(// Particles whose corners have been worked out for this frame.
#ifdef VERTEX
centroid out vec2 uv;
out vec4 tint;
void main() {
    uv = uv0.xy;
    tint = color;
    gl_Position = Place(position.xy);
}
#else
centroid in vec2 uv;
in vec4 tint;
void main() { result = Fade(texture(_MainTex, uv) * vec4(tint.rgb, 1.0), tint.a); }
#endif
)"
