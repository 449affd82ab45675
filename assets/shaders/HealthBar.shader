# A unit's health. The vertices' colours hold the share that is left (red), the share before the last blow (green) and
# the opacity; channel1 is the side's colour.
name Shaders/HealthBar
colors values
---
vec4 Pixel() {
    vec2 pixel = fwidth(uv);
    // A dark rim of at least a pixel, equally wide on all sides.
    vec2 rim = pixel * max(1.0, 0.16 / pixel.y);
    vec2 place = (uv - rim) / (1.0 - 2.0 * rim);
    vec2 inside = clamp(min(uv - rim, 1.0 - rim - uv) / pixel + 0.5, 0.0, 1.0);
    vec2 filled = clamp((color.rg - place.x) / pixel.x + 0.5, 0.0, 1.0);

    vec3 side = channel1.rgb * mix(0.78, 1.0, place.y) + 0.22 * smoothstep(0.45, 0.75, place.y);
    vec3 c = mix(vec3(0.2, 0.14, 0.12), vec3(1.0, 0.93, 0.72), filled.y);
    c = mix(c, side, filled.x);
    return vec4(mix(vec3(0.1, 0.06, 0.05), c, inside.x * inside.y), color.a);
}
