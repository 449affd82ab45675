# A progress bar with a second fill behind the first.
name Shaders/Brindlemark2ColorProgressBar
use Colors
use Bar
float _FillAmount1 1
color _TopColorFill1 0.49 0.78 1
color _BottomColorFill1 0.08 0.43 0.82
color _EdgeColorFill1 1 1 1 0
float _FillAmount2
color _TopColorFill2 0.3 0.05 0.29
color _BottomColorFill2 0.62 0.09 0.6
color _EdgeColorFill2 1 1 1 0
---
vec4 Pixel() {
    vec4 c = Fill(Background(), _FillAmount2, _TopColorFill2, _BottomColorFill2, _EdgeColorFill2);
    return Finished(Fill(c, _FillAmount1, _TopColorFill1, _BottomColorFill1, _EdgeColorFill1));
}
