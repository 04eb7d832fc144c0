R"(// What all shaders share. An attribute that a mesh does not have reads as (0, 0, 0, 1).
uniform mat4 _Model;
uniform vec4 _View;  // maps world units to the picture: two factors, then two offsets

#ifdef VERTEX
layout(location = 0) in vec4 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 uv0;
layout(location = 4) in vec4 uv1;
layout(location = 5) in vec4 uv2;
layout(location = 6) in vec4 uv3;
layout(location = 7) in vec4 uv4;
layout(location = 8) in vec4 uv5;
layout(location = 9) in vec4 uv6;
layout(location = 10) in vec4 uv7;

vec4 Place(vec2 point) {
    vec4 world = _Model * vec4(point, 0.0, 1.0);
    return vec4(world.xy * _View.xy + _View.zw * world.w, 0.0, world.w);
}

// A picture on a quad in perspective. Each corner has its place in the picture, multiplied by its weight, and the weight.
out vec3 middle;
centroid out vec3 nearest;
out vec2 fromCenter;  // distances along the quad's sides, times the weight: an edge lies at half the weight
void Stretch(vec3 place) {
    middle = nearest = place;
    fromCenter = (vec2(gl_VertexID % 4 / 2, (gl_VertexID + 1) % 4 / 2) - 0.5) * place.z;
}
#else
in vec3 middle;
centroid in vec3 nearest;
in vec2 fromCenter;
// Returns the place in the picture at the pixel's middle. With smoothed edges, that may lie outside of the quad, where the
// texture has another sprite; then returns the nearest place inside.
vec2 FindPlace() {
    bool isOutside = max(abs(fromCenter.x), abs(fromCenter.y)) > 0.499 * middle.z;
    vec3 place = isOutside ? nearest : middle;
    return place.xy / place.z;
}

// Textures and results have premultiplied alpha: halfway between a transparent and a coloured pixel lies the same colour,
// half as strong.
uniform sampler2D _MainTex;
out vec4 result;

// Scripts may give an alpha above 1. It makes translucent parts more opaque, but no brighter.
vec4 Fade(vec4 picture, float alpha) { return picture * clamp(alpha, 0.0, 1.0 / max(picture.a, 0.001)); }
#endif
)"
