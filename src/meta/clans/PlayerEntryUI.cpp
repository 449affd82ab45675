#include "meta/clans/PlayerEntryUI.h"

#include "base/Numbers.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "content/ServerTexts.h"
#include "data/Definitions.h"
#include "data/Player.h"
#include "framework/Main.h"
#include "meta/clans/ClansStateUI.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICSpriteFitted,
    Corbeline::UICTextFitted;
using Data::PlayerProfileData;
using enum RelativeTo;

void PlayerEntryUI::Construct(UIComponent* parent, PlayerProfileData* profile, BuildConfig config) {
    UICButton::Construct(parent, UIConfig::WoodMaterial());
    Place({.width = 1 * ParentWidth, .height = 0.08 * ScreenShortest, .margins = 0});
    SetDrawHandler({this, &PlayerEntryUI::Draw});
    m_config = std::move(config);
    m_profile = profile;
    Build();
}

void PlayerEntryUI::ShowProfile(PlayerProfileData* profile) {
    m_profile = profile;
    DestroyChildren();
    Build();
    Update();
}

void PlayerEntryUI::Draw(UIComponent* c) {
    UIMaterialWood* wood = UIConfig::WoodMaterial();
    const bool isOwn = m_config.ownEntry;
    if (!m_config.bevelColors.empty()) {
        wood->DrawButton(c, isOwn ? wood->m_greenButtonBody : wood->m_buttonBody,
                         ColorsByDirection(m_config.bevelColors), {});
    } else {
        isOwn ? wood->GreenButtonDrawHandler(c) : wood->ButtonDrawHandler(c);
    }
}

// --- What stands on it

void PlayerEntryUI::Build() {
    auto* line = Add<UIFixedWidthHList>(this, {.margins = {0.012, 0.008}, .depth = -2});
    static_cast<UIList*>(line)->SetSpacing(0.01f, ScreenShortest);
    if (!m_config.placement.empty()) {
        auto* place = Add<UICTextFitted>(line, {.width = 1.05 * ParentHeight}, m_config.placement,
                                         ClansStateUI::ClanStateWoodText());
        place->SetTextAlign(Align::Right);
    }
    if (m_profile) {
        Add<UICBundledFittedTexture>(line, {.width = 1.1 * ParentHeight, .height = 1.1 * ParentHeight},
                                     Definitions::GetPortraitAssetName(m_profile->portraitId));
        AddName(line);
    } else {
        Add<UILoadingCircle>(line, {.width = 0.9 * ParentHeight, .height = 0.9 * ParentHeight});
        Add<UICanvas>(line, {.width = 1 * Siblings});
    }
    AddStats(line);
}

void PlayerEntryUI::AddName(UIComponent* list) {
    auto* block = Add<UICanvas>(list, {.width = 1 * Siblings});
    const double height = m_config.showActivity ? 0.62 : 0.75;
    auto* name = Add<UICTextFitted>(
        block, {.height = height * ParentHeight, .align = {.y = m_config.showActivity ? 1 : 0.5}}, "",
        ClansStateUI::ClanStateWoodText());
    const bool showTag = m_config.showClanTag && m_profile->team;
    ClansStateUI::SetColoredText(name, ClansStateUI::GetClanTagAndPlayerNameFormatted(
                                           m_profile->name, showTag ? m_profile->team->clanTag : ""));
    name->SetTextAlign(Align::Left);
    if (m_config.showActivity) AddActivity(block);
}

bool PlayerEntryUI::HasJustPlayed(const Data::PlayerProfileData& profile) {
    constexpr double kMinutes = 5;
    return AgeOf(profile.LastActivity()).TotalMinutes() < kMinutes;
}

void PlayerEntryUI::AddActivity(UIComponent* block) {
    auto* line = Add<UIFixedWidthHList>(block, {.height = 0.4 * ParentHeight, .align = {.y = 0}});
    if (m_config.active)
        Add<UICSpriteFitted>(line, {.width = 0.8 * ParentHeight, .height = 0.6 * ParentHeight},
                             SpriteS::GetFrame("clan_player_online_marker"));
    std::string text = I18n::Translate("player_online");
    if (!m_config.active) {
        const ShortAge age = AgeInShort(AgeOf(m_profile->LastActivity()));
        text = I18n::Translate("format_x_time_ago", {age.count, age.unit});
    }
    auto* words = Add<UICTextFitted>(
        line, {.width = 1 * Siblings}, text,
        m_config.active ? ClansStateUI::PlayerOnlineFont() : ClansStateUI::PlayerOfflineFont());
    words->SetTextAlign(Align::Left);
}

namespace {

/// A number on a dark ground, behind its picture. Widths are heights of the row.
UICTextFitted* AddField(UIComponent* list, double width, Frame* icon, const std::string& text) {
    auto* field = Add<UICanvas>(list, {.width = width * ParentHeight, .height = 0.8 * ParentHeight});
    field->SetDrawHandler(DrawPlate(ClanPlate::Dark));
    field->SetMargins({1.2, 0.25, 0.1, 0.1, OwnHeight});
    Add<UICSpriteFitted>(field,
                         {.width = 1.1 * ParentHeight,
                          .height = 1.1 * ParentHeight,
                          .align = {.x = 0},
                          .depth = -3,
                          .ignoreParentMargins = true},
                         icon);
    auto* number = Add<UICTextFitted>(field, {.depth = -3}, text, ClansStateUI::ClanStateWoodText());
    number->SetTextAlign(Align::Right);
    return number;
}

std::string ScoreText(double score) {
    return score < 1 ? "0" : ClansStateUI::GroupDigits(static_cast<int64_t>(score));
}

}  // namespace

void PlayerEntryUI::AddStats(UIComponent* list) {
    const Data::TeamMembership* team = m_profile ? m_profile->team.Get() : nullptr;
    if (m_config.showClanRole && m_profile) {
        auto* role = Add<UICTextFitted>(
            list, {.width = 3 * ParentHeight, .height = 0.6 * ParentHeight},
            ClansStateUI::GetFormattedStringFromTeamRole(team ? team->role : Data::TeamRole{}),
            ClansStateUI::ClanStateWoodText());
        role->SetTextAlign(Align::Right);
    }
    if (m_config.showDonations && team)
        AddField(list, 2.3, SpriteS::GetFrame("shards_icon_small_neutral"),
                 IntText(team->GetDonationValueInCurrentSeason()));
    if (m_config.showMmr && m_profile) {
        const int mmr = m_config.mmr.value_or(m_profile->mmr);
        AddField(list, 2.7, RankLadders::GetFrameForMMR(mmr), IntText(mmr));
    }
    if (m_config.showRaidScore >= 0) {
        if (m_config.showRaidScoreInfo && !m_config.attemptsLeaderboard) {
            auto* info = Add<UICButton>(
                list, {.width = 0.8 * ParentHeight, .height = 0.8 * ParentHeight, .margins = 0},
                m_config.showRaidScoreInfo);
            info->RemoveDrawHandler();
            Add<UICSpriteFitted>(info, {}, SpriteS::GetFrame("shop_wooden_info_button"));
        }
        m_raidScoreText =
            AddField(list, 4.2,
                     SpriteS::GetFrame(m_config.attemptsLeaderboard ? "GRB_upgrade_stat_damage_per_hit"
                                                                    : "upgrade_stat_damage_per_hit"),
                     "");
        SetRaidScore(static_cast<double>(m_config.showRaidScore));
    }
    if (m_config.showRaidDamage >= 0)
        m_raidDamageText =
            AddField(list, 2.2, SpriteS::GetFrame("raid_boss_heart"), IntText(m_config.showRaidDamage));
    if (m_config.showRaidRations >= 0)
        AddField(list, 2.2,
                 SpriteS::GetFrame(m_config.isGRB ? "resource_etherealRations" : "resource_ration_icon"),
                 IntText(m_config.showRaidRations));
}

// --- Raids

void PlayerEntryUI::ShowRaidScore(double score) {
    m_raidScoreText->SetText(ScoreText(score));
}

void PlayerEntryUI::SetRaidScore(double score) {
    if (!m_raidScoreText) return;
    m_currentRaidScore = m_targetRaidScore = score;
    ShowRaidScore(score);
}

void PlayerEntryUI::SetPreviusRaidScore(int64_t score) {
    if (!m_raidScoreText) return;
    m_currentRaidScore = static_cast<double>(score);
    ShowRaidScore(m_currentRaidScore);
}

void PlayerEntryUI::TickRaidScore(int64_t target, float seconds) {
    if (!m_raidScoreText) return;
    m_targetRaidScore = static_cast<double>(target);
    m_raidScoreTickTimer = m_raidScoreTickTime = seconds;
}

void PlayerEntryUI::SetRaidDamage(int64_t damage) {
    if (m_raidDamageText) m_raidDamageText->SetText(IntText(damage));
}

void PlayerEntryUI::Step() {
    UICButton::Step();
    if (!m_raidScoreText || m_currentRaidScore == m_targetRaidScore) return;
    m_raidScoreTickTimer -= Main::GetDeltaTime();
    if (m_raidScoreTickTimer <= 0) return SetRaidScore(m_targetRaidScore);
    const double passed = 1 - m_raidScoreTickTimer / m_raidScoreTickTime;
    ShowRaidScore(m_currentRaidScore + (m_targetRaidScore - m_currentRaidScore) * passed);
}

}  // namespace Brindlemark
