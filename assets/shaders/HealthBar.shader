# A unit's health. The vertices' colours hold the share that is left (red), the share before the last blow (green) and
# the opacity; channel1 is the side's colour.
name Shaders/HealthBar
colors values
---
vec4 Pixel() {
    vec2 pixel = fwidth(uv);
    // A rim, equally wide on all sides. In a melee bars are a few pixels high, and it has to leave them room.
    vec2 rim = pixel * max(0.7, 0.13 / pixel.y);
    vec2 place = (uv - rim) / (1.0 - 2.0 * rim);
    vec2 inside = clamp(min(uv - rim, 1.0 - rim - uv) / pixel + 0.5, 0.0, 1.0);
    vec2 filled = clamp((color.rg - place.x) / pixel.x + 0.5, 0.0, 1.0);

    vec3 side = channel1.rgb * mix(0.78, 1.0, place.y) + 0.22 * smoothstep(0.45, 0.75, place.y);
    // What was lost still tells the side.
    vec3 c = mix(0.38 * channel1.rgb + 0.07, vec3(1.0, 0.93, 0.72), filled.y);
    c = mix(c, side, filled.x);
    return vec4(mix(vec3(0.2, 0.11, 0.08), c, inside.x * inside.y), color.a);
}
