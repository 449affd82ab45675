/*
 * Builds the pieces of UI that raid screens share: star ratings, the score bar, tier emblems, and
 * the signs and popups that explain a boss and its score. The functions take what differs between
 * raids from the RaidKind handed in, so nothing here branches on the game mode. Raid records are
 * read while a piece is built and aren't kept, so a piece has to be built again to show newer
 * ones. What is kept for later taps and draws is copied, or is a reference to the kind or to the
 * static table of tier looks.
 */
#include "meta/raids/RaidLooks.h"

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "common/BmState.h"
#include "content/AssetBundleManager.h"
#include "content/I18n.h"
#include "content/LocalizedFontManager.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Raid.h"
#include "framework/SpriteS.h"
#include "meta/artifacts/ArtifactTexts.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/ProgressBars.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

// The tier's grade is the index into the table, so it has to be 0 to 4 and the rows must stay in
// that order: grade 0 gives the "sp" row, grade 4 the "c" row. The table is static, so the
// reference handed out stays valid; DrawnForTier() relies on that.
const RaidTierLook& RaidTierLook::Of(const Data::RaidRewardTier& tier) {
    // Spreads four colours over eight entries: a, b, c, a again, then d four times.
    // ColorsByDirection() gets them in this order when a button is drawn.
    const auto bevels = [](const char* a, const char* b, const char* c, const char* d) {
        return std::vector<UIColor>{a, b, c, a, d, d, d, d};
    };
    static const RaidTierLook kLooks[] = {
        {"sp", "Sp", "cyan", "afffd6", "ffffff", "52cb88", bevels("1fd3c4", "ffffff", "6ef5af", "148d91")},
        {"s", "S", "green", "6df5b0", "30ffc7", "4d9a6c", bevels("27b58f", "a8ffe8", "38deb1", "1b8c6d")},
        {"a", "A", "golden", "ffb527", "ffb400", "d08f00", bevels("e39d14", "ffe69b", "ffba27", "b56d17")},
        {"b", "B", "silver", "b2e9fd", "74c6f5", "879ca4", bevels("749ab3", "c4eaff", "95bdd3", "517b97")},
        {"c", "C", "copper", "f49469", "ff8f58", "c28b67", bevels("b35c3d", "ffa98b", "d4714e", "9d4729")}};
    return kLooks[tier.grade];
}

// Looks for the chest under the kind's own prefix first and falls back to the same name under
// "raid_". The answer is a name, not a frame, so the caller still looks it up.
std::string RaidChestIcon(const RaidKind& kind, const Data::RaidRewardTier& tier) {
    const std::string end = "chest_" + std::string(RaidTierLook::Of(tier).icon) + "_icon";
    const std::string own = std::string(kind.looks.pictures) + end;
    return SpriteS::GetFrame(own, false) ? own : "raid_" + end;
}

FontData RaidFont(std::string color) {
    return BMUIConfig::GetCustomFontDataWithOutline(std::move(color));
}

FontData RaidPictureFont(std::string color) {
    return BMUIConfig::GetCustomFontDataWithOutline(std::move(color), "272f2f");
}

// Digits of equal width keep a running count from shifting as its numbers change.
FontData RaidCounterFont() {
    FontData font = RaidFont();
    font.font = Corbeline::LocalizedFontManager::MonospacedFont();
    return font;
}

// The number is shown as given; isLowered only turns it red and adds the mark. Sizes follow the
// star, so it can be placed at any scale.
UIComponent* AddStarRating(UIComponent* parent, const UIPlace& place, const RaidKind& kind, int stars,
                           bool isLowered) {
    auto* star = Add<UICSpriteFitted>(parent, place, SpriteS::GetFrame(kind.Picture("raid_rating_icon")));
    Add<UICTextFitted>(star, {.width = 0.8 * ParentWidth, .height = 0.55 * ParentHeight, .depth = -2},
                       IntText(stars), RaidPictureFont(isLowered ? "ff4f4f" : "ffffff"));
    if (isLowered)
        Add<UICSpriteFitted>(
            star,
            {.width = 0.75 * ParentWidth, .align = {.y = 1}, .offset = {0, -0.96, ParentHeight}, .depth = -2},
            SpriteS::GetFrame("raid_rating_down_icon"));
    return star;
}

UIComponent* AddRewardStars(UIComponent* parent, const UIPlace& place, const RaidKind& kind,
                            const Data::RaidState& raid) {
    // Lowered means that the rewards follow from fewer stars than the raid has: with a rating of 5
    // and rewards for 4, it shows a red 4 with the mark. When both are equal the number is white.
    const int stars = kind.RewardStars(raid);
    return AddStarRating(parent, place, kind, stars, stars < raid.StarRating());
}

UICanvas* AddRaidScoreBar(UIComponent* parent, const UIPlace& place, const RaidKind& kind, int score,
                          bool showsTrophy) {
    auto* bar = Add<UICanvas>(parent, place, true, "Raid score");
    // Holds the kind by reference, so the kind has to outlive the bar. The screen is asked for
    // only on the tap.
    bar->SetHitAction({bar, [bar, &kind] { ExplainRaidScore(bar->GetState(), kind); }});
    auto* filled = Add<UISimpleProgressBarChunk>(
        Add<UICanvas>(bar, {.margins = {0.73, 0.03, 0.05, 0.12, ParentHeight}}), {});
    const ProgressBarColors colors{"bc6dff", "7e2fc2", "bc6dff"};
    // The share is that of the way to the next star, not of a highest score, so it can drop back
    // when a threshold is passed. Both pairs of arguments get the same values, which leaves no
    // difference between them to show.
    const float share = kind.Rules()->GetRaidScoreRatioToNextStarRankThreshold(score);
    filled->SetProgressbarProperties(share, share, colors, colors);
    Add<UICTextFitted>(bar,
                       {.width = 0.6 * ParentWidth,
                        .height = 0.6 * ParentHeight,
                        .offset = {0.3, 0.03, ParentHeight},
                        .depth = -4},
                       showsTrophy ? ClansStateUI::FormatRaidScore(score) : IntText(score),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    New<ThreePieceHorizontalSprite>(bar,
                                    StripPictures::Of("rank_progression_badge_minibar", DrawnEnd::Right));
    return bar;
}

void AddRaidTierEmblem(UIComponent* button, const RaidKind& kind, const Data::RaidRewardTier& tier,
                       const Data::RaidState& raid) {
    const RaidTierLook& look = RaidTierLook::Of(tier);
    Add<UICSpriteFitted>(button, {.width = 1.17 * ParentWidth, .height = 1.17 * ParentHeight, .depth = -2},
                         SpriteS::GetFrame(RaidChestIcon(kind, tier)));
    // The offset counts in the star's own height: on a button 100 high the star gets 47.5, and is
    // moved by about 10 each way.
    AddRewardStars(button,
                   {.width = 0.475 * ParentHeight,
                    .height = 0.475 * ParentHeight,
                    .align = {1, 1},
                    .offset = {0.21, 0.21, OwnHeight},
                    .depth = -4},
                   kind, raid);
    // Only the text colour is replaced by the tier's; the outline remains that of
    // RaidPictureFont().
    FontData font = RaidPictureFont();
    font.colors.color = DebugDraw::ColorToHex(look.name);
    Add<UICTextFitted>(button,
                       {.width = 1.15 * ParentWidth,
                        .height = 0.4 * ParentHeight,
                        .align = {.y = 0},
                        .offset = {0, -0.17, ParentHeight},
                        .depth = -5},
                       I18n::Translate(tier.name), font);
}

UIDrawDelegate DrawnForTier(const Data::RaidRewardTier& tier) {
    // Captures the look in the static table and not the tier, so the tier's record may be gone by
    // the time the button is drawn.
    return {nullptr, [&look = RaidTierLook::Of(tier)](UIComponent* c) {
                UIMaterialWood* wood = UIConfig::WoodMaterial();
                wood->DrawButton(c, wood->m_buttonBody, ColorsByDirection(look.bevels), {});
            }};
}

// --- What the boss has with it

/// A picture that explains itself.
static UICanvas* AddSign(UIComponent* list, const std::string& picture,
                         Delegate<void(UIComponent*)> explain) {
    // Square by the height of the list, whatever the picture's shape.
    auto* sign = Add<UICanvas>(list, {.width = 1 * ParentHeight, .height = 1 * ParentHeight}, true, picture);
    New<UICSpriteFitted>(sign, SpriteS::GetFrame(picture));
    sign->SetHitAction({sign, [sign, explain] { explain(sign); }});
    return sign;
}

void AddRaidModifiers(UIComponent* list, const RaidKind& kind, const Data::RaidState& raid) {
    if (!raid.Encounter() || !kind.Rules()) return;
    int place = 0;
    for (const std::string& id : raid.Encounter()->modifiers) {
        // The place is counted before unknown modifiers are skipped, so that each scale stays with
        // its position: if the second of three ids has no data, the third is still asked for with
        // place 2. The raid's full rating is used here, not the one that rewards follow from.
        const float scale = kind.Rules()->GetModifierScaleValue(place++, raid.StarRating());
        const Data::RaidModifierData* modifier = UnitDatabase::GetRaidModifierMetaData(id);
        if (!modifier) continue;
        using Texts = ArtifactDescriptionTextFormatting;
        // One scale applies to both values: at 1.5, a primary value of 10 is told as 15.
        const std::string text =
            I18n::Translate("modifier_tooltip_body_scaling_" + id,
                            {Texts::FormatDescriptionVal(modifier->primaryGameplayValue * scale,
                                                         modifier->primaryValueUIType),
                             Texts::FormatDescriptionVal(modifier->secondaryGameplayValue * scale,
                                                         modifier->secondaryValueUIType)});
        const std::string header = I18n::Translate("modifier_tooltip_header_" + id);
        AddSign(list, kind.Picture("modifier_icon_" + id),
                {nullptr, [text, header](UIComponent* sign) {
                     New<UICToolTip>(sign, text, header, "b666ff")->Open();
                 }});
    }
}

/// Its tome, if it has one.
static UICToolTip::Paragraph ExplainPowerStone(const AttackPhase& phase) {
    // Goes from the ability to its first effect and on to that effect's "tomeId". Where a step
    // finds nothing, or the tome has no words, the general texts for the stone's icon are used.
    const Data::AbilityDataObject* ability = UnitDatabase::GetAbilityData(phase.ability);
    const Data::EffectDataObject* effect = ability && !ability->effectIds.empty()
                                               ? UnitDatabase::GetEffectData(ability->effectIds.front())
                                               : nullptr;
    const std::string* tome = effect ? effect->values.Find("tomeId") : nullptr;
    if (tome) {
        const ItemExplanation words =
            ExplanationOf(*New<GenericItemData>(std::string(ItemKinds::TOME), *tome, 0, 1), IBmState());
        if (!words.IsEmpty()) return {words.lines.front().text, words.description, words.lines.front().color};
    }
    return {I18n::Translate("powerstone_tooltip_header_" + phase.powerStoneIcon),
            I18n::Translate("powerstone_tooltip_body_desc_" + phase.powerStoneIcon), "b666ff"};
}

void AddPowerStones(UIComponent* list, const RaidKind& kind, const Data::RaidState& raid, int phase) {
    int left = 3;
    for (const AttackPhase& attack : PhasesOf(BossOf(raid))) {
        // A phase without an icon is skipped before the count goes down, so it takes none of the
        // three places: if the second of five has none, the first, third and fourth are shown.
        if (attack.powerStoneIcon.empty() || left-- <= 0) continue;
        auto* stone = AddSign(list, kind.Picture("powerstone_icon_" + attack.powerStoneIcon),
                              {nullptr, [attack](UIComponent* sign) {
                                   // The phase is copied, since the list from PhasesOf() is gone
                                   // after the loop. Its texts are looked up only on the tap.
                                   New<UICToolTip>(sign, std::vector{ExplainPowerStone(attack)})->Open();
                               }});
        // Phases already reached keep the effect: at phase 2 the stones of 1 and 2 have it, that
        // of 3 doesn't.
        if (attack.phase <= phase)
            Add<UIRig>(stone, {.width = 1.7 * ParentWidth, .height = 1.7 * ParentHeight, .depth = 2},
                       "PowerstoneVFX_Template", "Character", "Idle", true, 0.0f);
    }
}

// Prefers the kind's own picture, then the shared one of that name. The last resort is returned
// without a check, so the caller has to give one that exists. The ".png" serves only the search
// and isn't part of the answer.
std::string RaidBundle(const RaidKind& kind, const std::string& name, const std::string& otherwise) {
    using Bundles = Corbeline::AssetBundleManager;
    const std::string own = std::string(kind.looks.pictures) + name;
    return Bundles::ContainsBundleOfAsset(own + ".png")    ? own
           : Bundles::ContainsBundleOfAsset(name + ".png") ? name
                                                           : otherwise;
}

void ExplainRaidScore(State* screen, const RaidKind& kind) {
    auto* popup =
        New<UIFramedPopup>(screen, PopupSize::FTUE_TUTORIAL, I18n::Translate(kind.looks.scoreHeader));
    // A kind without a bundle for its score picture shows its rating icon instead.
    popup->AddPicture(
        RaidBundle(kind, std::string(kind.looks.scorePicture), kind.Picture("raid_rating_icon")));
    popup->AddText(I18n::Translate(kind.looks.scoreText));
    popup->Open();
}

}  // namespace Brindlemark
