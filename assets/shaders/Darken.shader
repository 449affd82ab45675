# A picture that is darker on a part of its width and of its height, in texture coordinates.
name Shaders/DarkenedPart
texture _MainTex
float _DarkenDirX                   # 1 switches the darker part on
float _DarkenMinX
float _DarkenMaxX 1
float _DarkenAmountX 0.2
float _DarkenDirY
float _DarkenMinY
float _DarkenMaxY 1
float _DarkenAmountY 0.6
---
float Within(float place, float from, float to) {
    vec2 inside = clamp(vec2(place - from, to - place) / fwidth(place) + 0.5, 0.0, 1.0);
    return inside.x * inside.y;
}

vec4 Pixel() {
    vec4 c = Sample(_MainTex, uv) * color;
    c.rgb *= 1.0 - _DarkenDirX * _DarkenAmountX * Within(uv.x, _DarkenMinX, _DarkenMaxX);
    c.rgb *= 1.0 - _DarkenDirY * _DarkenAmountY * Within(uv.y, _DarkenMinY, _DarkenMaxY);
    return c;
}
