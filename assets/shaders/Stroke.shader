# A stroke along a path: u runs across it, and its two edges are smooth.
name Framework/Stroke
texture _MainTex
---
vec4 Pixel() {
    float inside = min(uv.x, 1.0 - uv.x) / max(fwidth(uv.x), 0.0001);
    return Sample(_MainTex, uv) * vec4(color.rgb, color.a * clamp(inside, 0.0, 1.0));
}
