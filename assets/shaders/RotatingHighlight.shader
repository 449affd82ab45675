# A picture whose opacity runs once round its middle.
name Shaders/BrindlemarkRotatingHighlight
use Frame
texture _MainTex
float _StartOpacity 1
float _EndOpacity 1
float _FadeBias                     # above 0 the start reaches further, below 0 the end
float _Phase                        # turns, counter-clockwise from the top
---
vec4 Pixel() {
    float part = fract(Round(InFrame()) + _Phase);
    vec4 c = Sample(_MainTex, uv) * color;
    return vec4(c.rgb, c.a * mix(_StartOpacity, _EndOpacity, pow(part, exp2(_FadeBias))));
}
