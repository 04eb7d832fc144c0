R"(// A picture on a quad in perspective.
#ifdef VERTEX
out float alpha;
void main() {
    Stretch(uv0.xyz);
    alpha = color.x;
    gl_Position = Place(position.xy);
}
#else
in float alpha;
void main() { result = Fade(texture(_MainTex, FindPlace()), alpha); }
#endif
)"
