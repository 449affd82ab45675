# A picture with round corners.
name Framework/Shaders/RoundedTexture
use Frame
texture _MainTex
float _Radius 0.08                  # in shares of the shorter side
---
vec4 Pixel() {
    vec4 c = Sample(_MainTex, uv) * color;
    vec2 place = InFrame(), pixel = fwidth(place);
    vec2 half_ = 0.5 / pixel;
    float radius = _Radius * 2.0 * min(half_.x, half_.y);
    vec2 corner = max(abs(place - 0.5) / pixel - half_ + radius, 0.0);
    return vec4(c.rgb, c.a * clamp(radius - length(corner) + 0.5, 0.0, 1.0));
}
