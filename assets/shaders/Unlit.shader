# A picture times the colours of vertices and material: whatever needs nothing special.
name Sprites/Default
name Framework/ColorUnlitTransparent
name Framework/Unlit/ColorUnlitTransparent
name Framework/Shaders/ColorUnlitTransparent
name Framework/Shaders/UpdatedShaders/VertexColorUnlitTransparentV2
name Framework/Shaders/UpdatedShaders/VertexColorTexturedGeometry
name Framework/Shaders/UpdatedShaders/VertexColorUnlitTransparentPremultipliedV2
name Framework/VertexColorUnlitV2PreMultiplied
name Framework/Shaders/UpdatedShaders/TransparentRenderTexture
texture _MainTex
---
vec4 Pixel() {
    return Sample(_MainTex, uv) * color;
}
