# A picture along a line whose two long edges are smooth.
name Framework/Line
texture _MainTex
---
vec4 Pixel() {
    float inside = min(uv.y, 1.0 - uv.y) / max(fwidth(uv.y), 0.0001);
    return Sample(_MainTex, uv) * vec4(color.rgb, color.a * clamp(inside, 0.0, 1.0));
}
