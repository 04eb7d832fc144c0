R"(// One colour all over.
uniform vec4 _Color;
#ifdef VERTEX
void main() { gl_Position = Place(position.xy); }
#else
void main() { result = _Color; }
#endif
)"
