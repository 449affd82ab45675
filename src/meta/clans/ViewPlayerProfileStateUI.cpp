/*
 * Lays out a player's profile as a vertical list: a banner row, places for clan buttons and clan
 * information where they apply, a sheet of battle results and a sheet of donations. Rows appear in
 * the order Construct adds them. The sheets are built from nested helpers: AddSheet returns a row,
 * AddBox puts a labelled box into it, and AddNumber or AddRating fill that box. Their numbers
 * become text while building, so later changes to the profile don't reach them.
 */
#include "meta/clans/ViewPlayerProfileStateUI.h"

#include "base/Numbers.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "data/Clan.h"
#include "data/Season.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/widgets/PlayerBanner.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

// --- Boxes with numbers

namespace {

/// A sheet with a title. The answer holds boxes side by side.
UIComponent* AddSheet(UIComponent* list, double height, const char* title) {
    // The height is a share of what the fixed rows leave: battles with 1.7 and donations with 1
    // get about 63% and 37%.
    auto* sheet = Add<UIFixedHeightVList>(list, {.height = height * Siblings, .margins = {0.025, 0.012}});
    sheet->SetDrawHandler(DrawPlate(ClanPlate::SearchInput));
    static_cast<UIList*>(sheet)->SetSpacing(0.006f, ScreenShortest);
    Add<UICTextFitted>(sheet, {.height = 0.036 * ScreenShortest, .depth = -2}, I18n::Translate(title),
                       ClansStateUI::ClanStateBaseText())
        ->SetTextAlign(Align::Left);
    // The title has a fixed height, so the boxes take the rest of the sheet. This inner row is
    // what callers fill, not the sheet itself.
    auto* boxes = Add<UIFixedWidthHList>(sheet, {.height = 1 * Siblings, .depth = -2});
    static_cast<UIList*>(boxes)->SetSpacing(0.03f, ScreenShortest);
    return boxes;
}

/// Below its label.
UIComponent* AddBox(UIComponent* boxes, const char* label, ClanPlate plate = ClanPlate::RatingBox) {
    // Equal shares: the four battle boxes get a quarter of the row each, the two donation boxes
    // half, less the spacing.
    auto* column = Add<UIFixedHeightVList>(boxes, {.width = 1 * Siblings});
    Add<UICTextFitted>(column, {.height = 0.034 * ScreenShortest}, I18n::Translate(label),
                       ClansStateUI::ClanStateDarkerText());
    auto* box = Add<UIFixedHeightVList>(column, {.height = 1 * Siblings, .margins = {0.012, 0.008}});
    box->SetDrawHandler(DrawPlate(plate));
    return box;
}

void AddNumber(UIComponent* box, Frame* icon, const std::string& number, const FontData& style) {
    auto* line = Add<UIFixedWidthHList>(box, {.height = 1 * Siblings, .depth = -2});
    static_cast<UIList*>(line)->SetSpacing(0.008f, ScreenShortest);
    // With 0.6 against 1 for the number, the icon gets 0.6 / 1.6, or about 37% of the line.
    Add<UICSpriteFitted>(line, {.width = 0.6 * Siblings}, icon);
    Add<UICTextFitted>(line, {.width = 1 * Siblings, .height = 0.7 * ParentHeight}, number, style)
        ->SetTextAlign(Align::Right);
}

std::string PlaceText(int position) {
    const std::string place = UICPlayerBanner::FormatPlayerLeaderboardPositionToString(position);
    // A position that the banner formats as no text becomes a dash, so the field is never blank.
    return place.empty() ? "-" : ClansStateUI::InlineSprite("icon_placement") + " " + place;
}

/// A rating and what place it was worth.
void AddRating(UIComponent* boxes, const char* label, int rating, const std::string& place) {
    UIComponent* box = AddBox(boxes, label);
    // Zero or less counts as no rating and gets a dash without a rank icon.
    if (rating > 0)
        AddNumber(box, RankLadders::GetFrameForMMR(rating), IntText(rating),
                  ClansStateUI::ClanStateDarkerText());
    else
        Add<UICTextFitted>(box, {.height = 1 * Siblings, .depth = -2}, "-",
                           ClansStateUI::ClanStateDarkerText());
    Add<UICanvas>(box, {.height = 0.003 * ScreenShortest, .depth = -2})
        ->SetDrawHandler(UIDrawHandlers::Filled(UIColor("d2c7ab")));
    // A copy, so the paler colour stays with this small label.
    FontData small = ClansStateUI::ClanStateDarkerText();
    small.colors.color = "5a5142";
    Add<UICTextFitted>(box, {.height = 0.026 * ScreenShortest, .depth = -2}, I18n::Translate("placement"),
                       small);
    Add<UICTextFitted>(box, {.height = 0.7 * Siblings, .depth = -2}, place,
                       ClansStateUI::ClanStateDarkerText());
}

void AddRecord(UIComponent* boxes, const char* label, const Data::SeasonRecord* record) {
    // A missing record is passed on as rating 0 and position 0, so its rating shows as a dash.
    AddRating(boxes, label, record ? record->mmr : 0, PlaceText(record ? record->pos : 0));
}

}  // namespace

// --- All of it

void ViewPlayerProfileStateUI::Construct(UIComponent* parent, Data::PlayerProfileData* profile,
                                         Data::PlayerData* self, bool isClanMate) {
    UIFixedHeightVList::Construct(parent);
    Place({.margins = {0.025, 0.025, 0.015, 0.025}});
    static_cast<UIList*>(this)->SetSpacing(0.012f, ScreenShortest);

    auto* top = Add<UIFixedWidthHList>(this, {.height = 0.21 * ParentHeight});
    static_cast<UIList*>(top)->SetSpacing(0.02f, ScreenShortest);
    // The height follows the banner's own width to keep its proportions: 1000 wide gives 259 high.
    const UIPlace place{.width = 1 * ParentWidth, .height = 0.259 * OwnWidth};
    auto* banner = Add<UICanvas>(top, {.width = 0.62 * ParentWidth});
    // The local banner reads the live player data, the other one the profile. The profile is still
    // needed for the player themselves, since the sheets below are filled from it.
    if (self)
        Add<UICLocalPlayerBanner>(banner, place, self, GameMode::NONE);
    else
        Add<UICPlayerBanner>(banner, place, profile, false, GameMode::NONE)->FlipDatShit();
    m_besideBanner = Add<UICanvas>(top, {.width = 1 * Siblings});

    // For others the handle stays empty, so whoever adds buttons has to test it first.
    if (isClanMate) {
        m_clanActionButtonsArea = Add<UIFixedWidthHList>(this, {.height = 0.075 * ScreenShortest});
        static_cast<UIList&>(*m_clanActionButtonsArea).SetSpacing(0.02f, ScreenShortest);
    }
    // Left out in one case: the player's own profile without a clan. Somebody else without a clan
    // still gets the area.
    if (profile->team || !self)
        m_clanInformationArea = Add<UICanvas>(this, {.height = 0.09 * ScreenShortest});
    AddBattles(*profile);
    AddDonations(*profile);
}

void ViewPlayerProfileStateUI::AddBattles(const Data::PlayerProfileData& profile) {
    UIComponent* boxes = AddSheet(this, 1.7, "competitive_stats");
    UIComponent* rate = AddBox(boxes, "win_rate", ClanPlate::Boards);
    // 49 is red and 50 already yellow. The style is a copy, so the outline set next changes
    // nothing elsewhere.
    FontData style = profile.slidingWinRate < 50 ? BMUIConfig::GetPlayerBannerRedFontData()
                                                 : BMUIConfig::GetPlayerBannerYellowFontData();
    style.colors.outline = "241a14";
    AddNumber(rate, SpriteS::GetFrame("icon_winrate"), DoubleText(profile.slidingWinRate) + "%", style);
    if (!profile.rankTitleId.empty())
        Add<UICTextFitted>(rate, {.height = 0.03 * ScreenShortest, .depth = -2},
                           I18n::Translate(profile.rankTitleId), ClansStateUI::ClanStateWoodText());
    // A real position wins over the percentage: position 0 with percentile 12 shows the share,
    // position 40 with the same percentile shows the place.
    const bool hasShare = profile.leaderBoardPos < 1 && profile.percentile > 0;
    AddRating(boxes, "current_rating", profile.mmr,
              hasShare ? I18n::Translate("top_percentage", {profile.percentile})
                       : PlaceText(profile.leaderBoardPos));
    // Both records may be null; AddRecord deals with that.
    AddRecord(boxes, "season_highest", profile.seasonRecord);
    AddRecord(boxes, "highest_rating", profile.GetTopSeason());
}

void ViewPlayerProfileStateUI::AddDonations(const Data::PlayerProfileData& profile) {
    UIComponent* boxes = AddSheet(this, 1, "fragments_donated");
    const auto add = [boxes](const char* label, int amount) {
        AddNumber(AddBox(boxes, label), SpriteS::GetFrame("shards_icon_small_neutral"), IntText(amount),
                  ClansStateUI::ClanStateDarkerText());
    };
    add("current_season", profile.GetDonationValueInCurrentSeason());
    add("all_time", profile.totalDonations);
}

}  // namespace Brindlemark
