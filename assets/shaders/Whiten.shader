# A picture that the vertices' red turns white; their other colours and their alpha don't count.
name Shaders/BrindlemarkUILerpWhite
colors values
texture _MainTex
---
vec4 Pixel() {
    vec4 c = Sample(_MainTex, uv);
    return vec4(mix(c.rgb, vec3(1), color.r), c.a);
}
