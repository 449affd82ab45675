# Mixes seven neighbours along a step; without one, the picture as it is.
name Hidden/FastBlur
blend opaque
texture _MainTex
vector _Step 0 0
---
vec4 Pixel() {
    vec4 sum = Sample(_MainTex, uv) * 0.2;
    const float weights[3] = float[](0.175, 0.135, 0.09);
    for (int i = 0; i < 3; ++i) {
        vec2 away = _Step.xy * float(i + 1);
        sum += (Sample(_MainTex, uv + away) + Sample(_MainTex, uv - away)) * weights[i];
    }
    return sum;
}
