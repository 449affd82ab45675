#include "meta/progression/StepCard.h"

#include <cmath>

#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/Glints.h"
#include "meta/widgets/Reward.h"
#include "meta/widgets/ScreenOf.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

void UIStepCard::Construct(UIComponent* parent, const CardStep& step) {
    UICanvas::Construct(parent, false, "Step " + IntText(step.step.rating));
    m_step = step;
}

void UIStepCard::Fill() {
    AddContents();
    // All of it glows, so all of it can be touched: in front of the path, behind what stands on the card.
    if (m_plate && m_step.reward == RewardState::CLAIMABLE)
        Add<UICanvas>(this, {.depth = -0.5f}, true, "Claimable card")
            ->SetHitAction({this, [this] {
                                if (m_step.reward == RewardState::CLAIMABLE) Claim();
                            }});
    Update();
}

void UIStepCard::AddBottom(const BottomLook& look) {
    m_look = look;
    m_bottom = Add<UICanvas>(this, look.place);
    AddRewardPlate();
    UICanvas* rating = AddRatingPlate(m_bottom, m_step.step.rating);
    if (m_step.step.isCheckpoint) AddCheckpoint(rating);
}

void UIStepCard::AddHighlight(const char* picture, const FlashSettings& glint, float apart, float depth) {
    if (m_step.reward != RewardState::CLAIMABLE) return;
    m_highlight = Add<UICanvas>(this, {.depth = depth});
    auto* light = New<UICBundledFittedTexture>(m_highlight, picture, "", true);
    Glints::Add(m_highlight, light, glint, 2 + apart * static_cast<float>(m_step.place));
}

// --- The reward

void UIStepCard::AddRewardPlate() {
    if (m_step.step.reward.empty()) return;
    const bool isClaimable = m_step.reward == RewardState::CLAIMABLE;
    const float size = isClaimable ? m_look.claimSize : m_look.size;
    const auto index = static_cast<float>(m_step.place);
    m_plate = Add<UICSpriteFitted>(m_bottom,
                                   {.width = size * ScreenAverage,
                                    .height = size * ScreenAverage,
                                    .align = {.y = 0},
                                    .offset = {0, 0.0225, ScreenAverage},
                                    .depth = -10},
                                   SpriteS::GetFrame(isClaimable ? "rank_progression_reward_background_claim"
                                                                 : "rank_progression_reward_background"));
    m_platePlace = {};
    m_time = 0;
    if (m_step.reward == RewardState::CLAIMED)
        Add<UICSpriteFitted>(m_plate,
                             {.width = 0.04 * ScreenAverage,
                              .height = 0.04 * ScreenAverage,
                              .align = {1, 1},
                              .offset = {0.35, 0.35, OwnHeight},
                              .depth = -7},
                             SpriteS::GetFrame("selected_mark"));
    auto* button = New<UICButton>(m_plate, Delegate<void()>(this, &UIStepCard::Claim));
    button->RemoveDrawHandler();
    if (!isClaimable) button->SetTouchableOff();
    if (isClaimable) EntityManager::AddTagForEntity(button->m_entity, "Claimable reward");
    Add<UICReward>(
        button, {.offset = {0, 0.1, ParentHeight}}, Definitions::GetGacha(m_step.step.reward),
        RewardSource{.rank = RankLadders::GetRankAtMmr(m_step.step.rating), .isOnLeagueCard = true},
        TitleLevel());
    if (isClaimable) Glints::Add(m_plate, m_plate, Glints::RewardPlate(), 3.5f + m_look.apart * index);
}

/// A league's title rises when it is won again.
int UIStepCard::TitleLevel() const {
    const Ref<BmState> screen = ScreenOf(*this);
    const Data::GachaConfigDataObject* chest = Definitions::GetGacha(m_step.step.reward);
    if (!screen || !screen->m_inventory || !chest || chest->gachaEntries.empty()) return 0;
    const int* level = screen->m_inventory->m_cosmeticUpgradeLevels.Find(chest->gachaEntries.front()->name);
    const bool isStillToCome = m_step.reward != RewardState::CLAIMED || m_isJustClaimed;
    return level ? *level + isStillToCome : 0;
}

void UIStepCard::Claim() {
    State* state = GetState();
    const int rating = m_step.step.rating;
    m_isJustClaimed = true;
    SetReward(RewardState::CLAIMED);
    if (state) state->CallAction(ACTION_CLAIM, rating);
}

void UIStepCard::SetReward(RewardState state) {
    m_step.reward = state;
    if (!m_plate) return;
    m_plate->DestroyNow();
    AddRewardPlate();
    m_bottom->Update();
    m_plate->ScaleTo({.from = 0.6f, .seconds = 0.4f, .style = TweenStyle::ElasticOut});
}

void UIStepCard::RewardSeen() {
    if (!m_highlight) return;
    const Handle<UICanvas> highlight = std::exchange(m_highlight, nullptr);
    highlight->FadeTo({.to = 0,
                       .seconds = 3.5f,
                       .after = 0.3f,
                       .style = TweenStyle::CubicInOut,
                       .then = {this, [highlight] {
                                    if (highlight) highlight->DestroyNow();
                                }}});
}

void UIStepCard::Step() {
    UICanvas::Step();
    if (IsRetired()) return;
    // A lesson has a hand that points at it.
    if (m_plate && m_step.reward == RewardState::CLAIMABLE && !GameManager::m_ftueManager->m_isTeaching)
        HopPlate();
}

/// Twice, again and again. Neighbours follow one another.
void UIStepCard::HopPlate() {
    constexpr float kFirst = 1.25f, kLater = 0.025f, kHops = 0.35f, kBreak = 4.75f, kHeight = 0.05f;
    if (!m_platePlace) m_platePlace = m_plate->m_TC->transform->LocalPosition();
    m_time += Main::m_dt;
    const double time = m_time - kFirst - kLater * static_cast<float>(m_step.place);
    if (time < 0) return;
    const float run = std::min(static_cast<float>(std::fmod(time, kHops + kBreak)) / kHops, 1.0f);
    const float up = 0.5f + 0.5f * std::sin((4 * run - 0.5f) * glm::pi<float>());
    TransformS::SetPosition(m_plate->m_TC,
                            *m_platePlace + Vector3(0, kHeight * up * m_plate->GetActualHeight(), 0));
}

// --- Its rating

UICanvas* UIStepCard::AddRatingPlate(UIComponent* parent, int rating) {
    auto* plate = Add<UICSpriteFitted>(
        parent,
        {.width = 0.15 * ScreenHeight, .align = {.y = 0}, .offset = {0, -0.575, OwnHeight}, .depth = 10},
        SpriteS::GetFrame("rank_progression_rating_background"));
    Add<UICTextFitted>(plate, {.height = 0.54 * ParentHeight, .depth = -1}, IntText(rating),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    return plate;
}

void UIStepCard::AddCheckpoint(UIComponent* ratingPlate) {
    auto* marker = Add<UICanvas>(ratingPlate, {.width = 0.55 * ParentHeight,
                                               .height = 0.55 * ParentHeight,
                                               .align = {.y = 0},
                                               .offset = {0, -0.42, ParentHeight},
                                               .depth = -10});
    marker->SetDrawHandler({this, &UIStepCard::DrawCheckpoint});
    if (!m_step.isLatest) return;
    auto* glow = Add<UICanvas>(
        marker,
        {.width = 2 * ParentWidth, .height = 1 * OwnWidth, .offset = {0, 0.135, OwnHeight}, .depth = 5});
    Apply(New<UICSprite>(glow, SpriteS::GetFrame("tome_glow")),
          {.tintColor = "CBFFF4", .tintAmount = 1, .alpha = 0.25f});
}

/// A small shield that points down.
void UIStepCard::DrawCheckpoint(UIComponent* c) {
    static const ColorsByDirection kOuter{"3D3838", "837878", "675E5E", "675E5E"};
    static const ColorsByDirection kReached{"179E93", "DEFFFA", "4AFFD8", "2BFEC3"};
    static const ColorsByDirection kAhead{"191919", "B0B2B2", "262626", "060606"};
    const float w = c->GetActualWidth(), h = c->GetActualHeight(), bevel = 0.09f * h;
    const Points outline{{0, -h / 2},    {-w / 2, h / 4}, {-w / 4, h / 2},
                         {w / 4, h / 2}, {w / 2, h / 4},  {0, -h / 2}};
    UIPainter painter(c);
    painter.Stroke(outline, kOuter, {bevel, GeometryGenerator::Position::Outside});
    painter.Fill(outline, m_step.isReached ? UIColor("27E3C7") : UIColor(Color(0, 0, 0, 1)), {.depth = -2});
    painter.Stroke(outline, m_step.isReached ? kReached : kAhead, bevel, {.depth = -3});
}

}  // namespace Brindlemark
