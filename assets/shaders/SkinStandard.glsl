R"(// A rectangle of the skin stretched over any quad, corner to corner: each pixel looks up its place between the edges, so
// that the picture goes on without a step where quads share an edge.
#ifdef VERTEX
out float alpha;
flat out vec4 rectangle;  // left, right, bottom, top
flat out vec4 left;       // lower and upper corner
flat out vec4 right;
void main() {
    Stretch(vec3(position.xy, 1.0));
    alpha = color.x;
    rectangle = uv0;
    left = uv1;
    right = uv2;
    gl_Position = Place(position.xy);
}
#else
in float alpha;
flat in vec4 rectangle;
flat in vec4 left;
flat in vec4 right;

float Cross(vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; }

void main() {
    // place = corner + across * s + up * t + twist * s * t, solved for s and t.
    vec2 across = right.xy - left.xy;
    vec2 up = left.zw - left.xy;
    vec2 twist = right.zw - left.zw - across;
    vec2 from = FindPlace() - left.xy;
    float a = Cross(twist, up), b = Cross(across, up) + Cross(from, twist), c = Cross(from, across);

    // This form of the solution holds for parallelograms too, where the square term vanishes: one root is then infinite.
    float root = sqrt(max(b * b - 4.0 * a * c, 0.0));
    float q = -0.5 * (b + (b < 0.0 ? -root : root));
    vec2 t = vec2(q / a, c / q);
    vec2 alongX = across.x + twist.x * t, alongY = across.y + twist.y * t;
    bvec2 byX = greaterThan(abs(alongX), abs(alongY));
    vec2 s = vec2(byX.x ? (from.x - up.x * t.x) / alongX.x : (from.y - up.y * t.x) / alongY.x,
        byX.y ? (from.x - up.x * t.y) / alongX.y : (from.y - up.y * t.y) / alongY.y);

    // Take the solution that lies inside the quad. One that is not a number lies outside.
    vec2 outside = max(abs(s - 0.5), abs(t - 0.5));
    vec2 found = outside.x <= outside.y || !(outside.y < 1e30) ? vec2(s.x, t.x) : vec2(s.y, t.y);
    found = clamp(found, 0.0, 1.0);
    result = Fade(texture(_MainTex, mix(rectangle.xz, rectangle.yw, found)), alpha);
}
#endif
)"
