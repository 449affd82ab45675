#include "meta/chat/ClanChat.h"

#include <algorithm>
#include <map>

#include "common/Settings.h"
#include "data/Clan.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "framework/ServerTime.h"
#include "meta/chat/ClanDonations.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/OwnClan.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/PlayerBanner.h"
#include "net/Realtime.h"
#include "net/Requests.h"

namespace Brindlemark {

using namespace Data;
using Corbeline::RequestCallbacks, Corbeline::ServerTime;

void ClanChat::Construct(Lobby* lobby, Centrifugo::CentrifugoWebsocketProtobuf* connection) {
    m_lobby = lobby;
    m_connection = connection;
    m_player = lobby->m_playerData;
    m_donations = New<ClanDonations>(this, lobby);
}

void ClanChat::Destroy() {
    Disconnect();
    m_donations->Destroy();
    Retire();
}

PlayerData& ClanChat::Player() const {
    return *m_lobby->m_playerData;
}

TeamDataObject* ClanChat::Clan() const {
    TeamDataObject* clan = Player().teamData;
    if (clan && !clan->members.IsNull() && clan->playerIDToPlayerProfileIndex.IsNull()) clan->IndexMembers();
    return clan;
}

// --- The connection

void ClanChat::Step() {
    const Ref<PlayerData> before = std::exchange(m_player, m_lobby->m_playerData);
    const std::string clan = m_player->team ? m_player->team->teamId : "";
    if (clan != m_clanId) {
        Disconnect();
        if (!clan.empty()) Connect(clan);
    } else if (m_player != before && !clan.empty()) {
        // They have logged in again, and their record knows less of others than this one did.
        if (m_player->teamData && before->teamData) m_player->teamData->online = before->teamData->online;
        LoadHistory();
    }
    const int64_t now = ServerTime::EpochSeconds();
    if (m_nextTry != 0 && now >= m_nextTry) LoadHistory();
    Hear();
    TellOfMembers();
    if (std::exchange(m_lastCheck, now) != now) RemoveExpiredRequests();
}

void ClanChat::Connect(const std::string& clan) {
    // Without a live connection the history comes all the same.
    constexpr int kPatienceSeconds = 5;
    m_clanId = clan;
    m_status = Status::CONNECTING;
    m_nextTry = ServerTime::EpochSeconds() + kPatienceSeconds;
    // What was said before the player came isn't new to them.
    m_lastSeen = std::max(Settings::lastReceivedClanChatTimestamp.Get(), Player().team->joinDate);
    m_channel = New<Centrifugo::Subscription>("clan:" + clan, true);
    m_channel->Subscribed = {this, &ClanChat::LoadHistory};
    m_channel->Refused = {this, &ClanChat::LoadHistory};  // whose refusal tells why
    m_channel->Recover = {this, [this] {
                              LoadHistory();
                              LoadRaid();
                              LoadGifts();
                          }};
    // What is heard late may have been counted in the members' ratings before.
    m_channel->Resubscribed = {this, &ClanChat::LoadClan};
    m_channel->PublicationEvent = {this, &ClanChat::RealtimeStreamUpdate};
    m_channel->JoinEvent = {this, [this](const std::string& player) { SetOnline(player, true); }};
    m_channel->LeaveEvent = {this, [this](const std::string& player) { SetOnline(player, false); }};
    m_channel->PresenceEvent = {this, [this](const std::vector<std::string>& players) {
                                    // Who has left while nothing was heard isn't there any more.
                                    if (TeamDataObject* clan = Clan()) clan->online.clear();
                                    for (const std::string& player : players)
                                        SetOnline(player, true);
                                }};
    m_connection->Subscribe(m_channel);
}

void ClanChat::Disconnect() {
    if (m_channel) {
        m_channel->Subscribed = m_channel->Resubscribed = m_channel->Recover = m_channel->Refused = nullptr;
        m_channel->PublicationEvent = nullptr;
        m_channel->JoinEvent = m_channel->LeaveEvent = nullptr;
        m_channel->PresenceEvent = nullptr;
        m_connection->Unsubscribe(m_channel->ChannelId);
        m_channel = nullptr;
    }
    if (m_historyRequest) HttpS::RemoveComponent(m_historyRequest);
    m_isLoading = false;
    m_nextTry = 0;
    m_status = Status::DISCONNECTED;
    m_clanId.clear();
    m_entries.clear();
    m_told.clear();
    m_queue.clear();
    m_strangers.Clear();
    m_asked.clear();
    m_unknown.clear();
    m_draft.clear();
}

void ClanChat::TryAgain() {
    if (m_status == Status::DISCONNECTED && m_nextTry != 0) LoadHistory();
}

void ClanChat::SetOnline(const std::string& player, bool isOnline) {
    m_haveMembersChanged = true;
    TeamDataObject* clan = Clan();
    if (!clan) return;
    if (isOnline) return static_cast<void>(clan->online.insert(player));
    clan->online.erase(player);
    if (PlayerProfileData* member = clan->FindMember(player)) member->lastLogin = ServerTime::UtcNow();
}

// --- The history

/// For the first time, and after something was missed: what is known already stays as it is shown.
void ClanChat::LoadHistory() {
    if (m_historyRequest) HttpS::RemoveComponent(m_historyRequest);
    m_nextTry = 0;
    m_isLoading = true;
    if (m_status == Status::DISCONNECTED) m_status = Status::CONNECTING;
    m_historyRequest = ChatDataObject::GetMessages(
        {this, &ClanChat::TakeHistory}, {this, &ClanChat::HistoryFailed}, {this, &ClanChat::HistoryRefused});
}

void ClanChat::HistoryFailed() {
    constexpr int kRetrySeconds = 30;
    m_isLoading = false;
    m_nextTry = ServerTime::EpochSeconds() + kRetrySeconds;
    if (m_status == Status::CONNECTING) m_status = Status::DISCONNECTED;
}

void ClanChat::HistoryRefused(const Any& code) {
    if (TeamErrors::GetError(code) != TeamError::team_info_chatFailedNotInClan) return HistoryFailed();
    Disconnect();
    EventS::SendEventImmidiately(EVENT_SOURCE, COVERED);  // what it has told over the game goes, too
    ClanState::Left(m_lobby);
    m_lobby->m_clanNotes->m_hasLostClan = true;
    LoadKick();
}

/// Who has removed the player, and why, if anybody has.
void ClanChat::LoadKick() {
    const auto loaded = [this](HttpC* answer) {
        const Ref<PlayerData> now = Corbeline::AnswerOf<PlayerData>(answer);
        if (now && !IsRetired() && !Player().team) Player().kicked = now->kicked;
    };
    const auto failed = [] {};  // the next search for an opponent tells it, too
    PlayerData::GetFromServer({.ok = {this, loaded}, .fail = {this, failed}, .error = {this, failed}});
}

void ClanChat::TakeHistory(ChatHistory* history) {
    if (!history) return HistoryFailed();
    m_isLoading = false;
    const bool isFirst = m_status != Status::CONNECTED;
    const Entries before = std::exchange(m_entries, {});
    std::map<std::string, Ref<Entry>> known;
    for (const Ref<Entry>& entry : before)
        known.emplace(entry->GetId(), entry);
    for (size_t i = history->data.size(); i-- > 0;) {
        const Ref<Entry>& entry = history->data[i];
        const auto same = known.find(entry->GetId());
        if (same == known.end()) {
            Take(entry, !isFirst);
            if (m_clanId.empty()) return;  // the player was thrown out meanwhile
            continue;
        }
        m_entries.push_back(same->second);
        auto* request = dynamic_cast<FragmentRequest*>(same->second.Get());
        const auto* now = dynamic_cast<const FragmentRequest*>(entry.Get());
        if (!request || !now) continue;
        request->donationsLeft = std::min(request->donationsLeft, now->donationsLeft);
        request->UpdateDonors(now->donors);
        if (FragmentRequestDataObject* own = OwnRequest(now->GetId())) own->UpdateDonors(now->donors);
    }
    for (const Ref<Entry>& entry : before) {
        const bool isUnderWay = entry->id.empty() && entry->_id == ObjectId();
        if (isUnderWay) m_entries.push_back(entry);
    }
    m_status = Status::CONNECTED;
    AskWhoTheyAre();
    ForgetOldEntries();
}

void ClanChat::LoadClan() {
    ViewOwnClanInfoState::Load(&Player(), {this, [this] { ++m_peopleKnown; }});
}

/// What others gave while nothing was heard is in the player's resources.
void ClanChat::LoadGifts() {
    const auto loaded = [this](HttpC* answer) {
        if (IsRetired()) return;  // the game starts anew
        const Ref<PlayerData> now = Corbeline::AnswerOf<PlayerData>(answer);
        if (now && now->resources && now->resources->epochMs > Player().resources->epochMs)
            m_lobby->m_inventory->SetNewResources(now->resources);
    };
    const auto failed = [] {};
    PlayerData::GetFromServer(
        Holding({.ok = {this, loaded}, .fail = {this, failed}, .error = {this, failed}}));
}

void ClanChat::LoadRaid() {
    const auto* config = GameConfig::m_raidConfig.Get();
    if (!config || Player().rank < config->pveFeatureUnlockRank) return;
    const auto loaded = [this](HttpC* answer) {
        const Ref<RaidData> now = Corbeline::AnswerOf<RaidData>(answer);
        if (IsRetired() || !now || !now->teamRaid) return;
        const RaidData* known = Player().raidData;
        if (known && known->teamRaid && known->teamRaid->_id == now->teamRaid->_id)
            return known->teamRaid->UpdateData(*now->teamRaid);
        if (!now->MayReplace(Player().activeRaid)) return;
        Player().activeRaid = now->activeRaid;
        Player().raidData = now;
    };
    const auto failed = [] {};
    RaidData::CurrentRaid(Holding({.ok = {this, loaded}, .fail = {this, failed}, .error = {this, failed}}));
}

// --- What is heard

void ClanChat::RealtimeStreamUpdate(const std::string& json) {
    const Ref<ChatEventDataObject> event = Corbeline::DataObject::FromJSON<ChatEventDataObject>(json);
    if (event && m_status != Status::DISCONNECTED) m_queue.push_back(event);
    Hear();
}

RequestCallbacks ClanChat::Holding(RequestCallbacks callbacks) {
    // The callbacks hold it, so it is gone when none of them can be called any more.
    const Ref<Object> hold = New<Object>();
    m_holds.emplace_back(hold);
    callbacks.ok = {this, [hold, ok = callbacks.ok](HttpC* answer) {
                        if (ok) ok(answer);
                    }};
    return callbacks;
}

bool ClanChat::IsHeld() {
    std::erase_if(m_holds, [](const Handle<Object>& hold) { return !hold; });
    return m_isLoading || m_status != Status::CONNECTED || !m_holds.empty();
}

void ClanChat::Hear() {
    while (!m_queue.empty() && !IsHeld()) {
        const Ref<ChatEventDataObject> event = m_queue.front();
        m_queue.pop_front();
        Hear(event);
    }
}

void ClanChat::Hear(ChatEventDataObject* event) {
    auto* entry = dynamic_cast<Entry*>(event);
    if (entry && Find(entry->GetId())) return;
    EventS::SendEventImmidiately(EVENT_SOURCE, HAPPENED, event);
    if (!entry) return Apply(event);
    Take(entry, true);
    AskWhoTheyAre();
    ForgetOldEntries();
}

// --- Entries

ClanChat::Entry* ClanChat::Find(std::string_view id) const {
    for (size_t i = m_entries.size(); i-- > 0;)
        if (m_entries[i]->GetId() == id) return m_entries[i];
    return nullptr;
}

FragmentRequest* ClanChat::GetFragmentRequest(std::string_view id) const {
    return dynamic_cast<FragmentRequest*>(Find(id));
}

void ClanChat::Remove(Entry* entry) {
    std::erase(m_entries, Ref(entry));
}

void ClanChat::PutBack(Entry* entry) {
    if (m_status != Status::CONNECTED || std::ranges::count(m_entries, Ref(entry)) > 0) return;
    const auto later =
        std::ranges::find_if(m_entries, [at = entry->dt](const Entry* other) { return other->dt > at; });
    m_entries.insert(later, entry);
}

void ClanChat::Take(Entry* entry, bool isNews) {
    m_entries.emplace_back(entry);
    TeamDataObject* clan = Clan();
    if (const auto* message = dynamic_cast<const Message*>(entry)) {
        PlayerProfileData* sender = clan ? clan->FindMember(message->playerId) : nullptr;
        if (isNews && sender && entry->dt > sender->lastLogin) sender->lastLogin = entry->dt;
        Meet(message->playerId);
    } else if (const auto* apply = dynamic_cast<const Data::Apply*>(entry)) {
        Meet(apply->playerId);
    } else if (const auto* answer = dynamic_cast<const ApplicationAnswer*>(entry)) {
        RemoveApplication(answer->applicationId);
        if (dynamic_cast<const ApplicationAccepted*>(entry)) Welcome(answer->applierId);
    } else if (isNews && dynamic_cast<const Data::RaidStart*>(entry)) {
        LoadRaid();
    } else if (const auto* result = dynamic_cast<const RaidResult*>(entry); result && isNews) {
        // It is told again when somebody's last battle has changed it.
        std::erase_if(m_entries, [result](const Ref<Entry>& other) {
            const auto* earlier = dynamic_cast<const RaidResult*>(other.Get());
            return earlier && earlier != result && earlier->teamRaidId == result->teamRaidId;
        });
        const int before = result->raidScoreBefore.value_or(clan ? clan->raidScore : 0);
        if (clan) clan->raidScore = std::max(0, before + result->raidScoreDelta);
        const RaidData* raid = Player().raidData;
        if (raid && raid->teamRaid && raid->teamRaid->_id.Text() == result->teamRaidId)
            raid->teamRaid->bossDefeatedTimeStamp = entry->dt;
    } else {
        TakeMemberChange(entry, isNews);
    }
}

void ClanChat::TakeMemberChange(Entry* entry, bool isNews) {
    TeamDataObject* clan = Clan();
    const auto setRole = [&](const std::string& player, TeamRole role) {
        PlayerProfileData* member = clan ? clan->FindMember(player) : nullptr;
        if (isNews && member && member->team) member->team->role = role;
        if (isNews && player == Player().playerId && Player().team) Player().team->role = role;
        m_peopleKnown += isNews;
    };
    if (const auto* kick = dynamic_cast<const Kicked*>(entry)) {
        TakeKick(*kick, isNews);
    } else if (const auto* change = dynamic_cast<const LeadershipChange*>(entry)) {
        setRole(change->operatorId, TeamRole::CoLeader);
        setRole(change->playerId, TeamRole::Leader);
    } else if (const auto* promoted = dynamic_cast<const Promoted*>(entry)) {
        setRole(promoted->playerId, promoted->newRole);
    } else if (const auto* demoted = dynamic_cast<const Demoted*>(entry)) {
        setRole(demoted->playerId, demoted->newRole);
    } else if (const auto* leave = dynamic_cast<const Leave*>(entry)) {
        if (isNews && leave->playerId == Player().playerId) {
            // Maybe on another device.
            if (IsGoneElseReload(*leave)) {
                Disconnect();
                ClanState::Left(m_lobby);
            }
            return;
        }
        if (PlayerProfileData* member = isNews && clan ? clan->FindMember(leave->playerId) : nullptr) {
            member->team = nullptr;
            m_strangers.Set(leave->playerId, member);
            clan->RemovePlayerFromTeam(leave->playerId);
        }
        Farewell(leave->playerId);
    } else if (const auto* join = dynamic_cast<const Join*>(entry)) {
        Welcome(join->playerId);
    } else if (const auto* invited = dynamic_cast<const InvitationAccepted*>(entry)) {
        Welcome(invited->playerId);
    } else {
        return;
    }
    m_haveMembersChanged |= isNews;
}

/// Whether the player's time in the clan has ended with that. If they are in it, the chat is loaded anew.
bool ClanChat::IsGoneElseReload(const Entry& end) {
    const Data::TeamMembership* own = Player().team;
    if (!own) return false;
    if (end.dt >= own->joinDate) return true;
    // They have come back since then, or the clock has gone back: the server knows.
    m_nextTry = ServerTime::EpochSeconds();
    return false;
}

void ClanChat::TakeKick(const Kicked& kick, bool isNews) {
    if (!isNews) return Meet(kick.playerId);
    TeamDataObject* clan = Clan();
    PlayerData& player = Player();
    if (kick.playerId != player.playerId) {
        if (clan && !clan->members.IsNull()) clan->RemovePlayerFromTeam(kick.playerId);
        return Farewell(kick.playerId);
    }
    if (!IsGoneElseReload(kick)) return;
    const Ref<ClanUpdateDataObject> news = New<ClanUpdateDataObject>();
    news->clanUpdate = true;
    news->kicked = New<KickReason>();
    news->kicked->teamId = player.team->teamId;
    if (clan) news->kicked->teamName = clan->name;
    news->kicked->kickerName = kick.operatorName;
    news->kicked->reason = kick.reason;
    m_lobby->m_clanNotes->ForgetMembers(m_clanId);
    Disconnect();
    player.UpdateClan(*news);
    EventS::SendEvent(UICPlayerBanner::EVENT_SOURCE, UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED);
}

void ClanChat::RemoveApplication(const std::string& id) {
    const auto found = std::ranges::find_if(m_entries, [&id](Entry* entry) {
        const auto* apply = dynamic_cast<const Data::Apply*>(entry);
        return apply && apply->applicationId == id;
    });
    if (found != m_entries.end()) Remove(*found);
}

void ClanChat::RemoveExpiredRequests() {
    const DonationConfig* rules = GameConfig::m_donationConfig;
    if (!rules) return;
    const DateTime oldest =
        ServerTime::UtcNow() - TimeSpan::FromSeconds(60.0 * rules->requestDurationMinutes);
    const Entries entries = m_entries;
    for (const Ref<Entry>& entry : entries)
        if (dynamic_cast<const FragmentRequest*>(entry.Get()) && entry->dt < oldest) Remove(entry);
}

/// Requests stay until they are over.
void ClanChat::ForgetOldEntries() {
    constexpr int64_t kMost = 200;
    const auto counts = [](const Entry* entry) { return !dynamic_cast<const FragmentRequest*>(entry); };
    int64_t tooMany = std::ranges::count_if(m_entries, counts) - kMost;
    const Entries entries = m_entries;
    for (size_t i = 0; i < entries.size() && tooMany > 0; ++i) {
        if (!counts(entries[i])) continue;
        Remove(entries[i]);
        --tooMany;
    }
}

// --- What the player has seen

bool ClanChat::IsOwn(const Entry& entry) const {
    const std::string& self = Player().playerId;
    const auto* message = dynamic_cast<const Message*>(&entry);
    const auto* request = dynamic_cast<const FragmentRequest*>(&entry);
    return (message && message->playerId == self) || (request && request->playerId == self);
}

int ClanChat::CountUnread() const {
    int count = 0;
    for (size_t i = m_entries.size(); i-- > 0 && m_entries[i]->dt > m_lastSeen;)
        count += !IsOwn(*m_entries[i]) && std::ranges::find(m_told, m_entries[i]) == m_told.end();
    return count;
}

void ClanChat::See(Entry* entry) {
    m_told.emplace_back(entry);
    if (CountUnread() == 0) RememberSeen(*entry);
}

void ClanChat::SeeEverything() {
    m_told.clear();
    if (!m_entries.empty()) RememberSeen(*m_entries.back());
}

/// Also for the next start.
void ClanChat::RememberSeen(const Entry& last) {
    if (last.dt <= m_lastSeen) return;
    m_lastSeen = last.dt;
    Settings::lastReceivedClanChatTimestamp = m_lastSeen;
}

// --- Writing

void ClanChat::SendMessage(const std::string& text, Delegate<void(const std::string&)> refused) {
    const Ref<Message> message = New<Message>();
    message->type = message->KindName();
    message->playerId = Player().playerId;
    message->name = Player().name;
    message->content = text;
    message->dt = ServerTime::UtcNow();
    m_entries.emplace_back(message);
    ForgetOldEntries();
    const auto sent = [this, message](HttpC* answer) {
        const Ref<Message> stored = Corbeline::AnswerOf<Message>(answer);
        if (!stored) return;
        // The history may have brought it meanwhile.
        if (Find(stored->GetId())) return Remove(message);
        message->_id = stored->_id;
        message->id = stored->id;
    };
    const auto failed = [this, message, refused](const Any& code) {
        Remove(message);
        if (refused) refused(code.Get<std::string>());
    };
    ChatDataObject::SendMessage(text, Holding({.ok = {this, sent}, .error = {this, failed}}));
}

// --- Updates

void ClanChat::Apply(ChatEventDataObject* update) {
    TeamDataObject* clan = Clan();
    if (const auto* removal = dynamic_cast<const RemoveMessage*>(update)) {
        if (Entry* entry = Find(removal->GetId())) Remove(entry);
    } else if (const auto* rating = dynamic_cast<const PlayerMmrChange*>(update); rating && clan) {
        clan->mmr += rating->mmrChange;
        PlayerProfileData* member = clan->FindMember(rating->id);
        if (member && rating->id != Player().playerId) member->mmr += rating->mmrChange;
    } else if (const auto* raid = dynamic_cast<const RaidPlayerUpdate*>(update)) {
        Apply(*raid);
    } else if (const auto* request = dynamic_cast<const FragmentRequestUpdate*>(update)) {
        Apply(*request);
    } else if (dynamic_cast<const ClanChange*>(update) && update->id != Player().playerId) {
        LoadClan();
    }
}

void ClanChat::Apply(const RaidPlayerUpdate& update) {
    const RaidData* raid = Player().raidData;
    TeamRaidData* run = raid ? raid->teamRaid.Get() : nullptr;
    if (!run || update.playerId == Player().playerId || run->_id.Text() != update.id) return;
    TeamRaidData::ParticipationData* member = run->GetParticipationData(update.playerId);
    if (member && update.rationsUsed <= member->rationsUsed) return;
    run->UpdateParticipantData(update.playerId, update.rationsUsed, update.lifeDamage, update.damages);
    if (member) ++member->tries;
    // The answer to the player's own battle may be newer.
    run->healthPoolDamage = std::max(run->healthPoolDamage, update.healthPoolDamage);
}

void ClanChat::Apply(const FragmentRequestUpdate& update) {
    const Ref<FragmentRequest> request = GetFragmentRequest(update.GetId());
    const bool isOld = request && update.donationsLeft >= request->donationsLeft && update.donationsLeft != 0;
    if (!request || isOld) return;
    TeamDataObject* clan = Clan();
    const DonationConfig* rules = GameConfig::m_donationConfig;
    const int weight = rules ? rules->GetDonationWeightByUnitGroup(request->unitGroup) : 1;
    for (const auto& [player, donor] : update.donors) {
        const int value = weight * (donor->dons - request->GetDonationCount(player));
        if (value <= 0 || !clan) continue;
        clan->IncreaceSeasonDonationValue(value);
        PlayerProfileData* member = clan->FindMember(player);
        if (!member) continue;
        member->totalDonations += value;
        if (member->team) member->team->IncreaceSeasonDonationValue(value);
    }
    const int given = request->donationsLeft - std::min(update.donationsLeft, request->donationsLeft);
    request->donationsLeft -= given;
    request->UpdateDonors(update.donors);
    CreditOwnRequest(update, request->unitGroup, given);
    if (request->donationsLeft == 0 && !m_isOpen) Remove(request);
}

FragmentRequestDataObject* ClanChat::OwnRequest(std::string_view id) const {
    FragmentRequestDataObject* request = Player().fragmentRequest;
    return request && request->_id.Text() == id ? request : nullptr;
}

void ClanChat::CreditOwnRequest(const FragmentRequestUpdate& update, const std::string& unitGroup,
                                int count) {
    PlayerData& player = Player();
    FragmentRequestDataObject* request = OwnRequest(update.GetId());
    if (!request) return;
    request->UpdateDonors(update.donors);
    if (player.resources->epochMs >= update.epochMs) return;  // they are in it already
    player.resources->IncrementFragments(unitGroup, count);
    m_lobby->m_inventory->ResourcesSync();
}

// --- People

PlayerProfileData* ClanChat::GetProfile(std::string_view playerId) const {
    const TeamDataObject* clan = Clan();
    if (PlayerProfileData* member = clan ? clan->FindMember(playerId) : nullptr) {
        // The players' own name and portrait may have changed since the list came.
        if (playerId == Player().playerId) member->SetData(Player());
        return member;
    }
    const Ref<PlayerProfileData>* stranger = m_strangers.Find(playerId);
    return stranger ? stranger->Get() : nullptr;
}

void ClanChat::Meet(const std::string& player) {
    if (!player.empty() && !GetProfile(player) && m_asked.try_emplace(player, 0).second)
        m_unknown.push_back(player);
}

/// What is known of somebody who was here before is out of date.
void ClanChat::Welcome(const std::string& player) {
    m_strangers.Remove(player);
    Meet(player);
}

/// An answer that is still under way may call them a member, so it no longer counts.
void ClanChat::Farewell(const std::string& player) {
    m_asked.erase(player);
    Meet(player);
}

void ClanChat::AskWhoTheyAre() {
    if (m_unknown.empty()) return;
    const std::vector<std::string> asked = std::exchange(m_unknown, {});
    const int question = ++m_questions;
    for (const std::string& player : asked)
        m_asked[player] = question;
    const auto loaded = [this, clan = m_clanId, question](PlayerProfileList* list) {
        if (list && clan == m_clanId) {
            std::erase_if(list->data, [&](const Ref<PlayerProfileData>& profile) {
                const auto latest = m_asked.find(profile->playerId);
                return latest == m_asked.end() || latest->second != question;
            });
            TakeProfiles(list->data);
        }
        std::erase_if(m_asked, [question](const auto& asked) { return asked.second == question; });
    };
    PlayerProfileData::GetManyFromServer(asked, {this, loaded}, {this, [loaded] { loaded(nullptr); }});
}

void ClanChat::TakeProfiles(const std::vector<Ref<PlayerProfileData>>& profiles) {
    TeamDataObject* clan = Clan();
    for (const Ref<PlayerProfileData>& profile : profiles) {
        if (clan && profile->team && profile->team->teamId == clan->id.Value()) {
            if (!clan->members.IsNull()) clan->AddPlayerToTeam(profile);
            continue;
        }
        if (clan && clan->FindMember(profile->playerId)) clan->RemovePlayerFromTeam(profile->playerId);
        m_strangers.Set(profile->playerId, profile);
    }
    ++m_peopleKnown;
    m_haveMembersChanged = true;
}

/// Once for all that has happened in a frame: screens show them anew. Who was let into a clan while they did
/// something else doesn't know the others yet.
void ClanChat::TellOfMembers() {
    const TeamDataObject* clan = Clan();
    if (!std::exchange(m_haveMembersChanged, false) || !clan) return;
    if (clan->members.IsNull()) return LoadClan();
    const ClanNotes::Members members = clan->members;
    ViewOwnClanInfoState::TakeMembers(Player(), members);
}

}  // namespace Brindlemark
