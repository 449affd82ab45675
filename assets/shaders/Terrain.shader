# The ground: one terrain over another where the mask is bright. The mask may go over from one place to another.
name Brindlemark/TerrainTransition
name Shaders/BrindlemarkTerrain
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
    return vec4(mix(bottom, top, mask), 1) * color;
}
