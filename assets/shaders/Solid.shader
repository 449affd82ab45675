# The colours of vertices and material, without a picture.
name Framework/Shaders/UpdatedShaders/VertexColorNoTex
name Framework/Shaders/UnlitColorWithColorProperty
---
vec4 Pixel() {
    return color;
}
