#include "meta/player/PlayerInventoryData.h"

#include <ranges>

#include "base/Crypto.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Ads.h"
#include "data/Artifacts.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/QuestManager.h"
#include "meta/player/ShopDataManager.h"
#include "net/RequestBundleManager.h"
#include "net/Requests.h"

namespace Brindlemark {

using Data::InventoryUnit;
using Data::PlayerData;
using Data::PlayerResources;

/// What screens may do with a currency before the server has answered.
enum Use { NONE = 0, GAINED = 1, SPENT = 2, PRICE = 4 };

/// The currencies with the places of their values.
struct PlayerInventoryData::Currency {
    std::string_view key;
    Value PlayerInventoryData::* value;
    int uses;
};

const PlayerInventoryData::Currency PlayerInventoryData::kCurrencies[] = {
    {PlayerResources::RESOURCE_GEM, &PlayerInventoryData::m_gems, GAINED | SPENT | PRICE},
    {PlayerResources::RESOURCE_GOLD, &PlayerInventoryData::m_coins, GAINED | SPENT | PRICE},
    {PlayerResources::RESOURCE_ETERNITE, &PlayerInventoryData::m_eternites, GAINED | SPENT | PRICE},
    {PlayerResources::RESOURCE_BONUSRP, &PlayerInventoryData::m_bonusRp, GAINED},
    {PlayerResources::RESOURCE_AUTOROLLS, &PlayerInventoryData::m_autoRolls, GAINED},
    {PlayerResources::RESOURCE_RAID_RATION, &PlayerInventoryData::m_rations, GAINED},
    {PlayerResources::RESOURCE_RAID_RATION_PREMIUM, &PlayerInventoryData::m_premiumRations, GAINED},
    {PlayerResources::RED_ARTIFACT_FRAGMENT, &PlayerInventoryData::m_redArtifactFragments, SPENT | PRICE},
    {PlayerResources::GREEN_ARTIFACT_FRAGMENT, &PlayerInventoryData::m_greenArtifactFragments, SPENT | PRICE},
    {PlayerResources::BLUE_ARTIFACT_FRAGMENT, &PlayerInventoryData::m_blueArtifactFragments, SPENT | PRICE},
    {PlayerResources::PRISMATIC_ARTIFACT_FRAGMENT, &PlayerInventoryData::m_prismaticArtifactFragments,
     SPENT | PRICE},
    {PlayerResources::RESOURCE_MANA, &PlayerInventoryData::m_mana, GAINED | SPENT},
    {PlayerResources::RESOURCE_ENERGY_RATION, &PlayerInventoryData::m_energyRations, NONE},
    {PlayerResources::RESOURCE_ETHEREAL_RATION, &PlayerInventoryData::m_etherealRations, GAINED},
};

PlayerInventoryData::PlayerInventoryData(PlayerData* playerData, BrindlemarkLevel* currentLevel,
                                         const ArmySlotLevelManager::Start& armies)
    : m_playerData(Self(), playerData),
      m_armySlots(Self(), New<ArmySlotLevelManager>(currentLevel, armies)),
      m_questManager(Self(), New<QuestManager>(playerData->quests)),
      m_gachaSlots(Self(), New<GachaSlotManager>(playerData->gachaSlots)) {
    for (const Currency& currency : kCurrencies)
        this->*currency.value = New<ObservableValue>(AmountOf(*playerData->resources, currency.key));
    UpdateClientTomes();
    UpdateInventoryUnits();
    UpdateUnitFragments();
    UpdateUnlockedCosmetics();
    UpdateOwnedItemsList();
    UpdateClientArtifacts();
    UpdateClientRaidConsumables();
    UpdateClientRunes();
    RequestBundleManager::SetBundleSentOkCallback({this, &PlayerInventoryData::TakeAnswer});
}

// --- Currencies

int PlayerInventoryData::AmountOf(PlayerResources& resources, std::string_view key) {
    const int fragments = resources.GetArtifactFragmentsOfAColor(key);
    return fragments ? fragments : resources.GetCurrencyAmount(key);
}

ObservableValue* PlayerInventoryData::Find(std::string_view key, int uses) const {
    const auto found = std::ranges::find(kCurrencies, key, &Currency::key);
    const bool isFound = found != std::end(kCurrencies) && (found->uses & uses) == uses;
    return isFound ? (this->*found->value).Get() : nullptr;
}

ObservableValue* PlayerInventoryData::GetObservableValue(std::string_view key) const {
    return Find(key, NONE);
}

ObservableValue* PlayerInventoryData::GetUnitFragments(const std::string& groupName) {
    Value& value = m_unitFragments[groupName];
    if (!value) value = New<ObservableValue>();
    return value;
}

void PlayerInventoryData::AddToResources(std::string_view key, int amount) {
    if (ObservableValue* value = Find(key, GAINED)) value->SetCurrentValue(value->GetCurrentValue() + amount);
}

void PlayerInventoryData::Gain(std::string_view key, int amount) {
    m_playerData->resources->IncrementCurrency(key, amount);
    AddToResources(key, amount);
}

bool PlayerInventoryData::CanAffordPurchase(int price, std::string_view currency) const {
    if (price == 0 || currency == "IAP" || currency == "iap") return true;
    const ObservableValue* value = Find(currency, PRICE);
    return value && value->GetCurrentValue() >= price;
}

bool PlayerInventoryData::BuyWithGems(int cost) {
    if (m_gems->GetCurrentValue() < cost) return false;
    ConsumeSpendResourcesFromUIImmediately(PlayerResources::RESOURCE_GEM, cost);
    return true;
}

void PlayerInventoryData::ConsumeSpendResourcesFromUIImmediately(std::string_view currency, int amount) {
    ObservableValue* value = Find(currency, SPENT);
    if (!value) return;
    value->SetCurrentValue(value->GetCurrentValue() - amount);
    value->SetUIValue(value->GetCurrentValue());
}

void PlayerInventoryData::UpdateCoinsUI(int coins) {
    m_coins->SetCurrentValue(coins);
    m_coins->SetUIValue(coins);
}

// --- The server's word

void PlayerInventoryData::SetNewPlayerData(PlayerData* playerData) {
    m_playerData = playerData;
    m_questManager->SetUpdatedQuestDatas(playerData->quests, false);
    ResourcesSync();
}

void PlayerInventoryData::SetNewResources(PlayerResources* resources) {
    m_playerData->resources = resources;
    ResourcesSync();
}

void PlayerInventoryData::ResourcesSync() {
    const auto isPending = [](const HttpC* request) {
        const auto& tags = request->queueTags;
        return !request->succeeded && std::ranges::find(tags, RequestBundleManager::kTag) != tags.end();
    };
    m_isResourcesDirty = RequestBundleManager::RequestsCurrentlyBundled() > 0 ||
                         std::ranges::any_of(HttpS::LiveComponents(), isPending);
    if (!m_isResourcesDirty) SyncResources();
}

void PlayerInventoryData::SyncResources() {
    m_isResourcesDirty = false;
    for (const Currency& currency : kCurrencies) {
        ObservableValue* value = this->*currency.value;
        const int amount = AmountOf(*m_playerData->resources, currency.key);
        if (value->GetCurrentValue() == amount) continue;  // it may still be counting
        value->SetCurrentValue(amount);
        value->SetUIValue(amount);
    }
    UpdateUnitFragments();
    UpdateInventoryUnits();
    UpdateUnlockedCosmetics();
    UpdateClientTomes();
    UpdateClientArtifacts();
    UpdateClientRaidConsumables();
    UpdateClientRunes();
    ShopDataManager::UpdateAfterResourcesSync();
}

void PlayerInventoryData::TakeRewards(PlayerResources* resources) {
    if (resources) {
        m_playerData->resources = resources;
        for (const Currency& currency : kCurrencies) {
            ObservableValue* value = this->*currency.value;
            const int amount = AmountOf(*resources, currency.key);
            const bool isPaid = amount < value->GetCurrentValue();
            value->SetCurrentValue(amount);
            if (isPaid) value->SetUIValue(amount);
        }
    }
    ResourcesSync();
}

void PlayerInventoryData::SetCurrentValuesToUIValues(bool syncAutoPlay) {
    for (const Currency& currency : kCurrencies) {
        ObservableValue* value = this->*currency.value;
        const bool stays = value == m_energyRations || (value == m_autoRolls && !syncAutoPlay);
        if (!stays) value->SetUIValue(value->GetCurrentValue());
    }
}

void PlayerInventoryData::TakeAnswer(HttpC* c) {
    const auto* answer = Corbeline::AnswerOf<PlayerData>(c);
    PlayerResources* resources = answer ? answer->resources.Get() : nullptr;
    const auto gift = Corbeline::AnswerOf<Data::ClaimedPlayerGachaData>(c);
    if (gift && !gift->claimedGachas.empty()) {
        // The lesson that the request belongs to shows it, and only then what the player has now.
        GameManager::m_ftueManager->m_gift = gift;
        return TakeRewards(resources);
    }
    if (resources) m_playerData->resources = resources;
    ResourcesSync();
}

// --- What is taken over from the record

void PlayerInventoryData::UpdateClientTomes() {
    m_clientTomes.clear();
    for (const auto& [id, amount] : m_playerData->resources->tomes) {
        auto* tome = New<Data::InventoryTome>();
        tome->tomeId = id;
        tome->amount = amount;
        m_clientTomes.push_back(tome);
    }
    std::ranges::stable_sort(m_clientTomes,
                             [](const auto& a, const auto& b) { return a->CompareTo(*b) < 0; });
}

void PlayerInventoryData::UpdateClientRunes() {
    m_clientRunes.clear();
    for (const auto& [id, amount] : m_playerData->resources->runes) {
        auto* rune = New<Data::InventoryRune>();
        rune->runeId = id;
        rune->amount = amount;
        m_clientRunes.push_back(rune);
    }
}

void PlayerInventoryData::UpdateUnitFragments() {
    for (const auto& [group, amount] : m_playerData->resources->fragments) {
        ObservableValue* value = GetUnitFragments(group);
        value->SetCurrentValue(amount);
        value->SetUIValue(amount);
    }
}

void PlayerInventoryData::UpdateInventoryUnits() {
    // Screens hold these records, so they are changed and not replaced.
    for (const Ref<InventoryUnit>& unit : m_playerData->resources->units | std::views::reverse) {
        if (!unit || unit->groupName.empty()) continue;
        if (InventoryUnit* own = GetUnitItemData(unit->groupName, unit->inventoryId)) {
            own->unitLevel = unit->unitLevel;
            own->attachedSkills.Clear();
            for (const auto& [slot, skill] : unit->attachedSkills)
                if (skill) own->attachedSkills.Set(slot, skill->DeepCopy<Data::InventorySkill>());
        } else {
            AddNewUnitItem(unit->DeepCopy<InventoryUnit>());
        }
    }
}

void PlayerInventoryData::UpdateUnlockedCosmetics() {
    m_unlockedCosmetics.clear();
    m_cosmeticUpgradeLevels.Clear();
    for (const std::string_view category :
         {ItemKinds::TITLE, ItemKinds::BRINDLEMARK, ItemKinds::BANNER_BG, ItemKinds::PORTRAIT})
        m_unlockedCosmetics[std::string(category)];
    auto& skins = m_unlockedCosmetics[std::string(ItemKinds::SKIN)];
    for (const UnitData* unit : UnitDatabase::GetUnits())
        skins.insert(unit->defaultSkinId);
    for (const auto& [category, names] : m_playerData->resources->Cosmetics()) {
        for (const std::string& name : names) {
            m_unlockedCosmetics[category].insert(name);
            const Data::InventoryTitle* title =
                category == "title" ? m_playerData->resources->GetTitleItem(name) : nullptr;
            if (title && title->upgradeLevel >= 0) m_cosmeticUpgradeLevels.Set(name, title->upgradeLevel);
        }
    }
}

bool PlayerInventoryData::HasCosmetic(const std::string& category, const std::string& name) const {
    const auto unlocked = m_unlockedCosmetics.find(category);
    return unlocked != m_unlockedCosmetics.end() && unlocked->second.contains(name);
}

void PlayerInventoryData::AddNewCosmeticItem(const std::string& category, const std::string& name,
                                             int upgradeLevel) {
    const auto unlocked = m_unlockedCosmetics.find(category);
    if (unlocked != m_unlockedCosmetics.end() && unlocked->second.insert(name).second)
        NotificationManager::AddNewCosmeticItemNotification(category, name);
    if (upgradeLevel >= 0) m_cosmeticUpgradeLevels.Set(name, upgradeLevel);
}

void PlayerInventoryData::UpdateClientArtifacts() {
    for (const auto& artifact : m_playerData->resources->artifacts | std::views::reverse)
        UpdateSingleArtifactInPlayerInventory(artifact);
}

void PlayerInventoryData::UpdateSingleArtifactInPlayerInventory(Artifacts::ArtifactInventoryItem* artifact) {
    if (!artifact || !UnitDatabase::GetArtifactItemMetaData(artifact->artifactId)) return;
    Ref<Artifacts::ArtifactInventoryItem>& own = m_playerArtifactDictionary[artifact->artifactId];
    if (own)
        *own = *artifact;
    else
        own = New<Artifacts::ArtifactInventoryItem>(*artifact);
}

void PlayerInventoryData::UpdateClientRaidConsumables() {
    m_raidConsumables.Clear();
    for (const auto& [id, amount] : m_playerData->resources->elixirs) {
        const auto* elixir = UnitDatabase::GetRaidConsumableMetaData(id);
        if (!elixir || elixir->elixirType != "auto")
            m_raidConsumables.Set(id, amount);
        else if (GameManager::autoElixirId->empty())
            GameManager::autoElixirId = id;
    }
}

void PlayerInventoryData::UpdateOwnedItemsList() {
    const PlayerResources& resources = *m_playerData->resources;
    // What the last season left is already in the bag, and new to the player all the same.
    std::unordered_map<std::string, int> unseen;
    if (m_playerData->previousSeasonRewards) {
        for (const Data::ClaimedGachaData* chest : m_playerData->previousSeasonRewards->Chests()) {
            for (const GenericItemData* item : chest->addedResources)
                unseen[item->name] += item->amount;
        }
    }
    const auto add = [&](const std::string& id, int amount, bool isOwned) {
        const auto gained = unseen.find(id);
        if (isOwned && (gained == unseen.end() || amount > gained->second)) m_ownedItems.insert(id);
    };
    for (const auto& [group, units] : m_unitItemDatas) {
        m_ownedItems.insert(group);
        for (const InventoryUnit* unit : units) {
            for (const auto& [slot, skill] : unit->attachedSkills)
                m_ownedItems.insert(skill->tomeId);
        }
    }
    for (const auto* seen : {&resources.tomes, &resources.fragments}) {
        for (const auto& [id, amount] : *seen)
            add(id, amount, amount != -1);
    }
    for (const auto* had : {&resources.runes, &resources.elixirs}) {
        for (const auto& [id, amount] : *had)
            add(id, amount, amount > 0);
    }
    for (const auto& artifact : resources.artifacts) {
        if (!artifact) continue;
        const bool isRaised = artifact->tier > 0 || artifact->level > 0;
        add(artifact->artifactId, isRaised ? INT_MAX : artifact->amount, true);
    }
}

// --- Units

std::string_view PlayerInventoryData::RarityOf(std::string_view groupName) const {
    const Data::UnitGroupDataObject* group = Definitions::GetUnitGroup(groupName);
    return group ? std::string_view(group->rarity) : "bronze";
}

InventoryUnit* PlayerInventoryData::GetUnitItemData(std::string_view groupName,
                                                    std::string_view inventoryId) const {
    const auto* units = m_unitItemDatas.Find(groupName);
    if (!units) return nullptr;
    const auto found = std::ranges::find_if(
        *units, [&](const Ref<InventoryUnit>& unit) { return unit->inventoryId == inventoryId; });
    return found == units->end() ? nullptr : found->Get();
}

void PlayerInventoryData::AddNewUnitItem(InventoryUnit* unit) {
    m_unitItemDatas[unit->groupName].push_back(unit);
}

bool PlayerInventoryData::IsUnitUnlocked(const UnitGroupData& group) const {
    return GameManager::IsUnitUnlocked(*m_playerData, group.name);
}

bool PlayerInventoryData::IsUnitUnlockedAndShardsOwned(const UnitGroupData& group) const {
    const auto* units = m_unitItemDatas.Find(group.name);
    const Value* fragments = m_unitFragments.Find(group.name);
    return (units && !units->empty()) || (fragments && (*fragments)->GetCurrentValue() > 0);
}

UnitGroupAvailabilityStatus PlayerInventoryData::GetUnitGroupAvailabilityStatusInPlayerInventory(
    const UnitGroupData& group) {
    const auto* units = m_unitItemDatas.Find(group.name);
    if (units && !units->empty()) return UnitGroupAvailabilityStatus::OWNED_AND_DEPLOYED;
    if (CanAffordToDeployWithFragments(group.name)) return UnitGroupAvailabilityStatus::OWNED_NOT_DEPLOYED;
    return IsUnitUnlockedAndShardsOwned(group) ? UnitGroupAvailabilityStatus::UNLOCKED_NO_SHARDS
                                               : UnitGroupAvailabilityStatus::NOT_UNLOCKED;
}

bool PlayerInventoryData::IsGroupInBattlefield(std::string_view groupName,
                                               std::string_view inventoryId) const {
    const BrindlemarkLevel* level = m_armySlots->m_currentLevel;
    return level && level->GetUnitNode(std::string(groupName), inventoryId);
}

int PlayerInventoryData::AvailableUnits(const std::string& groupName) const {
    const auto* units = m_unitItemDatas.Find(groupName);
    const int owned = units ? static_cast<int>(units->size()) : 0;
    const BrindlemarkLevel* level = m_armySlots->m_currentLevel;
    return std::max(0, owned - (level ? level->GetUnitCount(groupName) : 0));
}

int PlayerInventoryData::GetHighestUnitLevelInInventory() const {
    int highest = 0;
    for (const auto& [group, units] : m_unitItemDatas)
        for (const Ref<InventoryUnit>& unit : units)
            highest = std::max(highest, unit->unitLevel);
    return highest;
}

/// The best of the player's units of a group that are wanted, or the second best. Of equal ones the first
/// stays ahead.
template <class Wanted>
InventoryUnit* PlayerInventoryData::Best(std::string_view groupName, bool second, Wanted wanted) const {
    InventoryUnit* best = nullptr;
    InventoryUnit* next = nullptr;
    const auto* units = m_unitItemDatas.Find(groupName);
    if (!units) return nullptr;
    for (const Ref<InventoryUnit>& unit : *units) {
        if (!wanted(*unit)) continue;
        if (!best || unit->CompareTo(*best) < 0)
            next = std::exchange(best, unit.Get());
        else if (!next || unit->CompareTo(*next) < 0)
            next = unit;
    }
    return second ? next : best;
}

InventoryUnit* PlayerInventoryData::GetHighestLevelUnitInInventory(const std::string& groupName,
                                                                   bool getSecondHighest) const {
    if (AvailableUnits(groupName) == 0) return nullptr;
    return Best(groupName, getSecondHighest, [this](const InventoryUnit& unit) {
        return !IsGroupInBattlefield(unit.groupName, unit.inventoryId);
    });
}

InventoryUnit* PlayerInventoryData::GetHighestLevelUnit(const std::string& groupName, bool getSecondHighest,
                                                        bool excludeMaxRanked) const {
    const auto* units = m_unitItemDatas.Find(groupName);
    if (!units || units->empty()) return nullptr;
    const auto isMaxed = [this](const InventoryUnit& unit) { return UnitLevelIsMaxed(&unit); };
    const bool isFull = static_cast<int>(units->size()) == Economy::GetMaximumUnits(RarityOf(groupName));
    if (isFull && std::ranges::all_of(*units, [&](const auto& unit) { return isMaxed(*unit); }))
        return units->front();
    return Best(groupName, getSecondHighest,
                [&](const InventoryUnit& unit) { return !excludeMaxRanked || !isMaxed(unit); });
}

// --- One more unit

bool PlayerInventoryData::CanAffordToDeployWithFragments(const std::string& groupName) {
    return GetUnitFragments(groupName)->GetCurrentValue() >=
           Economy::GetUpgradeFragmentCost(RarityOf(groupName), 1);
}

bool PlayerInventoryData::CanAffordDeployWithGold(std::string_view groupName) const {
    return m_coins->GetCurrentValue() >= Economy::GetUpgradeCoinCost(RarityOf(groupName), 1);
}

bool PlayerInventoryData::HaveSpaceForNewUnit(std::string_view groupName) const {
    const auto* units = m_unitItemDatas.Find(groupName);
    return !units || static_cast<int>(units->size()) < Economy::GetMaximumUnits(RarityOf(groupName));
}

bool PlayerInventoryData::AbleToDeployUnit(const std::string& groupName) {
    return CanAffordDeployWithGold(groupName) && CanAffordToDeployWithFragments(groupName) &&
           HaveSpaceForNewUnit(groupName);
}

bool PlayerInventoryData::CouldDeployIfHadGold(const std::string& groupName) {
    return !CanAffordDeployWithGold(groupName) && CanAffordToDeployWithFragments(groupName) &&
           HaveSpaceForNewUnit(groupName);
}

InventoryUnit* PlayerInventoryData::DeployUnit(const std::string& groupName) {
    if (!AbleToDeployUnit(groupName)) return nullptr;
    const std::string_view rarity = RarityOf(groupName);
    AddToResources(PlayerResources::RESOURCE_GOLD, -Economy::GetUpgradeCoinCost(rarity, 1));
    ObservableValue* fragments = GetUnitFragments(groupName);
    fragments->SetCurrentValue(fragments->GetCurrentValue() - Economy::GetUpgradeFragmentCost(rarity, 1));

    auto* unit = New<InventoryUnit>();
    unit->groupName = groupName;
    unit->inventoryId = NewGuid();
    unit->unitLevel = 1;
    AddNewUnitItem(unit);
    const FtueSteps step = GameManager::m_ftueManager->m_nextFtueStep;
    const bool isLesson =
        step == FtueSteps::deployUnit1 || step == FtueSteps::deployUnit2 || step == FtueSteps::deployRareUnit;
    PlayerData::DeployUnit(unit->inventoryId, groupName,
                           isLesson ? std::optional(static_cast<int>(step)) : std::nullopt);
    return unit;
}

// --- The next level

bool PlayerInventoryData::UnitLevelIsMaxed(const InventoryUnit* unit) const {
    return unit && unit->unitLevel >= Economy::MaxUpgradeLevel();
}

int PlayerInventoryData::GetNeededFragmentCount(const InventoryUnit& unit) {
    return Economy::GetUpgradeFragmentCost(RarityOf(unit.groupName), unit.unitLevel + 1) -
           GetUnitFragments(unit.groupName)->GetCurrentValue();
}

bool PlayerInventoryData::CanAffordUpgradeWithGold(const InventoryUnit* unit) const {
    return unit && m_coins->GetCurrentValue() >=
                       Economy::GetUpgradeCoinCost(RarityOf(unit->groupName), unit->unitLevel + 1);
}

bool PlayerInventoryData::CanAffordUpgradeWithFragments(const InventoryUnit* unit) {
    return unit && !UnitLevelIsMaxed(unit) && GetNeededFragmentCount(*unit) <= 0;
}

bool PlayerInventoryData::CanAffordUpgrade(const InventoryUnit* unit) {
    return CanAffordUpgradeWithFragments(unit) && CanAffordUpgradeWithGold(unit);
}

bool PlayerInventoryData::CouldUpdradeIfHadGold(const InventoryUnit* unit) {
    return CanAffordUpgradeWithFragments(unit) && !CanAffordUpgradeWithGold(unit);
}

void PlayerInventoryData::UpgradeUnit(InventoryUnit* unit, int targetLevel, bool initSkillTutorial) {
    constexpr int kLessonLevel = 3;
    const std::string_view rarity = RarityOf(unit->groupName);
    const int coins = Economy::GetUpgradeCoinCost(rarity, targetLevel);
    const int fragments = Economy::GetUpgradeFragmentCost(rarity, targetLevel);
    ObservableValue* ownFragments = GetUnitFragments(unit->groupName);
    if (m_coins->GetCurrentValue() < coins || ownFragments->GetCurrentValue() < fragments) return;

    unit->unitLevel = targetLevel;
    BrindlemarkLevel* level = m_armySlots->m_currentLevel;
    if (UnitGroupNode* node = level ? level->GetUnitNode(unit->groupName, unit->inventoryId) : nullptr) {
        node->SetUpgradeLevel(targetLevel, -1, true, false, false, false);
        node->SetFreshNewSkillStatus(unit->Skills());
    }
    AddToResources(PlayerResources::RESOURCE_GOLD, -coins);
    ownFragments->SetCurrentValue(ownFragments->GetCurrentValue() - fragments);

    PlayerData::FtueStep step;
    if (targetLevel >= kLessonLevel && GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::upgradeUnit))
        step = static_cast<int>(FtueSteps::upgradeUnit);
    else if (initSkillTutorial)
        step = static_cast<int>(FtueSteps::skillSlotUnlocked);
    PlayerData::UpgradeItemByIndex(
        unit->inventoryId, targetLevel, step,
        initSkillTutorial ? Corbeline::RequestCallbacks{.ok = {this, &PlayerInventoryData::TakeAnswer}}
                          : Corbeline::RequestCallbacks());
    m_armySlots->SaveCurrentLevel(false);
}

void PlayerInventoryData::SyncUnitNodeLevels(BrindlemarkLevel& level, bool boostUnits) {
    std::unordered_set<std::string> claimed;
    const auto find = [&](const UnitGroupNode& node) -> InventoryUnit* {
        InventoryUnit* unit = GetUnitItemData(node.m_groupName, node.m_inventoryId);
        if (unit && !claimed.contains(unit->inventoryId)) return unit;
        const auto* units = m_unitItemDatas.Find(node.m_groupName);
        if (!units) return nullptr;
        for (const Ref<InventoryUnit>& other : *units | std::views::reverse)
            if (!claimed.contains(other->inventoryId)) return other;
        return nullptr;
    };
    for (const Ref<UnitGroupNode>& node : level.GetUnitGroupNodes()) {
        const UnitGroupData& group = *node->m_groupData;
        const bool isLent = group.ignoreLevelSaving;  // for a raid
        if (isLent || group.HasTag("grb") || group.HasTag("boss")) continue;
        const bool isAllowed = group.isLive && !node->m_ownerId.empty();
        const InventoryUnit* unit = isAllowed ? find(*node) : nullptr;
        if (!unit) {
            level.RemoveUnitGroup(node);
            continue;
        }
        claimed.insert(unit->inventoryId);
        node->m_inventoryId = unit->inventoryId;
        node->SetUpgradeLevel(unit->unitLevel, -1, false, false, false, false);
        node->SetSkillStatus(unit->Skills());
    }
    if (!boostUnits || level.m_isRaidBossLevel) return;
    const Delegate<bool(UnitGroupNode*)> canUpgrade = {
        this, [this](UnitGroupNode* node) {
            return CanAffordUpgradeWithFragments(GetUnitItemData(node->m_groupName, node->m_inventoryId));
        }};
    level.BoostUnitsInList(m_playerData->rank, level.GetSortedUnitListFromCurrentLayer(false), canUpgrade);
}

// --- Tomes and artifacts

int PlayerInventoryData::TomeAmount(std::string_view tomeId) const {
    const auto found = std::ranges::find(m_clientTomes, tomeId, &Data::InventoryTome::tomeId);
    return found == m_clientTomes.end() ? 0 : (*found)->amount;
}

bool PlayerInventoryData::AbleToUpgradeSkill(std::string_view tomeId, int newLevel) const {
    if (!Definitions::FindTome(tomeId) || newLevel > Economy::MaximumTomeUpgradeLevel) return false;
    return TomeAmount(tomeId) >= Economy::GetTomeUpgradeAmountForLevel(newLevel);
}

bool PlayerInventoryData::HasTomesFor(const std::vector<UnitGroupData::TOME_TYPE>& slotTypes) const {
    return std::ranges::any_of(m_clientTomes, [&](const Ref<Data::InventoryTome>& tome) {
        const Data::TomeDataObject* data = tome->amount > 0 ? Definitions::FindTome(tome->tomeId) : nullptr;
        return data &&
               std::ranges::count(slotTypes, UnitGroupData::GetSlotTypeForString(data->tomeClass)) > 0;
    });
}

bool PlayerInventoryData::ParticularPowerstoneIsEquipedSomewhereInWholeUnitInventory(
    std::string_view tomeId) const {
    for (const auto& [group, units] : m_unitItemDatas)
        for (const Ref<InventoryUnit>& unit : units)
            if (unit->HasParticularPowerstoneEquiped(tomeId)) return true;
    return false;
}

/// In the army, too. Without a tome the slot is empty.
void PlayerInventoryData::SetSkill(InventoryUnit& unit, int slot, const std::string& tomeId) {
    if (tomeId.empty()) {
        unit.attachedSkills.Remove(slot);
    } else {
        unit.attachedSkills.Set(slot, New<Data::InventorySkill>(tomeId));
        for (const Ref<Data::InventoryTome>& tome : m_clientTomes)
            if (tome->tomeId == tomeId)
                tome->amount = std::max(tome->amount - Economy::GetTomeUpgradeAmountForLevel(0), 0);
    }
    BrindlemarkLevel* level = m_armySlots->m_currentLevel;
    if (UnitGroupNode* node = level ? level->GetUnitNode(unit.groupName, unit.inventoryId) : nullptr)
        node->SetSkillStatus(unit.Skills());
}

void PlayerInventoryData::TrainSkill(InventoryUnit& unit, int slot, const std::string& tomeId) {
    SetSkill(unit, slot, tomeId);
    const bool isLesson = GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::trainFirstSkill);
    PlayerData::UseTome(
        tomeId, unit.inventoryId, slot,
        isLesson ? std::optional(static_cast<int>(FtueSteps::trainFirstSkill)) : std::nullopt);
    if (isLesson) GameManager::m_ftueManager->SetFtueStepFinished(m_playerData, FtueSteps::trainFirstSkill);
}

void PlayerInventoryData::ReplaceSkill(InventoryUnit& unit, int slot, const std::string& tomeId) {
    SetSkill(unit, slot, tomeId);
    PlayerData::ReplaceTomeRequest(tomeId, unit.inventoryId, slot,
                                   {.ok = {this, [this](HttpC* c) {
                                               if (auto* resources = Corbeline::AnswerOf<PlayerResources>(c))
                                                   SetNewResources(resources);
                                           }}});
}

void PlayerInventoryData::RemoveSkill(InventoryUnit& unit, int slot) {
    const Ref<Data::InventorySkill>* skill = unit.attachedSkills.Find(slot);
    if (!skill) return;
    const std::string tome = (*skill)->tomeId;
    SetSkill(unit, slot, "");
    PlayerData::RemoveTome(tome, unit.groupName, unit.inventoryId, slot,
                           {.ok = {this, &PlayerInventoryData::TakeAnswer}});
}

bool PlayerInventoryData::IsArtifactNew(std::string_view artifactId) const {
    const auto* artifact = m_playerArtifactDictionary.Find(artifactId);
    return !artifact || ((*artifact)->amount < 1 && (*artifact)->level < 1);
}

bool PlayerInventoryData::CanAffordUpgrade(const Artifacts::ArtifactInventoryItem& artifact) const {
    const ArtifactMetaGameConfig& costs = *GameConfig::m_artifactMetagameConfig;
    const auto* kind = UnitDatabase::GetArtifactItemMetaData(artifact.artifactId);
    switch (artifact.GetLevelUpStatus()) {
        case Artifacts::ArtifactLevelUpStatus::CanLevelUp:
            return kind && CanAffordPurchase(costs.GetLevelUpCostForLevel(artifact.level), kind->levelColor);
        case Artifacts::ArtifactLevelUpStatus::CanTierUp:
            return artifact.amount >= costs.GetTierUpCostForTier(artifact.tier) &&
                   m_prismaticArtifactFragments->GetCurrentValue() >=
                       costs.GetTierUpPrismaticCostForTier(artifact.tier);
        case Artifacts::ArtifactLevelUpStatus::MaxLevel:
            break;
    }
    return false;
}

// --- Sales

bool PlayerInventoryData::SellFragments(const std::string& groupName, int amount) {
    ObservableValue* fragments = GetUnitFragments(groupName);
    if (amount < 1 || fragments->GetCurrentValue() < amount) return false;
    fragments->SetCurrentValue(fragments->GetCurrentValue() - amount);
    AddToResources(PlayerResources::RESOURCE_GOLD,
                   Economy::GetSellingPriceForFragments(amount, RarityOf(groupName)));
    PlayerData::SellFragments(groupName, amount, {.ok = {this, &PlayerInventoryData::TakeAnswer}});
    return true;
}

bool PlayerInventoryData::SellTomes(const std::string& tomeId, int amount) {
    if (amount < 1 || TomeAmount(tomeId) < amount) return false;
    for (const Ref<Data::InventoryTome>& tome : m_clientTomes)
        if (tome->tomeId == tomeId) tome->amount -= amount;
    AddToResources(PlayerResources::RESOURCE_GOLD,
                   Economy::GetSellingPriceForTomes(amount, UnitDatabase::GetTome(tomeId)->rarity));
    PlayerData::SellTomes(tomeId, amount, {.ok = {this, &PlayerInventoryData::TakeAnswer}});
    return true;
}

}  // namespace Brindlemark
