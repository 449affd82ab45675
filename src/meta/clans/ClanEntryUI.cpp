#include "meta/clans/ClanEntryUI.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "data/ClanRules.h"
#include "engine/RichText.h"
#include "meta/clans/ClansStateUI.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

/// What the clan has of something, below its name. Widths are heights of the row.
UICTextFitted* AddValue(UIComponent* list, double width, const char* label, const std::string& text) {
    auto* column = Add<UICanvas>(list, {.width = width * ParentHeight});
    if (*label)
        Add<UICTextFitted>(column, {.height = 0.36 * ParentHeight, .align = {.y = 1}}, I18n::Translate(label),
                           ClansStateUI::ClanHeaderListElementBoxedValuesLabelFont());
    auto* box = Add<UICanvas>(column, {.height = 0.6 * ParentHeight, .align = {.y = *label ? 0 : 0.5}});
    box->SetDrawHandler(DrawPlate(ClanPlate::Dark));
    box->SetMargins({0.25, 0.1, OwnHeight});
    return Add<UICTextFitted>(box, {.depth = -3}, text, ClansStateUI::ClanStateWoodText());
}

void AddName(UIComponent* list, const Data::TeamDataObject& clan, const std::string& invitedBy) {
    auto* block = Add<UICanvas>(list, {.width = 1 * Siblings});
    const bool hasTwoLines = !invitedBy.empty();
    auto* name = Add<UICTextFitted>(
        block, {.height = (hasTwoLines ? 0.58 : 0.7) * ParentHeight, .align = {.y = hasTwoLines ? 1 : 0.5}},
        "", ClansStateUI::ClanStateWoodText());
    ClansStateUI::SetColoredText(name, ClansStateUI::GetClanNameAndTagFormatted(clan.name, clan.clanTag));
    name->SetTextAlign(Align::Left);
    if (!hasTwoLines) return;
    Add<UICTextFitted>(block, {.height = 0.4 * ParentHeight, .align = {.y = 0}},
                       I18n::Translate("clan_invitation_from", {Engine::RichText::Escape(invitedBy)}),
                       ClansStateUI::ClanStateGraniteBackroundLabelText())
        ->SetTextAlign(Align::Left);
}

}  // namespace

void ClanEntryUI::Construct(UIComponent* parent, const Data::TeamDataObject& clan,
                            const BuildConfig& config) {
    UIMaterialWood* wood = UIConfig::WoodMaterial();
    UICButton::Construct(parent, wood);
    Place({.width = 1 * ParentWidth, .height = 0.09 * ScreenShortest, .margins = 0});
    if (config.ownClan) SetDrawHandler({wood, &UIMaterialWood::GreenButtonDrawHandler});
    auto* line = Add<UIFixedWidthHList>(this, {.margins = {0.015, 0.009}, .depth = -2});
    static_cast<UIList*>(line)->SetSpacing(0.012f, ScreenShortest);
    if (!config.placement.empty())
        Add<UICTextFitted>(line, {.width = 1.05 * ParentHeight, .height = 0.8 * ParentHeight},
                           config.placement, ClansStateUI::ClanStateWoodText())
            ->SetTextAlign(Align::Right);
    Add<UICBundledFittedTexture>(line, {.width = 0.95 * ParentHeight, .height = 1.15 * ParentHeight},
                                 clan.bannerID);
    AddName(line, clan, config.invitedBy);

    if (config.showMemberCount)
        AddValue(line, 1.9, "clan_members",
                 IntText(clan.memberCount) + "/" + IntText(Data::ClanLimits::kMembers));
    if (config.showJoinType)
        AddValue(line, 2.9, "clans_join_type",
                 ClansStateUI::GetFormattedStringFromClanJointype(clan.joinType))
            ->SetFontColors(ClansStateUI::GetApplyTypeFontColors(clan.joinType));
    if (config.showRequirement)
        AddValue(line, 2.2, "clan_requires", ClansStateUI::FormatJoinRequirement(clan.joinReq))
            ->SetFontColors(BMUIConfig::GetSeasonCurrentMmrFontData().colors);
    if (config.heartsClaimed) {
        AddValue(line, 2.4, "",
                 ClansStateUI::InlineSprite("raid_boss_heart") + " " + IntText(*config.heartsClaimed));
    } else if (config.showTrophies) {
        AddValue(
            line, 3, "",
            ClansStateUI::InlineSprite("deb_trophy_small") + " " + IntText(config.mmr.value_or(clan.mmr)));
    }
    if (config.raidScore) AddValue(line, 3, "", ClansStateUI::FormatRaidScore(*config.raidScore));
    if (!config.role.empty())
        Add<UICTextFitted>(line, {.width = 3.5 * ParentHeight, .height = 0.6 * ParentHeight}, config.role,
                           ClansStateUI::ClanStateWoodText())
            ->SetTextAlign(Align::Right);
}

}  // namespace Brindlemark
