R"(// Particles that are uploaded once and move by the level's time: each corner knows its particle's whole life.
uniform float _LevelTime;
uniform sampler2D _EasingTex;  // a row for each curve
#ifdef VERTEX
out vec4 tint;

// Goes from the first value to the second along the curve whose row the third names.
float Ease(vec4 value, float t) {
    return value.x + (value.y - value.x) * textureLod(_EasingTex, vec2((t * 2047.0 + 0.5) / 2048.0, value.z), 0.0).a;
}

void main() {
    float start = position.x, duration = position.y, loop = position.z;
    float t = _LevelTime - start;
    if (t >= loop) t = mod(t, loop);  // not before: rounding may turn the very end of the first loop into the second
    t /= duration;
    Stretch(vec3(normal.xy, 1.0));
    tint = vec4(color.rgb, Ease(uv7, t));
    vec2 size = vec2(Ease(uv4, t), Ease(uv5, t)) * normal.zw;
    float angle = Ease(uv6, t);
    vec2 corner = vec2(size.x * cos(angle) - size.y * sin(angle), size.y * cos(angle) + size.x * sin(angle));
    vec2 place = (vec2(Ease(uv2, t), Ease(uv3, t)) + corner) * 0.5 + 0.5;
    gl_Position = Place(mix(mix(uv0.xy, uv0.zw, place.y), mix(uv1.xy, uv1.zw, place.y), place.x));
    if (t > 1.0 || _LevelTime < start) gl_Position = vec4(0.0, 0.0, 0.0, 1.0);  // all corners in one point: draws nothing
}
#else
in vec4 tint;
void main() { result = Fade(texture(_MainTex, FindPlace()) * vec4(tint.rgb, 1.0), tint.a); }
#endif
)"
