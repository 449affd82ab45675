# A picture that mid grey leaves as it is, so that a tint can also make it brighter.
name Framework/Shaders/UpdatedShaders/VertexColorTransparentDoubleV2
name Framework/VertexColorUnlitDoubleRenderTexture
texture _MainTex
---
vec4 Pixel() {
    return Sample(_MainTex, uv) * vec4(color.rgb * 2.0, color.a);
}
