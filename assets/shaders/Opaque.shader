# A picture that covers whatever is behind it. For a whole screen, much cheaper than one that lets it through.
name Corbeline/Unlit/ColorUnlit
blend opaque
texture _MainTex
---
vec4 Pixel() {
    return Sample(_MainTex, uv) * color;
}
