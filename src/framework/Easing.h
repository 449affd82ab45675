#pragma once

#include "base/Maths.h"

/// How a value moves from its begin to its end.
enum class TweenStyle {
    Linear = 0,
    QuadIn,
    QuadOut,
    QuadInOut,
    CubicIn,
    CubicOut,
    CubicInOut,
    ExpoIn,
    ExpoOut,
    ExpoInOut,
    BackIn,
    BackOut,
    BackInOut,
    BounceOut,
    ElasticOut,
    QuintIn,
    QuintOut,
    QuintInOut,
};

/// The easing curves on their own; TweenS inherits them. All take the time t since the begin, the begin value
/// b, the duration d (above 0) and the change c.
class Easing {
  public:
    /// 0 for a style that doesn't exist.
    static float tween(TweenStyle _style, float _currentTime, float _duration, float _start,
                       float _difference);

    /// Along a cubic Bezier curve.
    static Vector3 curveTween(TweenStyle _style, float _currentTime, float _duration, Vector3 _start,
                              Vector3 _end, Vector3 _control0, Vector3 _control1);

    static float linear(float t, float b, float d, float c);
    static float easeInQuad(float t, float b, float d, float c);
    static float easeOutQuad(float t, float b, float d, float c);
    static float easeInOutQuad(float t, float b, float d, float c);
    static float easeInCubic(float t, float b, float d, float c);
    static float easeOutCubic(float t, float b, float d, float c);
    static float easeInOutCubic(float t, float b, float d, float c);
    static float easeInExpo(float t, float b, float d, float c);
    static float easeOutExpo(float t, float b, float d, float c);
    static float easeInOutExpo(float t, float b, float d, float c);
    static float easeInBack(float t, float b, float d, float c);
    static float easeOutBack(float t, float b, float d, float c);
    static float easeInOutBack(float t, float b, float d, float c);
    static float easeOutBounce(float t, float b, float d, float c);
    static float easeOutElastic(float t, float b, float d, float c);
    static float easeInQuint(float t, float b, float d, float c);
    static float easeOutQuint(float t, float b, float d, float c);
    static float easeInOutQuint(float t, float b, float d, float c);
    static float easeOutInQuad(float t, float b, float d, float c);
    static float easeOutInCubic(float t, float b, float d, float c);
    /// 1 - (t - 1) to the fourth.
    static float easeOutQuint(float t);
};
