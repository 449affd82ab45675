# The season's bar: points, the bonus above them, and how far the points are about to rise or fall.
name Shaders/BrindlemarkPlayerProgressBar
use Colors
use Bar
float _PointProgress 1
color _TopColorPoints 0.49 0.78 1
color _BottomColorPoints 0.08 0.43 0.82
color _EdgeColorPoints 0.55 0.8 1 0.56
float _BonusProgress
color _TopColorBonus 0.3 0.05 0.29
color _BottomColorBonus 0.62 0.09 0.6
color _EdgeColorBonus 0.09 0.02 0.07 0.5
float _TargetProgress -1            # below 0: the points stay
color _TargetColorPositive 1 1 1
color _TargetColorNegative 0.82 0.31 0.24
---
vec4 Pixel() {
    vec4 c = Fill(Background(), _BonusProgress, _TopColorBonus, _BottomColorBonus, _EdgeColorBonus);
    bool rises = _TargetProgress > _PointProgress;
    if (rises) c = Fill(c, _TargetProgress, _TargetColorPositive, _TargetColorPositive, vec4(0));
    if (_TargetProgress < 0.0 || rises)
        return Finished(Fill(c, _PointProgress, _TopColorPoints, _BottomColorPoints, _EdgeColorPoints));
    c = Fill(c, _PointProgress, _TargetColorNegative, _TargetColorNegative, vec4(0));
    return Finished(Fill(c, _TargetProgress, _TopColorPoints, _BottomColorPoints, _EdgeColorPoints));
}
