#include "meta/saga/RegionTooltip.h"

#include "base/Numbers.h"
#include "common/Actions.h"
#include "common/GameManager.h"
#include "data/Definitions.h"
#include "data/Player.h"
#include "data/Units.h"
#include "meta/saga/WorldMapNode.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/RankBadges.h"
#include "meta/widgets/Tooltips.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

namespace {

/// How far the player is there, or what has to be done before.
void AddStatus(UIComponent* header, int region, RegionState state, const Data::SagaProgress& progress) {
    struct Status {
        const char *icon, *color;
        std::string text;
    } status;
    if (state == RegionState::Completed) {
        status = {"selected_mark", "34eb49", I18n::Translate("Cleared")};
    } else if (state == RegionState::LockedOutside) {
        status = {"lock", "c9c3ac", I18n::Translate("finish_region_to_unlock_text", {region - 1})};
    } else {
        status = {"worldmap_node_active_pointer", "f2de85",
                  IntText(EncountersWonIn(region, progress)) + "/" +
                      IntText(10 * Data::SagaConfig::ChaptersInRank(region)) + " " +
                      I18n::Translate("Cleared")};
    }
    auto* row = Add<UICanvas>(header, {.width = 0.72 * ParentWidth,
                                       .height = 0.34 * ParentHeight,
                                       .align = {1, 0},
                                       .offset = {0, 0.08, ParentHeight}});
    Add<UICSpriteFitted>(row, {.width = 1.2 * ParentHeight, .align = {.x = 0}},
                         SpriteS::GetFrame(status.icon));
    auto* text = Add<UICTextFitted>(
        row, {.width = 0.85 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 1}}, status.text,
        BMUIConfig::GetCustomFontDataWithOutline(status.color));
    text->SetTextAlign(Align::Left);
}

void AddHeader(UIComponent* list, int region, RegionState state, const Data::SagaProgress& progress) {
    auto* header = Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = 0.22 * OwnWidth, .depth = -2});
    New<UICSagaCrestIcon>(Add<UICanvas>(header, {.width = 1 * ParentHeight, .align = {.x = 0}}), region);
    auto* name = Add<UICTextFitted>(
        header, {.width = 0.72 * ParentWidth, .height = 0.5 * ParentHeight, .align = {1, 1}},
        I18n::Translate(IntText(region) + "region_name"),
        BMUIConfig::GetCustomFontDataWithOutlineAndShadow("f2de85", -0.06f));
    name->SetTextAlign(Align::Left);
    AddStatus(header, region, state, progress);
}

/// Each with the encounter that brings it, or a mark when the player has it.
void AddUnit(UIComponent* row, const std::string& name, const Data::PlayerData& player) {
    const auto* group = Definitions::GetUnitGroup(name);
    if (!group) return;
    constexpr float kScale = 0.9f;  // giants fill their pictures up to the top
    auto* card = Add<UICanvas>(row, {.width = 0.22 * ParentWidth, .height = 1.6 * OwnWidth});
    auto* podium = Add<UICUnitPodiumLayout>(card,
                                            {.width = 0.9 * ParentWidth,
                                             .height = 2 * OwnWidth,
                                             .align = {.y = 0},
                                             .offset = {0, 0.15, ParentWidth}},
                                            group->rarity, 1);
    New<UIUnitPicture>(podium->m_unitCanvas, name, kScale);
    auto* badge = Add<UICanvas>(
        card, {.width = 0.36 * ParentWidth, .height = 1 * OwnWidth, .align = {1, 0.85}, .depth = -20});
    const SagaEncounterConfig* encounter = GameConfig::m_sagaConfig.GetSagaEncounterConfig(name);
    const bool isOwned = !encounter || GameManager::IsUnitUnlocked(player, name);
    New<UICSpriteFitted>(badge, SpriteS::GetFrame(isOwned ? "selected_mark" : "saga_node_unitlist"));
    if (!isOwned)
        Add<UICTextFitted>(badge, {.width = 0.8 * ParentWidth, .height = 0.5 * ParentHeight, .depth = -2},
                           IntText(encounter->number), BMUIConfig::GetCustomFontDataWithOutline("eaeaa1"));
    // In two lines when it is long.
    Add<UICTextbox>(
        card, {.width = 0.94 * ParentWidth, .height = 0.3 * ParentWidth, .align = {.y = 0}, .depth = -25},
        I18n::Translate(name), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), Align::Center)
        ->SetMinMaxFontSize(0.1f, 0.55f, OwnHeight);
}

}  // namespace

void ShowRegionTooltip(UIComponent* node, int region, RegionState state, const Data::PlayerData& player) {
    constexpr size_t kInRow = 4;
    auto* tooltip = New<UICToolTipCustomizable>(
        node, TooltipForm{.width = Between(0.5, 0.62) * ScreenHeight, .seconds = -1});
    UIVerticalList* list = tooltip->m_contentList;
    AddHeader(list, region, state, *player.saga);
    tooltip->AddText(I18n::Translate("region_description_" + IntText(region - 1)))->SetColor("ad995f");
    const std::vector<std::string> units =
        GameConfig::m_sagaConfig.GetAllUnitUnlocksInRegion(region, player.unlocks);
    if (!units.empty()) Add<UITooltipDivider>(list, {}, I18n::Translate("unit_unlocks_text"), "65a4af");
    UIHorizontalList* row = nullptr;
    for (size_t i = 0; i < units.size(); ++i) {
        if (i % kInRow == 0) row = Add<UIHorizontalList>(list, {.width = 1 * ParentWidth, .depth = -2});
        AddUnit(row, units[i], player);
    }
    if (state == RegionState::CurrentLocation) {
        auto* go = Add<UICButton>(
            list, {.width = 0.5 * ParentWidth, .height = 0.28 * OwnWidth, .margins = 0, .depth = -5},
            Actions::BACK);
        UIButtonDrawer::DrawButton(go, ButtonColorScheme::Green);
        go->SetText(I18n::Translate("quest_claim_go_label") + "!",
                    BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    }
    tooltip->Open();
}

}  // namespace Brindlemark
