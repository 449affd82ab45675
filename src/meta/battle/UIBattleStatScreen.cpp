#include "meta/battle/UIBattleStatScreen.h"

#include "base/Numbers.h"
#include "battle/units/UnitGroupData.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "data/Cosmetics.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "meta/battle/BattleState.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/TomePicture.h"
#include "meta/widgets/UILevelIndicator.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/ScrollableCanvas.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using Data::BattleStatsData;
using enum RelativeTo;

namespace {

constexpr float kTableWidth = 0.44f, kTableHeight = 0.62f;  // of the screen

/// The first column has the group's picture.
constexpr struct {
    const char *title, *icon;
} kColumns[] = {
    {"unit_text", "side_tab_icon_army_off"},     {"damage_txt", "upgrade_stat_damage_per_hit"},
    {"absorbed_txt", "raid_boss_heart_cracked"}, {"heal_txt", "upgrade_deploy_button_plus"},
    {"kills_text", "unit_lvl_elite_ultra"},
};

std::string Short(double value, const char* unit) {
    return I18n::Number(ShortText(value, 1)) + unit;
}

void AddUnit(UIComponent* row, const BattleStatsData& stats, const Data::LevelData* army) {
    const UnitGroupData& group = *stats.unitGroupData;
    auto* cell = Add<UICanvas>(row, {.width = 1 * Siblings});
    auto* frame = Add<UICSpriteFitted>(cell, {.width = 1 * OwnHeight, .height = 0.96 * ParentHeight},
                                       FragmentTile(group.rarity));
    const Data::SkinDataObject* skin = army ? army->GetSelectedSkinForUnit(group.unitName) : nullptr;
    auto* picture =
        Add<UICanvas>(frame, {.width = 0.95 * ParentWidth, .height = 0.85 * ParentHeight, .align = {.y = 1}});
    New<UIUnitPicture>(picture, skin ? skin : DefaultSkinOf(group.name));
    Add<UILevelIndicator>(frame,
                          {.width = 0.9 * ParentWidth,
                           .height = 0.55 * ParentWidth,
                           .align = {1, 1},
                           .offset = {0.45, 0, ParentWidth},
                           .depth = -4},
                          stats.unitLevel);
    auto* stones =
        Add<UIHorizontalList>(frame, {.height = 0.3 * ParentWidth, .align = {.y = 0}, .depth = -3});
    for (const std::string& tome : stats.powerStonesOnUnit)
        if (!tome.empty())
            Add<UITomePicture>(stones, {.width = 1 * OwnHeight, .height = 1 * ParentHeight}, tome,
                               UITomePicture::Form::Stone);
}

void DrawTab(UIComponent* c) {
    static const ColorsByDirection kBevels{"#42301e", "#ab7e49", "#8a583d", "#6e4630",
                                           "#291f16", "#291f16", "#291f16", "#36271d"};
    const UILook wood{.material = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material),
                      .uv = c->GetUVRect()};
    const float side = UIManager::ScreenAverageSize();
    UIPainter painter(c);
    const Points outline = painter.CutRect(0.004f * side);
    painter.Fill(outline, VerticalGradient{"9a6a38", "624021"}, wood);
    painter.Stroke(outline, kBevels, 0.00375f * side, {.depth = -0.1f});
}

/// A wooden frame around cloth in the colour of a side.
void AddBand(UIComponent* row, UIColor cloth) {
    auto* band = Add<UICanvas>(row, {.depth = 6});
    New<ThreePieceHorizontalSprite>(band, StripPictures::Of("player_banner_bottom_gradient", DrawnEnd::Left));
    UIColor faded = cloth;
    faded.a = 0.15f;
    Add<UICanvas>(row, {.width = 0.965 * ParentWidth, .height = 0.62 * ParentHeight, .depth = 1})
        ->SetDrawHandler(UIDrawHandlers::Filled(HorizontalGradient{cloth, faded}));
}

void AddValue(UIComponent* row, const std::string& text) {
    auto* cell = Add<UICanvas>(row, {.width = 1 * Siblings});
    Add<UICTextFitted>(cell, {.height = 0.45 * ParentHeight}, text,
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

}  // namespace

std::string UIBattleStatScreen::GetFormattedAmountText(float amount) {
    const double value = amount;
    if (value < 1e5) return std::to_string(RoundToInt32(value));
    if (value < 1e8) return Short(value / 1e3, "K");
    if (value < 1e11) return Short(value / 1e6, "M");
    return Short(value / 1e9, "B");
}

void UIBattleStatScreen::Construct(BattleState* battle, Delegate<void()> exitAction) {
    constexpr int kEra = 4;
    UIWholeScreen::Construct(battle, "UIBattleStatScreen");
    SetBackAction(exitAction);
    Pave(BMUIConfig::GetEraSpecificSeasonOverviewBackgroundColors(kEra));
    CreateBanners(*battle);
    CreateTitle(battle->GetEndResult());
    CreateTable(*battle, true);
    CreateTable(*battle, false);
    CreateExitButton(std::move(exitAction));
    Update();
}

void UIBattleStatScreen::CreateTitle(BattleFight::EndResult result) {
    constexpr const char* kWords[] = {"VICTORY", "DEFEAT", "DRAW"};
    if (result == BattleFight::EndResult::InProgress) return;
    const int index = static_cast<int>(result);
    const FontData font = BMUIConfig::GetBattleEndResultFontData(index);
    Add<UICTextFitted>(this,
                       {.width = Between(0.2, 0.3, 0.3) * ScreenWidth,
                        .height = 0.1 * ScreenHeight,
                        .align = {.y = 0.97f},
                        .depth = -20},
                       I18n::Translate(kWords[index]), font);
    Add<UICTextFitted>(
        this,
        {.width = 0.08 * ScreenWidth, .height = 0.08 * ScreenHeight, .align = {.y = 0.5f}, .depth = -20},
        I18n::Translate("VS"), font);
}

void UIBattleStatScreen::CreateBanners(BattleState& battle) {
    const UILength width = 0.92 * ParentWidth;
    const auto half = [this](float side) {
        return Add<UICanvas>(this, {.width = 0.36 * ScreenWidth,
                                    .height = 0.2 * ScreenHeight,
                                    .align = {side, 0.97f},
                                    .depth = -10});
    };
    auto* own = Add<UICLocalPlayerBanner>(half(0.03f), {.width = width, .height = 0.259 * OwnWidth},
                                          battle.m_playerData, GameMode::PVP, true);
    own->CreateArtifactSlotsOnBanner(battle.m_currentLevelData->artifacts);
    own->SetMmrVisibilityState(true, false, false);
    if (!battle.m_opponentProfile) return;
    auto* other = Add<UICPlayerBanner>(half(0.97f), {.width = width, .height = 0.259 * OwnWidth},
                                       battle.m_opponentProfile, true, GameMode::PVP, true);
    other->CreateArtifactSlotsOnBanner(battle.m_opponentLevelData->artifacts);
    other->SetMmrVisibilityState(true, true, false);
}

void UIBattleStatScreen::CreateTable(const BattleState& battle, bool isPlayer) {
    constexpr float kRow = 0.098f, kHeader = 0.1f;  // five whole rows are seen
    auto* table = Add<UICanvas>(this,
                                {.width = kTableWidth * ScreenWidth,
                                 .height = kTableHeight * ScreenHeight,
                                 .align = {isPlayer ? 0.03f : 0.97f, 0.4f},
                                 .depth = -10},
                                false, isPlayer ? "CreateOwnEntry" : "CreateOppEntry");
    auto* header = Add<UICanvas>(table, {.height = kHeader * ParentHeight, .align = {.y = 1}});
    auto* titles = New<UIFixedWidthHList>(header);
    for (const auto& [title, icon] : kColumns) {
        auto* tab = Add<UICanvas>(titles, {.width = 1 * Siblings});
        tab->SetDrawHandler(&DrawTab);
        Add<UICSpriteFitted>(
            tab, {.width = 1 * OwnHeight, .height = 0.72 * ParentHeight, .align = {.x = 0.04f}, .depth = -2},
            SpriteS::GetFrame(icon));
        Add<UICTextFitted>(
            tab,
            {.width = 0.6 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.x = 0.92f}, .depth = -3},
            I18n::Translate(title), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    }
    auto* body = Add<UICanvas>(table, {.height = (1 - kHeader - 0.02f) * ParentHeight, .align = {.y = 0}});
    auto* scroller = New<UIScrollableCanvas>(body);
    auto* rows = Add<UIVerticalList>(scroller, {.width = 1 * ParentWidth, .align = {.y = 1}});
    rows->SetSpacing(0.012f, ScreenHeight);
    const BattleFight::StatEntries* entries = BattleFight::StatsOf(!isPlayer);
    if (!entries) return;
    const Data::LevelData* army = isPlayer ? battle.m_currentLevelData : battle.m_opponentLevelData;
    for (const auto& [id, stats] : *entries) {
        auto* row = Add<UICanvas>(rows, {.width = 1 * ParentWidth, .height = kRow * ScreenHeight});
        AddBand(row, isPlayer ? "a8391f" : "7340b4");
        auto* cells = New<UIFixedWidthHList>(row);
        AddUnit(cells, *stats, army);
        for (const float amount : {stats->damageDealt, stats->damageAbsorbed, stats->healingDone})
            AddValue(cells, GetFormattedAmountText(amount));
        AddValue(cells, std::to_string(stats->totalKills));
    }
}

void UIBattleStatScreen::CreateExitButton(Delegate<void()> exitAction) {
    auto* button = Add<UICButton>(
        this, {.width = 1 * OwnHeight, .height = 0.1 * ScreenHeight, .align = {0.985f, 0.02f}, .depth = -30},
        std::move(exitAction));
    EntityManager::AddTagForEntity(button->m_entity, "Exit button");
    button->SetIcon("army_editor_button_exit_icon");
    button->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
    New<UIBackgroundShadow>(button);
}

}  // namespace Brindlemark
