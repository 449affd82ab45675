#include "meta/progression/SeasonReward.h"

#include "common/BmState.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/UnitPicture.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted;

namespace {

constexpr ColorAdjustment kLocked{
    .tintColor = Color{1, 0.706f, 0, 1}, .saturation = -0.3f, .brightness = -0.3f, .contrast = -0.25f},
    kClaimed{Color{0.427f, 0.737f, 0.714f, 1}, 0.3f, -1, -0.03f, 0.75f},
    kClaimedPremium{Color{1, 0.706f, 0, 1}, 0.3f, -1, -0.09f, 0.77f};

}  // namespace

void UISeasonReward::Construct(UIComponent* parent, const Kind& kind, const Status& status) {
    UICanvas::Construct(parent, false, "thresholdreward");
    m_kind = kind;
    m_status = status;
}

ColorAdjustment UISeasonReward::UnlockedColors() const {
    if (!m_status.isClaimed) return {};
    return m_kind.isPremium ? kClaimedPremium : kClaimed;
}

void UISeasonReward::ShowIn(const ColorAdjustment& colors) {
    Apply(m_podium, colors);
    if (!m_reward || !m_reward->m_picture) return;
    for (const Handle<UISpriteBase>& sprite : m_reward->m_picture->m_sprites)
        Apply(sprite, colors);
}

void UISeasonReward::Fill() {
    if (m_podium) return;
    const char* podium = m_kind.isOffSeason ? "deb_season_step_off_season"
                         : m_kind.isPremium ? "season_progression_reward_background_golden"
                                            : "rank_progression_reward_background";
    m_podium = Add<UICSpriteFitted>(this, {.depth = -3}, SpriteS::GetFrame(podium));
    const Data::GachaConfigDataObject* chest = Definitions::GetGacha(m_kind.chest);
    auto* place = Add<UICanvas>(
        m_podium, {.width = 0.72 * ParentWidth, .align = {.y = 0}, .offset = {0, 0.17, ParentHeight}});
    m_reward = New<UICReward>(place, chest, RewardSource{.rank = m_kind.rank});
    // The podium has the sign of the chest's set.
    if (m_reward->m_picture && m_reward->m_picture->m_setIcon) m_reward->m_picture->m_setIcon->DestroyNow();
    UIUnitSetIcon::CreateForGacha(Add<UICanvas>(m_podium, {.width = 0.38 * ParentWidth,
                                                           .height = 1 * OwnWidth,
                                                           .align = {0, 1},
                                                           .offset = {-0.1, 0.1, OwnWidth},
                                                           .depth = -20}),
                                  m_kind.chest);
    if (chest && m_kind.isExplained)
        New<UICGenericItemTooltipHandler>(this,
                                          ExplanationOf(*chest, {.rank = m_kind.rank}, *ScreenOf(*this)));
    SetStatus(m_status);
}

void UISeasonReward::SetStatus(const Status& status) {
    m_status = status;
    if (!m_podium) return;
    if (m_sign) m_sign->DestroyNow();
    if (m_badge) m_badge->DestroyNow();
    if (status.isWaiting)
        m_badge = Add<UICNotificationSingle>(m_podium, {.depth = -30}, RewardNotification, 0);
    if (status.isLocked)
        AddSign("lock_golden", 0.45f, {0.1f, 0.05f});
    else if (status.isClaimed)
        AddSign("army_slot_saved", 0.4f, {0.1f, -0.1f});
    ShowIn(status.isLocked || status.isFarAway ? kLocked : UnlockedColors());
    Update();
}

void UISeasonReward::AddSign(const char* picture, float size, Vector2 offset) {
    m_sign = Add<UICSpriteFitted>(m_podium,
                                  {.width = size * ParentWidth,
                                   .height = size * ParentWidth,
                                   .align = {1, 1},
                                   .offset = {offset.x, offset.y, OwnWidth},
                                   .depth = -30},
                                  SpriteS::GetFrame(picture));
}

// --- It changes

void UISeasonReward::ShowUnlocked(float share) {
    const float light = m_status.isClaimed ? share : 5.791288f * share - 4.791288f * share * share;
    if (m_podium) ShowIn(ColorAdjustment::Between(kLocked, UnlockedColors(), light));
}

void UISeasonReward::BreakLock(float delay, float volume) {
    if (!std::exchange(m_status.isLocked, false)) return;
    TimerS::CallLater(m_entity, "premiumReveal", delay,
                      {this, [volume] {
                           SoundManager::PlaySingleShot("/ArmyPowerIncrease",
                                                        CameraS::m_mainCamera->Owner()->Position(), volume);
                       }});
    if (!m_sign) return;  // out of view
    m_sign->ScaleTo({.to = 0,
                     .seconds = 0.3f,
                     .after = delay,
                     .style = TweenStyle::CubicInOut,
                     .then = {this, [this] { SetStatus(m_status); }}});
}

void UISeasonReward::Celebrate(float delay) {
    Fill();
    if (m_status.isLocked) return;
    m_podium->ScaleTo({.to = 0.95f,
                       .seconds = 0.5f,
                       .after = delay,
                       .style = TweenStyle::CubicInOut,
                       .then = {this, [this] {
                                    m_podium->ScaleTo(
                                        {.to = 1.1f, .seconds = 0.4f, .style = TweenStyle::ElasticOut});
                                    Shine();
                                }}});
}

void UISeasonReward::Shine() {
    constexpr float kSeconds = 0.35f;
    if (!m_kind.isPremium) SoundManager::PlayUISound("/UIRewardHighlight");
    if (!m_reward->m_picture) return;
    for (const Handle<UISpriteBase>& sprite : m_reward->m_picture->m_sprites) {
        auto* light = New<UICPulsatingColorEffect>(this, sprite);
        light->SetupEffect(kSeconds, {}, {.tintAmount = 1, .brightness = m_kind.isPremium ? 0.25f : 0}, 0, 1,
                           1);
        light->StartEffect();
    }
}

}  // namespace Brindlemark
