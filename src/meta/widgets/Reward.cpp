#include "meta/widgets/Reward.h"

#include "base/Text.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using Kind = ItemKinds;
using Chest = Data::GachaConfigDataObject;
using Entry = Data::GachaEntryDataObject;

namespace {

/// Of one picture, whatever it stands for.
ItemLook Sprite(const std::string& name, float width, float up = 0) {
    return {.name = name, .width = width, .height = 2, .offset = {0, up}};
}

struct Preview {
    ItemLook picture;
    int amount = 0;
};

bool HoldsOnly(const Chest& chest, std::initializer_list<std::string_view> categories) {
    return std::ranges::all_of(chest.gachaEntries, [&](const Ref<Entry>& entry) {
        return std::ranges::count(categories, std::string_view(entry->category)) > 0;
    });
}

template <class Amount>
int Sum(const Chest& chest, Amount amount) {
    int sum = 0;
    for (const Ref<Entry>& entry : chest.gachaEntries)
        sum += amount(*entry);
    return sum;
}

int AmountOf(const Entry& entry) {
    return entry.amount;
}

ItemLook FragmentsOfArtifacts(const std::string& color) {
    const std::string name = ToLower(color);
    if (name == "prismatic") return Sprite("resource_fragment_prismatic", 1);
    if (name == "red") return Sprite("resource_fragmentred_icon", 0.95f, 0.175f);
    if (name == "green") return Sprite("resource_fragmentgreen_icon", 1, 0.135f);
    if (name == "blue") return Sprite("resource_fragmentblue_icon", 0.975f);
    return Sprite("resource_fragmentall_pile", 1, 0.14f);
}

Preview Fragments(const Chest& chest, int rank) {
    const auto has = [&](bool (Entry::*isOf)() const) {
        return std::ranges::any_of(chest.gachaEntries, [isOf](const auto& entry) {
            return ((*entry).*isOf)() && entry->amount > 0;
        });
    };
    return {Sprite(has(&Entry::IsRandom)           ? "season_chest_common_reward"
                   : has(&Entry::IsGuaranteedRare) ? "season_chest_rare_reward"
                                                   : "season_chest_mythic_reward",
                   1),
            Sum(chest, [&](const Entry& entry) { return Economy::AmountIn(chest, entry, rank); })};
}

Preview Artifacts(int amount, int stars) {
    const ArtifactRewardConfig* rules = GameConfig::m_artifactRewardConfig;
    if (rules && rules->ContainMythics(stars))
        return {Sprite("artifact_reward_icon_mythic", 1.1f, 0.1f), amount};
    if (rules && rules->ContainRares(stars))
        return {Sprite("artifact_reward_icon_rare", 1.065f, 0.05f), amount};
    return {Sprite("artifact_reward_icon_common", 1.03f, 0.05f), amount};
}

Preview OneItem(const Chest& chest, const Entry& entry, const RewardSource& source) {
    const int amount = source.isByRank ? entry.amount : Economy::AmountIn(chest, entry, source.rank);
    const GenericItemData item(entry.category, entry.name, 0, amount);
    ItemLook look = LookOf(item, ItemUse::Reward);
    if (source.isOnLeagueCard && entry.category == Kind::TITLE) {
        const Data::TitleDataObject* title = Definitions::FindTitle(entry.name);
        if (title && title->IsLeagueTitle()) {
            look.width = 2.1f;
            look.offset.y = 0.15f;
        }
    }
    return {look, item.amount};
}

/// The first that fits.
Preview PreviewOf(const Chest& chest, const RewardSource& source) {
    const Entry& first = *chest.gachaEntries.front();
    const bool isOne = chest.gachaEntries.size() == 1 && !first.name.empty();
    // Chests that say nothing give what their entries say.
    const double multiplier = chest.multiplier > 0 ? chest.multiplier : 1;
    const ArtifactRewardConfig* rules = GameConfig::m_artifactRewardConfig;
    const bool isFromRaid = rules && source.stars >= 0;

    // Further entries are told by the picture alone.
    const int fragments = first.category != Kind::GENERIC_ARTIFACT_FRAGMENT ? 0
                          : !rules || source.isWheelOfFortune
                              ? first.amount
                              : rules->GetScaledArtifactFragments(first.amount, source.stars, multiplier);
    if (!chest.spriteAssetName.empty()) {
        ItemLook look = LookOf(GenericItemData(std::string(Kind::GACHA), chest.name, 0, 0), ItemUse::Reward);
        look.offset.y += 0.05f;
        return {look, first.category == Kind::RUNE ? first.amount : fragments};
    }
    for (const Ref<Entry>& entry : chest.gachaEntries)
        if (entry->category == Kind::GENERIC_ARTIFACT_FRAGMENT)
            return {FragmentsOfArtifacts(entry->name), fragments};
    if (HoldsOnly(chest, {Kind::TOME, Kind::RANDOM_TOME})) {
        const int amount = Sum(chest, AmountOf);
        if (first.IsGuaranteedMythic()) return {Sprite("powerstone_reward_mythic", 0.85f), amount};
        if (first.IsGuaranteedRare()) return {Sprite("powerstone_reward_rare", 0.85f), amount};
        return {Sprite("resource_tome_pile", 0.935f, 0.05f), amount};
    }
    if (HoldsOnly(chest, {Kind::ELIXIR})) {
        const int amount = Sum(chest, [&](const Entry& entry) {
            return isFromRaid ? rules->GetElixirCountInGachaEntries(1, source.stars, 1) : entry.amount;
        });
        if (!isOne) return {Sprite("shop_bundle_consumables", 1, 0.1f), amount};
        return {LookOf(GenericItemData(first.category, first.name, 0, amount), ItemUse::Reward), amount};
    }
    if (HoldsOnly(chest, {Kind::ARTIFACT})) {
        return Artifacts(Sum(chest,
                             [&](const Entry& entry) {
                                 return isFromRaid
                                            ? rules->GetArtifactAmount(entry.amount, source.stars, multiplier)
                                            : entry.amount;
                             }),
                         source.stars);
    }
    if (!isOne && HoldsOnly(chest, {Kind::UNIT, Kind::UNIT_FRAGMENT})) return Fragments(chest, source.rank);
    if (HoldsOnly(chest, {Kind::RUNE, Kind::RANDOM_RUNE})) {
        const Entry& last = *chest.gachaEntries.back();
        const int amount = last.amount > 0 ? last.amount : first.amount;
        if (GetItemFrameName(Kind::RUNE, last.name, 1).empty()) return {Sprite("icon_pile_runes", 1), amount};
        return {LookOf(GenericItemData(std::string(Kind::RUNE), last.name, 0, amount), ItemUse::Reward),
                amount};
    }
    if (isOne) return OneItem(chest, first, source);
    // Loose goods of several kinds: the first stands for all.
    return first.name.empty() ? Preview() : Preview{OneItem(chest, first, source).picture};
}

}  // namespace

RewardPreview LookOf(const Chest& chest, const RewardSource& source) {
    // What can be counted, and whether it is added to a collection.
    struct Countable {
        std::string_view category;
        bool isAdded;
    };
    static constexpr Countable kCountable[] = {
        {Kind::RESOURCE, false},    {Kind::GENERIC_ARTIFACT_FRAGMENT, false},
        {Kind::RANDOM_TOME, false}, {Kind::RANDOM_RUNE, false},
        {Kind::UNIT, true},         {Kind::UNIT_FRAGMENT, true},
        {Kind::TOME, true},         {Kind::ARTIFACT, true},
        {Kind::ELIXIR, true},       {Kind::RUNE, true}};

    if (chest.gachaEntries.empty()) return {};
    const Preview preview = PreviewOf(chest, source);
    RewardPreview look{preview.picture};
    const Countable* countable = std::ranges::find(
        kCountable, std::string_view(chest.gachaEntries.front()->category), &Countable::category);
    if (preview.amount > 0 && countable != std::end(kCountable)) {
        look.text = (countable->isAdded ? "+" : "") + IntText(preview.amount);
    } else if (!chest.spineSkinName.empty() && !ItemKinds::IsCosmeticWagon(&chest) &&
               !source.isWheelOfFortune) {
        look.text = I18n::Translate("rank_requirement_rank_only", {source.rank});
        look.isRank = true;
    }
    return look;
}

void UICReward::Construct(UIComponent* parent, const Chest* chest, const RewardSource& source,
                          int titleLevel) {
    UICanvas::Construct(parent, false, "Reward");
    Place({.height = 2 * OwnWidth, .align = {.y = 0}});
    if (!chest || chest->gachaEntries.empty()) return;
    RewardPreview look = LookOf(*chest, source);
    if (titleLevel > 0) look.picture.level = titleLevel;
    m_picture = New<UIItemPicture>(this, look.picture);
    if (look.text.empty()) return;
    auto* place = look.isRank
                      ? Add<UICanvas>(this, {.height = 0.14 * ParentHeight,
                                             .align = {.y = 0},
                                             .offset = {0, 0.025, ParentHeight},
                                             .depth = -20})
                      : Add<UICanvas>(this, {.height = 0.45 * ParentWidth, .align = {.y = 0}, .depth = -20});
    m_text = New<Corbeline::UICTextFitted>(place, look.text, BMUIConfig::ShopButtonFontData());
}

}  // namespace Brindlemark
