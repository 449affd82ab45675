# The colours of vertices and material, without a picture.
name Framework/Shaders/UpdatedShaders/VertexColorNoTex
---
vec4 Pixel() {
    return color;
}
