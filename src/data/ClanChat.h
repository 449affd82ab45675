#pragma once

#include "data/Clan.h"
#include "data/Donations.h"

namespace Brindlemark::Data {

/// Something that happened in the chat of a clan.
class ChatEventDataObject : public DataObject {
  public:
    RECORD(ChatEventDataObject)
    /// Of the class that the field "type" names.
    static ChatEventDataObject* ForDocument(const BsonReader& document);
    /// What "type" is for such an event.
    std::string_view KindName() const;

    std::string id;  ///< of the event, or of what it changes
    ObjectId _id;    ///< counts without `id`
    std::string type;

    std::string GetId() const { return id.empty() ? _id.Text() : id; }
};

// Entries are shown in the order of their time.

class ChatEntryDataObject : public ChatEventDataObject {
  public:
    RECORD(ChatEntryDataObject)
    std::string ch;
    DateTime dt;
    bool active = false;
};

class Message : public ChatEntryDataObject {
  public:
    RECORD(Message)
    std::string playerId;
    std::string name;
    std::string content;
    bool censored = false;
};

class AdminMessage : public ChatEntryDataObject {
  public:
    RECORD(AdminMessage)
    std::string adminId;
    std::string name;
    std::string content;
};

/// A member came, left or made the clan.
class MemberEvent : public ChatEntryDataObject {
  public:
    RECORD(MemberEvent)
    std::string playerId;
    std::string name;
};

class ClanCreated : public MemberEvent {
  public:
    TYPE_NAME(ClanCreated)
};

class Leave : public MemberEvent {
  public:
    TYPE_NAME(Leave)
};

class Join : public MemberEvent {
  public:
    TYPE_NAME(Join)
};

/// A player asks to be let in.
class Apply : public ChatEntryDataObject {
  public:
    RECORD(Apply)
    std::string applicationId;
    std::string playerId;
    std::string name;
    std::string content;
    bool censored = false;
};

class ApplicationAnswer : public ChatEntryDataObject {
  public:
    RECORD(ApplicationAnswer)
    std::string applicationId;
    std::string applierId;
    std::string applierName;
    // Who answered, whichever way.
    std::string accepterId;
    std::string accepterName;
};

class ApplicationAccepted : public ApplicationAnswer {
  public:
    TYPE_NAME(ApplicationAccepted)
};

class ApplicationDeclined : public ApplicationAnswer {
  public:
    TYPE_NAME(ApplicationDeclined)
};

class InvitationAccepted : public ChatEntryDataObject {
  public:
    RECORD(InvitationAccepted)
    std::string invitationId;
    std::string playerId;
    std::string playerName;
    std::string inviterId;
    std::string inviterName;
};

/// What one member, the operator, did to another.
class MemberChange : public ChatEntryDataObject {
  public:
    RECORD(MemberChange)
    std::string playerId;
    std::string playerName;
    std::string operatorId;
    std::string operatorName;
};

class Promoted : public MemberChange {
  public:
    RECORD(Promoted)
    TeamRole newRole{};
};

class Demoted : public MemberChange {
  public:
    RECORD(Demoted)
    TeamRole newRole{};
};

class Kicked : public MemberChange {
  public:
    RECORD(Kicked)
    std::string reason;
};

/// The operator led the clan before.
class LeadershipChange : public MemberChange {
  public:
    TYPE_NAME(LeadershipChange)
};

/// A member asks for fragments.
class FragmentRequest : public ChatEntryDataObject {
  public:
    RECORD(FragmentRequest)
    std::string playerId;
    std::string playerName;
    std::string unitGroup;
    int donationsLeft = 0;
    int maxDonations = 0;
    Donors donors;

    int GetDonationCount() const { return maxDonations - donationsLeft; }
    int GetDonationCount(std::string_view playerId) const;
    void UpdateDonors(const Donors& news);
};

class RaidResult : public ChatEntryDataObject {
  public:
    RECORD(RaidResult)
    class TopDamager : public DataObject {
      public:
        RECORD(TopDamager)
        std::string playerId;
        std::string name;
        int lifeDamage = 0;
        double damage = 0;
    };

    std::string teamRaidId;
    std::string raidName;
    std::string portrait;
    int starRating = 0;
    int raidScoreDelta = 0;
    std::optional<int> raidScoreBefore;
    Ref<TopDamager> topDamager;
};

class RaidStart : public ChatEntryDataObject {
  public:
    RECORD(RaidStart)
    std::string teamRaidId;
    std::string raidName;
    std::string portrait;
    int starRating = 0;
};

// Updates change what is there already.

class ChatUpdateDataObject : public ChatEventDataObject {};

/// The rating of the member `id` has changed.
class PlayerMmrChange : public ChatUpdateDataObject {
  public:
    RECORD(PlayerMmrChange)
    int mmrChange = 0;
};

/// A member has fought in the raid `id`.
class RaidPlayerUpdate : public ChatUpdateDataObject {
  public:
    RECORD(RaidPlayerUpdate)
    std::string playerId;
    int64_t damage = 0;
    std::vector<int64_t> damages;
    int64_t battleDamage = 0;
    int lifeDamage = 0;
    int rationsUsed = 0;
    int healthPoolDamage = 0;
};

/// The entry `id` is gone.
class RemoveMessage : public ChatUpdateDataObject {
  public:
    TYPE_NAME(RemoveMessage)
};

/// The clan or its member `id` has another name, look or description: it is time to ask for them.
class ClanChange : public ChatUpdateDataObject {
  public:
    TYPE_NAME(ClanChange)
};

/// Somebody gave something for the request `id`.
class FragmentRequestUpdate : public ChatUpdateDataObject {
  public:
    RECORD(FragmentRequestUpdate)
    int64_t epochMs = 0;
    Donors donors;
    int donationsLeft = 0;
};

/// What was said in the clan, the newest first.
class ChatHistory : public DataObject {
  public:
    RECORD(ChatHistory)
    std::vector<Ref<ChatEntryDataObject>> data;
};

/// Asks for the chat of the player's clan.
struct ChatDataObject {
    using HistoryCallback = Corbeline::RecordCallback<ChatHistory>;
    static HttpC* GetMessages(HistoryCallback ok, Corbeline::HttpCallback failure,
                              Corbeline::ErrorCallback error);
    static HttpC* GetMessagesSince(const DateTime& since, HistoryCallback ok, Corbeline::HttpCallback failure,
                                   Corbeline::ErrorCallback error);
    /// The answer is the new entry.
    static HttpC* SendMessage(std::string_view message, const RequestCallbacks& callbacks);
};

}  // namespace Brindlemark::Data
