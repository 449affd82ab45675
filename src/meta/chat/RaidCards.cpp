#include "meta/chat/RaidCards.h"

#include <algorithm>

#include "base/Numbers.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/RichText.h"
#include "meta/chat/ChatEntries.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/raids/RaidLooks.h"
#include "meta/widgets/PictureLooks.h"
#include "meta/widgets/ProgressBars.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICSpriteFitted, Corbeline::UICTextbox,
    Corbeline::UICTextFitted;
using Engine::RichText;
using enum RelativeTo;

bool IsWon(const Data::RaidResult& result) {
    return result.raidScoreDelta > 0 ||
           (result.raidScoreDelta == 0 && result.raidScoreBefore.value_or(0) > 0);
}

std::optional<RaidScoreWindow> WindowAround(const Data::RaidRules& rules, int before, int now) {
    constexpr int kStars = RaidScoreWindow::kStars;
    const int most = static_cast<int>(rules.ratingThresholds.size());
    if (most < kStars) return {};
    RaidScoreWindow window;
    window.firstStar = std::clamp(rules.GetStarRatingForRaidScore(before) - 1, 1, most - kStars + 1);
    const auto scoreAt = [&](int star) {
        return static_cast<float>(rules.GetRaidScoreThresholdForStarRating(window.firstStar + star));
    };
    const float start = scoreAt(0), span = scoreAt(kStars - 1) - start;
    if (span <= 0) return {};
    const auto share = [=](float score) { return std::clamp((score - start) / span, 0.0f, 1.0f); };
    for (int star = 0; star < kStars; ++star)
        window.stars[static_cast<size_t>(star)] = share(scoreAt(star));
    window.before = share(static_cast<float>(before));
    window.now = share(static_cast<float>(now));
    return window;
}

namespace {

const RaidKind& Clans() {
    return RaidKind::Of(GameMode::PVE);
}

std::string BossName(const std::string& raid) {
    return I18n::Translate("raid_boss_realname_" + raid);
}

void DrawPanel(UIComponent* c) {
    const auto size = static_cast<float>(UIManager::ScreenHeight);
    static const ColorsByDirection kEdges(
        std::vector<UIColor>{"938D99", "AEAAB3", "938D99", "3B3344", "2B2532", "362F43", "373043", "3C3549"});
    UIPainter painter(c);
    const Points outline = painter.RoundedRect(0.012f * size, 2);
    // The material doubles them, and its stone is grey: what is seen runs from 987CAE up to 6C5576.
    painter.Fill(outline, VerticalGradient{"746397", "524466"},
                 {.material = ResourceManager::GetMaterial(BM_RESOURCE::StoneMaterialMultiply_Material),
                  .uv = c->GetUVRect(2, 2)});
    painter.Stroke(outline, kEdges, 0.005f * size, {.depth = -0.1f});
}

/// The purple panel with the boss. Its header's middle is for what happened.
struct Card {
    Card(UIComponent* feed, const std::string& portrait, int starRating, const DateTime& time) {
        root = Add<UIVerticalList>(feed, {.width = 0.97 * ParentWidth, .margins = {0, 0.008}});
        panel = Add<UIVerticalList>(root, {.width = 1 * ParentWidth, .margins = {0.01, 0.006}});
        panel->SetDrawHandler({nullptr, &DrawPanel});
        auto* header =
            Add<UICanvas>(panel, {.width = 1 * ParentWidth, .height = 0.118 * ScreenHeight, .depth = -2});
        Add<UICSpriteFitted>(header, {.width = 1 * OwnHeight, .align = {.x = 0}},
                             SpriteS::GetFrame("side_tab_icon_event_on"));
        Add<ChatAge>(header,
                     {.width = 0.2 * ParentWidth, .height = 0.0256 * ScreenHeight, .align = {0.74, 1}}, time,
                     Font("E4DDEA"));
        texts =
            Add<UIFixedHeightVList>(header, {.width = 0.64 * ParentWidth, .margins = {0, 0, 0.02, 0.006}});
        auto* boss = Add<UICBundledFittedTexture>(header, {.width = 0.17 * ParentWidth, .align = {.x = 1}},
                                                  Definitions::GetPortraitAssetName(portrait));
        boss->flipX = true;
        if (starRating > 0)
            AddStarRating(boss,
                          {.width = 0.42 * ParentHeight,
                           .height = 0.42 * ParentHeight,
                           .align = {0, 1},
                           .offset = {-0.25, 0, OwnWidth},
                           .depth = -4},
                          Clans(), starRating);
    }
    static FontData Font(const char* color) {
        FontData font = ClansStateUI::ClanButtonLabelFont();
        font.colors.color = color;
        return font;
    }
    UICTextFitted* AddLine(double height, const std::string& text, const char* color) const {
        return Add<UICTextFitted>(texts, {.height = height * Siblings}, text, Font(color));
    }

    UIVerticalList *root, *panel;
    UIFixedHeightVList* texts;
};

void AddScoreBar(const Card& card, ClanChatStateSubMenu* tab, const Data::RaidResult& result) {
    const Data::RaidRules* rules = GameConfig::m_raidConfig;
    if (!rules || !result.raidScoreBefore) return;
    const int before = *result.raidScoreBefore, now = std::max(0, before + result.raidScoreDelta);
    const std::optional<RaidScoreWindow> window = WindowAround(*rules, before, now);
    if (!window) return;
    auto* row =
        Add<UICanvas>(card.panel, {.width = 1 * ParentWidth, .height = 0.045 * ScreenHeight, .depth = -3});
    auto* area = Add<UICanvas>(row, {.width = 0.88 * ParentWidth, .height = 0.55 * ParentHeight}, true);
    area->SetHitAction({tab, [tab] { ExplainRaidScore(tab, Clans()); }});
    auto* bar = New<UISimpleProgressBarChunk>(area);
    const ProgressBarColors own{"bc6dff", "7e2fc2", "bc6dff"}, gained{"FFCD00", "d68800", "FFCD00"},
        lost{"633C85", "431C63", "633C85"};
    const bool isGain = now > before;
    bar->SetProgressbarProperties(std::min(window->before, window->now),
                                  std::max(window->before, window->now), own, isGain ? gained : lost);
    for (int i = 0; i < RaidScoreWindow::kStars; ++i) {
        const int stars = window->firstStar + i;
        const double place = window->stars[static_cast<size_t>(i)] - 0.5;
        UIComponent* badge = AddStarRating(area,
                                           {.width = 0.045 * ScreenHeight,
                                            .height = 0.045 * ScreenHeight,
                                            .offset = {place, 0, ParentWidth},
                                            .depth = -5},
                                           Clans(), stars);
        if (!rules->RaidScoreEnoughToReachStarRating(stars, now))
            ShowAs(static_cast<UICSpriteFitted*>(badge), PictureLook::Grey);
    }
}

void AddTopDamage(const Card& card, const ClanChat& chat, const Data::RaidResult& result) {
    auto* row = Add<UIFixedWidthHList>(
        card.panel, {.width = 1 * ParentWidth, .height = 0.05 * ScreenHeight, .depth = -3});
    row->SetDrawHandler(DrawPlate(ClanPlate::Dark));
    row->SetMargins({0.5, 0.12, OwnHeight});
    static_cast<UIList*>(row)->SetSpacing(0.3f, OwnHeight);
    const auto addText = [row](double width, const std::string& text) {
        Add<UICTextFitted>(row, {.width = width * Siblings, .depth = -2}, text, Card::Font("ffffff"))
            ->SetTextAlign(Align::Left);
    };
    addText(0.26, I18n::Translate("raid_chat_top_damage"));
    const Data::RaidResult::TopDamager* best = result.topDamager;
    if (!best) return addText(0.74, "");
    const Data::PlayerProfileData* profile = chat.GetProfile(best->playerId);
    Add<UICBundledFittedTexture>(row,
                                 {.width = 1.3 * ParentHeight, .height = 1.3 * ParentHeight, .depth = -2},
                                 Definitions::GetPortraitAssetName(profile ? profile->portraitId : ""));
    addText(0.3, RichText::Escape(best->name));
    const auto addAmount = [&](double width, const char* picture, int64_t amount) {
        Add<UICSpriteFitted>(row, {.width = 1.1 * ParentHeight, .height = 1.1 * ParentHeight, .depth = -2},
                             SpriteS::GetFrame(picture));
        addText(width, ClansStateUI::GroupDigits(amount));
    };
    addAmount(0.2, "upgrade_stat_damage_per_hit", TruncToInt64(best->damage));
    addAmount(0.1, "raid_boss_heart", best->lifeDamage);
}

}  // namespace

UIComponent* AddRaidStartCard(UIComponent* feed, ClanChatStateSubMenu* tab, const Data::RaidStart& start) {
    const Card card(feed, start.portrait, start.starRating, start.dt);
    const Data::TeamDataObject* clan = tab->Chat().Player().teamData;
    card.AddLine(1, I18n::Translate("raid_chat_new_raid"), "E4DDEA");
    card.AddLine(
        1.3,
        I18n::Translate("raid_chat_vs", {clan ? RichText::Escape(clan->name) : "", BossName(start.raidName)}),
        "ffffff");
    return card.root;
}

UIComponent* AddRaidResultCard(UIComponent* feed, ClanChatStateSubMenu* tab, const Data::RaidResult& result) {
    const Card card(feed, result.portrait, result.starRating, result.dt);
    const bool isWon = IsWon(result);
    card.AddLine(
        1, I18n::Translate(isWon ? "raid_chat_victory" : "raid_chat_defeat", {BossName(result.raidName)}),
        isWon ? "FFBF2E" : "EA5555");
    card.AddLine(1,
                 (isWon ? "+" : "") + IntText(result.raidScoreDelta) + " " +
                     ClansStateUI::InlineSprite("resource_raidtrophy_icon"),
                 isWon ? "7AB929" : "F7575E");
    AddScoreBar(card, tab, result);
    AddTopDamage(card, tab->Chat(), result);
    return card.root;
}

}  // namespace Brindlemark
