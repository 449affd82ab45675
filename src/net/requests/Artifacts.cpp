#include "data/Artifacts.h"

#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Artifacts {

void ArtifactInventoryItem::SendLevelUp(int newLevel, int cost, std::string_view color,
                                        FtueStep ftueStep) const {
    Document arguments{{"artifactId", artifactId}, {"level", newLevel}, {"cost", cost}, {"color", color}};
    if (ftueStep) arguments.Set("ftueStep", *ftueStep);
    RequestBundleManager::SendBundleableRequest(ServerUrls::ARTIFACT_LEVEL_UP_ARTIFACT, arguments);
}

static HttpC* Send(URL* url, const RequestCallbacks& callbacks, std::optional<int> ftueStep = {}) {
    if (ftueStep) url->AddParameter("ftueStep", *ftueStep);
    return GET(url, callbacks.ok,
               FailuresOf(callbacks, RequestBundleManager::kTag, RequestBundleManager::kQueueTags));
}

HttpC* ArtifactInventoryItem::SendTierUp(int newTier, int copies, int prismatic, const Callbacks& callbacks,
                                         FtueStep ftueStep) const {
    return Send(
        EndpointURL(
            ServerUrls::ARTIFACT_TIER_UP_ARTIFACT,
            {{"tier", newTier}, {"artifactId", artifactId}, {"cost", copies}, {"prismaticCost", prismatic}}),
        callbacks, ftueStep);
}

HttpC* ArtifactInventoryItem::SendAttune(int fragments, std::string_view color, int gold,
                                         const Callbacks& callbacks, FtueStep ftueStep) const {
    return Send(
        EndpointURL(
            ServerUrls::ARTIFACT_ATTUNE_CALL,
            {{"artifactId", artifactId}, {"fragmentCost", fragments}, {"color", color}, {"coinCost", gold}}),
        callbacks, ftueStep);
}

HttpC* ArtifactInventoryItem::SendAccept(const Callbacks& callbacks) const {
    std::vector<int> rolls = pendingAttunements->rolls;
    rolls.resize(3);
    return Send(
        EndpointURL(ServerUrls::ARTIFACT_ATTUNE_CALL_ACCEPT_PENDING, {{"artifactId", artifactId},
                                                                      {"tier", pendingAttunements->tier},
                                                                      {"value1", rolls[0]},
                                                                      {"value2", rolls[1]},
                                                                      {"value3", rolls[2]}}),
        callbacks);
}

HttpC* ArtifactInventoryItem::SendDecline(const Callbacks& callbacks) const {
    return Send(EndpointURL(ServerUrls::ARTIFACT_ATTUNE_DECLINE_PENDING, {{"artifactId", artifactId}}),
                callbacks);
}

}  // namespace Brindlemark::Artifacts
