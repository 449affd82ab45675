# A picture times the colours of vertices and material: whatever needs nothing special.
name Sprites/Default
name Framework/ColorUnlitTransparent
name Framework/Unlit/ColorUnlitTransparent
name Framework/Shaders/ColorUnlitTransparent
name Framework/Shaders/UpdatedShaders/VertexColorUnlitTransparentV2
texture _MainTex
---
vec4 Pixel() {
    return Sample(_MainTex, uv) * color;
}
