#pragma once

#include <string>
#include <string_view>

namespace Brindlemark {

namespace Data {
class GachaConfigDataObject;
}

/// The words by which the game and its server name kinds of items, currencies and rarities, and the numbers
/// that go with them. GameManager inherits them.
class ItemKinds {
  public:
    using Word = std::string_view;

    // --- Categories of rewards and of what chests hold.
    static constexpr Word UNIT = "unit";
    static constexpr Word UNIT_FRAGMENT = "fragment";
    /// A background for battlefields.
    static constexpr Word BRINDLEMARK = "brindlemark";
    static constexpr Word GACHA = "gacha";
    static constexpr Word DAILY_GACHA = "dailyGacha";
    static constexpr Word PORTRAIT_OR_SKIN = "cosmetic";
    static constexpr Word SKIN = "skin";
    static constexpr Word PORTRAIT = "portrait";
    static constexpr Word RESOURCE = "resource";
    static constexpr Word BANNER_BG = "banner";
    static constexpr Word TITLE = "title";
    static constexpr Word TOME = "tome";
    static constexpr Word ELIXIR = "elixir";
    static constexpr Word ARTIFACT = "artifact";
    static constexpr Word RANDOM_TOME = "randomTome";
    static constexpr Word RANDOM_RUNE = "randomRune";
    static constexpr Word GENERIC_ARTIFACT_FRAGMENT = "artifactFragment";
    static constexpr Word RUNE = "rune";

    // --- Resources and currencies.
    static constexpr Word RESOURCE_GOLD = "coins";
    static constexpr Word COINS_CURRENCY_IDENTIFIER = RESOURCE_GOLD;
    static constexpr Word RESOURCE_GEM = "gems";
    static constexpr Word GEMS_CURRENCY_IDENTIFIER = RESOURCE_GEM;
    static constexpr Word RESOURCE_ETERNITE = "eternite";
    static constexpr Word ETERNITE_CURRENCY_IDENTIFIER = RESOURCE_ETERNITE;
    static constexpr Word RESOURCE_BONUSRP = "bonusRP";
    static constexpr Word RESOURCE_AUTOROLLS = "autoRolls";
    static constexpr Word RESOURCE_ARTIFACT_FRAGMENT_RED = "red";
    static constexpr Word RESOURCE_ARTIFACT_FRAGMENT_BLUE = "blue";
    static constexpr Word RESOURCE_ARTIFACT_FRAGMENT_GREEN = "green";
    static constexpr Word RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC = "prismatic";
    static constexpr Word RESOURCE_RAID_RATION = "raidRations";
    static constexpr Word RESOURCE_RAID_RATION_PREMIUM = "premiumRations";
    static constexpr Word RESOURCE_ENERGY_RATION = "energyRations";
    static constexpr Word RESOURCE_ETHEREAL_RATION = "etherealRations";
    static constexpr Word RESOURCE_HUNT_BOUNTY = "huntCurrency";
    static constexpr Word RESOURCE_COMMANDERXP = "commanderXP";
    static constexpr Word RESOURCE_MANA = "mana";
    static constexpr Word RESOURCE_DAILY_QUEST_PROGRESSION = "QuestProgression";
    static constexpr Word RESOURCE_WEEKLY_QUEST_PROGRESSION = "WeeklyQuestProgression";
    static constexpr Word RESOURCE_SEASONAL_QUEST_PROGRESSION = "SeasonalQuestProgression";
    static constexpr Word RESOURCE_SEASON_EXP = "SeasonExp";
    static constexpr Word RESOURCE_IAP = "iap";
    static constexpr Word RESOURCE_IAP_UPPER = "IAP";
    static constexpr Word RESOURCE_ADS = "ad";
    static constexpr Word RESOURCE_AD_WATCH = RESOURCE_ADS;
    static constexpr float GEMS_TO_GOLD_RATIO = 10;

    // --- Rarities: as data names them, and as players see them.
    static constexpr Word BRONZE = "bronze", SILVER = "silver", GOLD = "gold";
    static constexpr Word COMMON = "Common", RARE = "Rare", MYTHIC = "Mythic";

    // --- Versions of armies, by the mode that they are for.
    static constexpr Word SAGA_LEVEL_VERION = "saga";
    static constexpr Word HUNT_EVENT_LEVEL_VERION = "hunt";
    static constexpr Word SKIRMISH_LEVEL_VERSION = "skirmish";
    /// What the version contains; its last digit is the army's number.
    static constexpr Word PVE_LEVEL_VERSION = "pve_";
    static constexpr Word GRB_LEVEL_VERSION = "global-raid";

    // --- What new players wear.
    static constexpr Word DEFAULT_BANNER_ID = "plank-banner";
    static constexpr Word DEFAULT_PORTRAIT_ID = "profileKnight";
    static constexpr Word DEFAULT_TITLE_ID = "default";

    static constexpr Word TARGETED_OFFER_SHOP_BLOCK_TYPE = "targetedOffer";
    static constexpr Word ONLY_FOR_YOU = "only_for_you";
    static constexpr Word RANKUP = "RankUp";
    static constexpr Word DEFAULT_GACHA_POOL = "default_pool";
    /// Pictures of the rating below the leagues, and of a league when its name in lower case is added.
    static constexpr Word TROPHY_ICON = "deb_trophy_big";
    static constexpr Word LEAGUE_BADGE_ICON_PREFIX = "league_badge_icon_";

    static constexpr bool MYTHIC_ARTIFACT_DISABLED = false;
    static constexpr int PRESET_LEVEL_COUNT = 3;
    static constexpr int ERA_NUMBER = 4;
    static constexpr int BRONZE_LEVEL = 0, SILVER_LEVEL = 20, GOLD_LEVEL = 50, MASTER_LEVEL = 100;
    static constexpr int OLD_MAX_LEVEL = 150, ABSOLUTE_MAX_LEVEL = 260;
    static constexpr int SEASONAL_POWERS_MIN_UNLOCK_RANK = 3;
    static constexpr int MAX_ARTIFACT_LEVEL_PER_TIER = 10, MAX_ARTIFACT_TIER_AMOUNT = 12;
    static constexpr int ARTIFACT_ATTUNEMENT_RANDOMNESS_DIE_FACE_AMOUNT = 10000;
    static constexpr int PLAYER_MIN_NAME_LENGTH = 3, PLAYER_MAX_NAME_LENGTH = 17;
    /// Ranked battles have abilities below this rank.
    static constexpr int LOCK_ABILITIES_RANK = 8;
    static constexpr int SAGA_UNLOCK_RANK = 2, SAGA_MAX_REGION = 5;
    static constexpr int HARD_CODED_MIN_UNIT_BOOSTING_RANK = 5;

    // Letter case counts in all of these.

    static bool IsResource(std::string_view category);
    static bool IsCosmetic(std::string_view category);

    // Whether a chest holds nothing else. An empty chest does; none doesn't.
    using Gacha = Data::GachaConfigDataObject;
    static bool IsPowerstonePack(const Gacha* gacha);
    static bool IsRunePack(const Gacha* gacha);
    static bool IsElixirPack(const Gacha* gacha);
    static bool IsArtifactFragmentPack(const Gacha* gacha);
    static bool IsCosmeticWagon(const Gacha* gacha);

    /// "rarity" for what is no medal.
    static std::string_view GetRarityNameForRarityMedal(std::string_view medal);
    /// 3 for mythic, 2 for rare, 1 for common, as data or as players name it; else 0.
    static int GetRarityValue(std::string_view rarity);
};

}  // namespace Brindlemark
