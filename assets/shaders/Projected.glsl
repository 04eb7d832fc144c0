R"(// A picture on a quad in perspective: each corner has its place in the picture times its weight, and the weight.
#ifdef VERTEX
centroid out vec3 uvq;
out float alpha;
void main() {
    uvq = uv0.xyz;
    alpha = color.x;
    gl_Position = Place(position.xy);
}
#else
centroid in vec3 uvq;
in float alpha;
void main() {
    result = Fade(texture(_MainTex, uvq.xy / uvq.z), alpha);
}
#endif
)"
