# A ring that fills clockwise from the top, in the colours of vertices and material.
name Shaders/BrindlemarkRadialProgress
use Frame
texture _MainTex
float _Progress
float _InnerCircle 0.37             # radii; 0.5 reaches the quad's edge
float _OuterCircle 0.44
color _ColorFull 1 1 1              # what the colour comes to when the ring is full
float _BgAlphaMultiplier 0.25       # of the part that isn't filled
---
vec4 Pixel() {
    float radius = length(uv - 0.5), pixel = fwidth(uv.y);
    vec2 edges = clamp(vec2(radius - _InnerCircle, _OuterCircle - radius) / pixel + 0.5, 0.0, 1.0);
    float filled = clamp((_Progress - Round(uv)) * 6.2831853 * radius / pixel + 0.5, 0.0, 1.0);
    filled *= step(0.001, _Progress);
    vec4 c = Sample(_MainTex, uv) * mix(color, _ColorFull, clamp(_Progress, 0.0, 1.0));
    return vec4(c.rgb, c.a * edges.x * edges.y * mix(_BgAlphaMultiplier, 1.0, filled));
}
