#include "framework/TweenS.h"

#include "engine/Renderer.h"
#include "framework/ComponentPool.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/SpriteS.h"
#include "framework/TextMeshS.h"
#include "framework/TransformS.h"

namespace {

struct TweenRegistry : ComponentPool<TweenC> {
    std::vector<Handle<TweenC>> createdList;
    /// Entities that go with a tween which was removed during the pass.
    std::vector<Handle<Entity>> removeEntityList;
};
std::unique_ptr<TweenRegistry> g_tweens;

TweenRegistry& AllTweens() {
    if (!g_tweens) ThrowNone("tween system");
    return *g_tweens;
}

Vector3 Eased(const TweenC& c, float t) {
    const auto value = [&](int axis) {
        const float start = c.startValue[axis];
        return Easing::tween(c.currentTweenStyle, t, c.duration, start, c.endValue[axis] - start);
    };
    return {value(0), value(1), value(2)};
}

/// Where a transform tween starts when no start is given.
Vector3 PresentValue(const TransformC& tc, TweenedProperty property) {
    switch (property) {
        case TweenedProperty::Position:
            return tc.transform->LocalPosition();
        case TweenedProperty::Rotation:
            return tc.forceRotation ? ToEuler(tc.forcedRotation) : tc.transform->LocalEuler();
        case TweenedProperty::Scale:
            return tc.forceScale ? tc.forcedScale : tc.transform->LocalScale();
        default:
            return Vector3(0);
    }
}

/// Keeps the far edge of the scaled element and of the camera's picture together.
void ScaleCamera(const TweenC& c) {
    const Rect& before = c.cameraRectBeforeScale;
    const Rect& element = c.cameraTweenableParentRect;
    const auto along = [](float position, float size, float elementPosition, float elementSize, float scale) {
        const float scaled = elementSize * scale;
        const float farEdge = elementPosition + scaled + (elementSize - scaled) / 2;
        const float share =
            elementPosition + elementSize == 0 ? 1 : farEdge / (elementPosition + elementSize);
        return (position + size) * share - size * scale;
    };
    const Vector3 scale = c.currentValue;
    c.cameraToScale->m_viewport = {along(before.x, before.width, element.x, element.width, scale.x),
                                   along(before.y, before.height, element.y, element.height, scale.y),
                                   before.width * scale.x, before.height * scale.y};
    c.cameraToScale->m_size = c.orthoSizeBeforeScale * scale.y;
}

/// The renderer of an object template gets a material of its own, so that others don't fade with it.
void SetMaterialAlpha(const PrefabC& prefab, const TweenC& c, float alpha) {
    Engine::Renderer* renderer = prefab.p_object ? prefab.p_object->Find<Engine::Renderer>() : nullptr;
    Engine::Material* material = renderer ? renderer->OwnMaterial() : nullptr;
    if (!material) return;
    if (c.alphaShader) material->SetShader(c.alphaShader);
    const Engine::PropertyId name = c.alphaColorFieldName.empty() ? Engine::PropertyId::MainColor()
                                                                  : Engine::PropertyId(c.alphaColorFieldName);
    Color color = material->m_properties.GetColor(name);
    color.a = alpha;
    material->m_properties.SetColor(name, color);
}

void SetAlpha(TransformC* tc, const TweenC& c, float alpha) {
    if (c.alphaSprite) SpriteS::SetAlphaByTransformComponent(tc, alpha);
    if (c.alphaText) {
        for (TextMeshC* text : EntityManager::GetComponentsByEntity<TextMeshC>(tc->p_entity))
            TextMeshS::SetAlpha(text, alpha);
    }
    if (!c.alphaPrefabs) return;
    for (const PrefabC* prefab : EntityManager::GetComponentsByEntity<PrefabC>(tc->p_entity))
        SetMaterialAlpha(*prefab, c, alpha);
}

void Start(TweenC* tween, TweenStyle style, Vector3 start, Vector3 end, float duration, float delay) {
    tween->currentTweenStyle = style;
    tween->startValue = tween->currentValue = start;
    tween->endValue = end;
    tween->duration = duration;
    tween->delay = delay;
    tween->currentTime = 0;
    tween->startTime = delay;
}

/// Ends the current run: begins the next one or finishes the tween. Gives the time to show.
float EndRun(TweenC* tween, float elapsed) {
    if (tween->currentRepeat >= tween->repeats && tween->repeats != -1) {
        tween->currentValue = tween->endValue;
        tween->m_active = false;
        tween->hasFinished = true;
        return tween->duration;
    }
    ++tween->currentRepeat;
    tween->currentTime -= tween->duration;  // what runs for days would get too large to count frames
    if (tween->mirrored) {
        std::swap(tween->startValue, tween->endValue);
        std::swap(tween->currentTweenStyle, tween->mirroredTweenStyle);
    }
    return elapsed - tween->duration;
}

void Step(TweenC* tween) {
    tween->currentTime += Main::m_dt;
    float elapsed = std::max(tween->currentTime - tween->startTime, 0.0f);
    if (!tween->hasStarted && elapsed > 0) {
        tween->hasStarted = true;
        tween->tweenStartEvent(tween);
    }
    if (elapsed >= tween->duration) elapsed = EndRun(tween, elapsed);
    if (tween->hasStarted) TweenS::UpdateTween(tween, elapsed);
    if (elapsed < tween->duration || !tween->hasFinished) return;
    tween->tweenEndEvent(tween);
    if (tween->removeComponentAtFinish) TweenS::RemoveComponent(tween);
}

}  // namespace

void TweenC::Reset() {
    BasicComponent::Reset();
    Unlink();
    removeEntityAtFinish = removeComponentAtFinish = globalPosition = hasFinished = hasStarted = curved =
        false;
    alphaSprite = true;
    alphaPrefabs = alphaText = mirrored = m_created = false;
    currentRepeat = repeats = 0;
    delay = duration = startTime = currentTime = 0;
    tweenedProperty = TweenedProperty::None;
    startValue = endValue = currentValue = Vector3(0);
}

void TweenC::Unlink() {
    tweenEndEvent.Clear();
    tweenStartEvent.Clear();
    floatSetter = nullptr;
    vector3Setter = nullptr;
    customObject = {};
    alphaShader = nullptr;
    alphaColorFieldName.clear();
    p_TC = nullptr;
    cameraToScale = nullptr;
}

void TweenC::RemoveFromSystem(bool) {
    TweenS::RemoveComponent(this);
}

void TweenS::Initialize() {
    g_tweens = std::make_unique<TweenRegistry>();
}

void TweenS::Shutdown() {
    g_tweens.reset();
}

TweenC* TweenS::AddTween(Entity* _entity, TweenStyle _style, Vector3 _startValue, Vector3 _endValue,
                         float _duration, float _delay) {
    TweenC* tween = AllTweens().pool.AddItem();
    Start(tween, _style, _startValue, _endValue, _duration, _delay);
    if (_entity) {
        EntityManager::AddComponentToEntity(_entity, tween);
    } else {
        tween->m_active = true;
    }
    tween->m_created = true;
    AllTweens().createdList.push_back(tween);
    return tween;
}

TweenC* TweenS::AddTween(Entity* _entity, TweenStyle _style, float _startValue, float _endValue,
                         float _duration, float _delay) {
    return AddTween(_entity, _style, Vector3(_startValue), Vector3(_endValue), _duration, _delay);
}

TweenC* TweenS::AddFloatTween(Entity* _entity, TweenStyle _style, float _startValue, float _endValue,
                              float _duration, float _delay, FloatSetter _setter) {
    TweenC* tween = AddTween(_entity, _style, _startValue, _endValue, _duration, _delay);
    tween->floatSetter = std::move(_setter);
    tween->tweenedProperty = TweenedProperty::Float;
    return tween;
}

TweenC* TweenS::AddVector3Tween(Entity* _entity, TweenStyle _style, Vector3 _startValue, Vector3 _endValue,
                                float _duration, float _delay, Vector3Setter _setter) {
    TweenC* tween = AddTween(_entity, _style, _startValue, _endValue, _duration, _delay);
    tween->vector3Setter = std::move(_setter);
    tween->tweenedProperty = TweenedProperty::Vector3;
    return tween;
}

void TweenS::ReInitialize(TweenC* _c, TweenStyle _style, Vector3 _startValue, Vector3 _endValue,
                          float _duration, float _delay) {
    Start(_c, _style, _startValue, _endValue, _duration, _delay);
    _c->m_active = true;
    if (_c->m_created) return;
    _c->m_created = true;
    AllTweens().createdList.push_back(_c);
}

TweenC* TweenS::AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                  Vector3 _endValue, float _duration, float _delay,
                                  bool _removeComponentAtFinish) {
    return AddTransformTween(_tc, _component, _style, _endValue, _duration, _delay, false,
                             _removeComponentAtFinish);
}

TweenC* TweenS::AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                  Vector3 _endValue, float _duration, float _delay, bool _globalTarget,
                                  bool _removeComponentAtFinish) {
    const Vector3 start = _component == TweenedProperty::Alpha ? Vector3(1) : PresentValue(*_tc, _component);
    return AddTransformTween(_tc, _component, _style, start, _endValue, _duration, _delay, _globalTarget,
                             _removeComponentAtFinish);
}

TweenC* TweenS::AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                  Vector3 _startValue, Vector3 _endValue, float _duration, float _delay,
                                  bool _removeComponentAtFinish) {
    return AddTransformTween(_tc, _component, _style, _startValue, _endValue, _duration, _delay, false,
                             _removeComponentAtFinish);
}

TweenC* TweenS::AddTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                  Vector3 _startValue, Vector3 _endValue, float _duration, float _delay,
                                  bool _globalTarget, bool _removeComponentAtFinish) {
    Entity* entity = _tc ? _tc->p_entity.Get() : nullptr;
    TweenC* tween = AddTween(entity, _style, _startValue, _endValue, _duration, _delay);
    tween->p_TC = _tc;
    tween->tweenedProperty = _component;
    tween->globalPosition = _globalTarget;
    tween->removeComponentAtFinish = _removeComponentAtFinish;
    return tween;
}

TweenC* TweenS::AddCurvedTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                        Vector3 _endValue, Vector3 _control0, Vector3 _control1,
                                        float _duration, float _delay, bool _removeComponentAtFinish) {
    return AddCurvedTransformTween(_tc, _component, _style, PresentValue(*_tc, _component), _endValue,
                                   _control0, _control1, _duration, _delay, _removeComponentAtFinish);
}

TweenC* TweenS::AddCurvedTransformTween(TransformC* _tc, TweenedProperty _component, TweenStyle _style,
                                        Vector3 _startValue, Vector3 _endValue, Vector3 _control0,
                                        Vector3 _control1, float _duration, float _delay,
                                        bool _removeComponentAtFinish) {
    TweenC* tween = AddTransformTween(_tc, _component, _style, _startValue, _endValue, _duration, _delay,
                                      false, _removeComponentAtFinish);
    tween->curved = true;
    tween->control0 = _control0;
    tween->control1 = _control1;
    return tween;
}

void TweenS::AddTweenEndEventListener(TweenC* _tweenComponent, TweenEventDelegate _tweenEventHandler) {
    _tweenComponent->tweenEndEvent.Add(std::move(_tweenEventHandler));
}

void TweenS::RemoveTweenEndEventListener(TweenC* _tweenComponent,
                                         const TweenEventDelegate& _tweenEventHandler) {
    _tweenComponent->tweenEndEvent.Remove(_tweenEventHandler);
}

void TweenS::AddTweenStartEventListener(TweenC* _tweenComponent, TweenEventDelegate _tweenEventHandler) {
    _tweenComponent->tweenStartEvent.Add(std::move(_tweenEventHandler));
}

void TweenS::RemoveTweenStartEventListener(TweenC* _tweenComponent,
                                           const TweenEventDelegate& _tweenEventHandler) {
    _tweenComponent->tweenStartEvent.Remove(_tweenEventHandler);
}

void TweenS::SetAdditionalTweenProperties(TweenC* _c, int _repeatCount, bool _mirror,
                                          TweenStyle _mirroredTweenStyle) {
    _c->repeats = _mirror && _repeatCount != -1 ? 2 * _repeatCount + 1 : _repeatCount;
    _c->mirrored = _mirror;
    _c->mirroredTweenStyle = _mirroredTweenStyle;
}

void TweenS::SetTweenAlphaProperties(TweenC* _c, bool _alphaSprite, bool _alphaPrefabs, bool _alphaText,
                                     Engine::Shader* _shader, std::string _shaderColorOverrideName) {
    _c->alphaSprite = _alphaSprite;
    _c->alphaPrefabs = _alphaPrefabs;
    _c->alphaText = _alphaText;
    _c->alphaShader = _shader;
    _c->alphaColorFieldName = std::move(_shaderColorOverrideName);
    UpdateTween(_c, std::max(_c->currentTime - _c->startTime, 0.0f));
}

void TweenS::SetCameraToBeScaled(TweenC* _c, Engine::Camera* _cameraToScale, Rect viewport, float zoom) {
    SetCameraToBeScaled(_c, _cameraToScale, viewport, zoom, viewport);
}

void TweenS::SetCameraToBeScaled(TweenC* _c, Engine::Camera* _cameraToScale, Rect viewport, float zoom,
                                 Rect _tweenableComponentRect) {
    _c->cameraToScale = _cameraToScale;
    _c->cameraRectBeforeScale = viewport;
    _c->orthoSizeBeforeScale = zoom;
    _c->cameraTweenableParentRect = _tweenableComponentRect;
}

void TweenS::RemoveComponent(TweenC* _c) {
    if (!_c || _c->IsRetired()) return;
    _c->tweenEndEvent.Clear();
    _c->tweenStartEvent.Clear();
    if (_c->p_entity) {
        if (AllTweens().m_updatingComponents && _c->removeEntityAtFinish)
            AllTweens().removeEntityList.push_back(_c->p_entity);
        AllTweens().Remove(_c);
    } else if (std::find(AllTweens().removeList.begin(), AllTweens().removeList.end(), _c) ==
               AllTweens().removeList.end()) {
        // It never had an entity.
        _c->m_active = false;
        AllTweens().GiveBack(_c);
    }
}

void TweenS::RemoveComponent(Handle<TweenC>& _c, bool _setEndValue) {
    TweenC* tween = _c;
    if (!tween) return;
    if (_setEndValue) UpdateTween(tween, tween->duration);
    RemoveComponent(tween);
    _c = nullptr;
}

void TweenS::RemoveAllTweensFromEntity(Entity* _e) {
    for (TweenC* tween : EntityManager::GetComponentsByEntity<TweenC>(_e))
        RemoveComponent(tween);
}

bool TweenS::MoveWay(TransformC* _tc, Vector3 _by) {
    if (!_tc->p_entity) return false;
    bool isLed = false;
    for (const Ref<IComponent>& component : _tc->p_entity->m_components) {
        if (component->m_componentType != ComponentType::Tween) continue;
        auto& tween = static_cast<TweenC&>(*component);
        if (tween.tweenedProperty != TweenedProperty::Position || tween.p_TC != _tc || tween.globalPosition ||
            !tween.m_active)
            continue;
        for (Vector3* point : {&tween.startValue, &tween.endValue, &tween.control0, &tween.control1})
            *point += _by;
        isLed |= tween.hasStarted;
    }
    if (isLed) TransformS::Move(_tc, _by);
    return isLed;
}

void TweenS::Update() {
    AllTweens().Pass([](DynamicArray<TweenC>& pool) {
        for (int i = 0; i < pool.Count(); ++i) {
            TweenC* tween = pool.At(i);
            if (!tween->m_created && tween->m_active) Guarded("tween", [&] { Step(tween); });
        }
    });
    const std::vector<Handle<Entity>> entities = std::exchange(AllTweens().removeEntityList, {});
    for (size_t i = entities.size(); i-- > 0;)
        EntityManager::RemoveEntity(entities[i]);
    m_generalTweenTimer += Main::m_gameDeltaTime;
}

void TweenS::LateUpdate() {
    std::vector<Handle<TweenC>>& created = AllTweens().createdList;
    for (size_t i = 0; i < created.size(); ++i) {
        TweenC* tween = created[i];
        if (!tween) continue;
        tween->m_created = false;
        if (!tween->m_active || !tween->p_entity || tween->currentTime < tween->startTime) continue;
        Guarded("tween", [&] { UpdateTween(tween, 0); });
    }
    created.clear();
}

void TweenS::UpdateTween(TweenC* c, float t) {
    if (c->tweenedProperty == TweenedProperty::Vector3) {
        c->currentValue = Eased(*c, t);
        c->vector3Setter(c->currentValue);
        return;
    }
    if (c->tweenedProperty == TweenedProperty::Float) {
        c->currentValue.x = Eased(*c, t).x;
        c->floatSetter(c->currentValue.x);
        return;
    }
    TransformC* tc = c->p_TC;
    if (!tc) {
        if (!c->m_active) return;
        const Vector3 value = Eased(*c, t);
        c->currentValue = c->tweenedProperty == TweenedProperty::None
                              ? Vector3(value.x, c->currentValue.y, c->currentValue.z)
                              : value;
        return;
    }
    if (!c->m_active) {
        c->currentValue = c->endValue;
    } else if (c->curved && c->tweenedProperty == TweenedProperty::Position) {
        c->currentValue = curveTween(c->currentTweenStyle, t, c->duration, c->startValue, c->endValue,
                                     c->control0, c->control1);
    } else {
        c->currentValue = Eased(*c, t);
    }
    switch (c->tweenedProperty) {
        case TweenedProperty::Position:
            if (c->globalPosition) {
                TransformS::SetGlobalPosition(tc, c->currentValue);
            } else {
                TransformS::SetPosition(tc, c->currentValue);
            }
            break;
        case TweenedProperty::Rotation:
            TransformS::SetRotation(tc, c->currentValue);
            break;
        case TweenedProperty::Scale:
            TransformS::SetScale(tc, c->currentValue);
            tc->MarkChanged(false, true, true);
            if (c->cameraToScale) ScaleCamera(*c);
            break;
        case TweenedProperty::Alpha:
            SetAlpha(tc, *c, c->currentValue.x);
            break;
        default:
            break;
    }
}

int TweenS::LiveCount() {
    return AllTweens().pool.Count();
}
