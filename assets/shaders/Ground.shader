# Painted ground: rock that goes over into a darker band along its edge.
name Kestrune/Ground/GroundFrontWithBandGame
name Kestrune/Ground/GroundFrontWithBandEditor
use Clouds
texture _MainTex                    # once over 200 units
texture _MaskTex                    # its alpha tells how solid the ground is, over the whole field
color _Rock 0.56 0.51 0.44 1
color _Emission 0 0 0 1
---
vec4 Pixel() {
    vec2 place = channel1.xy * 200.0 + 1000.0;
    float mask = Sample(_MaskTex, uv).a;
    float spots = Cloud(place * 0.9) * 0.6 + Cloud(place * 2.7) * 0.4;
    vec3 rock = Sample(_MainTex, channel1.xy).rgb * _Rock.rgb * (0.86 + 0.26 * spots);
    rock *= 0.68 + 0.32 * smoothstep(0.5, 0.95, mask);
    return vec4(rock + _Emission.rgb, 1) * color;
}
