#include "data/RealTime.h"

#include "data/Level.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Raid.h"

namespace Brindlemark::Data {

static bool ReadValue(const BsonReader& field, UserChannelMessage::MessageType& type) {
    const std::optional<std::string_view> name = field.AsText();
    const std::optional<UserChannelMessage::MessageType> named =
        ParseEnum<UserChannelMessage::MessageType>(name.value_or(""));
    if (named) type = *named;
    return named || Corbeline::ReadValue<UserChannelMessage::MessageType>(field, type);
}

UserChannelMessage* UserChannelMessage::ForDocument(const BsonReader& document) {
    BsonReader field = document;
    MessageType type{};
    if (!field.Find("type") || !ReadValue(field, type)) return nullptr;
    switch (type) {
        case MessageType::exhibitionBattlePvp:
            return New<ExhibitionBattleDataObject>();
        case MessageType::exhibitionBattleRaid:
            return New<ExhibitionRaidBattleDataObject>();
        case MessageType::questSystemUpdate:
            return New<QuestRealTimeUpdatePackage>();
    }
    return nullptr;
}

RECORD_MEMBERS(RealtimeConfig, DataObject, messagingToken, messagingUrl, userChannel)
RECORD_MEMBERS(UserChannelMessage, DataObject, type)
RECORD_MEMBERS(QuestRealTimeUpdatePackage, UserChannelMessage, questType, quest, currentAmount, ts)

}  // namespace Brindlemark::Data

namespace Brindlemark {

RECORD_MEMBERS(OpponentData, Corbeline::DataObject, profile, level)
RECORD_MEMBERS(ExhibitionBattleDataObject, Data::UserChannelMessage, left, right)
RECORD_MEMBERS(ExhibitionRaidBattleDataObject, Data::UserChannelMessage, opponent, raidData, starRating)

}  // namespace Brindlemark
