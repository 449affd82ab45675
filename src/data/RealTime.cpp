#include "data/RealTime.h"

#include "data/Level.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Raid.h"

using MessageType = Brindlemark::Data::UserChannelMessage::MessageType;

/// The server may also tell it by its name.
template <>
struct Corbeline::Value<MessageType> {
    static void Write(RecordWriter& writer, std::string_view name, MessageType type) {
        Value<int32_t>::Write(writer, name, static_cast<int32_t>(type));
    }
    static bool Read(const BsonReader& field, MessageType& type) {
        int32_t number = 0;
        if (const std::optional<MessageType> named = ParseEnum<MessageType>(field.AsText().value_or("")))
            number = static_cast<int32_t>(*named);
        else if (!Value<int32_t>::Read(field, number))
            return false;
        type = static_cast<MessageType>(number);
        return true;
    }
};

namespace Brindlemark::Data {

UserChannelMessage* UserChannelMessage::ForDocument(const BsonReader& document) {
    BsonReader field = document;
    MessageType type{};
    if (!field.Find("type") || !Corbeline::Value<MessageType>::Read(field, type)) return nullptr;
    switch (type) {
        case MessageType::exhibitionBattlePvp:
            return New<ExhibitionBattleDataObject>();
        case MessageType::exhibitionBattleRaid:
            return New<ExhibitionRaidBattleDataObject>();
        case MessageType::questSystemUpdate:
            return New<QuestRealTimeUpdatePackage>();
        case MessageType::clanNews:
            return New<ClanNews>();
    }
    return nullptr;
}

RECORD_MEMBERS(RealtimeConfig, DataObject, messagingToken, messagingUrl, userChannel)
RECORD_MEMBERS(MessagingToken, DataObject, messagingToken)
RECORD_MEMBERS(UserChannelMessage, DataObject, type)
RECORD_MEMBERS(QuestRealTimeUpdatePackage, UserChannelMessage, questType, quest, currentAmount, ts)

}  // namespace Brindlemark::Data

namespace Brindlemark {

RECORD_MEMBERS(OpponentData, Corbeline::DataObject, profile, level)
RECORD_MEMBERS(ExhibitionBattleDataObject, Data::UserChannelMessage, left, right)
RECORD_MEMBERS(FriendlyMatchRequestResponse, Corbeline::DataObject, opponent)
RECORD_MEMBERS(ExhibitionRaidBattleDataObject, Data::UserChannelMessage, opponent, raidData, starRating)

}  // namespace Brindlemark
