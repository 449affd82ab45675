#include "meta/raids/BossInfo.h"

#include <algorithm>

#include "base/Numbers.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/UnitData.h"
#include "common/Settings.h"
#include "common/State.h"
#include "content/I18n.h"
#include "data/Definitions.h"
#include "meta/collection/UnitHeader.h"
#include "meta/raids/RaidLooks.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICSpriteFitted, Corbeline::UICTextbox,
    Corbeline::UICTextFitted;
using enum RelativeTo;

constexpr const char *kHeaderColor = "be85ff", *kTextColor = "ded3ae";

static void DrawDarkBox(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.RoundedRect(0.007f * UIManager::ScreenAverageSize(), 2),
                 VerticalGradient{"3a2c22", "271b13"});
}

bool UIBossInfo::IsNew(const Data::RaidState& raid) {
    return raid.raid && !Settings::GetSeenRaidBosses().contains(raid.raid->name);
}

void UIBossInfo::Construct(State* screen, const RaidKind& kind, Data::RaidState* raid, int newlyTakenHearts) {
    UIFramedPopup::Construct(screen, PopupSize::CHINA_HALF_SCREEN, "", UIConfig::StoneMaterial());
    m_popup->Place({.width = 4 / 3.0 * OwnHeight, .height = 0.88 * ScreenHeight});
    m_kind = &kind;
    m_raid = raid;
    BattleFight::Pause(screen, true);
    m_holdsGame = true;
    FreezeBackground();
    const bool isNew = IsNew(*raid);
    AddNameplate();
    auto* list = AddScroller()->m_vertiList.Get();
    AddNumbers(list, std::max(raid->LivesLeft() - newlyTakenHearts, 0));
    AddDescription(list, isNew);
    AddAbilities(list);
    if (isNew) {
        std::set<std::string> seen = Settings::GetSeenRaidBosses();
        seen.insert(raid->raid->name);
        Settings::SetSeenRaidBosses(seen);
        AddButton(I18n::Translate("boss_info_pop_up_call_to_action_button_label"),
                  {this, &UIBossInfo::Close});
    }
    Open();
}

/// Once, before it fades: what opens meanwhile stops the game anew.
void UIBossInfo::LetGameGoOn() {
    if (std::exchange(m_holdsGame, false)) BattleFight::Pause(GetState(), false);
}

void UIBossInfo::Destroy() {
    LetGameGoOn();
    UIFramedPopup::Destroy();
}

void UIBossInfo::DestroyNow(bool removeFromManager) {
    LetGameGoOn();
    UIFramedPopup::DestroyNow(removeFromManager);
}

void UIBossInfo::AddNameplate() {
    const std::string& name = m_raid->raid->name;
    auto* plate = Add<UICanvas>(m_header.Get(),
                                {.width = 0.6 * ParentWidth, .height = 1.5 * ParentHeight, .depth = -10});
    New<UICBundledFittedTexture>(plate,
                                 RaidBundle(*m_kind, "BannerNamebarRaidBoss", "BannerNamebarOpponent"));
    Add<UICTextFitted>(plate, {.width = 0.7 * ParentWidth, .height = 0.55 * ParentHeight, .depth = -3},
                       I18n::Translate("raid_boss_realname_" + name), RaidFont("fbfae8"));
    AddStarRating(plate,
                  {.width = 1.4 * ParentHeight,
                   .height = 1.4 * ParentHeight,
                   .align = {.x = 0},
                   .offset = {-0.5, 0, OwnWidth},
                   .depth = -5},
                  *m_kind, m_raid->StarRating());
}

UICanvas* UIBossInfo::AddBox(UIComponent* parent, const UIPlace& place, const char* header) {
    auto* column = Add<UICanvas>(parent, place);
    Add<UICTextFitted>(column, {.height = 0.33 * ParentHeight, .align = {.y = 1}}, I18n::Translate(header),
                       RaidFont(kHeaderColor));
    auto* box = Add<UICanvas>(column, {.height = 0.64 * ParentHeight, .align = {.y = 0}});
    box->SetDrawHandler(&DrawDarkBox);
    auto* signs = Add<UIHorizontalList>(box, {.height = 0.62 * ParentHeight, .depth = -3});
    static_cast<UIList*>(signs)->SetSpacing(0.05f, OwnHeight);
    return signs;
}

void UIBossInfo::AddNumbers(UIComponent* list, int heartsLeft) {
    Add<UICTextFitted>(list, {.width = 0.7 * ParentWidth, .height = 0.04 * ScreenHeight},
                       I18n::Translate("raid_boss_tile_" + m_raid->raid->name), RaidFont(kTextColor));
    auto* row = Add<UICanvas>(list, {.width = 0.94 * ParentWidth, .height = 0.2 * OwnWidth});
    const auto addNumber = [row](double y, const std::string& icon, const std::string& number,
                                 const std::string& rest) {
        auto* box = Add<UICanvas>(
            row, {.width = 0.2 * ParentWidth, .height = 0.38 * ParentHeight, .align = {0.04, y}});
        box->SetDrawHandler(&DrawDarkBox);
        auto* text = Add<UICTextFitted>(
            box,
            {.width = 0.68 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 0.8}, .depth = -3}, "",
            RaidFont("fbfae8"));
        text->SetText(number + "<color=#" + kTextColor + ">" + rest, number + rest);
        Add<UICSpriteFitted>(box,
                             {.width = 1.5 * ParentHeight,
                              .height = 1.2 * ParentHeight,
                              .align = {.x = 0},
                              .offset = {-0.5, 0, OwnWidth},
                              .depth = -5},
                             SpriteS::GetFrame(icon));
    };
    addNumber(0.9, m_kind->Picture("raid_boss_heart"), IntText(heartsLeft), "/" + IntText(m_raid->Lives()));
    addNumber(0.1, "time_icon", IntText(m_raid->raid->battleDurationSeconds),
              I18n::Translate("seconds_short"));

    const bool hasStones = m_kind->mode == GameMode::GRB;
    const auto column = [hasStones](double x) {
        return UIPlace{.width = (hasStones ? 0.235 : 0.4) * ParentWidth,
                       .height = 0.9 * ParentHeight,
                       .align = {.x = x}};
    };
    UICanvas* modifiers = AddBox(row, column(hasStones ? 0.335 : 0.5), "boss_info_modifier_box_header");
    AddRaidModifiers(modifiers, *m_kind, *m_raid);
    const auto sayThatThereAreNone = [](UIComponent* signs) {
        if (signs->m_childs.empty())
            Add<UICTextFitted>(signs, {.width = 3 * ParentHeight}, I18n::Translate("raid_modifiers_none"),
                               RaidFont(kTextColor));
    };
    sayThatThereAreNone(modifiers);
    if (hasStones) {
        UICanvas* stones = AddBox(row, column(0.66), "powerstone_box");
        AddPowerStones(stones, *m_kind, *m_raid);
        sayThatThereAreNone(stones);
    }
    Add<UICBundledFittedTexture>(
        row, {.width = 0.25 * ParentWidth, .height = 1.25 * ParentHeight, .align = {1, 0}, .depth = -3},
        Definitions::GetPortraitAssetName(m_raid->raid->portrait))
        ->flipX = true;
}

/// As high as the text.
static void AddParagraph(UIComponent* list, const std::string& text, double width) {
    auto* box = Add<UICTextbox>(list, {.width = width * ParentWidth, .depth = -3}, text,
                                BMUIConfig::GetToolTipContentFontData(kTextColor), Align::Center);
    box->AdjustHeightToTextHeight(true);
}

void UIBossInfo::AddDescription(UIComponent* list, bool isNew) {
    const std::string& name = m_raid->raid->name;
    New<UICategoryDivider>(list);
    auto* header =
        Add<UICTextFitted>(list, {.width = 0.9 * ParentWidth, .height = 0.05 * ScreenHeight},
                           I18n::Translate("raid_boss_description_box_header"), RaidFont(kHeaderColor));
    header->AdjustWidthToTextWidth(true);
    if (isNew)
        Add<UICNotificationSingle>(header, {.align = {.x = 1}, .offset = {1.05, 0, OwnHeight}},
                                   NewNotification, 0);
    const std::string picture = "raid_boss_" + ToLower(name) + "_strategy_icon",
                      advice = I18n::Translate("raid_boss_desc_" + name);
    if (Frame* frame = SpriteS::GetFrame(picture, false)) {
        // Side by side, so that the abilities are seen without a drag.
        auto* row = Add<UICanvas>(list, {.width = 0.92 * ParentWidth, .height = 0.13 * ScreenHeight});
        Add<UICSpriteFitted>(row, {.width = 0.3 * ParentWidth, .align = {.x = 0}, .depth = -3}, frame);
        Add<UICTextbox>(row, {.width = 0.67 * ParentWidth, .align = {.x = 1}, .depth = -3}, advice,
                        BMUIConfig::GetToolTipContentFontData(kTextColor), Align::Left);
    } else {
        AddParagraph(list, advice, 0.9);
    }
    New<UICategoryDivider>(list);
}

void UIBossInfo::AddAbilities(UIComponent* list) {
    Add<UICTextFitted>(list, {.width = 0.9 * ParentWidth, .height = 0.05 * ScreenHeight},
                       I18n::Translate("raid_boss_ability_info_list_header"), RaidFont(kHeaderColor));
    auto* box = Add<UIVerticalList>(list, {.width = 0.94 * ParentWidth, .margins = 0.015});
    box->SetDrawHandler(&DrawDarkBox);
    AddParagraph(box, I18n::Translate("raid_boss_abilities_list_" + m_raid->raid->name), 0.98);

    const UnitData* boss = BossOf(*m_raid);
    const std::vector<ImmunityTypes> immunities = boss ? ImmunitiesOf(*boss) : std::vector<ImmunityTypes>();
    if (immunities.empty()) return;
    auto* signs = Add<UIHorizontalList>(list, {.height = 0.065 * ScreenHeight});
    auto* touched = Add<UICanvas>(signs, {.depth = -8}, true);
    touched->SetRogue();
    std::string text;
    for (const ImmunityTypes immunity : immunities) {
        Add<UICSpriteFitted>(signs, {.width = 1.1 * ParentHeight, .depth = -3},
                             SpriteS::GetFrame(UnitDebuffImmunities::GetUIElementForImmunityType(immunity)));
        text += (text.empty() ? "" : "\n") +
                I18n::Translate(UnitDebuffImmunities::GetTranslationKeyForImmunityType(immunity));
    }
    touched->SetHitAction(
        {touched, [touched, text] {
             New<UICToolTip>(touched, text, I18n::Translate("immunities_tooltip_header"), "#71A3FF")->Open();
         }});
}

}  // namespace Brindlemark
