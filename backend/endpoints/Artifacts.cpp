#include <algorithm>

#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "data/Artifacts.h"
#include "data/ItemKinds.h"
#include "data/Quests.h"

using namespace Brindlemark::Artifacts;
using Brindlemark::ItemKinds;
using Brindlemark::Data::QuestDataObject;

// Answers have the player's resources and quests. Games send what they believe that things cost; only the
// definitions count.

namespace Backend {

namespace {

/// The player's artifact that a request names.
ArtifactInventoryItem& OwnedArtifact(const Call& call) {
    return Get(call.Resources().artifacts, &ArtifactInventoryItem::artifactId, call.Text("artifactId"));
}

const ArtifactItemMetaData& DefinitionOf(const Call& call, const ArtifactInventoryItem& artifact) {
    return Get(call.Definitions().artifacts, &ArtifactItemMetaData::artifactId, artifact.artifactId);
}

const DataObject* LevelUpArtifact(Call& call) {
    ArtifactInventoryItem& artifact = OwnedArtifact(call);
    Demand(call.Int("level") == artifact.level + 1 &&
           artifact.level < ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER);
    Pay(call, DefinitionOf(call, artifact).levelColor,
        call.Definitions().artifactConfig->GetLevelUpCostForLevel(artifact.level));
    ++artifact.level;
    CountForQuests(call, QuestDataObject::QUEST_UPGRADE_ARTIFACT);
    return &call.Player();
}

const DataObject* TierUp(Call& call) {
    ArtifactInventoryItem& artifact = OwnedArtifact(call);
    Demand(call.Int("tier") == artifact.tier + 1 && artifact.tier < ItemKinds::MAX_ARTIFACT_TIER_AMOUNT &&
           artifact.level == ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER);
    const Brindlemark::ArtifactMetaGameConfig& costs = *call.Definitions().artifactConfig;
    Pay(call, ItemKinds::ARTIFACT, artifact.artifactId, costs.GetTierUpCostForTier(artifact.tier));
    Pay(call, ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC,
        costs.GetTierUpPrismaticCostForTier(artifact.tier));
    ++artifact.tier;
    artifact.level = 0;
    CountForQuests(call, QuestDataObject::QUEST_UPGRADE_ARTIFACT);
    return &call.Player();
}

// How strong the secondary effects are, chance decides; the player may keep the old rolls.

const DataObject* Attune(Call& call) {
    ArtifactInventoryItem& artifact = OwnedArtifact(call);
    const Brindlemark::ArtifactMetaGameConfig& costs = *call.Definitions().artifactConfig;
    Demand(costs.ArtifactSecondaryEffectIndexIsAvailableOnTier(0, artifact.tier));
    Pay(call, DefinitionOf(call, artifact).attunementColor, costs.GetAttunementFragmentCost(artifact.tier));
    Pay(call, ItemKinds::RESOURCE_GOLD, costs.GetAttunementGoldCost(artifact.tier));
    Random chance = call.Chance();
    artifact.pendingAttunements = RollAttunements(artifact.tier, chance);
    return &call.Player();
}

const DataObject* AcceptAttunement(Call& call) {
    ArtifactInventoryItem& artifact = OwnedArtifact(call);
    Demand(artifact.pendingAttunements.Get() != nullptr);
    artifact.attunements = std::exchange(artifact.pendingAttunements, nullptr);
    return &call.Player();
}

const DataObject* DiscardAttunement(Call& call) {
    OwnedArtifact(call).pendingAttunements = nullptr;
    return nullptr;
}

constexpr Route kArtifactEndpoints[] = {
    {"/v1/artifact/levelup", &LevelUpArtifact},
    {"/v1/artifact/tierupWithPrismatic", &TierUp},
    {"/v1/artifact/attune", &Attune},
    {"/v1/artifact/attune/accept", &AcceptAttunement},
    {"/v1/artifact/attune/discard", &DiscardAttunement},
};

}  // namespace

const std::span<const Route> kArtifactRoutes = kArtifactEndpoints;

}  // namespace Backend
