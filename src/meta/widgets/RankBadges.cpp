#include "meta/widgets/RankBadges.h"

#include "base/Numbers.h"
#include "common/RankLadders.h"
#include "content/AssetBundleManager.h"
#include "content/BundleReference.h"
#include "engine/Texture.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

float UICShield::ShowPicture(UIComponent* parent, const std::string& picture, const std::string& reference) {
    constexpr float kUsualHeight = 160;
    UICBundledFittedTexture::Construct(parent, picture);
    const std::string name = reference + ".png";
    const auto* texture = Corbeline::AssetBundleManager::GetResource<Engine::Texture>(name);
    const auto bundle = Corbeline::BundleReference::ToBundleOf(name);
    const float height = texture ? static_cast<float>(texture->Height()) : kUsualHeight;
    return GetTexture() ? static_cast<float>(GetTexture()->Height()) / height : 1;
}

void UICShield::AddTextPlaces(const UIPlace& small, const UIPlace& big) {
    m_rankTextCanvas = Add<UICanvas>(this, small, false, "Rank text canvas");
    m_bigRankTextCanvas = Add<UICanvas>(this, big, false, "Big rank text canvas");
}

void UICRankShieldIcon::Construct(UIComponent* parent, int rank) {
    const float size = ShowPicture(
        parent, rank > RankLadders::MaxRank() ? "rank_badge_upcoming" : "rank_badge_" + IntText(rank),
        "rank_badge_1");
    Place({.height = size * ParentHeight});
    AddTextPlaces(
        {.height = 0.5 / size * ParentHeight, .offset = {0, 0.06 / size, ParentHeight}, .depth = -2},
        {.height = 0.6 * ParentHeight, .align = {.y = 0.6}, .depth = -2});
}

void UICLeagueShieldIcon::Construct(UIComponent* parent, int leagueNumber) {
    struct Size {
        double height, up;
        /// Of the text, where it isn't in the usual place.
        std::optional<double> textUp = {};
    };
    static constexpr Size kSizes[] = {
        {0.95, 0},         {1.125, -0.03, 0.09}, {1.025, 0},       {1.175, 0},           {1, 0},
        {1.025, 0.025, 0}, {0.95, 0, 0.01},      {1.175, 0, 0.01}, {1.1, 0.0375, -0.03}, {1.175, 0.025, 0}};
    const float size =
        ShowPicture(parent, "league_badge_" + RankLadders::GetLeagueIdForLeagueNumber(leagueNumber, true),
                    "league_badge_" + RankLadders::GetLeagueIdForLeagueNumber(0, true));
    const Size place = leagueNumber >= 0 && leagueNumber < static_cast<int>(std::size(kSizes))
                           ? kSizes[leagueNumber]
                           : Size{1, 0};
    Place({.width = 2 * OwnHeight,
           .height = place.height * ParentHeight,
           .offset = {0, place.up, ParentHeight}});
    AddTextPlaces({.height = 0.5 / size * ParentHeight,
                   .offset = {0, place.textUp.value_or(0.06 / size), ParentHeight},
                   .depth = -2},
                  {.depth = -2});
}

void UICSagaCrestIcon::Construct(UIComponent* parent, int region) {
    const std::string crest = "saga_region_crest_";
    Place({.height = ShowPicture(parent, crest + IntText(region, 2), crest + "01") * ParentHeight});
    Add<Corbeline::UICTextFitted>(this, {.height = 0.45 * ParentHeight, .depth = -2}, IntText(region),
                                  BMUIConfig::GetSagaBannerFontData());
}

}  // namespace Brindlemark
