#include "meta/camp/AdCart.h"

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Ads.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/ads/AdManager.h"
#include "meta/ads/AdSequenceState.h"
#include "meta/field/Lobby.h"
#include "meta/gacha/GachaState.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

void UIAdCart::Construct(UIComponent* parent, Lobby* lobby) {
    UICampButton::Construct(parent, {this, &UIAdCart::Pressed});
    EntityManager::AddTagForEntity(m_entity, "Ad cart");
    SetAnalyticsParams("click", ScreenName(), "free_reward_ad", "button");
    SetTouchAreaSizeMultipler(0.85f);
    m_lobby = lobby;
    m_rig = New<UIRig>(AddBuildingPlace(*lobby), "AdCart_Template", "ad", "close_idle");
    ShowCurrentFooter();
}

UIAdCart::ButtonState UIAdCart::GetCurrentState() const {
    const Data::AdSequenceDataObject& sequence = *m_lobby->m_playerData->adSequence;
    if (s_patience > 0 && !Corbeline::AdManager::AdsAvailable()) return ButtonState::UNINITIALIZED;
    if (sequence.index >= static_cast<int>(sequence.rewards.size())) return ButtonState::WAITING_FOR_RESET;
    return sequence.TimeLeft() < 1 ? ButtonState::REWARD_READY : ButtonState::COUNTING_DOWN;
}

void UIAdCart::Step() {
    UICampButton::Step();
    if (IsRetired() || !m_lobby || m_lobby->IsRetired()) return;
    s_patience = Corbeline::AdManager::AdsAvailable() ? 0 : s_patience - Main::m_dt;
    // It stays open until the player has seen what was won, and only then is it known when all begins anew.
    if (Main::m_currentGame->GetActiveStateOfType<GachaState>()) return;
    ResetWhenDue();
    if (GetCurrentState() != m_buttonState || m_lobby->m_playerData->adSequence.Get() != m_shown.Get())
        ShowCurrentFooter();
}

void UIAdCart::ShowCurrentFooter() {
    m_shown = m_lobby->m_playerData->adSequence.Get();
    const ButtonState before = std::exchange(m_buttonState, GetCurrentState());
    const bool isOpen = m_buttonState == ButtonState::REWARD_READY;
    const char* idle = isOpen ? "open_idle" : "close_idle";
    if (before == ButtonState::UNINITIALIZED) {
        m_rig->SetLoopingAnimation(idle);
    } else if (isOpen != (before == ButtonState::REWARD_READY)) {
        m_rig->PlayOneTimeAnimation(isOpen ? "open" : "close", idle, true);
        SoundManager::PlayUISound(isOpen ? "/AdCartOpen" : "/AdCartClose");
    }
    if (m_footer) m_footer->DestroyNow();
    // The reward belongs to the cart, which is smaller in wide camps; the time stays as large as others.
    m_footer = Add<UICanvas>(isOpen ? m_touchTweeningComponent.Get() : this, {.depth = -6});
    if (isOpen) {
        AddReward();
    } else if (m_buttonState != ButtonState::UNINITIALIZED) {
        AddTimer();
    }
    if (m_actualWidth > 0) m_footer->Update();
}

void UIAdCart::AddTimer() {
    const auto left = [this] {
        if (!m_lobby) return 0;
        const Data::AdSequenceDataObject& sequence = *m_lobby->m_playerData->adSequence;
        return m_buttonState == ButtonState::WAITING_FOR_RESET ? sequence.TimeLeftReset()
                                                               : sequence.TimeLeft();
    };
    Add<UICTimerText>(m_footer.Get(),
                      {.width = 0.95 * ParentWidth,
                       .height = 0.27 * ParentHeight,
                       .align = {.y = 0},
                       .offset = {0, -0.09, ParentHeight}},
                      left(), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(),
                      I18n::Translate("Next reward in") + "\n")
        ->SetTimerDelegates({this, left});
}

/// It bobs over the counter, before a light that turns.
void UIAdCart::AddReward() {
    const Data::BasicResource* reward = m_lobby->m_playerData->adSequence->GetActiveReward();
    if (!reward) return;
    auto* place = Add<UICanvas>(
        m_footer.Get(),
        {.width = 0.5 * ParentWidth, .height = 0.5 * ParentWidth, .offset = {0, -0.085, ParentHeight}});
    auto* light = New<UICSpriteFitted>(place, SpriteS::GetFrame("ad_prize_background"));
    SpinForEver(light, -30);
    auto* picture =
        Add<UICanvas>(place, {.width = 0.8 * ParentWidth, .height = 0.8 * ParentHeight, .depth = -3});
    New<UIItemPicture>(picture, *AdItemOf(*reward));
    SwingForEver(TweenS::AddTransformTween(picture->m_TC, TweenedProperty::Rotation, TweenStyle::ElasticOut,
                                           {0, 0, 2}, {0, 0, -2}, 1, 0, false));
    SwingForEver(picture->ScaleTo({.to = 1.05f, .seconds = 1.5f, .style = TweenStyle::CubicInOut}));
    if (reward->gachaId.empty())
        Add<UICTextFitted>(place,
                           {.width = 1.2 * ParentWidth,
                            .height = 0.38 * ParentHeight,
                            .align = {.y = 0},
                            .offset = {0, -0.1, ParentHeight},
                            .depth = -6},
                           std::to_string(reward->amount), BMUIConfig::GetAdCartRewardAmountFontData());
}

/// All begins anew some time after the first ad. What the player is just watching counts for the old one.
void UIAdCart::ResetWhenDue() {
    const Data::AdSequenceDataObject& sequence = *m_lobby->m_playerData->adSequence;
    if (m_isResetting || sequence.index < 1 || sequence.TimeLeftReset() > 0) return;
    const auto* open = Main::m_currentGame->GetActiveStateOfType<AdSequenceState>();
    if (open && open->IsWatching()) return;
    m_isResetting = true;
    const Ref<Lobby> lobby = m_lobby;
    Data::AdSequenceDataObject::ResetAdSequence({this, [this, lobby](Data::AdSequenceDataObject* anew) {
                                                     m_isResetting = false;
                                                     if (anew) lobby->m_playerData->adSequence = anew;
                                                 }});
}

void UIAdCart::Pressed() {
    if (m_buttonState == ButtonState::UNINITIALIZED)
        return UIForegroundText::AddDefaultFloatingTextToUIElement(this, "ad_wagon_is_not_ready");
    SoundManager::PlayUISound("/UIButtonGeneral");
    GetState()->CallAction(ACTION_AD_CART_HIT, this);
}

}  // namespace Brindlemark
