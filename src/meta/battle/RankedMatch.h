#pragma once

class HttpC;

namespace Brindlemark {

class BattleState;

namespace Data {
class MatchStartDataObject;
}

/// What only battles for the player's rating do: they find an opponent of about that rating, tell the server
/// how the fight ended, and take over what it has brought, such as ranks, keys and gold. Other kinds of
/// battles have steps of their own in its place. It keeps nothing itself.
class RankedMatch {
  public:
    explicit RankedMatch(BattleState& battle) : m_battle(battle) {}

    void Search();
    void TakeOpponent(HttpC* c);
    void SendResult();
    void TakeResult(HttpC* c);

  private:
    void ShowFoundOffer(const Data::MatchStartDataObject& found);
    /// New ranks open events, offers and battlefields.
    void CheckRankupProgress(int newRating);
    void CheckLeagueRankupProgress(int newRating);
    void UpdatePlayerData();
    void CountKeys();

    BattleState& m_battle;
};

}  // namespace Brindlemark
