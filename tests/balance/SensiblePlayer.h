#pragma once

#include <string>
#include <vector>

#include "backend/core/SampleGame.h"
#include "backend/server/Service.h"
#include "data/Artifacts.h"

namespace Brindlemark {

/// Plays by the server's rules and without a screen, like somebody who has understood the game: claims all
/// that is free, fills the army, and trains the weakest of it first. The battles are the test's.
class SensiblePlayer {
  public:
    struct Squad {
        std::string id, group;
        int level = 1;
        std::vector<std::string> tomes;
    };
    enum class Result { Defeat, Draw, Victory };

    /// `folder` is where the server keeps its players; an empty one has a new one. All they have goes into so
    /// many squads at most.
    SensiblePlayer(Backend::SampleGame& game, int64_t now, const std::string& folder,
                   size_t mostSquads = SIZE_MAX);

    /// Claims, opens and buys what there is, and makes the army better with it.
    void LookAfterArmy();
    /// What the server has found: a ranked battle.
    Document FindOpponent();
    void Report(const Document& match, Result result, int enemiesKilled, int usedMana);

    int Rank() const { return m_self["rank"].AsInt32(); }
    int Rating() const { return m_self["mmr"].AsInt32(); }
    int Coins() const { return m_self["resources"]["coins"].AsInt32(); }
    int Gems() const { return m_self["resources"]["gems"].AsInt32(); }
    int Mana() const { return m_self["resources"]["mana"].AsInt32(); }
    double Level() const;  ///< of the army, on average
    double Tomes() const;  ///< that each squad of the army has on average

    int64_t m_now;  ///< in milliseconds since 1970
    std::vector<Squad> m_army;
    Backend::ArmyRows m_rows;  ///< the groups of the same, from the front to the back
    std::vector<Ref<Artifacts::ArtifactInventoryItem>> m_artifacts;
    int m_passes = 0;  ///< that were bought for gems

  private:
    Document Ask(const std::string& path, const Document& body = {});
    bool Try(const std::string& path);
    bool Buy(const std::string& item) { return Try("/v4/shop/purchase?itemId=" + item); }
    bool Change(Document operation);
    void Refresh();

    void Claim();
    void SpendGems();
    void ChooseArmy();
    bool Recruit();
    bool TrainWeakest();
    bool TrainNewSquad();
    bool BuyFragments();
    void LearnTomes();
    void CarryArtifacts();
    bool ImproveArtifacts();

    int Fragments(const std::string& group) const;
    int Squads(const std::string& group) const;
    int Price(const std::string& group, int level) const;
    int PriceInFragments(const std::string& group, int level) const;

    Backend::SampleGame& m_game;
    const size_t m_mostSquads;
    Backend::Service m_service;
    Document m_self;
    std::string m_session, m_error;
    int64_t m_asked = m_now;  ///< a number that no other request has
    int m_recruited = 0, m_power = 0, m_mostPower = 0;
};

}  // namespace Brindlemark
