#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/DateTime.h"
#include "base/Object.h"

class Document;

namespace Corbeline {

enum class SettingOf { Device, Player };

/// One value of the settings. It reads and is assigned like a variable; each change is on the disk before the
/// assignment returns.
template <class T>
class Setting {
  public:
    using Absent = std::conditional_t<std::is_same_v<T, std::string>, std::string_view,
                                      std::conditional_t<std::is_same_v<T, Document>, std::nullptr_t, T>>;

    /// A player's setting is kept apart for each player of the device.
    constexpr Setting(std::string_view key, Absent absent = {}, SettingOf owner = SettingOf::Device)
        : m_key(key), m_absent(absent), m_owner(owner) {}

    T Get() const;
    operator T() const { return Get(); }
    bool operator==(const T& value) const { return Get() == value; }
    const Setting& operator=(const T& value) const;

  private:
    std::string Key() const;

    std::string_view m_key;
    Absent m_absent;
    SettingOf m_owner;
};

/// The setting that tells who plays: at each server it may be somebody else. Where nobody has played yet, it
/// is who played last.
class PlayerIdSetting {
  public:
    std::string Get() const;
    operator std::string() const { return Get(); }
    bool operator==(const std::string& id) const { return Get() == id; }
    const PlayerIdSetting& operator=(const std::string& id) const;
};

/// What the device remembers of its players and their wishes: one encrypted file, which is read on first use.
class Settings {
  public:
    static void Initialize();
    /// For when the file is lost or damaged: nothing else has the sessions that open the accounts.
    static void KeepCopy();
    static void Shutdown();

    /// Null when nothing is stored.
    static const Document& GetValue(std::string_view key);
    /// On the disk when it returns.
    static void SetValue(std::string_view key, Document value);

    /// As it calls itself, whatever its address is; "" until it has answered.
    static inline std::string server;

    // The player who signed in last
    static constexpr PlayerIdSetting playerId{};
    static constexpr Setting<std::string> lastPlayerId{"lastPlayerId"};  ///< at any server
    static constexpr Setting<std::string> playedAt{"server", {}, SettingOf::Player};
    /// Older games didn't note where an account was played.
    static bool MayBeHere(const std::string& player);
    /// This device has a session of the player's for this server.
    static bool HasSession(const std::string& player);
    static constexpr Setting<std::string> playerName{"playerName"};
    /// Each account that was played here keeps its own, so that the player can come back to it.
    static constexpr Setting<std::string> sessionId{"sessionId", {}, SettingOf::Player};
    /// As it may be shown to the server: none that another one gave, who could then play as its player.
    static std::string SessionOf(const std::string& player);
    static void SetSessionOf(const std::string& player, const std::string& session);
    /// Of a battle, until the server has answered: see `UnsentResult`.
    static constexpr Setting<Document> unsentResult{"unsentResult", {}, SettingOf::Player};
    static constexpr Setting<std::string> facebookId{"facebookId"};
    static constexpr Setting<std::string> facebookName{"facebookName"};
    static constexpr Setting<std::string> appleId{"appleId"};
    static constexpr Setting<DateTime> accountCreationDate{"accountCreationDate"};
    static constexpr Setting<std::string> persistentFunnelEvents{"persistentFunnelEvents"};
    static constexpr Setting<std::string> lastWebshopViewDate{"lastWebshopViewDate", {}, SettingOf::Player};
    static constexpr Setting<int> paymentTier{"paymentTier"};
    /// Percent of the items priced in ads that need one.
    static constexpr Setting<int> adProbability{"adProbability"};
    static constexpr Setting<int> winCount{"winStreak", 0, SettingOf::Player};
    static constexpr Setting<int> streakCount{"streakActive", 0, SettingOf::Player};

    // The device
    static constexpr Setting<std::string> language{"language"};
    static constexpr Setting<std::string> deviceToken{"deviceToken"};
    static constexpr Setting<bool> acceptNotifications{"acceptNotifications", true};
    /// The engine's preferences hold it too, for the boot splash.
    static constexpr Setting<bool> muteSound{"muteSound"};
    static constexpr Setting<bool> muteMusic{"muteMusic"};
    static constexpr Setting<bool> perfMode{"perfMode"};
    /// Whether anybody ever signed in here.
    static constexpr Setting<bool> hasExistingAccounts{"firstAccount"};
    static constexpr Setting<std::string> firstAbilititesABTestId{"firstAbilititesABTestId"};

    // Of this run only
    static inline bool devAccount = false;
    static inline bool isChinaUI = false;

    // Whether a shop item priced in ads needs one is rolled once for each of its periods. `serverTime` and
    // `resetTime` are milliseconds since 1970. Rolls are on the disk after SaveAdProbability().

    static void SetShowAdStatistics(const std::string& id, std::optional<int64_t> resetTime,
                                    int64_t serverTime);
    static void SaveAdProbability();
    /// True also for an item that was never rolled.
    static bool FindAdProbability(std::string_view id);
    static void ResetAdProbabilityTimer();
};

}  // namespace Corbeline

namespace Brindlemark {

class Settings : public Corbeline::Settings {
  public:
    template <class T>
    using Setting = Corbeline::Setting<T>;

    // What is new to the player
    static constexpr Setting<std::string> skinNotifications{"skinNotifications"};
    static constexpr Setting<std::string> oldUnitNotifications{"unitNotifications"};
    static constexpr Setting<std::string> unitFragmentNotifications{"unitFragmentNotifications"};
    static constexpr Setting<std::string> tomeNotifications{"tomeNotifications"};
    static constexpr Setting<std::string> slideNotifications{"slideNotifications"};
    static constexpr Setting<std::string> portraitNotifications{"portraitNotifications"};
    static constexpr Setting<std::string> titleNotifications{"titleNotifications"};
    static constexpr Setting<std::string> bannerNotifications{"bannerNotifications"};
    static constexpr Setting<std::string> seenShopItems{"seenShopItems"};
    static constexpr Setting<std::string> eventNotifications{"eventNotifications"};
    static constexpr Setting<std::string> huntNotifications{"huntNotifications"};
    static constexpr Setting<std::string> artifactNotifications{"artifactNotifications"};
    static constexpr Setting<std::string> elixirNotifications{"elixirNotifications"};
    /// Empties all of the above, and begins to count battles with abilities anew.
    static void ResetAllNotifications();

    static constexpr Setting<std::string> autoClaimedRewardsForSeason{
        "autoClaimedRewardsForSeason", {}, Corbeline::SettingOf::Player};
    static constexpr Setting<std::string> requestForReviewData{"requestForReviewData"};
    static constexpr Setting<int16_t> currentUsedInventorySortingIndex{"currentUsedInventorySortingIndex"};
    static constexpr Setting<int16_t> currentLevelIndex{"currentLevelIndex"};
    static constexpr Setting<int16_t> currentPVELevelIndex{"currentPVELevelIndex", 0,
                                                           Corbeline::SettingOf::Player};
    static constexpr Setting<bool> showClanChatOverlay{"showClanChatOverlay", true};
    static constexpr Setting<bool> hasSeenNonOwnedCommonArtifactFloater{
        "hasSeenNonOwnedCommonArtifactFloater"};
    static constexpr Setting<bool> hasSeenNonOwnedRareArtifactFloater{"hasSeenNonOwnedRareArtifactFloater"};
    static constexpr Setting<bool> hasSeenNonOwnedMythicArtifactFloater{
        "hasSeenNonOwnedMythicArtifactFloater"};
    static constexpr Setting<DateTime> lastReceivedClanChatTimestamp{
        "lastReceivedClanChatTimestamp", {}, Corbeline::SettingOf::Player};
    static constexpr Setting<DateTime> LastTimeInvitationViewWasOpened{
        "LastTimeInvitationViewWasOpened", {}, Corbeline::SettingOf::Player};

    /// Battles in a row with the ability panel active, in this run.
    static inline int playedMatchesWithAbilities = 0;

    /// What the player has seen of a raid, as JSON.
    static constexpr Setting<std::string> lastSeenPvERaidStatus{
        "lastSeenPvERaidStatus", {}, Corbeline::SettingOf::Player};
    static constexpr Setting<std::string> lastSeenGlobalRaidStatus{
        "lastSeenGlobalRaidStatus", {}, Corbeline::SettingOf::Player};
    static std::set<std::string> GetSeenRaidBosses();
    static void SetSeenRaidBosses(const std::set<std::string>& bosses);

    /// The tier that the player's artifact had when they last looked at it; -1 when nothing is new.
    static int HasUnseenArtifactTierUp(std::string_view artifactId);
    /// An artifact that is listed already keeps its tier.
    static void AddUnseenArtifactTierUp(std::string_view artifactId, int tier);
    static void RemoveUnseenArtifactTierUp(std::string_view artifactId);
};

}  // namespace Brindlemark
