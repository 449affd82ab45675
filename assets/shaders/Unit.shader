# Units. The vertices' colours are no tint: red whitens the unit, green and blue stain it with the material's colours,
# alpha is its opacity. So (0, 0, 0, 1) shows the picture as it is.
name Shaders/BrindlemarkMegaShader
colors values
numbers rest
use Colors
use Adjust
use Clouds
texture _MainTex
color _GreenStain 0.45 0.85 0.35
color _BlueStain 0.55 0.85 1        # ice; materials of fire and rage keep it, for who burns or rages can freeze
float _TransparencyIntensity 3      # from 3 to 0 the unit dissolves
---
vec4 Pixel() {
    vec4 c = Adjusted(Sample(_MainTex, uv));
    c.rgb = Stained(c.rgb, _GreenStain.rgb, color.g);
    c.rgb = Stained(c.rgb, _BlueStain.rgb * 1.25, color.b);
    // Dark lines stay dark, so that who is hit all the time can still be made out.
    float light = max(c.r, max(c.g, c.b));
    c.rgb = mix(c.rgb, vec3(1), color.r * color.r * smoothstep(0.1, 0.8, light));
    c.a *= color.a;
    if (_TransparencyIntensity >= 3.0) return c;

    // It burns up in flakes: first they char, then their edges glow.
    float left = _TransparencyIntensity - 2.4 * (Cloud(uv * 14.0) * 0.7 + Cloud(uv * 40.0) * 0.3);
    float heat = clamp(1.0 - left / 0.3, 0.0, 1.0), charred = 1.0 - smoothstep(0.3, 0.7, left);
    vec3 ember = mix(vec3(1, 0.42, 0.08), vec3(1, 0.96, 0.62), heat);
    return vec4(mix(c.rgb * (1.0 - 0.65 * charred), ember, min(heat * 3.0, 1.0)), c.a * clamp(left * 14.0, 0.0, 1.0));
}
