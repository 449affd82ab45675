/*
 * Shows two popups about the rewards for top places: a page of explanation, and a list of chests
 * that its button opens. The exported function builds and opens the page; the button's callback
 * then builds the list from the game config. Chest names and wagon icon names are parallel arrays
 * there, matched by index.
 */
#include "meta/clans/TopRankedRewards.h"

#include "common/BmState.h"
#include "content/I18n.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "meta/collection/ChestEntries.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Tooltips.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

/// What is in a place's chest, beside its picture.
static void AddPlace(UIComponent* list, int rank, const std::string& icon,
                     const Data::GachaConfigDataObject& chest) {
    constexpr int kPerRow = 6;
    // Grows with the rows the entries fill: two rows give 0.03 + 0.28 = 0.31 of the shorter screen
    // side.
    const double height = 0.03 + 0.14 * CountRowsOfEntries(&chest, kPerRow);
    auto* block = Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = height * ScreenShortest});
    Add<UICSpriteFitted>(
        block,
        {.width = 0.14 * ScreenShortest, .height = 0.14 * ScreenShortest, .align = {.x = 0.04}, .depth = -3},
        SpriteS::GetFrame(icon));
    auto* things =
        Add<UICanvas>(block, {.width = 0.75 * ParentWidth, .margins = {0, 0.012}, .align = {.x = 0.93}});
    AddChestEntries(things, chest, kPerRow, {.rank = rank});
}

static void ShowRewards(BmState* screen) {
    const Data::TopFiveRankedRewardConfig& rewards = *GameConfig::m_topFiveRankedRewardConfig;
    auto* popup =
        New<UIFramedPopup>(screen, PopupSize::PURCHASE_WIDE, I18n::Translate("top_five_ranked_reward"));
    UIComponent* list = popup->AddScroller()->m_vertiList;
    for (size_t i = 0; i < rewards.gachaNames.size(); ++i) {
        const Data::GachaConfigDataObject* chest = Definitions::GetGacha(rewards.gachaNames[i]);
        // Skipping before the divider is made leaves no empty section, and i still advances, so
        // later chests keep their own icons.
        if (!chest) continue;
        New<UICategoryDivider>(list);
        // The rank is the player's own, the same for each chest, not the place in the list. Past
        // the end of the icon names an empty name is passed instead of reading out of range.
        AddPlace(list, screen->m_playerData->rank,
                 i < rewards.wagonIconNames.size() ? rewards.wagonIconNames[i] : "", *chest);
    }
    New<UICategoryDivider>(list);
    Add<UIInfoButton>(
        popup->m_header.Get(),
        {.width = 0.06 * ScreenShortest, .height = 0.06 * ScreenShortest, .align = {0.025, 0.5}, .depth = -5},
        UICToolTip::Paragraph{I18n::Translate("top_ranked_reward_tooltip_header"),
                              I18n::Translate("top_ranked_reward_tooltip_description"), "ebb11a"});
    popup->Open();
}

void ExplainTopRankedRewards(BmState* screen) {
    auto* popup =
        New<UIFramedPopup>(screen, PopupSize::PURCHASE_WIDE, I18n::Translate("top_five_reward_header"));
    popup->AddPicture("top_five_ranked_leaderboard_icon", {.height = 3 * Siblings});
    // Heights are shares: the five texts take 5.1 together against 3 for the picture. The line is
    // returned so that the title can be coloured.
    const auto addText = [popup](const char* text, double height) {
        auto* line = popup->AddText(I18n::Translate(text), {.height = height * Siblings});
        line->SetMinMaxFontSize(0.02f, 0.032f, ScreenShortest);
        return line;
    };
    addText("top_five_reward_title", 0.9)->SetFontColors({.color = "ebb11a"});
    addText("top_five_reward_title_info", 0.8);
    addText("top_five_reward_main_body_text_1", 1.7);
    addText("top_five_reward_main_body_text_2", 0.9);
    addText("top_five_reward_end_of_tooltip_text", 0.8);
    // Captures the bare screen pointer, so the screen must still exist when the button is pressed.
    popup->AddButton(I18n::Translate("raid_rewards_popup"), {popup, [screen] { ShowRewards(screen); }});
    popup->Open();
}

}  // namespace Brindlemark
