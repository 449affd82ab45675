# A picture times the colours of vertices and material: whatever needs nothing special.
name Framework/ColorUnlitTransparent
name Sprites/Default
texture _MainTex
---
vec4 Pixel() {
    return Sample(_MainTex, uv) * color;
}
