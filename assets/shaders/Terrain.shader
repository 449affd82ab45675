# The ground: one terrain over another where the mask is bright. The mask may go over from one place to another.
name Brindlemark/TerrainTransition
name Shaders/BrindlemarkTerrain
numbers rest
blend opaque
texture _TopTerrain
texture _BottomTerrain
texture _MaskA
texture _MaskB
vector _TopTerrain_ST 1 1 0 0
vector _BottomTerrain_ST 1 1 0 0
vector _MaskA_ST 1 1 0 0
vector _MaskB_ST 1 1 0 0
float _Amount                       # 0: _MaskA, 1: _MaskB
---
vec4 Pixel() {
    vec3 bottom = Sample(_BottomTerrain, uv * _BottomTerrain_ST.xy + _BottomTerrain_ST.zw).rgb;
    vec3 top = Sample(_TopTerrain, uv * _TopTerrain_ST.xy + _TopTerrain_ST.zw).rgb;
    float mask = Sample(_MaskA, uv * _MaskA_ST.xy + _MaskA_ST.zw).r;
    if (_Amount > 0.0) mask = mix(mask, Sample(_MaskB, uv * _MaskB_ST.xy + _MaskB_ST.zw).r, _Amount);

    // The upper one ends like cut turf: a painted edge, lit from above, whose shadow lies on the lower one.
    vec2 rise = vec2(dFdx(mask), dFdy(mask));
    float over = clamp((mask - 0.5) / max(length(rise) * 1.5, 0.02) + 0.5, 0.0, 1.0);
    float above = 0.5 + 0.5 * rise.y / max(length(rise), 0.0001);
    float shadow = smoothstep(0.06, 0.5, mask) * mix(0.22, 0.5, above);
    float light = (1.0 - smoothstep(0.56, 0.94, mask)) * mix(0.3, 0.12, above);
    return vec4(mix(bottom * (1.0 - shadow), top * (1.0 + light), over), 1) * color;
}
