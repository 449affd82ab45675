#pragma once

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;

class AdWatchedResult;
class BasicResource;
class ClaimedGachaData;
class GachaSlotDataObject;
class PlayerResources;

/// The rules for the ads in the camp.
class AdConfigDataObject : public DataObject {
  public:
    RECORD(AdConfigDataObject)
    int adCampAdCartResetTimer = 0;  ///< seconds from a sequence's first ad until it starts anew
    int adCampAdCartMaxViews = 0;
    int adSpeedUpWagonTimer = 0;
    int adAutoSpinTokenAmount = 0;
};

/// What an ad gives.
class AdRewardDataObject : public DataObject {
  public:
    RECORD(AdRewardDataObject)
    std::string category;  ///< "resource" for a currency
    std::string name;      ///< empty for a chest
    int amount = 0;
    std::string gachaId;  ///< the chest
};

/// Ads with a reward for each, one after the other.
class AdSequenceDataObject : public DataObject {
  public:
    RECORD(AdSequenceDataObject)
    std::string name;
    // When the last and the first one were watched.
    DateTime lastActivity;
    DateTime firstActivity;
    int index = 0;  ///< of the next reward
    int intervalSeconds = 0;
    std::vector<Ref<AdRewardDataObject>> rewards;

    /// Made of `rewards` once.
    const std::vector<Ref<BasicResource>>& GetRewards();
    /// None when all were given.
    BasicResource* GetActiveReward();
    /// To be called before a watched ad is reported.
    void AdvanceIndex() { ++index; }

    // Seconds until the next ad may be watched, and until all begins anew; 0 or less for now. They are a
    // little longer than on the server, which must not refuse.
    int TimeLeft() const;
    int TimeLeftReset() const;

    /// The answer, an AdWatchedResult, tells what the ad gave. The camp's cart has the source "main_screen"
    /// and the type "rewarded_video".
    static HttpC* AdWatched(const Corbeline::RequestCallbacks& callbacks, std::string_view source,
                            std::string_view adType);
    static HttpC* ResetAdSequence(Corbeline::RecordCallback<AdSequenceDataObject> callback);

  private:
    std::vector<Ref<BasicResource>> m_lazyRewards;
};

/// What follows from an ad of the sequence.
class AdWatchedResult : public DataObject {
  public:
    RECORD(AdWatchedResult)
    bool ok = false;
    std::string message;
    Ref<AdSequenceDataObject> activeAdSequence;
    std::vector<Ref<AdRewardDataObject>> givenReward;
    Ref<PlayerResources> resources;

    /// Made of `givenReward` once.
    const std::vector<Ref<BasicResource>>& GetReward();

  private:
    std::vector<Ref<BasicResource>> m_lazyRewards;
};

}  // namespace Brindlemark::Data

/// What ads give beside the sequence: more gold in the camp, less time for a chest, more gold for a victory.
class AdPlacementDataObject : public Corbeline::DataObject {
  public:
    RECORD(AdPlacementDataObject)
    // Availabilities are ads in a day, cooldowns minutes.
    double goldCoinsMultiplier = 0;
    int goldCoinsDailyAvailability = 0;
    int goldCoinsCoolDownTimer = 0;
    int wagonHurryUpAdTimeReduction = 0;
    int wagonHurryUpMinimumTimeReduction = 0;
    int wagonHurryUpMaximumTimeReduction = 0;
    int wagonHurryUpDailyAvailability = 0;
    int wagonHurryUpCoolDownTimer = 0;
    double victoryRewardsMultiplier = 0;
    int victoryRewardsDailyAvailability = 0;
    int victoryRewardsCoolDownTimer = 0;
};

/// When a player last watched each of these ads, and how many on that day.
class PlayerAdPlacementConfig : public Corbeline::DataObject {
  public:
    RECORD(PlayerAdPlacementConfig)
    std::string playerId;
    DateTime lastCoinsClaimed;
    DateTime lastWagonHurryClaimed;
    DateTime lastVictoryClaimed;
    int coinsIndex = 0;
    int wagonHurryIndex = 0;
    int victoryIndex = 0;

    // How many seconds it takes until such an ad may be watched; 0 for now. There is one less in a day than
    // the rules name, and a pause after each. A new day counts anew.
    int SecondsToCoinsAd(const AdPlacementDataObject& rules);
    int SecondsToWagonHurryAd(const AdPlacementDataObject& rules);
    int SecondsToVictoryAd(const AdPlacementDataObject& rules);
};

namespace Brindlemark::Data {

/// What follows from an ad that shortens the time of a chest.
class AdGachaReduceTimeData : public DataObject {
  public:
    RECORD(AdGachaReduceTimeData)
    std::vector<Ref<ClaimedGachaData>> claimedGachas;  ///< when it has opened the chest
    Ref<PlayerResources> resources;                    ///< then, too
    Ref<GachaSlotDataObject> gachaSlot;
    Ref<PlayerAdPlacementConfig> playerAdPlacement;
};

/// What follows from an ad after a victory.
class AdResultResponseData : public DataObject {
  public:
    RECORD(AdResultResponseData)
    int goldGain = 0;
    Ref<PlayerAdPlacementConfig> playerAdPlacement;
};

}  // namespace Brindlemark::Data
