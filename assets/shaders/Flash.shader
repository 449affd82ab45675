# A picture that a band of light crosses.
name Shaders/BrindlemarkDirectionalFlash
use Colors
use Frame
texture _MainTex
float _FlashStart -2                # the band's front: 0 is the middle of the picture, beyond 0.5 is outside
float _FlashDirection -45           # where it goes, in degrees
float _FlashLength 6                # of the band behind the front
float _FlashEdgeSteepness 16        # of the front
color _FlashColor 1 1 1
float _FlashTintAmount 1
float _FlashBrightness 3
float _FlashGlowiness 0.5           # light that doesn't depend on the picture
color _FlashBiasColor 1 1 1         # parts of this colour shine most
float _FlashBiasAmount 3
float _FlashBiasSteepness 3
---
vec4 Pixel() {
    vec4 c = Sample(_MainTex, uv);
    vec2 way = vec2(cos(radians(_FlashDirection)), sin(radians(_FlashDirection)));
    float behind = _FlashStart - dot(InFrame() - 0.5, way) / (abs(way.x) + abs(way.y));
    float band = behind < 0.0 ? 1.0 + behind * _FlashEdgeSteepness * 0.25 : 1.0 - behind / (_FlashLength * 0.7);
    band = smoothstep(0.0, 1.0, band);

    float likeness = 1.0 - distance(c.rgb, _FlashBiasColor.rgb) / 1.7320508;
    band *= min(_FlashBiasAmount * pow(likeness, _FlashBiasSteepness), 1.0);
    vec3 light = mix(c.rgb, Grey(c.rgb) * _FlashColor.rgb, _FlashTintAmount) * _FlashBrightness;
    light += _FlashColor.rgb * _FlashGlowiness * 0.2;
    return vec4(mix(c.rgb, min(light, 1.0), band), c.a) * color;
}
