/*
 * Computes eased values from a time, a duration, a begin and a change, without any state. tween
 * picks the curve for a style from a table, and curveTween uses that result as the position along
 * a Bezier curve. Time isn't clamped: linear at twice the duration gives b + 2c, so callers must
 * stop at the end themselves.
 */
#include "framework/Easing.h"

#include <cmath>
#include <iterator>

namespace {

// Multiplies n times, so an odd n keeps the sign of x, on which the curves that pass t / d - 1
// rely: Power(-0.5, 3) is -0.125.
float Power(float x, int n) {
    float result = 1;
    while (n-- > 0)
        result *= x;
    return result;
}

}  // namespace

float Easing::tween(TweenStyle _style, float _currentTime, float _duration, float _start, float _difference) {
    // Indexed by the number of the style, so the order must stay that of TweenStyle. The pointer
    // type picks the easeOutQuint with four parameters.
    static constexpr float (*kCurves[])(float, float, float, float) = {
        linear,         easeInQuad,    easeOutQuad,    easeInOutQuad, easeInCubic,  easeOutCubic,
        easeInOutCubic, easeInExpo,    easeOutExpo,    easeInOutExpo, easeInBack,   easeOutBack,
        easeInOutBack,  easeOutBounce, easeOutElastic, easeInQuint,   easeOutQuint, easeInOutQuint,
    };
    if (_duration <= 0) return _start + _difference;  // it has ended as soon as it begins
    const size_t style = static_cast<size_t>(_style);
    // A negative style becomes a huge size_t and fails the range test too. The curves take the
    // begin before the duration, the other way round than tween.
    return style < std::size(kCurves) ? kCurves[style](_currentTime, _start, _duration, _difference) : 0;
}

// The position runs from 0 to 1, but the back and elastic styles leave that range for a while and
// so go beyond the ends of the curve.
Vector3 Easing::curveTween(TweenStyle _style, float _currentTime, float _duration, Vector3 _start,
                           Vector3 _end, Vector3 _control0, Vector3 _control1) {
    return BezierPoint(tween(_style, _currentTime, _duration, 0, 1), _start, _control0, _control1, _end);
}

float Easing::linear(float t, float b, float d, float c) {
    return c * t / d + b;
}

float Easing::easeInQuad(float t, float b, float d, float c) {
    return c * Power(t / d, 2) + b;
}

float Easing::easeOutQuad(float t, float b, float d, float c) {
    const float u = t / d;
    return -c * u * (u - 2) + b;
}

float Easing::easeInOutQuad(float t, float b, float d, float c) {
    // h runs from 0 to 2, and both halves give c / 2 + b at h = 1, so they join without a jump.
    const float h = t / (d / 2);
    if (h < 1) return c / 2 * h * h + b;
    return -c / 2 * ((h - 1) * (h - 3) - 1) + b;
}

float Easing::easeInCubic(float t, float b, float d, float c) {
    return c * Power(t / d, 3) + b;
}

float Easing::easeOutCubic(float t, float b, float d, float c) {
    return c * (Power(t / d - 1, 3) + 1) + b;
}

float Easing::easeInOutCubic(float t, float b, float d, float c) {
    const float h = t / (d / 2);
    if (h < 1) return c / 2 * Power(h, 3) + b;
    return c / 2 * (Power(h - 2, 3) + 2) + b;
}

float Easing::easeInExpo(float t, float b, float d, float c) {
    // The formula would begin slightly off b, as 2 to the -10 is about 0.00098 and not the 0.001
    // taken off.
    if (t == 0) return b;
    return c * std::exp2(10 * (t / d - 1)) + b - 0.001f * c;
}

float Easing::easeOutExpo(float t, float b, float d, float c) {
    if (t == d) return b + c;
    return 1.001f * c * (1 - std::exp2(-10 * t / d)) + b;
}

float Easing::easeInOutExpo(float t, float b, float d, float c) {
    if (t == 0) return b;
    if (t == d) return b + c;
    const float h = t / (d / 2);
    if (h < 1) return c / 2 * std::exp2(10 * (h - 1)) + b - 0.0005f * c;
    return c / 2 * 1.0005f * (2 - std::exp2(-10 * (h - 1))) + b;
}

// Goes below b first: halfway it is at about -0.088 c, and it crosses b again at u of about 0.63.
float Easing::easeInBack(float t, float b, float d, float c) {
    const float u = t / d;
    return c * u * u * (2.70158f * u - 1.70158f) + b;
}

float Easing::easeOutBack(float t, float b, float d, float c) {
    const float k = t / d - 1;
    return c * (k * k * (2.70158f * k + 1.70158f) + 1) + b;
}

// In each half the two factors differ by 1, which makes both halves meet at c / 2 + b when h is 1.
float Easing::easeInOutBack(float t, float b, float d, float c) {
    const float h = t / (d / 2);
    if (h < 1) return c / 2 * h * h * (3.5949094f * h - 2.5949094f) + b;
    const float k = h - 2;
    return c / 2 * (k * k * (3.5864017f * k + 2.5864017f) + 2) + b;
}

// Four parabolas that touch b + c where they meet, at u of about 0.364, 0.727 and 0.909. Between
// those points the value falls back to 0.75, 0.9375 and 0.984375 of c.
float Easing::easeOutBounce(float t, float b, float d, float c) {
    const float u = t / d;
    if (u < 0.36363637f) return c * 7.5625f * u * u + b;
    if (u < 0.72727275f) return c * (7.5625f * Power(u - 0.54545456f, 2) + 0.75f) + b;
    if (u < 0.90909094f) return c * (7.5625f * Power(u - 0.8181818f, 2) + 0.9375f) + b;
    return c * (7.5625f * Power(u - 0.95454544f, 2) + 0.984375f) + b;
}

float Easing::easeOutElastic(float t, float b, float d, float c) {
    if (t == 0) return b;
    const float u = t / d;
    if (u == 1) return b + c;
    // The shift by 0.075 d is a quarter of the period of 0.3 d, so the sine starts at -1 and
    // cancels the added c, which makes the curve begin at b.
    return c * std::exp2(-10 * u) * std::sin((t - 0.075f * d) * 6.2831855f / (0.3f * d)) + c + b;
}

float Easing::easeInQuint(float t, float b, float d, float c) {
    return c * Power(t / d, 5) + b;
}

float Easing::easeOutQuint(float t, float b, float d, float c) {
    return c * (Power(t / d - 1, 5) + 1) + b;
}

// Slows down towards the middle and speeds up after it: at a quarter of the duration it has
// covered about 0.484 c.
float Easing::easeInOutQuint(float t, float b, float d, float c) {
    if (t < d / 2) return c / 2 * (Power(2 * t / d - 1, 5) + 1) + b;
    return c / 2 + b + c / 2 * Power((2 * t - d) / d, 5);
}

// Not in the table of tween, like easeOutInCubic. Each half covers c / 2, and at a quarter of the
// duration the value is b + 0.375 c.
float Easing::easeOutInQuad(float t, float b, float d, float c) {
    if (t < d / 2) {
        const float a = 2 * t / d;
        return b - c / 2 * a * (a - 2);
    }
    return c / 2 + b + c / 2 * Power((2 * t - d) / d, 2);
}

float Easing::easeOutInCubic(float t, float b, float d, float c) {
    if (t < d / 2) return c / 2 * (Power(2 * t / d - 1, 3) + 1) + b;
    return c / 2 + b + c / 2 * Power((2 * t - d) / d, 3);
}

// Takes the elapsed share instead of a time and a duration: 0.5 gives 0.9375.
float Easing::easeOutQuint(float t) {
    return 1 - Power(t - 1, 4);
}
