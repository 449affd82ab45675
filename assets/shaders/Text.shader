# Letters from the glyph atlas, with an outline. A vertex brings: channel1 the atlas's layer and how far a field reaches
# on it, channel2 dilation and outline width, channel3 the outline's colour.
name Shaders/OptimizedSDFShader
texture _MainTex
---
// A dilation of 1 as a share of a field's reach to both sides.
const float thickness = 0.44;

vec4 Pixel() {
    vec2 right = dFdx(uv), up = dFdy(uv);
    float pixel = sqrt(max(dot(right, right), dot(up, up)));
    float sharpness = channel1.w / pixel;
    vec2 edges = 0.5 - thickness * (channel2.x + vec2(-1, 1) * channel2.y);

    // Small letters are looked at in several places of each pixel.
    int n = int(clamp(ceil(pixel * 1024.0 * 0.6), 1.0, 4.0));
    vec2 covered = vec2(0);
    for (int y = 0; y < n; ++y) {
        for (int x = 0; x < n; ++x) {
            vec2 at = (vec2(x, y) + 0.5) / float(n) - 0.5;
            float field = dot(Sample(_MainTex, uv + at.x * right + at.y * up).rgb, channel1.xyz);
            covered += clamp((field - edges) * sharpness * float(n) + 0.5, 0.0, 1.0);
        }
    }
    covered /= float(n * n);

    float face = color.a * covered.x;
    float outline = channel3.a * (covered.y - covered.x);
    float alpha = face + outline;
    return vec4((color.rgb * face + channel3.rgb * outline) / max(alpha, 0.001), alpha);
}
