# Letters from the glyph atlas, with an outline. A vertex brings: channel1 the atlas's layer and how far a field reaches
# on it, channel2 dilation and outline width, channel3 the outline's colour, whose alpha is a share of the letter's.
name Shaders/OptimizedSDFShader
texture _MainTex
---
// A dilation of 1 as a share of a field's reach to both sides.
const float thickness = 0.44;

vec4 Pixel() {
    // Each pixel is looked at in four places, for the sake of small letters.
    vec2 right = dFdx(uv) * 0.25, up = dFdy(uv) * 0.25;
    float sharpness = channel1.w * 0.5 * inversesqrt(max(dot(right, right), dot(up, up)));
    // No letter can be thicker than its field reaches.
    vec2 edges = max(0.5 - thickness * (channel2.x + vec2(-1, 1) * channel2.y), 0.5 / sharpness + 0.01);
    vec4 fields = vec4(dot(Sample(_MainTex, uv - right - up).rgb, channel1.xyz),
                       dot(Sample(_MainTex, uv + right - up).rgb, channel1.xyz),
                       dot(Sample(_MainTex, uv - right + up).rgb, channel1.xyz),
                       dot(Sample(_MainTex, uv + right + up).rgb, channel1.xyz)) * sharpness + 0.5;
    float letter = dot(clamp(fields - edges.x * sharpness, 0.0, 1.0), vec4(0.25));
    float whole = dot(clamp(fields - edges.y * sharpness, 0.0, 1.0), vec4(0.25));

    float face = color.a * letter, outline = color.a * channel3.a * (whole - letter);
    float alpha = face + outline;
    return vec4((color.rgb * face + channel3.rgb * outline) / max(alpha, 0.001), alpha);
}
