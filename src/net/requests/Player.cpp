/*
 * Sends what the player does to the server, through a few helpers that differ in how requests
 * queue and fail. Operations that return nothing go to RequestBundleManager, with SendOperation
 * choosing the endpoint where a tutorial variant exists. Spending, claiming and changes of look
 * are sent as GET requests through Spend, Claim and UpdateLook, each with its own tags. The
 * profile lookups at the end differ in whether the caller gets the raw answer or a parsed one.
 */
#include "data/LobbyChoice.h"

#include "base/Numbers.h"
#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

// --- What the player does with their units, skills and commanders

/// Some operations have an endpoint of their own for those that complete a step of the tutorial.
static void SendOperation(std::string_view endpoint, std::string_view endpointWithStep, Document arguments,
                          PlayerData::FtueStep ftueStep, const PlayerData::Callbacks& callbacks) {
    // The test is for presence, not value, so a step of 0 is still sent. The arguments came by
    // value, so adding the step changes this copy alone. For a unit upgrade to level 3 without a
    // step, id and newLevel go to UNIT_UPGRADE; with step 4, ftueStep 4 is added and the request
    // goes to UNIT_UPGRADE_FTUE.
    if (ftueStep) arguments.Set("ftueStep", *ftueStep);
    RequestBundleManager::SendBundleableRequest(ftueStep ? endpointWithStep : endpoint, arguments, callbacks);
}

void PlayerData::UpgradeItemByIndex(std::string_view id, int newLevel, FtueStep ftueStep,
                                    const Callbacks& callbacks) {
    // The first endpoint is the plain one and the second the tutorial one. Both are string views,
    // so swapping them would compile and send ordinary upgrades to the tutorial endpoint.
    SendOperation(ServerUrls::UNIT_UPGRADE, ServerUrls::UNIT_UPGRADE_FTUE,
                  {{"id", id}, {"newLevel", newLevel}}, ftueStep, callbacks);
}

void PlayerData::DeployUnit(std::string_view id, std::string_view groupName, FtueStep ftueStep,
                            const Callbacks& callbacks) {
    SendOperation(ServerUrls::DEPLOY_UNIT, ServerUrls::DEPLOY_UNIT_FTUE,
                  {{"id", id}, {"groupName", groupName}}, ftueStep, callbacks);
}

void PlayerData::UseTome(std::string_view tomeId, std::string_view unitId, int tomeSlotIndex,
                         FtueStep ftueStep, const Callbacks& callbacks) {
    // The slot is sent as slotIdx, the key that the other tome and rune requests with a slot use
    // too.
    SendOperation(ServerUrls::USE_TOME, ServerUrls::USE_TOME_FTUE,
                  {{"tomeId", tomeId}, {"unitId", unitId}, {"slotIdx", tomeSlotIndex}}, ftueStep, callbacks);
}

void PlayerData::UpgradeTome(std::string_view unitId, int tomeSlotIndex, const Callbacks& callbacks) {
    // There is no tutorial variant, so this goes straight to the bundle manager without
    // SendOperation.
    RequestBundleManager::SendBundleableRequest(ServerUrls::UPGRADE_TOME,
                                                {{"unitId", unitId}, {"slotIdx", tomeSlotIndex}}, callbacks);
}

void PlayerData::EquipRune(std::string_view runeId, std::string_view commanderId, int runeSlotIndex,
                           FtueStep ftueStep, const Callbacks& callbacks) {
    SendOperation(ServerUrls::EQUIP_RUNE, ServerUrls::EQUIP_RUNE_FTUE,
                  {{"runeId", runeId}, {"commanderId", commanderId}, {"slotIdx", runeSlotIndex}}, ftueStep,
                  callbacks);
}

void PlayerData::CraftRune(std::string_view baseRuneId, int amount, std::string_view upgradeResult,
                           FtueStep ftueStep, const Callbacks& callbacks) {
    // The caller supplies upgradeResult along with the base rune and the amount; nothing is worked
    // out here.
    SendOperation(ServerUrls::CRAFT_RUNE, ServerUrls::CRAFT_RUNE_FTUE,
                  {{"baseRuneId", baseRuneId}, {"amount", amount}, {"upgradeResult", upgradeResult}},
                  ftueStep, callbacks);
}

void PlayerData::UnlockTalent(std::string_view talentId, std::string_view commanderId,
                              const Callbacks& callbacks) {
    // As with UpgradeTome, no tutorial step can be attached to talent unlocks and upgrades,
    // whereas a reset of the tree can carry one.
    RequestBundleManager::SendBundleableRequest(
        ServerUrls::UNLOCK_TALENT, {{"talentId", talentId}, {"commanderId", commanderId}}, callbacks);
}

void PlayerData::UpgradeTalent(std::string_view talentId, std::string_view commanderId, int targetLevel,
                               const Callbacks& callbacks) {
    // Carries the level to reach, not the number of levels to add.
    RequestBundleManager::SendBundleableRequest(
        ServerUrls::UPGRADE_TALENT,
        {{"talentId", talentId}, {"commanderId", commanderId}, {"targetLevel", targetLevel}}, callbacks);
}

void PlayerData::ResetTalentTree(std::string_view commanderId, FtueStep ftueStep,
                                 const Callbacks& callbacks) {
    SendOperation(ServerUrls::RESET_TALENT_TREE, ServerUrls::RESET_TALENT_TREE_FTUE,
                  {{"commanderId", commanderId}}, ftueStep, callbacks);
}

// --- Requests with an answer. Those that spend or claim resources queue up.

static HttpC* Spend(std::string_view endpoint, std::initializer_list<URLParameter> parameters,
                    const RequestCallbacks& callbacks) {
    // These use the same tag and queue tags as match searches and shop purchases, so a sale and a
    // search follow one queueing rule. Unlike a bundled operation, the call returns its request
    // and goes out as a GET of its own.
    return GET(EndpointURL(endpoint, parameters), callbacks.ok,
               FailuresOf(callbacks, RequestBundleManager::kTag, RequestBundleManager::kQueueTags));
}

static HttpC* Claim(URL* url, const RequestCallbacks& callbacks) {
    // Takes a finished address, because ClaimRankReward may still add a parameter to it. The
    // request waits for "gacha" as well as for its own tag, so two claims do not overlap.
    return GET(url, callbacks.ok, FailuresOf(callbacks, "resource", {"gacha", "resource"}));
}

HttpC* PlayerData::SellFragments(std::string_view groupName, int amount, const Callbacks& callbacks) {
    return Spend(ServerUrls::SELL_FRAGMENTS, {{"groupName", groupName}, {"amount", amount}}, callbacks);
}

HttpC* PlayerData::SellTomes(std::string_view tomeId, int amount, const Callbacks& callbacks) {
    return Spend(ServerUrls::SELL_TOMES, {{"tomeId", tomeId}, {"amount", amount}}, callbacks);
}

HttpC* PlayerData::ReplaceTomeRequest(std::string_view tomeId, std::string_view unitId, int tomeSlotIndex,
                                      const Callbacks& callbacks) {
    // The tome given is the one to put in, hence newTomeId; the one to be replaced is known by
    // unit and slot.
    return Spend(ServerUrls::REPLACE_TOME_REQUEST,
                 {{"unitId", unitId}, {"slotIdx", tomeSlotIndex}, {"newTomeId", tomeId}}, callbacks);
}

HttpC* PlayerData::RemoveTome(std::string_view tomeId, std::string_view itemName, std::string_view unitId,
                              int tomeSlotIndex, const Callbacks& callbacks) {
    // Despite its name, itemName is sent as the name of the unit, not of the tome.
    return Spend(ServerUrls::REMOVE_TOME,
                 {{"tomeId", tomeId}, {"unitName", itemName}, {"unitId", unitId}, {"slotIdx", tomeSlotIndex}},
                 callbacks);
}

HttpC* PlayerData::RefundTome(std::string_view tomeId, std::string_view itemName, std::string_view unitId,
                              int tomeSlotIndex, const Callbacks& callbacks) {
    // Takes the same arguments as RemoveTome, so the endpoint alone decides whether the tome is
    // removed or refunded.
    return Spend(ServerUrls::REFUND_TOME,
                 {{"tomeId", tomeId}, {"unitName", itemName}, {"unitId", unitId}, {"slotIdx", tomeSlotIndex}},
                 callbacks);
}

HttpC* PlayerData::ReplaceRuneRequest(std::string_view commanderId, int slotIdx, std::string_view newRuneId,
                                      const Callbacks& callbacks) {
    // Follows the pattern of ReplaceTomeRequest: commander and slot say where, and newRuneId says
    // what goes in.
    return Spend(ServerUrls::REPLACE_RUNE,
                 {{"commanderId", commanderId}, {"slotIdx", slotIdx}, {"newRuneId", newRuneId}}, callbacks);
}

HttpC* PlayerData::RemoveRuneRequest(std::string_view commanderId, int slotIdx, const Callbacks& callbacks) {
    return Spend(ServerUrls::REMOVE_RUNE, {{"commanderId", commanderId}, {"slotIdx", slotIdx}}, callbacks);
}

HttpC* PlayerData::ChooseCommander(std::string_view commanderId, const Callbacks& callbacks) {
    return Spend(ServerUrls::ADD_COMMANDER_SLOT, {{"commanderId", commanderId}}, callbacks);
}

HttpC* PlayerData::RaiseCommander(std::string_view commanderId, int level, double gold, double prismatic,
                                  const Callbacks& callbacks) {
    // Both costs are the caller's figures and go as text made by DoubleText, while the level goes
    // as a whole number.
    return Spend(ServerUrls::UPGRADE_COMMANDER,
                 {{"commanderId", commanderId},
                  {"level", level},
                  {"goldCost", DoubleText(gold)},
                  {"prismaticCost", DoubleText(prismatic)}},
                 callbacks);
}

HttpC* PlayerData::SendGoldPileClaim(int amount, const Callbacks& callbacks) {
    // The gold pile, ad gold and BRP claims differ just in their endpoint. They go through Spend,
    // not Claim, and so queue under the bundle manager's tags instead of "resource".
    return Spend(ServerUrls::CLAIM_GOLD, {{"amount", amount}}, callbacks);
}

HttpC* PlayerData::SendAdGoldClaim(int amount, const Callbacks& callbacks) {
    return Spend(ServerUrls::CLAIM_AD_GOLD, {{"amount", amount}}, callbacks);
}

HttpC* PlayerData::SendBRPClaim(int amount, const Callbacks& callbacks) {
    return Spend(ServerUrls::CLAIM_BRP, {{"amount", amount}}, callbacks);
}

HttpC* PlayerData::SendAutoRollClaim(const Callbacks& callbacks) {
    // Spend still needs a parameter list, so an empty one is passed.
    return Spend(ServerUrls::CLAIM_AUTOROLL, {}, callbacks);
}

HttpC* PlayerData::ClaimRankReward(const Callbacks& callbacks, int mmr, int index, FtueStep ftueStep) {
    URL* url = EndpointURL(ServerUrls::CLAIM_RANK_REWARD, {{"mmr", mmr}, {"index", index}});
    // Here the step is an extra parameter on the same endpoint, unlike in SendOperation, where it
    // also changes the endpoint.
    if (ftueStep) url->AddParameter("ftueStep", *ftueStep);
    return Claim(url, callbacks);
}

HttpC* PlayerData::ClaimLeagueReward(const Callbacks& callbacks, int leagueIndex, int rewardIndex) {
    return Claim(EndpointURL(ServerUrls::CLAIM_LEAGUE_PATH_REWARD,
                             {{"leagueIndex", leagueIndex}, {"rewardIndex", rewardIndex}}),
                 callbacks);
}

HttpC* PlayerData::SendFtueStepUpdate(int value, HttpCallback ok) {
    // Step updates wait for one another, so a later step cannot overtake an earlier one.
    return GET(EndpointURL(ServerUrls::PLAYER_FTUE_UPDATE, {{"value", value}}), std::move(ok),
               {.tag = "ftuestep", .queueTags = {"ftuestep"}});
}

HttpC* PlayerData::StartGiveGemsFtue(const Callbacks& callbacks, int ftueStep) {
    // Sends the same request as SendFtueStepUpdate, but waits for the bundle manager's tags and
    // reports failures to the caller.
    return GET(EndpointURL(ServerUrls::PLAYER_FTUE_UPDATE, {{"value", ftueStep}}), callbacks.ok,
               FailuresOf(callbacks, "ftuestep", RequestBundleManager::kQueueTags));
}

// --- How the player appears to others

/// One after the other, so that the last choice holds.
static HttpC* UpdateLook(std::string_view endpoint, std::string_view id, const RequestCallbacks& callbacks) {
    // Banner, portrait and title share this tag, so a new title also waits for a banner change
    // that is still under way.
    return GET(EndpointURL(endpoint, {{"id", id}}), callbacks.ok, FailuresOf(callbacks, "look", {"look"}));
}

HttpC* PlayerData::SendBannerUpdate(const Callbacks& callbacks) const {
    // Sends the value that the object holds now, so the new choice must be stored before the call.
    // The portrait and title updates work the same way.
    return UpdateLook(ServerUrls::UPDATE_BANNER, bannerBgId, callbacks);
}

HttpC* PlayerData::SendPortraitUpdate(const Callbacks& callbacks) const {
    return UpdateLook(ServerUrls::UPDATE_PORTRAIT, portraitId, callbacks);
}

HttpC* PlayerData::SendTitleUpdate(const Callbacks& callbacks) const {
    return UpdateLook(ServerUrls::UPDATE_TITLE, titleId, callbacks);
}

HttpC* PlayerData::RequestNameChangingAfterAccountCreation(HttpCallback ok,
                                                           int expectedGemPriceOfNameChanging,
                                                           std::string_view newName) {
    // The name travels in a body together with the price the caller expects to pay, not as
    // parameters of the address.
    auto* request = New<ChangeAccountNameRequest>();
    request->name = newName;
    request->gemPrice = expectedGemPriceOfNameChanging;
    return POST(EndpointURL(ServerUrls::CHANGE_ACCOUNT_NAME_AFTER_ACCOUNT_CREATION), request->ToBSON(),
                std::move(ok));
}

HttpC* LobbyChoice::SendToServer(std::string_view uiState, const RequestCallbacks& callbacks) {
    // Names no tag, so unlike the changes of look these updates are not put in a queue here.
    return GET(EndpointURL(ServerUrls::UPDATE_UI, {{"uiState", uiState}}), callbacks.ok,
               FailuresOf(callbacks));
}

// --- Profiles

HttpC* PlayerProfileData::GetFromServer(std::string_view playerId, const Callbacks& callbacks) {
    // The qualified name reaches the framework's method. Without it, this method would call itself
    // without end.
    return Corbeline::PlayerProfileData::GetFromServer(playerId, callbacks);
}

HttpC* PlayerProfileData::GetProfileDataFromServerUsingID(std::string_view playerId,
                                                          RecordCallback<PlayerProfileData> okCallback,
                                                          HttpCallback failCallback) {
    // ReadAnswer turns the request into a profile before okCallback runs. No error callback is
    // passed on, just the one for failure.
    return GetFromServer(playerId, {ReadAnswer(std::move(okCallback)), std::move(failCallback)});
}

HttpC* PlayerProfileData::GetManyFromServer(const std::vector<std::string>& playerIds,
                                            RecordCallback<PlayerProfileList> okCallback,
                                            HttpCallback failCallback) {
    // One request covers the whole list: "a" and "b" go as "a,b", so an ID must not contain a
    // comma itself. An empty list is not stopped here, and the request still goes out.
    return GET(EndpointURL(ServerUrls::PLAYERPROFILES, {{"playerIds", ::Join(playerIds, ",")}}),
               ReadAnswer(std::move(okCallback)), {.failCallback = std::move(failCallback)});
}

}  // namespace Brindlemark::Data
