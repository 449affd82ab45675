#pragma once

#include <string>
#include <vector>

#include "base/Any.h"
#include "base/Delegate.h"
#include "base/Maths.h"
#include "engine/Camera.h"
#include "framework/Component.h"
#include "framework/Easing.h"

class TransformC;

namespace Engine {
class Shader;
}

enum class TweenedProperty { None = 0, Position, Rotation, Scale, Alpha, Float, Vector3 };

/// Moves a value from its start to its end.
class TweenC final : public BasicComponent {
  public:
    TYPE_NAME(TweenC)
    TweenC() : BasicComponent(ComponentType::Tween) {}

    Handle<TransformC> p_TC;
    TweenedProperty tweenedProperty = TweenedProperty::None;
    /// Each repeat swaps start and end, and the two styles.
    bool mirrored = false;
    int currentRepeat = 0;
    /// After the first run; -1 repeats for ever.
    int repeats = 0;
    TweenStyle currentTweenStyle = TweenStyle::Linear, mirroredTweenStyle = TweenStyle::Linear;
    /// Single values use x.
    Vector3 startValue{0}, endValue{0}, currentValue{0};
    Vector3 control0{0}, control1{0};
    float delay = 0, duration = 0;
    /// The present run began this long ago: currentTime - startTime.
    float startTime = 0, currentTime = 0;
    DelegateList<void(TweenC*)> tweenEndEvent, tweenStartEvent;
    bool removeEntityAtFinish = false, removeComponentAtFinish = false;
    bool globalPosition = false, hasFinished = false, hasStarted = false, curved = false;

    // What an alpha tween changes.
    bool alphaSprite = true, alphaPrefabs = false, alphaText = false;
    Ref<Engine::Shader> alphaShader;
    /// The colour property that carries the alpha; "" is the material's main colour.
    std::string alphaColorFieldName;

    Delegate<void(float)> floatSetter;
    Delegate<void(Vector3)> vector3Setter;
    Any customObject;

    /// A camera that follows a scale tween, with its values at scale 1.
    Handle<Engine::Camera> cameraToScale;
    float orthoSizeBeforeScale = 0;
    Rect cameraRectBeforeScale, cameraTweenableParentRect;

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;

  private:
    friend class TweenS;
    void Unlink() override;
    /// Made or restarted in this frame, so it starts to move in the next.
    bool m_created = false;
};

using TweenEventDelegate = Delegate<void(TweenC*)>;

/// Animates places, colours and whatever a setter takes. Tweens run on the fixed logic step, whatever the
/// time scale.
class TweenS : public Easing {
  public:
    using FloatSetter = Delegate<void(float)>;
    using Vector3Setter = Delegate<void(Vector3)>;

    static void Initialize();
    static void Shutdown();

    /// Without a target: callers read currentValue.
    static TweenC* AddTween(Entity* _entity, TweenStyle _style, Vector3 _startValue, Vector3 _endValue,
                            float _duration, float _delay);
    static TweenC* AddTween(Entity* _entity, TweenStyle _style, float _startValue, float _endValue,
                            float _duration, float _delay);
    static TweenC* AddFloatTween(Entity* _entity, TweenStyle _style, float _startValue, float _endValue,
                                 float _duration, float _delay, FloatSetter _setter);
    static TweenC* AddVector3Tween(Entity* _entity, TweenStyle _style, Vector3 _startValue, Vector3 _endValue,
                                   float _duration, float _delay, Vector3Setter _setter);

    /// Runs a tween again with new values. Its repeats and its started and finished marks stay as they are.
    static void ReInitialize(TweenC* _c, TweenStyle _style, Vector3 _startValue, Vector3 _endValue,
                             float _duration, float _delay);

    /// From the property's present value; alpha starts at 1.
    static TweenC* AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                     Vector3 _endValue, float _duration, float _delay,
                                     bool _removeComponentAtFinish);
    static TweenC* AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                     Vector3 _endValue, float _duration, float _delay, bool _globalTarget,
                                     bool _removeComponentAtFinish);
    static TweenC* AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                     Vector3 _startValue, Vector3 _endValue, float _duration, float _delay,
                                     bool _removeComponentAtFinish);
    static TweenC* AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                     Vector3 _startValue, Vector3 _endValue, float _duration, float _delay,
                                     bool _globalTarget, bool _removeComponentAtFinish);
    static TweenC* AddCurvedTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                           Vector3 _endValue, Vector3 _control0, Vector3 _control1,
                                           float _duration, float _delay, bool _removeComponentAtFinish);
    static TweenC* AddCurvedTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                           Vector3 _startValue, Vector3 _endValue, Vector3 _control0,
                                           Vector3 _control1, float _duration, float _delay,
                                           bool _removeComponentAtFinish);

    static void AddTweenEndEventListener(TweenC* _tweenComponent, TweenEventDelegate _tweenEventHandler);
    static void RemoveTweenEndEventListener(TweenC* _tweenComponent,
                                            const TweenEventDelegate& _tweenEventHandler);
    static void AddTweenStartEventListener(TweenC* _tweenComponent, TweenEventDelegate _tweenEventHandler);
    static void RemoveTweenStartEventListener(TweenC* _tweenComponent,
                                              const TweenEventDelegate& _tweenEventHandler);

    /// Mirrored, each counted repeat goes there and back, so the tween ends where it began.
    static void SetAdditionalTweenProperties(TweenC* _c, int _repeatCount, bool _mirror,
                                             TweenStyle _mirroredTweenStyle);
    static void SetRemoveEntityAtFinish(TweenC* _c, bool _remove) { _c->removeEntityAtFinish = _remove; }
    static void SetRemoveComponentAtFinish(TweenC* _c, bool _remove) {
        _c->removeComponentAtFinish = _remove;
    }
    /// The next pass ends the current run.
    static void SetTweenToEnd(TweenC* _c) { _c->currentTime = _c->startTime + _c->duration; }
    /// Applies the tween at once.
    static void SetTweenAlphaProperties(TweenC* _c, bool _alphaSprite, bool _alphaPrefabs, bool _alphaText,
                                        Engine::Shader* _shader = nullptr,
                                        std::string _shaderColorOverrideName = {});
    static void SetCameraToBeScaled(TweenC* _c, Engine::Camera* _cameraToScale, Rect viewport, float zoom);
    static void SetCameraToBeScaled(TweenC* _c, Engine::Camera* _cameraToScale, Rect viewport, float zoom,
                                    Rect _tweenableComponentRect);

    /// Drops the listeners without calling them.
    static void RemoveComponent(TweenC* _c);
    /// The same for a kept link, which is cleared; with _setEndValue the target first gets its value at the
    /// end.
    static void RemoveComponent(Handle<TweenC>& _c, bool _setEndValue);
    static void RemoveAllTweensFromEntity(Entity* _e);

    /// Moves the way on which a tween leads a transform through its parent. False when none does.
    static bool MoveWay(TransformC* _tc, Vector3 _by);

    static void Update();
    /// Near the end of the frame: shows the start values of tweens made in it.
    static void LateUpdate();
    /// Writes the value at a time of the run to the target.
    static void UpdateTween(TweenC* c, float t);

    /// A clock that periodic tweens line up with.
    static inline double m_generalTweenTimer = 0;

    static int LiveCount();
};
