#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

class WebShopDataObject;

namespace Brindlemark::Data {

using Corbeline::DataObject;

/// How much the server expects a player to buy, and which ads to show them.
class SegmentDataObject : public DataObject {
  public:
    RECORD(SegmentDataObject)
    int paymentTier = 0;
    int adProbability = 0;  ///< percent
};

/// Which of the two lobby layouts a player sees.
class UISwitchingConfig : public DataObject {
  public:
    RECORD(UISwitchingConfig)
    bool forceSwitchToNew = false;
    bool allowSwitching = false;
};

}  // namespace Brindlemark::Data

namespace Corbeline {

class PlayerData;

/// The device that a player logs in with. A new record describes the running one.
class ClientInfoModel : public DataObject {
  public:
    RECORD(ClientInfoModel)
    ClientInfoModel();
    std::string deviceId;  ///< always empty: the device's identifier is a secret
    std::string platform;
    std::string manufacturer;
    std::string deviceType;  ///< "desktop", "phone" or "tablet"
    std::string deviceModel;
    bool isSdClient = false;  ///< a low-end device
};

/// The group that a player belongs to in a test of two variants.
class AbTestDataObject : public DataObject {
  public:
    RECORD(AbTestDataObject)
    std::string analyticsId;
    std::string groupId;
};

/// What a player logs in with.
class LoginData : public DataObject {
  public:
    RECORD(LoginData)
    /// Begins another account, also where the server would know whom an empty id means.
    static constexpr const char* NEW_PLAYER = "new";
    std::string playerId;
    std::string name;
    std::string sessionId;
    std::string locale;
    std::string clientVersion;
    bool background = false;  ///< the game returns from the background
    DateTime localTime;
    Ref<ClientInfoModel> clientInfo;
    Nullable<std::vector<Ref<AbTestDataObject>>> abTests;

    /// Logs in. The answer is the player's record, or the error "PROGRESS_LOST": what the server kept of the
    /// player is damaged, or doesn't open to them. The answer's text is the time of the last copy in
    /// milliseconds since 1970, or empty. The game's own server also has the error "PLAYER_UNKNOWN", with the
    /// ids of its accounts: the player has to choose one, or to begin another.
    HttpC* SendToServer(const RequestCallbacks& callbacks) const;
    /// Has the server take that copy. The player can log in then.
    HttpC* RestoreProgress(const RequestCallbacks& callbacks) const;
};

/// An item that a player has.
class PlayerInventoryItem : public DataObject {
  public:
    RECORD(PlayerInventoryItem)
    std::string name;
    std::string category;
    std::string rarity;
    int amount = 0;
    int rank = 0;
    int upgradeLevel = 0;

    HttpC* Upgrade(HttpCallback okCallback) const;
};

/// What a player has.
class PlayerResources : public DataObject {
  public:
    RECORD(PlayerResources)
    int coins = 0;
    int gems = 0;
    std::vector<Ref<PlayerInventoryItem>> items;
};

/// The accounts elsewhere that a player has linked.
class SocialIds : public DataObject {
  public:
    RECORD(SocialIds)
    std::string facebookId;
    std::string googleId;
    std::string appleId;
};

/// A message to a player.
class MessageData : public DataObject {
  public:
    RECORD(MessageData)
    NullableText id;
    NullableText recipient;
    NullableText sender;
    NullableText context;
    NullableText title;
    NullableText message;
    NullableText icon;
    bool hasRead = false;
    bool hasFav = false;

    /// Tells the server of `hasRead` and `hasFav`.
    HttpC* SetRead(const RequestCallbacks& callbacks) const;
};

/// What every game knows of its player.
class PlayerData : public LoginData {
  public:
    RECORD(PlayerData)
    bool active = false;
    DateTime lastLogin;
    Ref<PlayerResources> resources;
    Ref<SocialIds> socialIds;
    int mmr = 0;  ///< the rating
    int leaderBoardPos = 0;
    std::vector<Ref<MessageData>> messages;
    std::string tag;  ///< names the player to others
    Ref<Brindlemark::Data::SegmentDataObject> ad;
    int wins = 0;
    int losses = 0;
    int winStreak = 0;
    int bestWinStreak = 0;
    double spinWinRatio = 0;
    Ref<Brindlemark::Data::UISwitchingConfig> uiSwitchingConfig = New<Brindlemark::Data::UISwitchingConfig>();
    std::string uiState;  ///< the lobby layout that the server knows of: "na", "new" or "old"
    bool dataGatheringAccepted = false;
    std::vector<Ref<WebShopDataObject>> webshopNotifications;  ///< purchases to announce

    /// What this player logs in with here and now.
    LoginData* ToLoginData() const;

    // The answer is such a record.
    static HttpC* GetFromServer(const RequestCallbacks& callbacks);
    /// Saves the whole record.
    HttpC* SendToServer(const RequestCallbacks& callbacks) const;

    static HttpC* ChangeName(std::string_view name, const RequestCallbacks& callbacks);
    /// The player agrees to it that data is gathered.
    static HttpC* SendDataGathering(const RequestCallbacks& callbacks);
    static HttpC* UpgradeItem(std::string_view name, int currentUpgradeLevel,
                              const RequestCallbacks& callbacks);
};

/// What others see of a player. It never tells a session, and only the player's own record can be saved.
class PlayerProfileData : public PlayerData {
  public:
    RECORD(PlayerProfileData)
    std::string GetSessionId() const { return {}; }

    static HttpC* GetFromServer(std::string_view playerId, const RequestCallbacks& callbacks);
    HttpC* SendToServer(const RequestCallbacks& callbacks) const = delete;
};

/// Links an account elsewhere to the player, or tells that another player has it already.
class SocialConnectData : public DataObject {
  public:
    RECORD(SocialConnectData)
    NullableText network;  ///< "facebook"
    NullableText networkUserId;
    bool actionRequired = false;  ///< the player has to choose, or has chosen
    NullableText existingUserId;
    NullableText resolveAction;  ///< "disconnectExisting" or "switchToExisting"
    Ref<PlayerData> existingUser;

    /// The answer is such a record. It asks for an action when another player has the account already.
    HttpC* SendConnectToServer(const RequestCallbacks& callbacks) const;
    /// Tells what the player has chosen then.
    HttpC* SendResolveToServer(const RequestCallbacks& callbacks) const;
    HttpC* SendDisconnectToServer(const RequestCallbacks& callbacks) const;
};

/// The address for push notifications.
class PushTokenData : public DataObject {
  public:
    RECORD(PushTokenData)
    NullableText token;
    NullableText oldToken;  ///< the one that it replaces, if any

    HttpC* UpdateToken(const RequestCallbacks& callbacks) const;
    HttpC* RemoveToken(const RequestCallbacks& callbacks) const;
};

/// What the device remembers of an account, so that it is found again after a new installation.
class BackupData : public DataObject {
  public:
    RECORD(BackupData)
    BackupData() = default;
    explicit BackupData(const PlayerData& player);
    std::string playerId;
    std::string name;
    std::string sessionId;  ///< always empty: others can read backups
    std::string locale;
    DateTime lastLogin;
};

/// A remembered account as the player chooses among them. It never tells a session.
class BackupProfileData : public PlayerData {
  public:
    RECORD(BackupProfileData)
    BackupProfileData() = default;
    explicit BackupProfileData(const BackupData& data);
    bool isLoading = true;  ///< its details are yet to come from the server
    std::string GetSessionId() const { return {}; }
    /// The answer is such a record with the details, or the error "BACKUP_NOT_FOUND".
    HttpC* GetFromServer(const RequestCallbacks& callbacks) const;
};

}  // namespace Corbeline
