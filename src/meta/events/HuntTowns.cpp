#include "meta/events/HuntTowns.h"

#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "framework/TimerS.h"
#include "meta/events/HuntContract.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/widgets/EventLooks.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/PictureLooks.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/RarityGlow.h"
#include "meta/widgets/Reward.h"
#include "ui/Screen.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICBundledFittedTexture, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

namespace {

/// How much is seen of a reward that the player has.
constexpr float kClaimed = 0.55f;

FontData White() {
    return BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
}

std::string NameOfTown(int town) {
    return I18n::Translate("town_name_" + IntText(town));
}

const Data::GachaConfigDataObject* RewardOfTown(int town, int rank) {
    return GameConfig::m_huntTownRewardConfig
               ? GameConfig::m_huntTownRewardConfig->GetTownRewardAsGachaConfig(town, rank)
               : nullptr;
}

UICReward* AddTownReward(UIComponent* parent, const UIPlace& place, int town) {
    const int rank = PlayerRankOn(*parent);
    return Add<UICReward>(parent, place, RewardOfTown(town, rank),
                          RewardSource{.rank = rank, .isByRank = true});
}

/// The bounty that is there of what the town needs, with its coin.
void AddWayToNextTown(UIComponent* parent, const UIPlace& place, ObservableValue* progress, int needed) {
    auto* bar = AddHuntBar(parent, place, progress, needed);
    Add<UICSpriteFitted>(bar,
                         {.width = 1.6 * ParentHeight,
                          .height = 1.6 * ParentHeight,
                          .align = {.x = 1},
                          .offset = {0.4, 0, OwnWidth},
                          .depth = -6},
                         SpriteS::GetFrame("resource_hunt_coin_icon"));
}

}  // namespace

// --- The town ahead

void UICTownProgression::Construct(UIComponent* parent, const Data::HuntEventDataObject& hunt,
                                   const Data::PlayerHuntDataObject& progress) {
    UICButton::Construct(parent, ACTION_OPEN_TOWN_MENU);
    UIButtonDrawer::DrawCustomColoredButton(this, {"db5555", "8c2424"}, ButtonBevelSize::Small);
    Add<UICSpriteFitted>(
        this, {.width = 0.9 * OwnHeight, .height = 0.84 * ParentHeight, .align = {.x = 0.02}, .depth = -3},
        SpriteS::GetFrame("event_hunt_map_button"));
    Add<UICTextFitted>(this,
                       {.width = 0.5 * ParentWidth,
                        .height = 0.38 * ParentHeight,
                        .align = {.x = 0.46, .y = 0.88},
                        .depth = -3},
                       NameOfTown(progress.town), White());
    UICReward* reward = AddTownReward(
        this,
        {.width = 0.86 * ParentHeight, .align = {.x = 0.97}, .offset = {0, 0.1, ParentHeight}, .depth = -3},
        progress.town);
    const UIPlace below{.width = 0.54 * ParentWidth,
                        .height = 0.32 * ParentHeight,
                        .align = {.x = 0.44, .y = 0.16},
                        .depth = -3};
    if (hunt.HuntCompleted(progress)) {
        auto* text = Add<UICTextFitted>(this, below, I18n::Translate("hunt_completed"), White());
        Add<UICSpriteFitted>(text,
                             {.width = 1.5 * ParentHeight,
                              .height = 1.5 * ParentHeight,
                              .align = {.x = 0},
                              .offset = {-0.8, 0, OwnWidth},
                              .depth = -2},
                             SpriteS::GetFrame("debrief_event_success"));
        if (reward->m_picture) reward->FadeTo({.to = kClaimed});
        return;
    }
    m_progress = New<ObservableValue>(progress.townProgress);
    AddWayToNextTown(this, below, m_progress, hunt.RequiredProgress(progress.town));
}

void UICTownProgression::IncreaseProgress(int amount, float delay) {
    if (!m_progress) return;
    const int target = m_progress->GetCurrentValue() + amount;
    m_progress->SetCurrentValue(target);
    TimerS::CallLater(m_entity, "Bounty", delay, {this, [this, target] { m_progress->SetUIValue(target); }});
}

// --- The map

namespace {

constexpr int kTowns = 4, kSteps = 5;
/// In its widths.
constexpr float kMapHeight = 0.58f;
constexpr const char *kReached = "E6B97D", *kNotReached = "6D270A58";

/// Where towns stand on the map, in shares of it.
Vector2 PlaceOfTown(int town) {
    return {(static_cast<float>(town) + 0.5f) / kTowns, town % 2 == 0 ? 0.6f : 0.44f};
}

void DrawRound(UIComponent* c, const UIPaint& paint) {
    UIPainter painter(c);
    painter.Fill(painter.RoundedRect(0.5f * c->GetActualHeight(), 10), paint);
}

}  // namespace

/// One column of the map.
class UIHuntMapTown final : public UICanvas {
  public:
    TYPE_NAME(UIHuntMapTown)
    enum class TownState { Cleared, Progressing, NotReached };
    void Construct(UIComponent* parent, int index, TownState state, bool isYetToLightUp);
    /// The player has come here.
    void AnimateNodeActivation();
    void HighlightReward();

  private:
    void DrawRing(UIComponent* c);
    void Breathe();

    TownState m_townState = TownState::NotReached;
    bool m_isDark = false;
    Handle<UICanvas> m_ring, m_nodeCenter;
    Handle<UICReward> m_reward;
};

void UIHuntMapTown::Construct(UIComponent* parent, int index, TownState state, bool isYetToLightUp) {
    const Data::HuntEventDataObject& hunt = *EventConfigDataLoader::Hunt();
    const Data::HuntTownDataObject* town =
        index < std::ssize(hunt.towns) ? hunt.towns[static_cast<size_t>(index)].Get() : nullptr;
    UICanvas::Construct(parent, false, "Town " + IntText(index));
    m_townState = state;
    m_isDark = state == TownState::NotReached || isYetToLightUp;
    if (town)
        Add<UICBundledFittedTexture>(this, {.width = 0.98 * ParentWidth, .align = {.y = 0}, .depth = 1},
                                     town->townMapAsset);
    const float height = PlaceOfTown(index).y;
    m_ring = Add<UICanvas>(this, {.width = 0.24 * ParentWidth,
                                  .height = 0.24 * ParentWidth,
                                  .align = {.y = 0},
                                  .offset = {0 * ParentWidth, height * ParentHeight},
                                  .depth = -4});
    m_ring->SetDrawHandler({this, &UIHuntMapTown::DrawRing});
    if (state == TownState::Cleared)
        Add<UICSpriteFitted>(m_ring.Get(),
                             {.width = 0.8 * ParentWidth, .height = 0.8 * ParentHeight, .depth = -3},
                             SpriteS::GetFrame("debrief_event_success"));
    if (state == TownState::Progressing) {
        m_nodeCenter = Add<UICanvas>(m_ring.Get(),
                                     {.width = 0.5 * ParentWidth, .height = 0.5 * ParentHeight, .depth = -3});
        m_nodeCenter->SetDrawHandler(+[](UIComponent* c) { DrawRound(c, "f3b840"); });
        isYetToLightUp ? static_cast<void>(m_nodeCenter->Hide()) : Breathe();
    }
    m_reward = AddTownReward(
        this, {.width = 0.5 * ParentWidth, .offset = {0, 0.76, ParentHeight}, .depth = -4}, index);
    if (state == TownState::Cleared && m_reward->m_picture) m_reward->FadeTo({.to = kClaimed});
    const Data::GachaConfigDataObject* reward = RewardOfTown(index, PlayerRankOn(*this));
    if (state != TownState::Cleared && reward && !reward->gachaEntries.empty() &&
        reward->gachaEntries.front()->category == ItemKinds::SKIN)
        Add<UICTextFitted>(m_reward.Get(),
                           {.width = 1.4 * ParentWidth,
                            .height = 0.16 * ParentHeight,
                            .align = {.y = 1},
                            .offset = {0, 0.04, ParentHeight},
                            .depth = -6},
                           I18n::Translate("shop_exclusive_text"), BMUIConfig::GetRewardNewTextFontData());

    auto* sign = Add<UICanvas>(
        this,
        {.width = 0.96 * ParentWidth, .height = 0.15 * ParentHeight, .align = {.y = 0.02}, .depth = -4});
    sign->SetDrawHandler(UIDrawHandlers::Filled(Color{0.13f, 0.07f, 0.04f, 0.65f}));
    Add<UICTextFitted>(
        sign, {.width = 0.9 * ParentWidth, .height = 0.44 * ParentHeight, .align = {.y = 0.92}, .depth = -2},
        NameOfTown(index), White());
    const UIPlace below{
        .width = 0.8 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.y = 0.12}, .depth = -2};
    const int needed = hunt.RequiredProgress(index);
    if (state == TownState::Cleared) {
        FontData font = White();
        font.colors.color = "c6ff7a";
        Add<UICTextFitted>(sign, below, I18n::Translate("Cleared!"), font);
    } else if (state == TownState::Progressing) {
        AddWayToNextTown(sign, below, New<ObservableValue>(hunt.huntProgress->townProgress), needed);
    } else {
        AddBounty(sign, below, needed)->Place({.width = 0.5 * ParentWidth});
    }
}

void UIHuntMapTown::DrawRing(UIComponent* c) {
    DrawRound(c, m_isDark ? kNotReached : "20120b");
    UIPainter painter = UIPainter::Over(c);
    const float height = c->GetActualHeight();
    painter.Stroke(painter.RoundedRect(0.5f * height, 10), m_isDark ? kNotReached : kReached, 0.16f * height,
                   {.depth = -0.1f});
}

void UIHuntMapTown::Breathe() {
    SwingForEver(
        m_nodeCenter->ScaleTo({.to = 0.75f, .from = 1, .seconds = 0.5f, .style = TweenStyle::CubicInOut}));
}

void UIHuntMapTown::AnimateNodeActivation() {
    m_isDark = false;
    m_nodeCenter->Show();
    m_ring->Update();
    m_ring->ScaleTo({.from = 0.7f, .seconds = 0.3f, .style = TweenStyle::BackOut});
    Breathe();
    SoundManager::PlayUISound("/MapNodeReached");
}

void UIHuntMapTown::HighlightReward() {
    m_reward->FadeTo({.to = 1});
    auto* glow = Add<UICRarityGlow>(
        m_reward.Get(), {.height = 1 * ParentWidth, .align = {.y = 0}, .depth = 2}, "Mythic", 0.6f);
    glow->Update();
    glow->CreateParticles();
    const auto pulse = [reward = m_reward] {
        SwingForEver(reward->ScaleTo({.to = 1.1f, .seconds = 1, .style = TweenStyle::CubicInOut}));
    };
    m_reward->ScaleTo(
        {.to = 1.2f, .seconds = 0.4f, .style = TweenStyle::CubicOut, .then = {m_reward.Get(), pulse}});
    SoundManager::PlayUISound("/UIHuntRewardHighlight");
}

/// Footprints on the way to the next town: a left one, and a right one further on.
class UIHuntStep final : public UICanvas {
  public:
    TYPE_NAME(UIHuntStep)
    void Construct(UIComponent* parent, Vector2 direction, bool isReached);
    /// The player has gone here.
    void LightUp();

  private:
    void Draw(UIComponent* c);

    Vector2 m_direction{1, 0};
    bool m_isReached = false;
};

void UIHuntStep::Construct(UIComponent* parent, Vector2 direction, bool isReached) {
    UICanvas::Construct(parent);
    m_direction = glm::normalize(direction);
    m_isReached = isReached;
    SetDrawHandler({this, &UIHuntStep::Draw});
}

void UIHuntStep::Draw(UIComponent* c) {
    constexpr int kPoints = 20;
    const float size = c->GetActualHeight();
    const Vector2 ahead = m_direction * size, aside = Vector2(-m_direction.y, m_direction.x) * size;
    UIPainter painter(c);
    for (const float side : {1.0f, -1.0f}) {
        Points sole;
        for (int i = 0; i <= kPoints; ++i) {
            const float angle = static_cast<float>(i % kPoints) / kPoints * 2 * std::numbers::pi_v<float>;
            const float along = std::cos(angle), toHeel = (along + 0.25f) / 0.3f;
            const float width = 0.12f * (1 - 0.45f * std::exp(-toHeel * toHeel)) * std::sin(angle);
            sole.push_back((0.26f * along - 0.2f * side) * ahead + (0.19f * side + width) * aside);
        }
        if (m_isReached) painter.Fill(sole, "20120b66", {.depth = 0.1f, .offset = {0, -0.05f * size}});
        painter.Fill(sole, m_isReached ? kReached : kNotReached);
    }
}

void UIHuntStep::LightUp() {
    m_isReached = true;
    Update();
}

/// All of them, with the way that joins them.
class UIHuntTownProgression final : public UIFramedPopup {
  public:
    TYPE_NAME(UIHuntTownProgression)
    void Construct(State* state, const HuntMapNews& news);

  private:
    void AddPath(int from, bool isReached);
    void NextAnimationStep();

    Handle<UICanvas> m_map;
    std::vector<Handle<UIHuntMapTown>> m_townList;
    /// Of the way that appears, those that are still dark.
    std::vector<Handle<UIHuntStep>> m_pathStepsDark;
    int m_reachedTown = 0;
    bool m_isMoving = false;
};

void UIHuntTownProgression::Construct(State* state, const HuntMapNews& news) {
    using TownState = UIHuntMapTown::TownState;
    constexpr float kUntilOpen = 0.8f;
    UIFramedPopup::Construct(state, PopupSize::PAPER, NameOfEvent(ModeRow::Of(GameMode::HUNT)));
    m_popup->SetHeight(0.75f, OwnWidth);  // as high as the map, on tablets too
    const Data::HuntEventDataObject& hunt = *EventConfigDataLoader::Hunt();
    const Data::PlayerHuntDataObject& progress = *hunt.huntProgress;
    m_reachedTown = hunt.HuntCompleted(progress) ? kTowns : progress.town;
    m_map =
        Add<UICanvas>(m_content, {.width = 0.95 * ParentWidth, .height = kMapHeight * OwnWidth, .depth = -3});
    New<UIBackgroundShadow>(m_map, 1.05f, 0.06f, 3);
    for (int i = 0; i < kTowns; ++i) {
        const TownState town = i < m_reachedTown    ? TownState::Cleared
                               : i == m_reachedTown ? TownState::Progressing
                                                    : TownState::NotReached;
        m_townList.emplace_back(Add<UIHuntMapTown>(
            m_map.Get(), {.width = 1.0 / kTowns * ParentWidth, .align = {.x = i / (kTowns - 1.0)}}, i, town,
            news.isNewTown && i == m_reachedTown));
    }
    const bool appears = news.isNewTown && !news.isRewardEarned;
    for (int i = 0; i + 1 < kTowns; ++i)
        AddPath(i, i + 1 <= m_reachedTown && !(news.isNewTown && i + 1 == m_reachedTown));
    m_isMoving = news.isNewTown;
    SetMayClose({this, [this] { return !m_isMoving; }});
    Open("/UIOpenMap");
    m_map->ScaleTo({.from = 0, .seconds = 0.4f, .style = TweenStyle::CubicOut});
    if (!m_isMoving) return;
    TimerS::CallLater(
        m_entity, "News", kUntilOpen,
        {this, [this, appears] {
             if (appears) return NextAnimationStep();
             m_townList.at(static_cast<size_t>(std::max(m_reachedTown - 1, 0)))->HighlightReward();
             m_isMoving = false;
         }});
}

/// Steps on the road that the towns' pictures show, those to the newest town in their order.
void UIHuntTownProgression::AddPath(int from, bool isReached) {
    constexpr float kPi = std::numbers::pi_v<float>, kSize = 0.037f;
    const Vector2 start = PlaceOfTown(from), way = PlaceOfTown(from + 1) - start;
    for (int i = 0; i < kSteps; ++i) {
        const float share = 0.21f + 0.58f * static_cast<float>(i) / (kSteps - 1);
        // Level at both towns, with a ring's radius from where these stand to the middle of the road.
        const float x = start.x + share * way.x - kSize / 2;
        const float y = start.y + way.y * (1 - std::cos(kPi * share)) / 2;
        const Vector2 direction(way.x, kMapHeight * way.y * kPi / 2 * std::sin(kPi * share));
        auto* step = Add<UIHuntStep>(m_map.Get(),
                                     {.width = kSize * ParentWidth,
                                      .height = kSize * ParentWidth,
                                      .align = {0, 0},
                                      .offset = {x * ParentWidth, (y + 0.02) * ParentHeight},
                                      .depth = -12},
                                     direction, isReached);
        if (!isReached && from + 1 == m_reachedTown) m_pathStepsDark.emplace_back(step);
    }
}

void UIHuntTownProgression::NextAnimationStep() {
    constexpr float kStep = 0.3f;
    const Delegate<void()> next = {this, &UIHuntTownProgression::NextAnimationStep};
    if (!m_pathStepsDark.empty()) {
        UIHuntStep* step = m_pathStepsDark.front();
        m_pathStepsDark.erase(m_pathStepsDark.begin());
        step->LightUp();
        step->ScaleTo({.from = 1.5f, .seconds = kStep, .style = TweenStyle::ElasticOut});
        SoundManager::PlayUISound("/MapLineAppear");
        TimerS::CallLater(m_entity, "Next step", kStep, next);
        return;
    }
    if (m_reachedTown < kTowns) m_townList.at(static_cast<size_t>(m_reachedTown))->AnimateNodeActivation();
    m_isMoving = false;
}

// --- Its screen

void HuntTownProgressionState::Construct(BmState* screen, const HuntMapNews& news, Delegate<void()> closed) {
    BmState::Construct(*screen);
    m_news = news;
    m_closed = std::move(closed);
}

void HuntTownProgressionState::Enter() {
    BmState::Enter();
    m_popupUI = New<UIHuntTownProgression>(this, m_news);
    m_popupUI->SetCloseAction({this, &HuntTownProgressionState::Leave});
}

void HuntTownProgressionState::Leave() {
    const Delegate<void()> closed = std::exchange(m_closed, nullptr);
    if (!IsRetired()) m_stateMachine->ClearState();
    if (closed) closed();
}

void HuntTownProgressionState::Exit() {
    BmState::Exit();
    m_popupUI->Destroy();
}

}  // namespace Brindlemark
