# A picture's outline, filled with the colour of vertices and material.
name Shaders/BrindlemarkColoredSilhouette
texture _MainTex
---
vec4 Pixel() {
    return vec4(color.rgb, color.a * Sample(_MainTex, uv).a);
}
