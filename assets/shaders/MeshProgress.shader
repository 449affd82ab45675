# A progress bar whose mesh says all: the colours of the fill, and in channel1 the progress and 1 when it is full.
name Shaders/OptimizedProgressBar
use Colors
use Bar
color _TopColorFull 0.36 1 0
color _BottomColorFull 0.29 0.56 0.13
---
vec4 Pixel() {
    vec4 fill = mix(color, mix(_BottomColorFull, _TopColorFull, uv.y), channel1.y);
    return Finished(Fill(Background(), channel1.x, fill, fill, vec4(0)));
}
