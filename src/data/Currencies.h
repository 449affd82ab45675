#pragma once

#include <algorithm>

#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Player.h"

namespace Brindlemark {

/// What is counted as a resource. The game's screens, its server and the check of the content all walk this
/// table: a new one is a row here, a member of PlayerResources, and a value in PlayerInventoryData's table
/// that screens can watch. `CurrenciesTest` names what else it lacks.
struct Currency {
    ItemKinds::Word name;
    /// Where the amount is kept. None for rations, which PlayerResources::FindRations() knows.
    int Data::PlayerResources::* amount = nullptr;
    /// How many players can buy at most. None for no limit, and for rations, which have rules of their own.
    int Data::InventoryConfigDataObject::* most = nullptr;
    /// Fragments for artifacts are kept by their colour.
    bool isFragment = false;
    /// The content may give it to players.
    bool canBeWon = true;

    // --- Beside an amount in the resource bar, as a reward, and what is heard when there is more of it.
    const char *icon = "", *reward = "", *sound = "";
    float iconScale = 1;
    bool refills = false;

    // --- Flying there: as what, how large, and how far its ways bend.
    const char* particles = "";
    float particleSize = 0.0125f, bend = 800;

    // --- On the shelf of what the player owns: so many cells wide, and moved up by a part of itself.
    const char* pile = "";
    double pileWidth = 0.81, pileUp = 0.1;

    // --- Explained by a tap on it.
    const char *color = "", *description = "";

    /// Players see how much they have.
    constexpr bool IsOwned() const { return *pile; }
};

inline constexpr Currency CURRENCIES[] = {
    {.name = ItemKinds::RESOURCE_GOLD,
     .amount = &Data::PlayerResources::coins,
     .icon = "resource_gold",
     .reward = "resource_gold_pile",
     .sound = "Gold",
     .particles = "CoinParticles",
     .particleSize = 0.01f,
     .pile = "resource_gold_pile_2",
     .pileWidth = 1.035,
     .pileUp = 0.23,
     .color = "#FEBB2C",
     .description = "tooltip_gold_text"},
    {.name = ItemKinds::RESOURCE_GEM,
     .amount = &Data::PlayerResources::gems,
     .icon = "resource_diamond",
     .reward = "resource_gem_pile",
     .sound = "Gems",
     .iconScale = 1.05f,
     .particles = "GemParticles",
     .particleSize = 0.01f,
     .pile = "resource_gem_pile",
     .pileWidth = 0.675,
     .color = "#6EDB00",
     .description = "resource_description_gems"},
    {.name = ItemKinds::RESOURCE_ETERNITE,
     .amount = &Data::PlayerResources::eternite,
     .icon = "resource_eternite",
     .reward = "shop_bundle_eternite_small",
     .sound = "Eternite",
     .iconScale = 1.05f,
     .particles = "EterniteParticles",
     .pile = "resource_eternite_pile",
     .pileWidth = 0.9,
     .pileUp = 0.2,
     .color = "#00DCBE",
     .description = "resource_description_eternite"},
    {.name = ItemKinds::RESOURCE_BONUSRP,
     .amount = &Data::PlayerResources::bonusRP,
     .icon = "rpb_icon",
     .reward = "resource_rpb_pile",
     .particles = "BonusRpParticles",
     .particleSize = 0.01f,
     .bend = -700,
     .pile = "resource_rpb_pile",
     .color = "#e880ff",
     .description = "tooltip_bonus_xp_text"},
    {.name = ItemKinds::RESOURCE_AUTOROLLS,
     .amount = &Data::PlayerResources::autoRolls,
     .most = &Data::InventoryConfigDataObject::maxAutoRollResourceAmount,
     .icon = "resource_autoroll",
     .reward = "resource_autoroll",
     .particles = "AutospinParticles",
     .particleSize = 0.01f,
     .pile = "resource_charge_pile",
     .color = "#8DCBE0",
     .description = "tooltip_autospins_text"},
    {.name = ItemKinds::RESOURCE_RAID_RATION,
     .icon = "resource_ration",
     .reward = "resource_ration_icon",
     .sound = "RaidRation",
     .refills = true,
     .particles = "RationParticles",
     .pile = "resource_ration_icon",
     .color = "#EF2FF6",
     .description = "resource_description_rations"},
    {.name = ItemKinds::RESOURCE_RAID_RATION_PREMIUM,
     .amount = &Data::PlayerResources::premiumRations,
     .most = &Data::InventoryConfigDataObject::maxPremiumRationAmount,
     .icon = "resource_rationpremium",
     .reward = "shop_bundle_rationpremium_medium",
     .sound = "RaidRation",
     .particles = "PremiumRationsResourceParticles",
     .pile = "resource_rationpremium_icon",
     .color = "#FFBA00",
     .description = "resource_description_premiumrations"},
    {.name = ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_RED,
     .isFragment = true,
     .icon = "resource_fragment_red",
     .reward = "resource_fragmentred_pile",
     .sound = "ArtifactFragment",
     .particles = "FragmentRedParticles",
     .pile = "resource_fragmentred_pile",
     .color = "#FF4958",
     .description = "resource_description_red"},
    {.name = ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_GREEN,
     .isFragment = true,
     .icon = "resource_fragment_green",
     .reward = "resource_fragmentgreen_pile",
     .sound = "ArtifactFragment",
     .particles = "FragmentGreenParticles",
     .pile = "resource_fragmentgreen_pile",
     .color = "#0DE28C",
     .description = "resource_description_green"},
    {.name = ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_BLUE,
     .isFragment = true,
     .icon = "resource_fragment_blue",
     .reward = "resource_fragmentblue_pile",
     .sound = "ArtifactFragment",
     .particles = "FragmentBlueParticles",
     .pile = "resource_fragmentblue_pile",
     .color = "#21A1FF",
     .description = "resource_description_blue"},
    {.name = ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC,
     .isFragment = true,
     .icon = "resource_fragment_prismatic",
     .reward = "resource_fragmentprismatic_pile",
     .sound = "ArtifactFragment",
     .particles = "FragmentPrismaticParticles",
     .pile = "resource_fragmentprismatic_pile",
     .color = "#0DE28C",
     .description = "resource_description_prismatic"},
    {.name = ItemKinds::RESOURCE_MANA,
     .amount = &Data::PlayerResources::mana,
     .particles = "RationParticles",
     .pile = "resource_mana",
     .color = "#8DCBE0",
     .description = "resource_description_mana"},
    {.name = ItemKinds::RESOURCE_ENERGY_RATION,
     .icon = "resource_energyRations",
     .reward = "resource_energyRations",
     .sound = "RaidRation",
     .refills = true,
     .particles = "EnergyRationsResourceParticles",
     .pile = "resource_energyRations",
     .color = "#CE44EA",
     .description = "resource_description_energy_rations"},
    {.name = ItemKinds::RESOURCE_ETHEREAL_RATION,
     .icon = "resource_etherealRations",
     .reward = "shop_bundle_etherealRations_medium",
     .sound = "RaidRation",
     .refills = true,
     .particles = "EtherealRationsResourceParticles",
     .pile = "resource_etherealRations",
     .color = "#C91C26",
     .description = "resource_description_ethereal_rations"},
    // What isn't among the player's things: points of all kinds.
    {.name = Data::PlayerResources::RESOURCE_MP,
     .amount = &Data::PlayerResources::masteryPoints,
     .canBeWon = false},
    {.name = ItemKinds::RESOURCE_COMMANDERXP,
     .icon = "commander_xp",
     .reward = "commander_xp",
     .particles = "CommanderEXPResourceParticles",
     .particleSize = 0.01f,
     .bend = -700},
    {.name = ItemKinds::RESOURCE_SEASON_EXP,
     .icon = "shop_bundle_exp_medium",
     .reward = "shop_bundle_exp_medium",
     .sound = "ArtifactFragment",
     .particles = "SeasonEXPResourceParticles"},
    {.name = ItemKinds::RESOURCE_HUNT_BOUNTY,
     .canBeWon = false,
     .icon = "resource_hunt_coin_icon",
     .reward = "resource_hunt_coin_pile",
     .sound = "Gold"},
    {.name = ItemKinds::RESOURCE_DAILY_QUEST_PROGRESSION,
     .canBeWon = false,
     .icon = "resource_questdaily_icon",
     .reward = "resource_questdaily_icon",
     .sound = "ArtifactFragment",
     .particles = "DailyQuestPointParticles"},
    {.name = ItemKinds::RESOURCE_WEEKLY_QUEST_PROGRESSION,
     .canBeWon = false,
     .icon = "resource_questweekly_icon",
     .reward = "resource_questweekly_icon",
     .sound = "ArtifactFragment",
     .particles = "WeeklyQuestPointParticles"},
    {.name = ItemKinds::RESOURCE_SEASONAL_QUEST_PROGRESSION,
     .canBeWon = false,
     .icon = "resource_questseasonal_icon",
     .reward = "resource_questseasonal_icon",
     .sound = "ArtifactFragment",
     .particles = "SeasonalQuestPointParticles"},
};

/// None for what is no currency.
constexpr const Currency* FindCurrency(std::string_view name) {
    const Currency* found = std::ranges::find(CURRENCIES, name, &Currency::name);
    return found == std::end(CURRENCIES) ? nullptr : found;
}

}  // namespace Brindlemark
