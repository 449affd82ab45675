# A bright band across the middle that fades to both sides, in the colours of vertices and material.
name Framework/Shaders/UpdatedShaders/TransparentColorGradient
float _CenterWidth 1
---
vec4 Pixel() {
    float away = (uv.x - 0.5) * 3.0 / max(_CenterWidth, 0.01);
    return vec4(color.rgb, color.a * exp(-away * away));
}
