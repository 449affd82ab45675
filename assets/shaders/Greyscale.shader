# A picture without its colours.
name Shaders/BrindlemarkGreyscale
use Colors
texture _MainTex
---
vec4 Pixel() {
    vec4 c = Sample(_MainTex, uv);
    return vec4(vec3(Grey(c.rgb)), c.a) * color;
}
