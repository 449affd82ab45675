#include "meta/widgets/ArmyPowerMeter.h"

#include "base/Text.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;
using Types = std::vector<ArmyPowerIconType>;

namespace {

Frame* FrameOf(ArmyPowerIconType type) {
    constexpr const char* kFrames[] = {"empty", "filled", "selected", "warning"};
    return SpriteS::GetFrame("armypower_bar_" + std::string(kFrames[static_cast<size_t>(type)]));
}

TweenC* Pop(UIComponent* component, float from, float seconds, float delay) {
    return TweenS::AddTransformTween(component->m_TC, TweenedProperty::Scale, TweenStyle::ElasticOut,
                                     Vector3(from), Vector3(1), seconds, delay, true);
}

}  // namespace

// --- The points

void ArmyPowerIconList::Construct(UIComponent* parent, int count, ArmyPowerIconType type, bool isActive) {
    UIHorizontalList::Construct(parent);
    SetHeight(1, ParentHeight);
    SetMargins(0);
    SetSpacing(-5.0f / 24, OwnHeight);
    m_types.assign(static_cast<size_t>(count), type);
    for (int i = 0; i < count; ++i) {
        auto* icon = Add<UICSpriteFitted>(this, {.width = 1 * ParentHeight, .height = 1 * ParentHeight},
                                          FrameOf(type));
        icon->SetSharedMaterial(isActive ? GameManager::m_sharedUIAtlasTransparentMaterial
                                         : GameManager::m_sharedUIAtlasGrayscaleInactivityMaterial);
        m_icons.emplace_back(icon);
    }
}

void ArmyPowerIconList::SetTypes(const Types& types, bool tween) {
    constexpr float kNext = 0.075f, kSeconds = 0.45f, kScale = 1.35f;
    int popped = 0;
    for (size_t i = 0; i < m_icons.size(); ++i) {
        if (types[i] == m_types[i]) continue;
        m_types[i] = types[i];
        TweenS::RemoveAllTweensFromEntity(m_icons[i]->m_entity);
        TransformS::SetScale(m_icons[i]->m_TC, 1);
        const auto show = [icon = m_icons[i].Get()](ArmyPowerIconType type) {
            icon->SetFrame(FrameOf(type));
            icon->Update();
        };
        const bool pops = tween && types[i] == ArmyPowerIconType::SELECT;
        show(pops ? ArmyPowerIconType::EMPTY : types[i]);
        if (!pops) continue;
        TweenC* pop = Pop(m_icons[i].Get(), kScale, kSeconds, kNext * static_cast<float>(popped++));
        TweenS::AddTweenStartEventListener(pop,
                                           {m_icons[i].Get(), [show] { show(ArmyPowerIconType::SELECT); }});
    }
}

// --- The row

void UICArmyPowerMeter::Construct(UIComponent* parent, ObservableValue* power, ObservableValue* most,
                                  float pointsThatFit) {
    UIHorizontalList::Construct(parent, "Component power meter");
    SetHeight(1, ParentHeight);
    SetSpacing(0);
    m_power = power;
    m_most = most;
    m_pointsThatFit = pointsThatFit;
    auto* text = Add<UICanvas>(this, {.width = 0.1 * ScreenShortest, .height = 1 * ParentHeight});
    Add<Corbeline::UICTextFitted>(text, {.height = 0.4 * ParentHeight, .align = {.y = 1}},
                                  I18n::Translate("Power"), UIConfig::StoneMaterial()->GetButtonFontData());
    m_count = Add<Corbeline::UICTextFitted>(text, {.height = 0.6 * ParentHeight, .align = {.y = 0}}, "",
                                            BMUIConfig::GetArmyPowerFontData());
    CreateIcons();
    m_powerListener =
        New<DefaultValueListener>(DefaultValueListener::Changed(this, [this] { ShowCount(Most()); }),
                                  DefaultValueListener::Changed(this, [this] { ShowPower(); }));
    m_mostListener = New<DefaultValueListener>(
        DefaultValueListener::Changed(), DefaultValueListener::Changed(this, [this] { ShowIncrease(); }));
    m_power->AddListener(m_powerListener.Get());
    m_most->AddListener(m_mostListener.Get());
}

void UICArmyPowerMeter::DestroyNow(bool removeFromManager) {
    m_power->RemoveListener(m_powerListener.Get());
    m_most->RemoveListener(m_mostListener.Get());
    UIHorizontalList::DestroyNow(removeFromManager);
}

void UICArmyPowerMeter::CreateIcons() {
    if (m_icons) m_icons->DestroyNow();
    m_icons = New<ArmyPowerIconList>(this, Most(), ArmyPowerIconType::EMPTY);
    const auto points = static_cast<float>(m_most->GetCurrentValue());  // with those that are still to land
    if (points > m_pointsThatFit) m_icons->SetHeight(m_pointsThatFit / points, ParentHeight);
    ShowPower();
}

void UICArmyPowerMeter::ShowCount(int most) {
    m_count->SetText(IntText(m_power->GetCurrentValue()) + "/" + IntText(most));
    m_count->Update();
}

void UICArmyPowerMeter::ShowPower() {
    if (std::exchange(m_isGrowing, false)) {  // the army has changed meanwhile
        CreateIcons();
        return GetRoot()->Update();
    }
    const int used = m_power->GetCurrentValue();
    const double shown = m_power->GetUIValue();
    Types types;
    for (int i = 0; i < m_icons->Count(); ++i)
        types.push_back(i >= used    ? ArmyPowerIconType::EMPTY
                        : i >= shown ? ArmyPowerIconType::SELECT
                                     : ArmyPowerIconType::FILL);
    m_icons->SetTypes(types, std::exchange(m_tweenIcons, false));
    ShowCount(Most());
}

/// The row makes room for the new points, which then land one by one.
void UICArmyPowerMeter::ShowIncrease() {
    constexpr float kWait = 0.3f, kEach = 0.2f;
    const int before = m_icons->Count(), gain = Most() - before;
    if (gain == 0) return;
    if (gain < 0) return CreateIcons();
    m_isGrowing = true;
    auto* room = Add<UICanvas>(m_icons, {.width = 0 * World});
    const auto count = static_cast<float>(gain);
    const float width = m_icons->GetActualWidth() / static_cast<float>(before) * count;
    TweenC* growth = TweenS::AddFloatTween(room->m_entity, TweenStyle::CubicOut, 0, width, kEach * count,
                                           kWait, {room, [this, room](float wide) {
                                                       room->SetWidth(wide, World);
                                                       m_parent->Update();
                                                   }});
    TweenS::AddTweenEndEventListener(growth, {this, [this, before] { Land(before); }});
}

/// The number counts them.
void UICArmyPowerMeter::Land(int before) {
    constexpr float kWait = 0.25f, kFall = 0.4f, kBounce = 0.1f;
    m_isGrowing = false;
    CreateIcons();
    m_isGrowing = true;
    GetRoot()->Update();
    ShowCount(before);
    for (int i = before; i < m_icons->Count(); ++i) {
        TransformC* icon = m_icons->Icon(i)->m_TC;
        TransformS::SetScale(icon, 0);
        TweenC* fall = TweenS::AddTransformTween(icon, TweenedProperty::Scale, TweenStyle::CubicIn,
                                                 Vector3(2.25f), Vector3(0.8f), kFall,
                                                 kWait + kFall * static_cast<float>(i - before), true);
        TweenS::AddTweenEndEventListener(fall, {this, [this, icon, most = i + 1] {
                                                    TweenS::AddTransformTween(
                                                        icon, TweenedProperty::Scale, TweenStyle::ElasticOut,
                                                        Vector3(0.8f), Vector3(1), kBounce, 0, true);
                                                    ShowCount(most);
                                                    m_isGrowing = most < m_icons->Count();
                                                    SoundManager::PlayUISound("/ArmyPowerIncrease");
                                                }});
    }
}

void UICArmyPowerMeter::OverflowWarning() {
    constexpr float kPulse = 0.5f;
    if (m_warning) m_warning->DestroyNow();
    m_warning = New<ArmyPowerIconList>(m_icons.Get(), Most(), ArmyPowerIconType::OVERFLOW_);
    m_warning->SetRogue();
    m_warning->SetDepthOffset(-2);
    m_warning->Update();
    TweenC* pulse = Pop(m_parent, 1.15f, kPulse, 0);
    TweenS::AddTweenEndEventListener(pulse, {this, [this] {
                                                 if (m_warning) m_warning->DestroyNow();
                                             }});
    SoundManager::PlayUISound("/UIError");
}

}  // namespace Brindlemark
