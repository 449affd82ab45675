# A picture whose mesh has tints, also where the mesh doesn't say so: mid grey leaves it as it is.
name Framework/Shaders/UpdatedShaders/VertexColorTransparentDoubleV2
name Framework/VertexColorUnlitDoubleRenderTexture
colors tints
texture _MainTex
---
vec4 Pixel() {
    return Sample(_MainTex, uv) * color;
}
