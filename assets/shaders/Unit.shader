# Units. The vertices' colours are no tint: red whitens the unit, green and blue stain it with the material's colours,
# alpha is its opacity. So (0, 0, 0, 1) shows the picture as it is.
name Shaders/BrindlemarkMegaShader
use Colors
use Adjust
texture _MainTex
color _GreenStain 0.45 0.85 0.35
color _BlueStain 0.55 0.85 1
float _TransparencyIntensity 3      # from 3 to 0 the unit dissolves
---
vec4 Pixel() {
    vec4 c = Adjusted(Sample(_MainTex, uv));
    c.rgb = Stained(c.rgb, _GreenStain.rgb, color.g);
    c.rgb = Stained(c.rgb, _BlueStain.rgb * 1.25, color.b);
    c.rgb = mix(c.rgb, vec3(1), color.r);

    // Grains that go one after the other.
    float grain = fract(sin(dot(floor(uv * 180.0), vec2(12.9898, 78.233))) * 43758.5453);
    float left = clamp(_TransparencyIntensity - 2.0 * grain, 0.0, 1.0);
    return vec4(c.rgb + (1.0 - left) * 0.6, c.a * color.a * left);
}
