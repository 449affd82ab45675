#include "meta/lobby/AutoplayButton.h"

#include "base/Numbers.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "data/Events.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/battle/BattleState.h"
#include "meta/events/HuntMenu.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/Prices.h"
#include "net/Metrics.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/ValueTexts.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

void UICAutoplayButton::Construct(UIComponent* view, LobbyBaseState* lobby) {
    UICButton::Construct(view, {this, &UICAutoplayButton::Toggle}, UIConfig::WoodMaterial());
    SetMargins({0.075, 0, 0, 0, OwnHeight});
    SetDrawHandler({this, &UICAutoplayButton::Draw});
    const FontData font = UIConfig::WoodMaterial()->GetButtonFontData();
    m_icon = Add<UICSpriteFitted>(
        this,
        {.width = 0.72 * ParentHeight, .height = 0.72 * ParentHeight, .align = {0.08, 0.15}, .depth = -2},
        nullptr);
    Add<UICTextFitted>(
        this, {.width = 0.87 * ParentWidth, .height = 0.36 * ParentHeight, .align = {0.5, 1.1}, .depth = -4},
        I18n::Translate("Autospin"), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_rolls = lobby->m_inventory->m_autoRolls;
    m_count = Add<UICTextValueListener>(
        this, {.width = 0.4 * ParentWidth, .height = 0.45 * ParentHeight, .align = {0.95, 0.2}, .depth = -2},
        m_rolls.Get(), font);
    m_listener = New<DefaultValueListener>(
        DefaultValueListener::Changed(this,
                                      [this](ObservableValue* rolls) {
                                          const int gain =
                                              rolls->GetCurrentValue() - TruncToInt32(rolls->GetUIValue());
                                          if (gain < 0) ShowSpent(-gain);
                                      }),
        DefaultValueListener::Changed());
    m_rolls->AddListener(m_listener.Get());
    ShowState();
    EventS::SubscribeToEvent(m_entity, GameManager::GAME_MANAGER_EVENT, GameManager::EVENT_AUTOPLAY_REACHED_0,
                             {this, [this] {
                                  if (!GameManager::GetAutoplayDisabled()) Toggle();
                              }});
}

void UICAutoplayButton::DestroyNow(bool removeFromManager) {
    m_rolls->RemoveListener(m_listener.Get());
    if (m_spent) m_spent->DestroyNow();
    UICButton::DestroyNow(removeFromManager);
}

/// What begins the first battle on this screen.
static const char* FirstBattleHint(IGame& game) {
    if (game.GetActiveStateOfType<BattleState>()) return "autospin_on";
    if (!game.GetActiveStateOfType<MenuEventHuntState>()) return "autoroll_on";
    const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
    return hunt && hunt->huntProgress && hunt->huntProgress->HasOngoingContract() ? "autoroll_on_hunt"
                                                                                  : "autospin_on";
}

void UICAutoplayButton::Toggle() {
    const bool turnsOn = GameManager::GetAutoplayDisabled();
    if (turnsOn && m_rolls->GetCurrentValue() < 1)
        return UIForegroundText::AddDefaultFloatingTextToUIElement(this, "autoroll_none");
    if (turnsOn) {
        UIForegroundText::AddHint(this, FirstBattleHint(*Main::m_currentGame));
        GameManager::EnableAutoplay();
    } else {
        GameManager::DisableAutoplay();
    }
    Metrics::SetAutoPlay(turnsOn);
    SoundManager::PlayUISound(turnsOn ? "/UIButtonSmall" : "/UIButtonClose");
    ShowState();
    Update();
}

/// While battles roll by themselves, their number beats.
void UICAutoplayButton::ShowState() {
    const bool isOn = GameManager::GetAutoplayEnabled();
    m_icon->SetFrame(SpriteS::GetFrame(isOn ? "autoplay_on" : "autoplay_off"));
    m_count->SetFontColors({.color = isOn ? "FFEFD0" : "AFAFAF"});
    TweenC* beat =
        m_count->ScaleTo({.to = isOn ? 1.2f : 1, .from = 1, .seconds = 1, .style = TweenStyle::CubicOut});
    if (isOn) SwingForEver(beat);
}

/// It rises from the button.
void UICAutoplayButton::ShowSpent(int amount) {
    constexpr float kRise = 0.375f;
    if (m_spent) m_spent->DestroyNow();
    const float top = PlaceInParent().y + (m_actualHeight + m_parent->m_actualHeight) / 2;
    m_spent =
        Add<UICTextFitted>(m_parent,
                           {.width = 2 * UIMaterial::TabsMainSideWidth() * ScreenShortest,
                            .height = 0.045 * ScreenShortest,
                            .align = {1, 0},
                            .offset = {-0.16 * OwnHeight, top / m_parent->m_actualHeight * ParentHeight},
                            .depth = -45},
                           "-" + IntText(amount) + PriceTextUtil::SpriteOf("autoRolls"),
                           BMUIConfig::GetAutoSpinFloaterTextFontData());
    m_spent->SetTextAlign(Align::Right);
    m_spent->Update();
    const Vector3 up(0, static_cast<float>(UIManager::ScreenHeight) / 19, 0);
    TweenC* rise = TweenS::AddTransformTween(m_spent->m_TC, TweenedProperty::Position, TweenStyle::CubicIn,
                                             m_spent->m_TC->transform->LocalPosition() + up, kRise, 0, true);
    TweenS::AddTweenEndEventListener(rise, {m_spent, [spent = m_spent.Get()] { spent->DestroyNow(); }});
}

/// A tab at the screen's edge: round on the left, and open on the right.
void UICAutoplayButton::Draw(UIComponent* c) {
    static const ColorsByDirection kOn(
        {"#593614", "#593614", "#72532e", "#805023", "#936233", "#936233", "#805023", "#805023"}, -90),
        kOff({"#2a1d14", "#2a1d14", "#402a16", "#624021", "#72532e", "#72532e", "#2a1d14", "#2a1d14"}, -90);
    constexpr int kSegments = 15;
    constexpr float kBeyond = 0.75f;
    const bool isOn = GameManager::GetAutoplayEnabled();
    const float width = c->GetActualWidth(), radius = c->GetActualHeight() / 2;
    Points tab{{kBeyond * width, -radius}};
    for (int i = 0; i <= kSegments; ++i) {
        const float angle = (270 - 180.0f * static_cast<float>(i) / kSegments) * kDegreesToRadians;
        tab.emplace_back(radius - width / 2 + radius * std::cos(angle), radius * std::sin(angle));
    }
    tab.emplace_back(kBeyond * width, radius);
    const UILook wood{.material = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material),
                      .uv = c->GetUVRect()};
    UIPainter painter(c);
    painter.Fill(tab, isOn ? "#805023" : "#624021", wood);
    painter.Stroke(tab, isOn ? kOn : kOff, UIConfig::WoodMaterial()->m_defaultBevelWidth, {.depth = -0.1f});
}

}  // namespace Brindlemark
