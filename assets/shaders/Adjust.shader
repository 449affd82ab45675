# A picture in other colours.
name Shaders/BrindlemarkCustomColorAdjust
numbers rest
use Colors
use Adjust
texture _MainTex
---
vec4 Pixel() {
    return Adjusted(Sample(_MainTex, uv)) * color;
}
