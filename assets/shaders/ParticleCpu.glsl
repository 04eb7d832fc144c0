R"(// Particles whose corners the program computes for each frame.
#ifdef VERTEX
out vec4 tint;
void main() {
    Stretch(vec3(uv0.xy, 1.0));
    tint = color;
    gl_Position = Place(position.xy);
}
#else
in vec4 tint;
void main() { result = Fade(texture(_MainTex, FindPlace()) * vec4(tint.rgb, 1.0), tint.a); }
#endif
)"
