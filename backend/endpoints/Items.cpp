/*
 * Moves things in and out of a player's possession: it counts, pays and gives them, and opens
 * chests. What is given ends in GiveNamed, which raises a counter found by CountOf, adds a name to
 * a list found by ListOf, or turns a duplicate into gold, and records the result for the answer.
 * Things without a name first get one by chance: a rarity is rolled, Candidates gathers what the
 * player can find, and Choose draws from that. Pay and Owned read the same counters.
 */
#include "backend/endpoints/Items.h"

#include <algorithm>

#include "backend/endpoints/Season.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Currencies.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/ItemTable.h"
#include "data/Rations.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Tomes.h"
#include "data/Units.h"

using namespace Brindlemark::Artifacts;
using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

/// The type of elixirs that work by themselves.
constexpr std::string_view kAutomatic = "auto";

// --- What can be counted

/// How rations come in; none for all else.
const RationsConfig* RationRules(const Call& call, std::string_view name) {
    const MetaDataObject& rules = call.Definitions();
    if (name == ItemKinds::RESOURCE_RAID_RATION) return rules.raidRationsConfig;
    if (name == ItemKinds::RESOURCE_ENERGY_RATION) return rules.energyRationsConfig;
    if (name == ItemKinds::RESOURCE_ETHEREAL_RATION) return rules.etherealRationsConfig;
    return nullptr;
}

/// Where the amount of a currency is kept, or none for what is no currency. Rations that have come in are
/// added.
int* AmountOf(Call& call, std::string_view name) {
    PlayerResources& resources = call.Resources();
    if (RationCounter* counter = resources.FindRations(name)) {
        const RationsConfig* rules = RationRules(call, name);
        if (!rules) return nullptr;
        // Has to come before the pointer is handed out, or callers would compare and pay with an
        // amount that lacks the rations of the time since. It also means that merely asking for
        // the amount changes the account.
        counter->Refill(*rules, DateTime::FromUnixMilliseconds(call.now));
        return &counter->amount;
    }
    if (name == ItemKinds::RESOURCE_COMMANDERXP) {
        // Experience goes to the active commander. With none active there is no counter, which
        // GiveNamed accepts for this currency.
        const auto active = std::ranges::find(resources.commanders, true, &CommanderSlotConfig::active);
        return active == resources.commanders.end() ? nullptr : &(*active)->commanderXP;
    }
    const Brindlemark::Currency* currency = Brindlemark::FindCurrency(name);
    if (currency && currency->isFragment) return &resources.artifactFragments[std::string(name)];
    return resources.FindCurrency(name);
}

/// The player's copies of an artifact.
ArtifactInventoryItem& OwnArtifact(PlayerResources& resources, const std::string& id) {
    // An artifact that the player lacks gets an entry here, even if Owned just asks for its
    // number. The reference is to the object and not to its place in the list, so it stays good
    // when the list grows.
    if (auto* owned = Find(resources.artifacts, &ArtifactInventoryItem::artifactId, id)) return *owned;
    ArtifactInventoryItem* artifact = New<ArtifactInventoryItem>();
    artifact->artifactId = id;
    artifact->attunements = New<ArtifactAttunementValues>();
    artifact->attunements->rolls = {0, 0, 0};
    resources.artifacts.emplace_back(artifact);
    return *artifact;
}

/// Where the number of a thing is kept; none for those that can't be counted.
int* CountOf(Call& call, std::string_view category, const std::string& name) {
    PlayerResources& resources = call.Resources();
    if (category == ItemKinds::RESOURCE || category == ItemKinds::GENERIC_ARTIFACT_FRAGMENT)
        return AmountOf(call, name);
    if (category == ItemKinds::ARTIFACT) return &OwnArtifact(resources, name).amount;
    // The table of kinds names the member of PlayerResources that holds the counts, so a kind with
    // such a member needs no branch here.
    const Brindlemark::ItemKind* kind = Brindlemark::FindItemKind(category);
    return kind && kind->amounts ? &(resources.*kind->amounts)[name] : nullptr;
}

/// How many players can buy; -1 for things without a limit.
int MostForSale(const Call& call, std::string_view name) {
    if (const RationsConfig* rules = RationRules(call, name)) return rules->maxAmount;
    const Brindlemark::Currency* currency = Brindlemark::FindCurrency(name);
    // The table of currencies names the field of the inventory rules that holds the limit; a
    // currency without such a field has none.
    return currency && currency->most ? (*call.Definitions().inventoryConfig).*currency->most : -1;
}

/// The same for what is won. Of most things that can be more.
int MostOf(const Call& call, std::string_view name) {
    const bool isForRaids =
        name == ItemKinds::RESOURCE_RAID_RATION || name == ItemKinds::RESOURCE_RAID_RATION_PREMIUM;
    return isForRaids ? MostForSale(call, name) : -1;
}

// --- What players have or don't have

std::vector<std::string>* ListOf(PlayerResources& resources, std::string_view category) {
    // None for kinds that are counted; GiveNamed uses that to tell the two apart.
    const Brindlemark::ItemKind* kind = Brindlemark::FindItemKind(category);
    return kind && kind->owned ? &(resources.*kind->owned) : nullptr;
}

// False for a duplicate, which GiveNamed then turns into gold.
bool AddOnce(std::vector<std::string>& owned, const std::string& name) {
    if (std::ranges::count(owned, name) > 0) return false;
    owned.push_back(name);
    return true;
}

/// A title that is there rises by a level, until it has the last one. Those of leagues can be had each
/// season; their first level is 0, which players see as "I".
bool AddTitle(Call& call, GenericItemData& item) {
    constexpr int kLastLevel = 3, kLastLeagueLevel = 99;
    PlayerData& player = call.Player();
    const auto* kind = Find(call.Definitions().titles, &TitleDataObject::titleId, item.name);
    const bool isOfLeague = kind && kind->IsLeagueTitle();
    InventoryTitle* title = player.resources->GetTitleItem(item.name);
    if (!title) {
        title = New<InventoryTitle>();
        title->name = item.name;
        // Starts one below the first level, because the rise below also applies to new titles: a
        // league title goes from -1 to 0, another from 0 to 1.
        title->upgradeLevel = isOfLeague ? -1 : 0;
        player.resources->titles.emplace_back(title);
    }
    if (title->upgradeLevel >= (isOfLeague ? kLastLeagueLevel : kLastLevel)) return false;
    // An item with a higher level skips steps: a title at 1 that meets an item of level 3 goes to
    // 3. The level is written to the item too, so that the answer shows it.
    item.upgradeLevel = title->upgradeLevel = std::max(title->upgradeLevel + 1, item.upgradeLevel);
    // The profile keeps its own copy of the level of the title in use, which would fall behind
    // otherwise.
    if (player.titleId == item.name) player.titleUpgradeLevel = title->upgradeLevel;
    return true;
}

// Pays for a duplicate. The answer gets both a note of the exchange and the gold as an item, while
// the balance itself rises just once, at the end.
void ConvertToGold(Call& call, const GenericItemData& item, int gold, ClaimedGachaData& opened) {
    Brindlemark::ItemConversionInfo* conversion = New<Brindlemark::ItemConversionInfo>();
    conversion->item = item.name;
    conversion->itemType = item.category;
    conversion->currency = PlayerResources::RESOURCE_GOLD;
    conversion->convertedAmount = gold;
    opened.conversionInfos.emplace_back(conversion);
    // The game takes it off again where it shows the duplicate.
    opened.addedResources.emplace_back(
        NewItem(ItemKinds::RESOURCE, std::string(ItemKinds::RESOURCE_GOLD), gold));
    call.Resources().coins += gold;
}

// --- Chance

struct Candidate {
    std::string name;
    // Just a view, so the text must outlive the candidate. It points to constants or to the game's
    // definitions.
    std::string_view rarity;
    // Tickets in the draw, compared with others of the same rarity.
    int weight = 1;
};

// What the searches share. Each adds its finds to the same list, so several can run for one
// category.
struct CandidateSearch {
    const Call& call;
    const std::string& pool;  ///< narrows it, unless it is empty
    std::vector<Candidate> found;

    void Add(const std::string& name, std::string_view rarity) { found.push_back({name, rarity}); }
    void Add(const std::string& name, std::string_view rarity, const std::vector<std::string>& pools) {
        // A search without a pool takes everything; one with a pool takes what lists it.
        if (pool.empty() || std::ranges::count(pools, pool) > 0) Add(name, rarity);
    }
    // Keeps owned cosmetics out of the draw. It needs a kind that has a list, as ListOf is not
    // tested for null here.
    bool IsNew(std::string_view kind, const std::string& name) const {
        return std::ranges::count(*ListOf(call.Resources(), kind), name) == 0;
    }
};

void FindFragments(CandidateSearch& search) {
    constexpr int kOwnUnits = 3;  // fragments of those that the player trains are of use at once
    // A pool of its own also has units that the player will meet later.
    const std::string_view pool =
        search.pool.empty() ? ItemKinds::DEFAULT_GACHA_POOL : std::string_view(search.pool);
    const std::vector<std::string>& unlocked = search.call.Player().unlocks->unitGroups;
    for (const Ref<UnitGroupDataObject>& group : search.call.Definitions().groups) {
        if (!group->isLive || std::ranges::count(group->customPool, pool) == 0) continue;
        // The default pool is limited to units that the player has unlocked.
        if (pool == ItemKinds::DEFAULT_GACHA_POOL && std::ranges::count(unlocked, group->name) == 0) continue;
        search.Add(group->name, group->rarity);
        // Against two others of the same rarity, a unit that the player owns is drawn in 3 of 5
        // cases.
        if (Find(search.call.Resources().units, &InventoryUnit::groupName, group->name))
            search.found.back().weight = kOwnUnits;
    }
}

void FindTomes(CandidateSearch& search) {
    // Tomes have to belong to the current season as well, besides being live and within the
    // player's rank.
    const std::vector<std::string>& ofSeason = *search.call.Definitions().seasonData->powers;
    for (const Ref<TomeDataObject>& tome : search.call.Definitions().tomes)
        if (tome->isLive && tome->unlockRank <= search.call.Player().rank &&
            std::ranges::count(ofSeason, tome->tomeId) > 0)
            search.Add(tome->tomeId, tome->rarity, tome->customPool);
}

void FindRunes(CandidateSearch& search) {
    // Runes have their own words for rarity, while Choose knows just gold, silver and bronze. A
    // rune that kept its own word would not be found.
    const auto medal = [](std::string_view rarity) {
        if (rarity == "rare") return ItemKinds::SILVER;
        return rarity == "epic" || rarity == "legendary" ? ItemKinds::GOLD : ItemKinds::BRONZE;
    };
    for (const Ref<RunesDataObject>& rune : search.call.Definitions().runes)
        if (rune->isLive && rune->rank <= 1)  // higher ones are crafted
            search.Add(rune->runeId, medal(rune->runeRarity));
}

void FindArtifacts(CandidateSearch& search) {
    for (const Ref<ArtifactItemMetaData>& artifact : search.call.Definitions().artifacts)
        search.Add(artifact->artifactId, artifact->rarity, artifact->customPool);
}

void FindElixirs(CandidateSearch& search) {
    // These are all bronze, so whatever rarity is rolled, Choose comes down to them.
    for (const Ref<RaidConsumableMetaData>& elixir : search.call.Definitions().elixirs)
        if (elixir->isLive && elixir->elixirType != kAutomatic)
            search.Add(elixir->elixirId, ItemKinds::BRONZE);
}

void FindArtifactFragments(CandidateSearch& search) {
    for (const char* color : {"red", "green", "blue"})
        search.Add(color, ItemKinds::BRONZE);
}

void FindSkins(CandidateSearch& search) {
    for (const Ref<SkinDataObject>& skin : search.call.Definitions().skins)
        if (skin->isLive && !skin->notInGacha && skin->skinUnlockRank <= search.call.Player().rank &&
            search.IsNew(ItemKinds::SKIN, skin->skinID))
            search.Add(skin->skinID, skin->skinRarity, skin->cosmeticPools);
}

void FindPortraits(CandidateSearch& search) {
    for (const Ref<PortraitDataObject>& portrait : search.call.Definitions().portraits)
        if (portrait->isLive && !portrait->notInGacha &&
            search.IsNew(ItemKinds::PORTRAIT, portrait->portraitId))
            search.Add(portrait->portraitId, portrait->rarity, portrait->cosmeticPools);
}

void FindBattlefields(CandidateSearch& search) {
    for (const Ref<BattleFieldDataObject>& field : search.call.Definitions().battlefields)
        if (field->isLive && search.IsNew(ItemKinds::BRINDLEMARK, field->name))
            search.Add(field->name, field->rarity, field->cosmeticPools);
}

/// What players can find of a kind of items. `pool` narrows it, unless it is empty.
std::vector<Candidate> Candidates(const Call& call, std::string_view category, const std::string& pool) {
    // A category can stand here several times. For PORTRAIT_OR_SKIN three searches fill one list,
    // and skins, portraits and battlefields compete in the same draw.
    constexpr std::pair<std::string_view, void (*)(CandidateSearch&)> kSearches[] = {
        {ItemKinds::UNIT_FRAGMENT, &FindFragments},
        {ItemKinds::TOME, &FindTomes},
        {ItemKinds::RUNE, &FindRunes},
        {ItemKinds::ARTIFACT, &FindArtifacts},
        {ItemKinds::ELIXIR, &FindElixirs},
        {ItemKinds::GENERIC_ARTIFACT_FRAGMENT, &FindArtifactFragments},
        {ItemKinds::SKIN, &FindSkins},
        {ItemKinds::PORTRAIT, &FindPortraits},
        {ItemKinds::BRINDLEMARK, &FindBattlefields},
        {ItemKinds::PORTRAIT_OR_SKIN, &FindSkins},
        {ItemKinds::PORTRAIT_OR_SKIN, &FindPortraits},
        {ItemKinds::PORTRAIT_OR_SKIN, &FindBattlefields},
    };
    CandidateSearch search{call, pool, {}};
    for (const auto& [kind, find] : kSearches)
        if (kind == category) find(search);
    return std::move(search.found);
}

/// One of that rarity, or else of the next lower one that has any, or else of the next higher one; "" when
/// there is none at all.
std::string Choose(const std::vector<Candidate>& candidates, std::string_view rarity, Random& chance) {
    constexpr std::string_view kRarities[] = {ItemKinds::GOLD, ItemKinds::SILVER, ItemKinds::BRONZE};
    // Starts at the wanted rarity and goes down. A rarity without candidates has the sum 0, so the
    // loop over them ends at once and the next one follows.
    for (auto next = std::ranges::find(kRarities, rarity); next != std::end(kRarities); ++next) {
        std::vector<Candidate> fitting = candidates;
        std::erase_if(fitting, [next](const Candidate& candidate) { return candidate.rarity != *next; });
        int sum = 0;
        for (const Candidate& candidate : fitting)
            sum += candidate.weight;
        int draw = chance.Range(0, sum);
        for (const Candidate& candidate : fitting) {
            // With weights 3, 1 and 1 the draw is from 0 to 4: 0 to 2 go below zero at the first,
            // 3 at the second, 4 at the third.
            draw -= candidate.weight;
            if (draw < 0) return candidate.name;
        }
    }
    // From gold all three rarities have been tried, so this is where the search upwards ends.
    if (candidates.empty() || rarity == ItemKinds::GOLD) return "";
    // One step up; that call also goes down again through rarities already found empty, which
    // changes nothing.
    return Choose(candidates, rarity == ItemKinds::SILVER ? ItemKinds::GOLD : ItemKinds::SILVER, chance);
}

std::string_view RollRarity(double rareChance, double mythicChance, Random& chance) {
    // Chances are in percent. With 2 for mythic and 10 for rare, a roll of 1.5 is gold, 11.9 is
    // silver and 12 is bronze.
    const double roll = chance.NextDouble() * 100;
    if (roll < mythicChance) return ItemKinds::GOLD;
    return roll < mythicChance + rareChance ? ItemKinds::SILVER : ItemKinds::BRONZE;
}

/// The same by the chances that hold for all chests.
std::string_view RollRarity(const Call& call, Random& chance) {
    const OrderedMap<std::string, double>& shares =
        call.Definitions().gachaConfig->genericRarityProbabilities;
    const auto share = [&shares](std::string_view rarity) {
        const double* found = shares.Find(rarity);
        // A rarity that the rules don't name has no chance, and its share falls to bronze.
        return found ? *found : 0;
    };
    return RollRarity(share(ItemKinds::SILVER), share(ItemKinds::GOLD), chance);
}

/// Kinds of items by the names under which games show them.
std::string_view ShownCategory(std::string_view category) {
    if (category == ItemKinds::RANDOM_TOME) return ItemKinds::TOME;
    if (category == ItemKinds::RANDOM_RUNE) return ItemKinds::RUNE;
    return category;
}

/// The kind of a cosmetic that may be a skin or a portrait.
std::string_view KindOfCosmetic(const Call& call, std::string_view name) {
    // The name decides, in this order; what is neither a skin nor a portrait is taken for a
    // battlefield.
    if (Find(call.Definitions().skins, &SkinDataObject::skinID, name)) return ItemKinds::SKIN;
    if (Find(call.Definitions().portraits, &PortraitDataObject::portraitId, name)) return ItemKinds::PORTRAIT;
    return ItemKinds::BRINDLEMARK;
}

/// Elixirs that work by themselves begin at once. A second one makes the time longer.
void BeginElixir(Call& call, std::string_view id) {
    constexpr int64_t kWorksFor = 72 * 3600 * int64_t{1000};
    const auto* elixir = Find(call.Definitions().elixirs, &RaidConsumableMetaData::elixirId, id);
    if (!elixir || elixir->elixirType != kAutomatic) return;
    DateTime& end = call.Player().autoElixirExpiration;
    // Counts from the later of now and the current end. With 10 hours left a new one makes 82, and
    // after a pause it starts at 72.
    end = DateTime::FromUnixMilliseconds(std::max(call.now, end.ToUnixMilliseconds()) + kWorksFor);
}

// Credits an item that has a name and lists it in the answer. It changes the item, and the answer
// keeps a reference to it, so callers pass an object of their own that is held by a Ref, not one
// from the game's definitions.
void GiveNamed(Call& call, GenericItemData& item, ClaimedGachaData& opened,
               int goldForOwned = kGoldForOwned) {
    PlayerResources& resources = call.Resources();
    if (item.category == ItemKinds::PORTRAIT_OR_SKIN) item.category = KindOfCosmetic(call, item.name);
    // Players see the fragments of artifacts as currencies.
    if (item.category == ItemKinds::GENERIC_ARTIFACT_FRAGMENT) item.category = ItemKinds::RESOURCE;
    bool isNew = true;
    if (item.category == ItemKinds::TITLE) {
        isNew = AddTitle(call, item);
    } else if (std::vector<std::string>* owned = ListOf(resources, item.category)) {
        isNew = AddOnce(*owned, item.name);
    } else if (item.category == ItemKinds::RESOURCE && item.name == ItemKinds::RESOURCE_SEASON_EXP) {
        AddSeasonPoints(call, item.amount);
    } else if (int* count = CountOf(call, item.category, item.name)) {
        // A limit cuts what is won but takes nothing away. With a limit of 10, 8 and 5 more make
        // 10, while 12 stay 12.
        const int most = MostOf(call, item.name);
        *count = most < 0 ? *count + item.amount : std::max(std::min(*count + item.amount, most), *count);
        // Having a unit or its fragments unlocks its group, which opens the default pool and the
        // hunt's contracts for it.
        if (item.category == ItemKinds::UNIT || item.category == ItemKinds::UNIT_FRAGMENT)
            AddOnce(call.Player().unlocks->unitGroups, item.name);
        if (item.category == ItemKinds::ELIXIR) BeginElixir(call, item.name);
    } else {
        // Without a commander nobody learns from it.
        Demand(item.name == ItemKinds::RESOURCE_COMMANDERXP, "FATAL_ERROR");
        return;
    }
    if (isNew)
        opened.addedResources.emplace_back(&item);
    else
        ConvertToGold(call, item, goldForOwned, opened);
}

}  // namespace

int Owned(Call& call, std::string_view category, const std::string& name) {
    const int* count = CountOf(call, category, name);
    return count ? *count : 0;
}

// Takes the amount or refuses without changing the balance. A negative amount would add to it and
// is refused, and 0 returns before the lookup, so free things need no counter.
void Pay(Call& call, std::string_view category, const std::string& name, int amount) {
    Demand(amount >= 0);
    if (amount == 0) return;
    int* owned = CountOf(call, category, name);
    Demand(owned != nullptr);
    // The error for too little differs from the plain refusal above, which is for things that have
    // no counter.
    Demand(*owned >= amount, "RESOURCES_ERROR");
    *owned -= amount;
}

void Pay(Call& call, std::string_view currency, int amount) {
    Pay(call, ItemKinds::RESOURCE, std::string(currency), amount);
}

// Gives one item, which may stand for a chest or for something random. Chests are opened at once,
// and the answer lists their contents instead of the chest.
void Give(Call& call, const GenericItemData& item, ClaimedGachaData& opened, int goldForOwned) {
    if (item.category == ItemKinds::GACHA || item.category == ItemKinds::DAILY_GACHA) {
        // An amount of 0 still opens one chest.
        for (int i = 0; i < std::max(item.amount, 1); ++i) {
            // OpenChest passes its entries to GiveNamed and not back to here, so chests don't open
            // further chests.
            const ClaimedGachaData* inner = OpenChest(call, item.name, call.Player().rank);
            opened.addedResources.insert(opened.addedResources.end(), inner->addedResources.begin(),
                                         inner->addedResources.end());
            opened.conversionInfos.insert(opened.conversionInfos.end(), inner->conversionInfos.begin(),
                                          inner->conversionInfos.end());
        }
        return;
    }
    // A copy, because the category and name are changed below and the answer keeps the item, while
    // the caller's may belong to the rules.
    Ref<GenericItemData> given = item.DeepCopy<GenericItemData>();
    given->category = ShownCategory(item.category);
    if (item.category == ItemKinds::RANDOM_TOME || item.category == ItemKinds::RANDOM_RUNE ||
        item.name.empty()) {
        Random chance = call.Chance();
        given->name = Choose(Candidates(call, given->category, ""), RollRarity(call, chance), chance);
        // Nothing fits, so nothing is given and the call goes on.
        if (given->name.empty()) return;
    }
    GiveNamed(call, *given, opened, goldForOwned);
}

bool HasRoom(Call& call, const GenericItemData& item) {
    if (item.category == ItemKinds::RESOURCE) {
        const int most = MostForSale(call, item.name);
        // The whole amount has to fit: with 8 of 10, an item of 3 is turned away, although Give
        // itself would not refuse it.
        return most < 0 || Owned(call, item.category, item.name) + item.amount <= most;
    }
    const std::string_view kind = item.category == ItemKinds::PORTRAIT_OR_SKIN
                                      ? KindOfCosmetic(call, item.name)
                                      : std::string_view(item.category);
    const std::vector<std::string>* owned = ListOf(call.Resources(), kind);
    // Things that are counted have room, and so do those still without a name; an owned cosmetic
    // has none.
    return !owned || item.name.empty() || std::ranges::count(*owned, item.name) == 0;
}

ArtifactAttunementValues* RollAttunements(int tier, Random& chance) {
    ArtifactAttunementValues* values = New<ArtifactAttunementValues>();
    values->tier = tier;
    // One roll for each of the three effects, from 0 up to but without the given number of faces.
    for (int effect = 0; effect < 3; ++effect)
        values->rolls.push_back(chance.Range(0, ItemKinds::ARTIFACT_ATTUNEMENT_RANDOMNESS_DIE_FACE_AMOUNT));
    return values;
}

/// What an entry without a name brings; "" when there is nothing.
static std::string DrawName(const Call& call, const GachaConfigDataObject& chest,
                            const GachaEntryDataObject& entry, std::string_view category, Random& chance) {
    // Cosmetics have the same chances everywhere.
    const std::string_view rarity = ItemKinds::IsCosmetic(category)
                                        ? RollRarity(call, chance)
                                        : RollRarity(entry.rareChance, entry.mythicChance, chance);
    // The entry's own pool goes before that of the chest. If both are empty, the search is not
    // narrowed.
    const std::string& pool = entry.cosmeticPool.empty() ? chest.customPool : entry.cosmeticPool;
    return Choose(Candidates(call, category, pool), rarity, chance);
}

// Opens a chest by its name and credits the contents at once. The given rank sets the amounts of
// gold and fragments, while the search for tomes and skins goes by the player's own rank.
ClaimedGachaData* OpenChest(Call& call, const std::string& gacha, int rank) {
    const GachaConfigDataObject& chest = Get(call.Definitions().gachas, &GachaConfigDataObject::name, gacha);
    ClaimedGachaData* opened = New<ClaimedGachaData>();
    opened->gachaId = gacha;
    opened->gachaRank = rank;
    if (!ItemKinds::IsCosmeticWagon(&chest)) opened->gachaRankIcon = "gacha_rank_icon";
    Random chance = call.Chance();
    for (const Ref<GachaEntryDataObject>& entry : chest.gachaEntries) {
        // The chance is in percent, and each entry rolls for itself, so a chest can bring several
        // entries or none.
        if (chance.NextDouble() * 100 >= entry->chanceToAppear) continue;
        Ref<GenericItemData> item = NewItem(ShownCategory(entry->category), entry->name, entry->amount);
        // Chests bring fragments of units, so this has to come before a name is drawn and before
        // the amount is set by FragmentsIn.
        if (item->category == ItemKinds::UNIT) item->category = ItemKinds::UNIT_FRAGMENT;
        if (item->name.empty()) item->name = DrawName(call, chest, *entry, item->category, chance);
        if (item->name.empty()) continue;
        // The entry holds a base amount, which is raised here for the rank; GiveNamed credits it
        // unchanged.
        if (item->category == ItemKinds::RESOURCE && item->name == ItemKinds::RESOURCE_GOLD)
            item->amount = GoldAtRank(call.Definitions(), item->amount, rank);
        if (item->category == ItemKinds::UNIT_FRAGMENT) {
            const MetaDataObject& rules = call.Definitions();
            // Just a unit that the entry names gives its rarity here. For one that was drawn it
            // stays empty, and FragmentsIn is left to work from the entry.
            const std::string_view ofUnit =
                entry->name.empty() ? "" : std::string_view(UnitGroup(rules, entry->name).rarity);
            item->amount = chest.FragmentsIn(*entry, ofUnit, [&](std::string_view rarity) {
                return FragmentMultiplier(rules, rank, rarity);
            });
        }
        // Credited before the next entry is drawn, so a skin from this entry is no longer a
        // candidate for the next one.
        GiveNamed(call, *item, *opened);
    }
    return opened;
}

}  // namespace Backend
