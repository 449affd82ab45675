/*
 * Makes the texts of player titles in three looks, plain, ranked and league, and puts them on a
 * banner. AddTitleText picks the look from the title's data; the banner hands it the translated
 * words. For plain and ranked titles the tier picks the font, while league titles take their
 * colours from the league and use the tier for the numeral and the side pictures.
 */
#include "meta/widgets/Titles.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "data/Cosmetics.h"
#include "data/Season.h"
#include "engine/RichText.h"
#include "framework/Extensions.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

void UICTitleText::Construct(UIComponent* parent, const std::string& text, int tierLevel) {
    static constexpr const char* kOrnaments[] = {"", "titleornament_bronze", "titleornament_silver",
                                                 "titleornament_gold"};
    // Keeps the index within kOrnaments: tier 7 looks like 3, and a negative one like 0.
    const int tier = std::clamp(tierLevel, 0, 3);
    const std::string ornament = kOrnaments[tier];
    const auto picture = [](const std::string& name) { return "<sprite name=\"" + name + "\">"; };
    // Tier 2 puts titleornament_silver before the text and titleornament_silver_2 after it. Tier 0
    // has no ornaments, so its empty name isn't used.
    UICTextFitted::Construct(
        parent, tier == 0 ? text : picture(ornament) + " " + text + " " + picture(ornament + "_2"),
        BMUIConfig::GetBannerTitleFontData(tier));
    SetFontStyle(Engine::TextStyle::Italic);
}

void UICRankedTitleText::Construct(UIComponent* parent, const std::string& text, int tierLevel) {
    UICTextFitted::Construct(parent, text, BMUIConfig::GetBannerTitleFontData(std::clamp(tierLevel, 0, 3)));
    SetFontStyle(Engine::TextStyle::Italic);
}

// Ranks outside 1 to 5 get the default colour. The codes have no # in front.
const char* UICRankedTitleText::GetRankedTitleFontColor(int rankValue) {
    switch (rankValue) {
        case 1:
            return "348dba";
        case 2:
            return "ff9600";
        case 3:
            return "6a969d";
        case 4:
            return "a45933";
        case 5:
            return "97564A";
        default:
            return "F4E9CB";
    }
}

// --- Leagues

std::string UICLeagueTitleTextWithDecorations::AddSuffixToTitle(const std::string& prefix, int tier) {
    // Tiers count from 0 but numerals from I, so tier 3 becomes IV.
    return "<i>" + prefix + " " + RomanNumerals::ToRoman(tier + 1) + "</i>";
}

void UICLeagueTitleTextWithDecorations::Construct(UIComponent* parent, const std::string& text,
                                                  int leagueNumber, int tier) {
    UICTextFitted::Construct(parent, AddSuffixToTitle(text, tier),
                             BMUIConfig::GetLeagueTitleFontColors(leagueNumber));
    Place({.width = 0.6 * ParentWidth});
    AdjustWidthToTextWidth(true);
    // Ten tiers share a picture: 0 to 9 use number 1, 10 to 19 number 2, and from 90 on it stays
    // at 10. The numeral has no such cap.
    const std::string picture = "league_title_deco_" + IntText(std::clamp(tier / 10, 0, 9) + 1);
    AddDecoration(leftSprite, picture, leagueNumber, true);
    AddDecoration(rightSprite, picture, leagueNumber, false);
}

void UICLeagueTitleTextWithDecorations::AddDecoration(Handle<UICSpriteFitted>& sprite,
                                                      const std::string& picture, int leagueNumber,
                                                      bool isLeft) {
    // Pictures are scaled against this height, so they keep their sizes relative to each other:
    // one 70 high matches the text's height, one 105 high is 1.5 times that.
    constexpr double kTextHeight = 70;  // in pixels of the pictures
    Frame* frame = SpriteS::GetFrame(picture);
    frame->flipX = !isLeft;
    sprite = Add<UICSpriteFitted>(this,
                                  {.height = frame->height / kTextHeight * ParentHeight,
                                   .align = {isLeft ? 0.0 : 1.0, 0.5},
                                   .offset = {isLeft ? -1.05 : 1.15, 0, OwnWidth}},
                                  frame);
    // The tint follows the league, while the picture follows the tier.
    Apply(sprite, {BMUIConfig::GetLeagueTitleDecorationTintColor(leagueNumber), 0.5f, 0.5f, -0.2f, 1});
}

UITextBase* AddTitleText(UIComponent* parent, const Data::TitleDataObject* title, const std::string& text,
                         int tier) {
    // The league check comes first, so a title that is both league and ranked gets the league
    // look. No title at all ends in the plain look, before the ranked branch reads its rank.
    if (title && title->IsLeagueTitle())
        return New<UICLeagueTitleTextWithDecorations>(parent, text, title->LeagueNumber(), tier);
    if (!title || !title->IsRankedTitle()) return New<UICTitleText>(parent, text, tier);
    auto* ranked = New<UICRankedTitleText>(parent, text, tier);
    ranked->SetColor(std::string_view(UICRankedTitleText::GetRankedTitleFontColor(title->TitleRankValue())));
    return ranked;
}

void UICTitleBanner::Construct(UIComponent* parent, const Data::TitleDataObject* title, int tierLevel,
                               bool unlocked, const std::string& graphicsName) {
    UICSpriteFitted::Construct(parent, SpriteS::GetFrame(graphicsName));
    if (!unlocked) ShowAs(this, PictureLook::Grey);
    if (!title) return;
    auto* place = Add<UICanvas>(this, {.width = 0.72 * ParentWidth,
                                       .height = 0.6 * ParentHeight,
                                       .margins = {0, 0, 0.165, -0.165, ParentHeight},
                                       .align = {.y = 1},
                                       .depth = -2});
    UITextBase* text = AddTitleText(place, title, I18n::Translate(title->titleText), tierLevel);
    // Has to follow AddTitleText, because making the text sets colours of its own.
    if (!unlocked) text->SetFontColors(UIConfig::StoneMaterial()->m_disabledFontColors);
}

}  // namespace Brindlemark
