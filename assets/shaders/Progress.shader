# A progress bar, also in steps.
name Shaders/BrindlemarkGradientProgress
use Colors
use Bar
float _FillAmount 1
color _TopColorFill 0.93 0.83 0.32
color _BottomColorFill 0.85 0.59 0.22
color _EdgeColorFill 1 1 1 0
float _StepCount                    # 0: none are marked
float _StepWidth 0.085
float _StepDarkness 0.4
---
vec4 Pixel() {
    vec4 c = Fill(Background(), _FillAmount, _TopColorFill, _BottomColorFill, _EdgeColorFill);
    float step = uv.x * _StepCount, nearest = clamp(round(step), 1.0, max(_StepCount - 1.0, 1.0));
    float away = abs(step - nearest) / max(_StepCount, 1.0) * Ratio();
    if (_StepCount > 1.0) c.rgb *= 1.0 - _StepDarkness * Inside(_StepWidth * 0.5 - away);
    return Finished(c, _FillAmount);
}
