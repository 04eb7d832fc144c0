R"(// An icon in two layers, each in a colour of its own; the texture says how much of each layer is seen.
uniform vec4 _FgColor;
uniform vec4 _BgColor;
#ifdef VERTEX
out vec4 layers;
out float alpha;
void main() {
    layers = uv0;
    alpha = color.x;
    gl_Position = Place(position.xy);
}
#else
in vec4 layers;
in float alpha;
void main() {
    float front = texture(_MainTex, layers.xy).a * _FgColor.a;
    float back = texture(_MainTex, layers.zw).a * _BgColor.a * (1.0 - front);
    result = Fade(vec4(_FgColor.rgb * front + _BgColor.rgb * back, front + back), alpha);
}
#endif
)"
