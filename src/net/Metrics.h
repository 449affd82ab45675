#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/OrderedMap.h"

class State;
class WebShopDataObject;

namespace Engine {
struct AdImpression;
struct StoreTransaction;
}  // namespace Engine

namespace Corbeline {

/// Tells the analytics service who plays and what happens.
class Metrics {
  public:
    static void SetUserId(const std::string& id);
    static void SetInstallIdAndInstallDate();
    /// Begins a new session.
    static void SetSessionID();
    /// A step on the way into the game. Each is reported once while the program runs.
    static void SendLaunchEvent(const std::string& step);
    static void SendPauseEvent();
    static void SendResumeEvent();
    static void SendQuitEvent();

    /// For events that one place alone has.
    using Parameters = OrderedMap<std::string, std::string>;
    static void Report(const std::string& event, const Parameters& parameters = {});

    // --- Purchases for real money.
    /// How far a purchase has come: by its ids in the store, in the shop, and of its own. Whoever gives no
    /// reason reports a success.
    static void SendPurchaseStep(const char* step, const std::string& storeId, const std::string& shopId,
                                 const std::string& transactionId, const char* failure = nullptr);
    /// The store has taken the money. An earlier purchase was delivered before it was asked for.
    static void SendPaid(const Engine::StoreTransaction& transaction, const std::string& orderId,
                         bool isEarlier, bool isValid);
    static void SendWebShopPurchase(const WebShopDataObject& purchase);

    /// So that the attribution service notices when the game is removed.
    static void RegisterUninstallTracking(const std::string& pushToken);

    /// The fields of a JSON object as texts; none for anything else.
    static Parameters JsonParsedToDictionary(const std::string& json);
    /// Makes properties of the values that `defaults` names. It has those that are missing or empty.
    static void SetSpecifiedUserPropeties(const Parameters& values, const Parameters& defaults);

    /// What an advertisement has earned.
    static void SendAdImpression(const Engine::AdImpression& shown);
};

}  // namespace Corbeline

namespace Brindlemark {

enum class FtueMetricStep;

class Metrics : public Corbeline::Metrics {
  public:
    static void Login(bool isAutoPlayActive, bool isSeasonPassActive, int playerRank);
    static void SetAutoPlay(bool isActive);
    static void SetSeasonPass(bool isActive);
    static void SetInGameLanguage(const std::string& language);
    /// How far new players have come in the lessons.
    using FtueMetricStep = Brindlemark::FtueMetricStep;
    static void SendFTUEMetricEvent(FtueMetricStep step);
    static void SetABTestProperties(const std::string& analyticsId, const std::string& groupId,
                                    bool firstAccount);

    // --- What ranked battles bring.
    /// Only some numbers of victories are reported.
    static void SendBattlesWon(int wins);
    static void SendRankUp(int rank);
    static void SendLeagueUp(int league);

    /// A wave of a skirmish, won or lost. All numbers count from 1.
    static void SendSkirmishEventMatchWon(bool won, int day, int eventNumber, int wave, int playerRank,
                                          const std::string& matchId);

    /// The player has units of so many groups now. Only some numbers are reported.
    static void SendUnitsUnlocked(int groups);

    /// How far new players come, by the names that the funnel has for it.
    static void SendFTUEMetricEvent(std::string_view step);
    /// Of an achievement, by what the player had to do for it.
    static void SendQuestComplete(const std::string& logic);

    /// What components with SetAnalyticsParams() report by themselves, for touches of what is none.
    static void SendInteraction(const std::string& action, const std::string& screen, const std::string& name,
                                const std::string& type = "button");

    // --- What players look at and buy. Sources are "shop_offer", "popup_offer", "offer_carousel" and
    // "roll_offer", and for ads the screens that have them.
    static void SendOfferEvent(const char* event, const std::string& source, const std::string& offer);
    static void SendAdEvent(const char* event, const std::string& source);
    static void SendShopEvent(const char* event, const std::vector<std::string>& offers = {});
};

}  // namespace Brindlemark
