#pragma once

#include "base/EnumNames.h"
#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark {

namespace Data {

using Corbeline::DataObject;

class LevelMeta;
class PlayerProfileData;
class RaidData;

/// Where the server sends what can't wait.
class RealtimeConfig : public DataObject {
  public:
    RECORD(RealtimeConfig)
    std::string messagingToken;
    std::string messagingUrl;
    std::string userChannel;  ///< empty for none
};

/// A new one, for when the last one ends.
class MessagingToken : public DataObject {
  public:
    RECORD(MessagingToken)
    static HttpC* GetMessagingToken(Corbeline::RecordCallback<MessagingToken> okCallback);

    std::string messagingToken;
};

/// A message to one player.
class UserChannelMessage : public DataObject {
  public:
    RECORD(UserChannelMessage)
    enum class MessageType {
        exhibitionBattlePvp,
        exhibitionBattleRaid,
        questSystemUpdate,
        clanNews = 4,  // nothing was ever 3
    };
    /// Of the class that the field "type" tells by number or name.
    static UserChannelMessage* ForDocument(const BsonReader& document);

    MessageType type = MessageType::exhibitionBattlePvp;
};
ENUM_NAMES(UserChannelMessage::MessageType, exhibitionBattlePvp, exhibitionBattleRaid, questSystemUpdate,
           clanNews)

/// Progress in a quest or achievement.
class QuestRealTimeUpdatePackage : public UserChannelMessage {
  public:
    RECORD(QuestRealTimeUpdatePackage)
    std::string questType;  ///< "achievement", or anything else for a quest
    std::string quest;
    int currentAmount = 0;
    DateTime ts;  ///< when it was made
};

/// A clan has invited the player or let them in: it is time to ask for it.
class ClanNews : public UserChannelMessage {
  public:
    TYPE_NAME(ClanNews)
    ClanNews() { type = MessageType::clanNews; }
};

}  // namespace Data

/// One side of a battle that the player watches.
class OpponentData : public Corbeline::DataObject {
  public:
    RECORD(OpponentData)
    /// Both are there.
    bool IsWhole() const { return profile && level; }

    Ref<Data::PlayerProfileData> profile;
    Ref<Data::LevelMeta> level;
};

/// Invites the player to watch a battle.
class ExhibitionBattleDataObject : public Data::UserChannelMessage {
  public:
    RECORD(ExhibitionBattleDataObject)
    using Callback = Corbeline::RecordCallback<ExhibitionBattleDataObject>;
    /// The armies with which two players fight now.
    static HttpC* GetExhibitionBattle(std::string_view left, std::string_view right, Callback ok,
                                      Corbeline::ErrorCallback error = {});
    /// Those in the slots.
    static HttpC* GetExhibitionBattleWithArmySlots(std::string_view left, int leftSlot,
                                                   std::string_view right, int rightSlot, Callback ok,
                                                   Corbeline::ErrorCallback error = {});

    Ref<OpponentData> left;
    Ref<OpponentData> right;
};

/// Whom the player has asked for a friendly match.
class FriendlyMatchRequestResponse : public Corbeline::DataObject {
  public:
    RECORD(FriendlyMatchRequestResponse)
    Ref<OpponentData> opponent;
};

class FriendlyMatchServerRequests {
  public:
    /// The answer is a FriendlyMatchRequestResponse.
    static HttpC* RequestAFriendlyMatchFromServer(std::string_view opponentId,
                                                  const Corbeline::RequestCallbacks& callbacks);
};

/// Invites the player to watch a battle against a raid boss.
class ExhibitionRaidBattleDataObject : public Data::UserChannelMessage {
  public:
    RECORD(ExhibitionRaidBattleDataObject)
    using Callback = Corbeline::RecordCallback<ExhibitionRaidBattleDataObject>;
    /// Of somebody of the clan, with the army in that slot.
    static HttpC* GetExhibitionRaidBattle(std::string_view playerId, std::string_view raidArmySlot,
                                          std::string_view encounterId, Callback ok,
                                          Corbeline::ErrorCallback error = {});

    Ref<OpponentData> opponent;
    Ref<Data::RaidData> raidData;
    int starRating = 0;
};

}  // namespace Brindlemark
