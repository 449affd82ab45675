#include "data/Account.h"

#include "data/Members.h"
#include "data/Shop.h"
#include "engine/Platform.h"
#include "framework/FileTools.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(SegmentDataObject, DataObject, paymentTier, adProbability)
RECORD_MEMBERS(UISwitchingConfig, DataObject, forceSwitchToNew, allowSwitching)

}  // namespace Brindlemark::Data

namespace Corbeline {

RECORD_MEMBERS(ClientInfoModel, DataObject, deviceId, platform, manufacturer, deviceType, deviceModel,
               isSdClient)
RECORD_MEMBERS(AbTestDataObject, DataObject, analyticsId, groupId)
RECORD_MEMBERS(LoginData, DataObject, playerId, name, sessionId, locale, clientVersion, background, localTime,
               clientInfo, abTests)
RECORD_MEMBERS(PlayerInventoryItem, DataObject, name, category, rarity, amount, rank, upgradeLevel)
RECORD_MEMBERS(PlayerResources, DataObject, coins, gems, items)
RECORD_MEMBERS(SocialIds, DataObject, facebookId, googleId, appleId)
RECORD_MEMBERS(MessageData, DataObject, id, recipient, sender, context, title, message, icon, hasRead, hasFav)
RECORD_MEMBERS(PlayerData, LoginData, active, lastLogin, resources, socialIds, mmr, leaderBoardPos, messages,
               tag, ad, wins, losses, winStreak, bestWinStreak, spinWinRatio, uiSwitchingConfig, uiState,
               dataGatheringAccepted, webshopNotifications)
RECORD_MEMBERS(PlayerProfileData, PlayerData, Property<&PlayerProfileData::GetSessionId>("sessionId"))
RECORD_MEMBERS(SocialConnectData, DataObject, network, networkUserId, actionRequired, existingUserId,
               resolveAction, existingUser)
RECORD_MEMBERS(PushTokenData, DataObject, token, oldToken)
RECORD_MEMBERS(BackupData, DataObject, playerId, name, sessionId, locale, lastLogin)
RECORD_MEMBERS(BackupProfileData, PlayerData, NotWritten(isLoading),
               Property<&BackupProfileData::GetSessionId>("sessionId"))

ClientInfoModel::ClientInfoModel()
    : platform(Engine::Platform::Info().platform),
      manufacturer(DeviceInfo::GetManufacturer()),
      deviceType(DeviceInfo::GetDeviceType()),
      deviceModel(Engine::Platform::Info().model),
      isSdClient(Engine::Platform::Info().IsLowEnd()) {}

LoginData* PlayerData::ToLoginData() const {
    auto* login = New<LoginData>();
    login->playerId = playerId;
    login->name = name;
    login->sessionId = sessionId;
    login->locale = locale;
    login->clientVersion = clientVersion;
    login->background = background;
    login->localTime = DateTime::Now();
    login->clientInfo = New<ClientInfoModel>();
    return login;
}

BackupData::BackupData(const PlayerData& player)
    : playerId(player.playerId), name(player.name), locale(player.locale), lastLogin(player.lastLogin) {}

BackupProfileData::BackupProfileData(const BackupData& data) {
    playerId = data.playerId;
    name = data.name;
    locale = data.locale;
    lastLogin = data.lastLogin;
}

}  // namespace Corbeline
