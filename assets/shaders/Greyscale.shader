# A picture without its colours.
name Shaders/BrindlemarkGreyscale
use Colors
texture _MainTex
float _Light 1                      # 2 where materials are tinted with mid grey
---
vec4 Pixel() {
    vec4 c = Sample(_MainTex, uv);
    return vec4(vec3(Grey(c.rgb) * _Light), c.a) * color;
}
