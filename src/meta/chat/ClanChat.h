#pragma once

#include <deque>
#include <map>

#include "data/Callbacks.h"
#include "data/ClanChat.h"

class HttpC;

namespace Centrifugo {
class CentrifugoWebsocketProtobuf;
class Subscription;
}  // namespace Centrifugo

namespace Brindlemark {

class ClanDonations;
class Lobby;

/// What was said and done in the player's clan, as it happens. It follows the player: who joins another clan
/// or leaves only changes their record. What members do changes the clan's record, too.
class ClanChat final : public Object {
  public:
    TYPE_NAME(ClanChat)
    using Entry = Data::ChatEntryDataObject;
    using Entries = std::vector<Ref<Entry>>;
    enum class Status { DISCONNECTED, CONNECTING, CONNECTED };

    /// Sent at once with what has just happened, before it shows in the entries.
    static constexpr const char *EVENT_SOURCE = "ClanChat", *HAPPENED = "happened";
    /// The clans' screen or a battle's result comes: what is told over the game has to go.
    static constexpr const char* COVERED = "covered";

    void Construct(Lobby* lobby, Centrifugo::CentrifugoWebsocketProtobuf* connection);
    /// Once per frame.
    void Step();
    void Disconnect();
    /// When the lobby ends.
    void Destroy();
    /// What couldn't be loaded is asked for again now, and not only in a while.
    void TryAgain();

    Status GetStatus() const { return m_status; }
    /// From the oldest.
    const Entries& GetEntries() const { return m_entries; }
    Entry* Find(std::string_view id) const;
    /// Open ones, and those that were filled while somebody looked.
    Data::FragmentRequest* GetFragmentRequest(std::string_view id) const;
    /// Of somebody who is in the clan, or was; none for who isn't known yet.
    Data::PlayerProfileData* GetProfile(std::string_view playerId) const;
    Data::PlayerData& Player() const;

    /// How many entries of others the player hasn't seen.
    int CountUnread() const;
    /// It was shown over the game; older ones still count.
    void See(Entry* entry);
    /// Whoever is in the clan's screen can look at everything.
    void SeeEverything();

    /// Lists the text at once. `refused` gets the reason when it had to be taken out again.
    void SendMessage(const std::string& text, Delegate<void(const std::string& reason)> refused);
    void Remove(Entry* entry);
    /// After it was taken out too early.
    void PutBack(Entry* entry);
    /// Callbacks for a request whose answer tells what the clan will hear as well: that waits until the
    /// request has ended, however it ends, so that nothing is counted twice.
    Corbeline::RequestCallbacks Holding(Corbeline::RequestCallbacks callbacks);

    /// A message of the live channel.
    void RealtimeStreamUpdate(const std::string& json);

    /// Rises when more is known of those who are named in the entries.
    int m_peopleKnown = 0;
    /// Somebody looks at the entries.
    bool m_isOpen = false;
    /// What the player has begun to write.
    std::string m_draft;
    Link<ClanDonations> m_donations{Self()};

  private:
    void Connect(const std::string& clan);
    void RememberSeen(const Entry& last);
    void LoadHistory();
    void TakeHistory(Data::ChatHistory* history);
    void HistoryFailed();
    void HistoryRefused(const Any& code);
    void LoadKick();
    void LoadGifts();
    void LoadRaid();
    void LoadClan();
    void SetOnline(const std::string& player, bool isOnline);

    bool IsHeld();
    void Hear();
    void Hear(Data::ChatEventDataObject* event);
    /// `isNews` when it changes the clan that the player knows.
    void Take(Entry* entry, bool isNews);
    void TakeMemberChange(Entry* entry, bool isNews);
    bool IsGoneElseReload(const Entry& end);
    void TakeKick(const Data::Kicked& kick, bool isNews);
    void Apply(Data::ChatEventDataObject* update);
    void Apply(const Data::FragmentRequestUpdate& update);
    void Apply(const Data::RaidPlayerUpdate& update);
    /// None when the player has asked for something else meanwhile.
    Data::FragmentRequestDataObject* OwnRequest(std::string_view id) const;
    void CreditOwnRequest(const Data::FragmentRequestUpdate& update, const std::string& unitGroup, int count);
    void RemoveApplication(const std::string& id);
    void RemoveExpiredRequests();
    void ForgetOldEntries();

    // Those who are named, but are no members that the game knows.
    void Meet(const std::string& player);
    void Welcome(const std::string& player);
    void Farewell(const std::string& player);
    void AskWhoTheyAre();
    void TakeProfiles(const std::vector<Ref<Data::PlayerProfileData>>& profiles);

    Data::TeamDataObject* Clan() const;
    bool IsOwn(const Entry& entry) const;
    void TellOfMembers();

    Link<Lobby> m_lobby{Self()};
    Link<Centrifugo::CentrifugoWebsocketProtobuf> m_connection{Self()};
    Link<Centrifugo::Subscription> m_channel{Self()};
    Link<Data::PlayerData> m_player{Self()};  // as of the last frame
    std::string m_clanId;

    Status m_status = Status::DISCONNECTED;
    Entries m_entries;
    std::deque<Ref<Data::ChatEventDataObject>> m_queue;  // what was heard and has to wait
    std::vector<Handle<Object>> m_holds;                 // requests for which it waits
    Handle<HttpC> m_historyRequest;
    bool m_isLoading = false, m_haveMembersChanged = false;
    DateTime m_lastSeen;
    std::vector<Ref<Entry>> m_told;
    // Seconds of the server's clock.
    int64_t m_nextTry = 0, m_lastCheck = 0;

    OrderedMap<std::string, Ref<Data::PlayerProfileData>> m_strangers;
    std::map<std::string, int> m_asked;  // by which question
    int m_questions = 0;
    std::vector<std::string> m_unknown;  // to be asked for
};

}  // namespace Brindlemark
