#pragma once

#include <string>

class State;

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
};

}  // namespace Corbeline

namespace Brindlemark {

class Metrics : public Corbeline::Metrics {
  public:
    static void Login(bool isAutoPlayActive, bool isSeasonPassActive, int playerRank);
    static void SetInGameLanguage(const std::string& language);
    static void SetABTestProperties(const std::string& analyticsId, const std::string& groupId,
                                    bool firstAccount);

    // --- What ranked battles bring.
    /// Only some numbers of victories are reported.
    static void SendBattlesWon(int wins);
    static void SendRankUp(int rank);
    static void SendLeagueUp(int league);
};

}  // namespace Brindlemark
