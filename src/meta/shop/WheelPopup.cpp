#include "meta/shop/WheelPopup.h"

#include <cmath>
#include <numbers>

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/WheelState.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICBundledFittedTexture;

namespace {

constexpr float kFullSpeed = 540, kSpeedUp = 0.4f;  // degrees and seconds
constexpr float kLeastWay = 540;                    // after the answer
constexpr int kDaySeconds = 86400;

int SecondsUntilMidnight() {
    return kDaySeconds - static_cast<int>(Corbeline::ServerTime::EpochSeconds() % kDaySeconds);
}

}  // namespace

void UIWheelPopup::Construct(State* state, const std::vector<std::string>& chests, int rank) {
    UIFramedPopup::Construct(state, PopupSize::PURCHASE_WIDE, I18n::Translate("wheel_of_fortune"));
    auto* place = Add<UICanvas>(m_content, {.height = 0.82 * ParentHeight, .align = {.y = 0.96f}});
    m_wheel = Add<UICanvas>(place, {.width = 1 * OwnHeight});
    New<UICBundledFittedTexture>(m_wheel, "wheel_of_fortune");
    const float share = 360.0f / static_cast<float>(chests.size());
    for (const std::string& chest : chests)
        AddChest(chest, -share * static_cast<float>(m_chests.size()), rank);
    Add<UICBundledFittedTexture>(place,
                                 {.width = 1 * OwnHeight,
                                  .height = 0.16 * ParentHeight,
                                  .align = {.y = 1},
                                  .offset = {0, 0.35, OwnHeight},
                                  .depth = -8},
                                 "wheel_pointer");
    m_button = Add<UICanvas>(
        m_content, {.width = 0.42 * ParentWidth, .height = 0.13 * ParentHeight, .align = {.y = 0.02f}});
    Add<UIInfoButton>(
        m_content,
        {.width = 1 * OwnHeight, .height = 0.08 * ParentHeight, .align = {0.98f, 0.02f}, .depth = -5},
        UICToolTip::Paragraph{I18n::Translate("wof_tooltip_header"), I18n::Translate("wof_tooltip_content")});
}

/// Its top points outwards.
void UIWheelPopup::AddChest(const std::string& chest, float turn, int rank) {
    constexpr float kRadius = 0.3f;
    const float radians = turn * std::numbers::pi_v<float> / 180;
    auto* holder = Add<UICanvas>(
        m_wheel, {.width = 0.19 * ParentHeight,
                  .height = 0.26 * ParentHeight,
                  .offset = {-kRadius * std::sin(radians), kRadius * std::cos(radians), ParentHeight},
                  .depth = -2});
    New<UICReward>(holder, Definitions::GetGacha(chest),
                   RewardSource{.rank = rank, .isWheelOfFortune = true});
    TransformS::SetRotation(holder->m_TC, {0, 0, turn});
    m_chests.emplace_back(holder);
}

void UIWheelPopup::ShowSpin(const WheelSpin& spin, bool canAfford) {
    m_button->DestroyChildren();
    if (spin.type == "free")
        New<UIPriceButton>(m_button, I18n::Translate("free_spin"), true, ACTION_SPIN);
    else
        New<UIPriceButton>(m_button, spin.gems, spin.type == "ad" ? "ad" : "gems", canAfford, ACTION_SPIN);
    m_button->Update();
    if (m_timer) m_timer->DestroyNow();
    if (spin.type == "gem") AddTimer();
}

/// Until there is a free turn again.
void UIWheelPopup::AddTimer() {
    m_timer = Add<UICanvas>(m_content, {.width = 0.24 * ParentWidth,
                                        .height = 0.12 * ParentHeight,
                                        .align = {0, 0.98f},
                                        .offset = {0.03, 0, ParentWidth},
                                        .depth = -5});
    auto* time = New<UICTimerText>(m_timer, SecondsUntilMidnight(), BMUIConfig::GetDefaultWhiteFontData(),
                                   I18n::Translate("wof_resets_in") + "\n");
    time->SetTimerDelegates({time, [] { return SecondsUntilMidnight(); }});
    m_timer->Update();
}

// --- Turning

void UIWheelPopup::Turn() {
    m_isTurning = true;
    m_button->DisableTouchAreas();
}

void UIWheelPopup::Stop(int slot, Delegate<void()> stopped) {
    m_slot = slot;
    m_stopped = std::move(stopped);
    m_from = m_angle;
    m_time = 0;
    // The slot lies that much to the right of the top.
    const float target = 360.0f / static_cast<float>(m_chests.size()) * static_cast<float>(slot);
    m_way = kLeastWay + std::fmod(std::fmod(target - m_angle - kLeastWay, 360.0f) + 360, 360.0f);
    m_isStopping = true;
}

void UIWheelPopup::Rest() {
    m_isTurning = m_isStopping = false;
    m_speed = 0;
    m_button->EnableTouchAreas();
    if (!m_shade) return;
    m_shade->DestroyNow();
    UICanvas* chest = m_chests[static_cast<size_t>(m_slot)];
    TransformS::SetPosition(chest->m_TC, chest->PlaceInParent());
    chest->ScaleTo({.to = 1, .seconds = 0.2f});
}

void UIWheelPopup::Step() {
    UIFramedPopup::Step();
    if (!m_isTurning) return;
    const float before = m_angle, passed = Main::GetDeltaTime();
    if (m_isStopping) {
        // It slows down evenly from its full speed.
        const float duration = 3 * m_way / kFullSpeed;
        m_time = std::min(m_time + passed, duration);
        m_angle = m_from + m_way * (1 - std::pow(1 - m_time / duration, 3.0f));
        if (m_time >= duration) {
            m_angle = std::fmod(m_angle, 360.0f);
            Rest();
            Shine(m_slot);
            if (const auto stopped = std::exchange(m_stopped, nullptr)) stopped();
        }
    } else {
        m_speed = std::min(m_speed + kFullSpeed / kSpeedUp * passed, kFullSpeed);
        m_angle += m_speed * passed;
    }
    TransformS::SetRotation(m_wheel->m_TC, {0, 0, m_angle});
    const float slot = 360.0f / static_cast<float>(m_chests.size());
    if (std::floor(before / slot) != std::floor(m_angle / slot)) SoundManager::PlayUISound("/UICounterTick");
}

/// Alone above all that lies in the dark.
void UIWheelPopup::Shine(int slot) {
    UICanvas* chest = m_chests[static_cast<size_t>(slot)];
    if (!chest) return;
    m_shade = Add<UICanvas>(this, {.width = 1 * ScreenWidth, .height = 1 * ScreenHeight, .depth = -100});
    m_shade->SetDrawHandler(UIDrawHandlers::Filled("00000080"));
    m_shade->Update();
    TransformS::SetPosition(chest->m_TC, chest->PlaceInParent() - Vector3(0, 0, 200));
    SoundManager::PlayUISound("/RollOffer_NoMusic");
    chest->ScaleTo({.to = 1.35f, .seconds = 0.5f, .style = TweenStyle::ElasticOut});
}

}  // namespace Brindlemark
