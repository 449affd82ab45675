# The colours of vertices and material, without a picture.
name Framework/SolidColor
---
vec4 Pixel() {
    return color;
}
