#include "meta/progression/RankCard.h"

#include <algorithm>

#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Actions.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "common/State.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "data/Season.h"
#include "engine/Texture.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/progression/Glints.h"
#include "meta/widgets/RankBadges.h"
#include "meta/widgets/Tooltips.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

namespace {

constexpr float kBetweenLights = 0.15f;
constexpr float kThickness = 0.0833f;  // of a card, in widths of it

/// What shines most on a card that has just turned round. Further cards shine white.
UIColor GlintOf(const LadderStep& step) {
    static constexpr const char* kColors[][4] = {
        {"71B276", "48A67E"},
        {"93A196", "B06120", "ACB7AA"},
        {"89BF72", "AE925A", "758F9A"},
        {"7E9580", "878484", "C05237"},
        {"6173B0", "767FA4", "897967"},
        {"872D3F", "BE5E76", "803C4C"},
        {"269A56", "903F40", "586C8A"},
        {"489A86", "5D9887", "792A6A"},
        {"B75C35", "702091", "BF927B"},
        {"8C806E", "7E6180", "7B7B7B"},
        {"76A28E", "437A8E", "548D9D"},
        {"DBA865", "9D8C5E", "916B29", "938F7A"},
        {"40658C", "5B877D", "699A67", "547B68"},
        {"536E76", "4B826C", "628275", "914039"},
        {"659098", "A0B5B0", "587E9A", "42BF93"},
        {"984B1F", "A2381A", "AB5C26", "87581E"},
        {"40C8A3", "036F00", "275466", "03160D"},
    };
    const auto rank = static_cast<size_t>(step.group), card = static_cast<size_t>(step.step - 1);
    const char* color =
        rank < std::size(kColors) && card < std::size(kColors[0]) ? kColors[rank][card] : nullptr;
    return color ? UIColor(color) : UIColor();
}

}  // namespace

/// The badge and the name, on a plate at the card's upper edge.
static void AddRankHeader(UIComponent* card, int rank, const std::string& name, UIColor color,
                          const FontData& font) {
    auto* header = Add<UICanvas>(card, {.height = 0.11 * ParentHeight,
                                        .align = {.y = 1},
                                        .offset = {0.025 * ScreenAverage, 0.5 * OwnHeight},
                                        .depth = -300});
    constexpr const char *kMiddle = "rank_progression_rank_header_middle",
                         *kEnd = "rank_progression_rank_header_end";
    New<ThreePieceHorizontalSprite>(header, StripPictures{kMiddle, "", kEnd, DrawnEnd::Right})
        ->SetFilter(color);
    auto* badge = Add<UICanvas>(header, {.width = 1 * OwnHeight,
                                         .height = 2 * ParentHeight,
                                         .align = {.x = 0},
                                         .offset = {-0.5, 0, OwnWidth},
                                         .depth = -3});
    auto* shield = New<UICRankShieldIcon>(badge, rank);
    New<UICTextFitted>(shield->m_rankTextCanvas, IntText(rank), BMUIConfig::GetBannerRankFontData());
    // Beside the badge: the path's cross covers the end of the next rank's plate.
    Add<UICTextFitted>(header,
                       {.width = 0.65 * ParentWidth,
                        .height = 0.75 * ParentHeight,
                        .align = {.x = 0},
                        .offset = {1, 0.075, ParentHeight},
                        .depth = -2},
                       name, font)
        ->SetTextAlign(Align::Left);
}

// --- The first step

void UICRankProgressionThreshold::Construct(UIComponent* parent, const CardStep& step,
                                            Data::PlayerData* player) {
    UIStepCard::Construct(parent, step);
    m_player = player;
}

UICRankProgressionThreshold::Units UICRankProgressionThreshold::UnitsOf(int rank) {
    Units units = UnitDatabase::GetUnitGroupsInRank(rank, "hideInventory");
    UnitDatabase::RemoveAllExceptDefaultPoolUnitsFromList(units);
    UnitGroupSorting::SortUnitList(units);
    return units;
}

float UICRankProgressionThreshold::WidthOf(int rank) {
    if (UnitsOf(rank).size() > 3) return 1;
    // On a screen of 16:9 the cross would cover the name of the rank after the first one.
    return rank == 0 ? Between(0.85, 0.7, 0.85).Now() : 0.85f;
}

void UICRankProgressionThreshold::AddContents() {
    AddHighlight("rank_card_rank_up_highlight", Glints::Claimable(-70), kBetweenLights, 2);
    AddHeader();
    if (!UnitsOf(m_step.step.group).empty()) {
        AddUnitsHeader();
        ShowUnits();
    } else {
        Add<UICBundledFittedTexture>(
            this, {.width = 0.95 * ParentWidth, .height = 0.86 * ParentHeight, .align = {.y = 0}, .depth = 1},
            "rank_wall")
            ->SetFilter(RankLadders::GetRankColors(m_step.step.group)->thresholdColor);
    }
    AddBottom({.place = kRankCardBottom, .claimSize = 0.15f, .size = 0.1f, .apart = kBetweenLights});
}

void UICRankProgressionThreshold::AddHeader() {
    const int rank = m_step.step.group;
    AddRankHeader(this, rank, I18n::Translate(IntText(rank) + "_rank_name"),
                  RankLadders::GetRankColors(rank)->headerColor,
                  BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UICRankProgressionThreshold::AddUnitsHeader() {
    auto* line = Add<UICanvas>(this, {.width = 0.9 * ParentWidth,
                                      .height = 0.09 * ParentHeight,
                                      .align = {.y = 1},
                                      .offset = {0, -0.1, ParentHeight},
                                      .depth = -300});
    auto* text =
        Add<UICTextFitted>(line, {.width = 0.825 * ParentWidth, .height = 0.65 * ParentHeight},
                           I18n::Translate(m_step.isReached ? "added_to_wagons" : "rank_units_unlocked"),
                           BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    m_unitsText = text;
    if (m_step.isReached) {
        text->SetFontColors(BMUIConfig::mmrGainFontColors);
        text->SetOffset(-0.03f, 0, ParentWidth);  // room for the button
        Add<UIInfoButton>(
            line, {.width = 0.035 * ScreenAverage, .height = 0.035 * ScreenAverage, .align = {.x = 1}},
            UICToolTip::Paragraph{I18n::Translate("rank_unit_unlocks_title"),
                                  I18n::Translate("rank_unit_unlocks_tooltip"), "91A163"});
    } else {
        text->SetFontColors(UIConfig::StoneMaterial()->m_disabledFontColors);
    }
}

void UICRankProgressionThreshold::Reached() {
    if (!m_unitsText) return;
    m_unitsText->SetText("<sprite name=\"selected_mark_icon\"> " + I18n::Translate("added_to_wagons"));
    m_unitsText->Update();
    m_unitsText->ScaleTo({.from = 0.6f, .seconds = 0.4f, .style = TweenStyle::ElasticOut});
}

void UICRankProgressionThreshold::ShowUnits() {
    const Units units = UnitsOf(m_step.step.group);
    const auto unlocked = std::ranges::count_if(
        units, [this](const auto* group) { return GameManager::IsUnitUnlocked(*m_player, group->name); });
    if (m_units && unlocked == m_unlocked) return;
    m_unlocked = unlocked;
    if (m_units) m_units->DestroyNow();
    m_units = Add<UICanvas>(this, {.width = 0.9 * ParentWidth,
                                   .height = 0.25 * ParentHeight,
                                   .align = {.y = 1},
                                   .offset = {0, -0.9, OwnHeight},
                                   .depth = -300});
    const double places = std::max<double>(static_cast<double>(units.size()), 4), between = 0.03;
    const double width = (1 - between * (places - 1)) / places;
    const double start = 0.5 * (1 - static_cast<double>(units.size()) * (width + between) + between);
    for (size_t i = 0; i < units.size(); ++i) {
        const UnitGroupData& group = *units[i];
        auto* podium = Add<UICUnitPodiumLayout>(
            m_units,
            {.width = width * ParentWidth,
             .height = 2 * OwnWidth,
             .align = {0, 0},
             .offset = {start + static_cast<double>(i) * (width + between), 0, ParentWidth}},
            group.rarity, 1);
        auto* unit = New<UIUnitPicture>(podium->m_unitCanvas, group.name);
        if (GameManager::IsUnitUnlocked(*m_player, group.name)) {
            Add<UICSpriteFitted>(podium,
                                 {.width = 0.04 * ScreenAverage,
                                  .height = 0.04 * ScreenAverage,
                                  .align = {1, 0.5},
                                  .offset = {0.25, 0.25, OwnWidth},
                                  .depth = -5},
                                 SpriteS::GetFrame("selected_mark"));
        } else {
            ShowAs(unit, PictureLook::LockedUnit);
        }
    }
    m_units->Update();
}

// --- One that is yet to come

void UICRankProgressionRankTeaser::Construct(UIComponent* parent, int rank) {
    UICanvas::Construct(parent);
    AddRankHeader(this, rank, I18n::Translate("teaser_rank_name"), "444444",
                  BMUIConfig::GetBannerRankDisabledFontData());
    AddShadows();
}

void UICRankProgressionRankTeaser::AddShadows() {
    constexpr int kUnits = 3;
    auto* row = Add<UIFixedWidthHList>(Add<UICanvas>(this, {.width = 0.9 * ParentWidth,
                                                            .height = 0.25 * ParentHeight,
                                                            .align = {.y = 1},
                                                            .offset = {0, -0.9, OwnHeight},
                                                            .depth = -3}),
                                       {});
    for (int i = 0; i < kUnits; ++i)
        Add<UICBundledFittedTexture>(row, {.width = 1 * Siblings, .align = {.y = 0}}, "upcoming_rank_unit");
    ShowAs(Add<UICSpriteFitted>(this,
                                {.width = 0.1 * ScreenAverage,
                                 .height = 0.1 * ScreenAverage,
                                 .align = {.y = 0},
                                 .offset = {0, 0.0225, ScreenAverage}},
                                SpriteS::GetFrame("rank_progression_reward_background")),
           PictureLook::Silhouette);
}

void UICSagaProgressionRankTeaser::Construct(UIComponent* parent) {
    UICanvas::Construct(parent);
    AddShadows();
}

// --- Those within a rank

float UICRankThresholdCard::Width() {
    const Ref<BundleReferencedTexture> back = New<BundleReferencedTexture>("rank_card_background");
    const Engine::Texture* picture = back->m_texture;
    return picture ? static_cast<float>(picture->Width()) / static_cast<float>(picture->Height()) : 0.5f;
}

void UICRankThresholdCard::AddContents() {
    ShowSide();
    AddBottom({.place = kRankCardBottom, .claimSize = 0.15f, .size = 0.1f, .apart = kBetweenLights});
}

void UICRankThresholdCard::ShowSide() {
    const LadderStep& step = m_step.step;
    const std::string name = m_step.reward == RewardState::CLAIMED
                                 ? "rank_card_" + IntText(step.group) + "_" + IntText(step.step)
                             : m_step.reward == RewardState::CLAIMABLE ? "rank_card_background_golden"
                                                                       : "rank_card_background";
    if (m_picture) m_picture->DestroyNow();
    m_picture = New<UICBundledFittedTexture>(this, name);
    // Cards that nobody has drawn keep their back.
    if (m_picture->m_usingDefaultTexture) m_picture->SetTextureUsingAssetName("rank_card_background");
    if (m_step.reward != RewardState::CLAIMED)
        m_picture->SetFilter(RankLadders::GetRankColors(step.group)->thresholdColor);
    if (m_step.reward == RewardState::CLAIMABLE)
        Glints::Add(m_picture, m_picture, Glints::Claimable(-78),
                    2 + kBetweenLights * static_cast<float>(m_step.place));
}

// --- The turn: first away, then with the other side up.

void UICRankThresholdCard::RewardSeen() {
    constexpr float kDelay = 0.3f, kHalf = 1.2f;
    m_edge = Add<UICanvas>(this, {.width = kThickness * ParentWidth, .height = 0.93 * ParentHeight});
    m_edge->SetDrawHandler({this, [this](UIComponent* c) {
                                UIPainter painter(c);
                                const float light = 0.45f + m_edgeLight;
                                painter.Fill(painter.Rect(), Color{light, 0.95f * light, 0.85f * light, 1});
                            }});
    m_edge->Update();
    SetTurn(0, false, 0);
    const Ref<State> state = GetState();
    TweenC* away = TweenS::AddFloatTween(m_entity, TweenStyle::QuintIn, 0, 90, kHalf, kDelay,
                                         {this, &UICRankThresholdCard::TurnAway});
    TweenS::SetRemoveComponentAtFinish(away, true);
    TweenS::AddTweenStartEventListener(away, {this, [] { SoundManager::PlayUISound("/UICardFlip"); }});
    TweenS::AddTweenEndEventListener(
        away, {this, [this, state] {
                   ShowSide();
                   m_picture->Update();
                   TurnUp(0);
                   TweenC* up = TweenS::AddFloatTween(m_entity, TweenStyle::QuintOut, 0, 1, kHalf, 0,
                                                      {this, &UICRankThresholdCard::TurnUp});
                   TweenS::SetRemoveComponentAtFinish(up, true);
                   TweenS::AddTweenEndEventListener(up, {this, [this, state] {
                                                             if (m_edge) m_edge->DestroyNow();
                                                             SoundManager::PlayUISound("/UICardShine");
                                                             TellScreen(state, ACTION_REVEALED);
                                                         }});
                   Glints::Add(m_picture, m_picture, Glints::Revealed(GlintOf(m_step.step)));
               }});
}

// The edge catches the light on its way.

static float LightOf(float share) {
    return 0.6f * (8.0f / 3 * share - 2 * share * share);
}

void UICRankThresholdCard::TurnAway(float angle) {
    SetTurn(angle, false, LightOf(angle / 90));
}

void UICRankThresholdCard::TurnUp(float share) {
    SetTurn(90 * (1 - share), true, LightOf(1) * (1 - share * share));
}

void UICRankThresholdCard::SetTurn(float degrees, bool isComing, float light) {
    if (!m_picture || !m_edge) return;
    m_edgeLight = light;
    m_edge->Update();
    const float angle = glm::radians(degrees), side = isComing ? -1.0f : 1.0f;
    const float face = std::cos(angle), edge = std::sin(angle);
    constexpr float kDrawn = 0.96f;  // of the picture's width, between its clear borders
    const float faceWidth = kDrawn * m_picture->GetActualWidth() * face,
                edgeWidth = m_edge->GetActualWidth() * edge;
    const auto show = [](const UIComponent* c, float scale, float x) {
        TransformS::SetScale(c->m_TC, Vector3(scale, 1, 1));
        const Vector3 place = c->m_TC->transform->LocalPosition();
        TransformS::SetPosition(c->m_TC, Vector3(x, place.y, place.z));
    };
    show(m_picture, face, -side * edgeWidth / 2);
    show(m_edge, edge, side * faceWidth / 2);
}

}  // namespace Brindlemark
