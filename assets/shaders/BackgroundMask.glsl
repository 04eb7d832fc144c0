R"(// One colour all over.
uniform vec4 _Color;
#ifdef VERTEX
void main() { gl_Position = Place(position.xy); }
#else
void main() { result = Fade(vec4(_Color.rgb, 1.0), _Color.a); }
#endif
)"
