# A picture that brightens what is behind it.
name Shaders/BrindlemarkSpriteBlendAdd
blend add
texture _MainTex
color _ColorTint 1 1 1
---
vec4 Pixel() {
    return Sample(_MainTex, uv) * color * _ColorTint;
}
