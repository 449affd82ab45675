#include "meta/camp/GachaSlotWidget.h"

#include "base/Numbers.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Ads.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/ads/AdOfferButton.h"
#include "meta/field/Lobby.h"
#include "meta/player/GachaSlots.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;
namespace Phase = Data::GachaSlotObjectState;

static constexpr UIPlace kPlate{
    .width = 0.78 * ParentWidth, .height = 0.72 * ParentHeight, .align = {.y = 0}, .depth = 2};

static FontData White() {
    return BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
}

static void SpringUp(UIComponent* part, float after = 0, const Delegate<void()>& then = {}) {
    part->ScaleTo(
        {.from = 0.75f, .seconds = 0.4f, .after = after, .style = TweenStyle::ElasticOut, .then = then});
}

void UICGachaSlot::Construct(UIComponent* parent, GachaSlot* slot, Lobby* lobby) {
    UICampButton::Construct(parent, {this, &UICGachaSlot::Pressed});
    EntityManager::AddTagForEntity(m_entity, "Gacha slot " + IntText(slot->m_slotData->slotNumber + 1));
    m_gachaSlot = slot;
    m_lobby = lobby;
    m_shown = slot->m_state;
    ChangeState(false);
}

// --- What it shows

void UICGachaSlot::ChangeState(bool animated) {
    m_price = -1;
    m_changesIn = -1;
    m_keys = nullptr;
    const char* animation = m_shown == Phase::Ready ? "Push_to_open" : "Idle_1";
    const bool falls = animated && !m_chest;
    if (m_chest && m_shown != Phase::Progress) {
        ClearAroundPlate();
        m_chest->SetLoopingAnimation(animation);
    } else {
        DestroyChildren();
        auto* plate = Add<UICSpriteFitted>(this, kPlate, SpriteS::GetFrame("gacha_slot"));
        m_plate = plate;
        m_touchTweeningComponent = plate;
        if (m_shown != Phase::Progress)
            AddChest(animation, animated);
        else if (m_gachaSlot->m_isProgressActiveUI)
            AddProgress(animated);
    }
    if (m_shown != Phase::Progress) {
        UIPlace place{.width = 0.6 * ParentWidth,
                      .height = 0.12 * ParentHeight,
                      .align = {.y = 0},
                      .offset = {0, m_shown == Phase::Ready ? 0.2 : 0.32, ParentHeight},
                      .depth = -5};
        auto* rank = Add<UICTextFitted>(
            this, place, I18n::Translate("rank_requirement_rank_only", {m_gachaSlot->m_slotData->rank}),
            White());
        if (falls) AppearOnFallenChest(rank);
        if (m_shown == Phase::Ready) {
            AddCaption();
        } else {
            AddTime(animated);
            AddButtons(animated);
            // Fingers are thick, and the buttons are close below: a tap there is for the chest.
            place.depth = -9;
            place.touchArea = 0.4f;
            place.stopsTouches = true;
            Add<UICampButton>(this, place, Delegate<void()>(this, &UICGachaSlot::Pressed));
        }
    }
    if (m_actualWidth > 0) Update();
}

void UICGachaSlot::AddProgress(bool animated) {
    auto* marker = Add<UICSpriteFitted>(m_plate.Get(),
                                        {.width = 0.8 * ParentHeight,
                                         .height = 0.8 * ParentHeight,
                                         .offset = {0, 0.08, ParentHeight},
                                         .depth = -2},
                                        SpriteS::GetFrame("gacha_icon_empty"));
    m_keys = New<ObservableValue>(m_gachaSlot->m_progress);
    auto* bar = Add<UICUnitProgressBar>(this,
                                        {.width = 0.74 * ParentWidth,
                                         .height = 0.17 * ParentHeight,
                                         .align = {.y = 0},
                                         .offset = {0.05, 0.1, ParentHeight},
                                         .depth = -4},
                                        m_keys.Get(), m_gachaSlot->m_slotData->maxProgression,
                                        FragmentBarLook{.whenFull = FragmentBarLook::WhenFull::Nothing,
                                                        .isSmooth = true,
                                                        .isBright = true,
                                                        .full = {"#5CFF00", "#4A9021", "#4A9021"},
                                                        .notFull = {"#ACDDEC", "#386785", "#386785"}});
    m_bar = bar;
    AddBoard(bar);
    m_star = Add<UICSpriteFitted>(bar,
                                  {.width = 1.9 * ParentHeight,
                                   .height = 1.9 * ParentHeight,
                                   .align = {.x = 0},
                                   .offset = {-0.55, 0, OwnWidth},
                                   .depth = -4},
                                  SpriteS::GetFrame("deb_victory_big"));
    if (!animated) return;
    SpringUp(marker);
    bar->ScaleTo({.from = 0, .seconds = 0.6f, .after = 0.15f, .style = TweenStyle::ElasticOut});
}

void UICGachaSlot::CountKeys(int keys) {
    constexpr double kSeconds = 0.5;
    const int before = m_keys->GetCurrentValue(), more = keys - before;
    m_keys->SetCurrentValue(keys);
    if (more < 1) m_keys->SetUIValue(keys);
    for (int i = 0; i < more; ++i)
        TimerS::CallLater(m_entity, "key", kSeconds * i / more,
                          {this, [this, count = before + i + 1] { ShowKeys(count); }});
}

/// The star hops with each of them.
void UICGachaSlot::ShowKeys(int count) {
    constexpr float kWay = 0.05f, kHeight = 0.1f;
    if (!m_keys || !m_star) return;
    m_keys->SetUIValue(count);
    SoundManager::PlayUISound("/WagonFill");
    const auto comeDown = [star = m_star] { star->Slide({.seconds = kWay, .style = TweenStyle::CubicIn}); };
    m_star->Slide({.to = {0, kHeight * m_star->m_actualHeight}, .seconds = kWay, .then = {m_star, comeDown}});
}

void UICGachaSlot::AddChest(const char* animation, bool animated) {
    const Data::GachaConfigDataObject* chest = m_gachaSlot->m_gachaConfig;
    auto* place = Add<UICanvas>(m_plate.Get(), {.width = 1.1 * ParentWidth,
                                                .height = 1.1 * ParentHeight,
                                                .offset = {0, 0.28, ParentHeight},
                                                .depth = -2});
    m_chest = New<UIRig>(place, "Gacha_Template", chest ? chest->spineSkinName : "wood", animation);
    if (!animated) return;
    m_chest->PlayOneTimeAnimation("Appear");
    SoundManager::PlayUISound("/WagonDrop_Menu");
}

void UICGachaSlot::AddCaption() {
    FontData font = White();
    font.colors = BMUIConfig::CampGachaFontColors;
    auto* caption = Add<UICTextFitted>(this,
                                       {.width = 0.8 * ParentWidth,
                                        .height = 0.17 * ParentHeight,
                                        .align = {.y = 0},
                                        .offset = {0, 0.03, ParentHeight},
                                        .depth = -5},
                                       I18n::Translate("Open!"), font);
    caption->ScaleTo({.to = 1, .from = 0.8f, .seconds = 0.3f, .style = TweenStyle::BackOut});
    if (!Corbeline::Settings::isChinaUI)
        New<UICNotificationSingle>(Add<UICanvas>(this, kPlate), RewardNotification, 0);
}

/// What is left, or how long it will take.
void UICGachaSlot::AddTime(bool animated) {
    const bool isRunning = m_shown == Phase::Running;
    auto* plate = Add<UICanvas>(this, {.width = 0.66 * ParentWidth,
                                       .height = 0.17 * ParentHeight,
                                       .align = {.y = 1},
                                       .offset = {0.02, -0.12, ParentWidth},
                                       .depth = -5});
    plate->SetDrawHandler(+[](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.RoundedRect(0.3f * c->GetActualHeight(), 4), "00000090");
    });
    if (animated) SpringUp(plate);
    const UIPlace place{.width = 0.84 * ParentWidth, .height = 0.74 * ParentHeight, .depth = -2};
    const int seconds = m_gachaSlot->TimeLeftInSeconds();
    if (!isRunning) {
        Add<UICTimeText>(plate, place, seconds, White());
        return;
    }
    Add<UIAnimatedClock>(plate, {.width = 1.5 * ParentHeight,
                                 .height = 1.5 * ParentHeight,
                                 .align = {.x = 0},
                                 .offset = {-0.55, 0, OwnWidth},
                                 .depth = -3});
    auto* timer = Add<UICTimerText>(  // beside the clock
        plate, {.width = 0.76 * ParentWidth, .height = 0.74 * ParentHeight, .align = {.x = 0.9}, .depth = -2},
        seconds, White());
    timer->SetTimerDelegates({this, [this] { return m_gachaSlot ? m_gachaSlot->TimeLeftInSeconds() : 0; }});
}

void UICGachaSlot::AddButtons(bool animated) {
    const bool isRunning = m_shown == Phase::Running;
    const Ref<Data::PlayerData> player = m_lobby->m_playerData;
    const bool hasAd = isRunning && player->configAdPlacement && player->playerAdPlacement;
    const auto placeAt = [hasAd](double x) {
        return UIPlace{.width = (hasAd ? 0.44 : 0.62) * ParentWidth,
                       .height = 0.29 * ParentHeight,
                       .margins = 0,
                       .align = {.y = 0},
                       .offset = {(hasAd ? x : 0) * ParentWidth, 0 * ParentHeight},
                       .depth = -8,
                       .stopsTouches = true};
    };
    const UIPlace label{.width = 0.84 * ParentWidth, .height = 0.7 * ParentHeight, .depth = -2};
    auto* button = Add<UICButton>(this, placeAt(-0.23), ACTION_OPEN_SKIP_DIALOG, nullptr, m_gachaSlot.Get());
    UIButtonDrawer::DrawButton(button, isRunning ? ButtonColorScheme::Green : ButtonColorScheme::Orange);
    auto* text = Add<UICTextFitted>(button, label, isRunning ? "" : I18n::Translate("unlock"), White());
    if (isRunning) {
        m_skipPriceText = text;
        UpdateTimer();
        if (animated) SpringUp(button);
    } else {
        const auto breathe = [button] {
            SwingForEver(
                button->ScaleTo({.to = 1.05f, .seconds = 3, .after = 1, .style = TweenStyle::CubicInOut}),
                TweenStyle::Linear);
        };
        animated ? SpringUp(button, 0.1f, {button, breathe}) : breathe();
    }
    if (!hasAd) return;
    auto* ad = Add<UIAdOfferButton>(
        this, placeAt(0.23),
        Delegate<void()>(this, [this] { GetState()->CallAction(ACTION_WATCH_AD_GACHA, m_gachaSlot.Get()); }),
        std::string("−"), std::string("time_icon"), Delegate<int()>(this, [player] {
            return player->playerAdPlacement->SecondsToWagonHurryAd(*player->configAdPlacement);
        }));
    if (animated) SpringUp(ad);
}

// --- How it follows the slot

void UICGachaSlot::SlotDataChanged() {
    constexpr float kFills = 0.9f, kShrinks = 0.1f, kUntilNext = 1.5f;
    const std::string before = std::exchange(m_shown, m_gachaSlot->m_state);
    const bool isSame = before == m_shown;
    if (m_keys && before == Phase::Progress && (isSame || m_shown == Phase::Idle)) {
        CountKeys(isSame ? m_gachaSlot->m_progress : m_gachaSlot->m_slotData->maxProgression);
        if (isSame) return;
        m_changesIn = kFills;
        m_bar->ScaleTo(
            {.to = 0.45f, .seconds = kShrinks, .after = kFills - kShrinks, .style = TweenStyle::CubicInOut});
        return;
    }
    if (isSame && (m_shown != Phase::Progress || !m_gachaSlot->m_isProgressActiveUI)) return;
    if (m_shown == Phase::Progress) {
        // The chest leaves, or the player is still looking at the one that did.
        m_changesIn = isSame ? kUntilNext : RemoveChest();
        return;
    }
    ChangeState(true);
    if (m_shown == Phase::Ready) SoundManager::PlayUISound("/WagonFull");
}

void UICGachaSlot::ClearAroundPlate() {
    for (const Ref<UIComponent>& child : std::vector(m_childs.begin(), m_childs.end())) {
        if (child != m_plate) child->DestroyNow();
    }
}

float UICGachaSlot::RemoveChest() {
    constexpr float kFlight = 0.35f;
    if (!m_chest) return 0.01f;
    ClearAroundPlate();
    const Vector3 up(0, static_cast<float>(UIManager::ScreenWidth) / 2, 0);
    TweenS::AddTransformTween(m_chest->m_TC, TweenedProperty::Position, TweenStyle::CubicIn,
                              m_chest->m_TC->transform->LocalPosition() + up, kFlight, 0, true);
    return kFlight;
}

void UICGachaSlot::Step() {
    UICampButton::Step();
    if (IsRetired() || !m_gachaSlot || m_lobby->IsRetired()) return;
    if (m_changesIn > 0 && (m_changesIn -= Main::m_dt) <= 0) ChangeState(true);
    if (m_shown == Phase::Running) UpdateTimer();
    // The time has run out, or the server's clock says that it hasn't.
    const std::string_view now = m_gachaSlot->State();
    const bool isTimed = m_shown == Phase::Running || m_shown == Phase::Ready;
    if (isTimed && now != m_shown && (now == Phase::Running || now == Phase::Ready)) {
        m_gachaSlot->SynchUIData();
        SlotDataChanged();
    }
}

void UICGachaSlot::UpdateTimer() {
    const int price = m_gachaSlot->GetSkipPrice();
    if (m_skipPriceText && std::exchange(m_price, price) != price)
        m_skipPriceText->SetText(IntText(price) + PriceTextUtil::SpriteOf("gems"));
}

// --- Taps

void UICGachaSlot::Pressed() {
    if (m_changesIn > 0) return;
    if (m_shown == Phase::Progress) return Explain();
    GetState()->CallAction(m_shown == Phase::Ready ? ACTION_CLAIM_REWARDS : ACTION_OPEN_SKIP_DIALOG,
                           m_gachaSlot.Get());
}

void UICGachaSlot::Explain() {
    New<UICToolTip>(
        m_plate, I18n::Translate(m_gachaSlot->m_isProgressActiveUI ? "Win matches to open wagon."
                                                                   : "Complete active wagon to unlock next."))
        ->Open();
}

}  // namespace Brindlemark
