# A picture that clears up round its middle while it gets ready.
name Shaders/BrindlemarkRadialCooldownIndicator
use Frame
texture _MainTex
float _Progress 1                   # 0 is all dark
float _DarkenAmount 0.6
float _ZeroAngle 90                 # where it begins, in degrees from the right, counter-clockwise
---
vec4 Pixel() {
    vec4 c = Sample(_MainTex, uv) * color;
    vec2 place = InFrame();
    float round_ = fract(Round(place) + (_ZeroAngle - 90.0) / 360.0);
    float away = length(place - 0.5) * 6.2831853 / fwidth(place.y);
    float dark = clamp((round_ - _Progress) * away + 0.5, 0.0, 1.0) * step(_Progress, 0.999);
    return vec4(c.rgb * (1.0 - _DarkenAmount * dark), c.a);
}
