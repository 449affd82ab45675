#pragma once

#include "base/Object.h"
#include "common/BmState.h"
#include "common/ButtonSetup.h"

namespace Brindlemark {

class BattleState;
class ExhibitionBattleDataObject;
class Lobby;
struct SkirmishChallenge;

namespace Data {
class HuntContractDataObject;
class MatchStartDataAndAdditionalParameters;
class UserChannelMessage;
}  // namespace Data

/// The road into the battles that tabs begin themselves, without a flick, and from one into the next. Home
/// again leads Lobby::GoHome().
class ModeBattles final : public Object {
  public:
    TYPE_NAME(ModeBattles)
    /// What tabs ask for. The menu passes these on to the lobby.
    static constexpr const char *ACTION_NEXT_SAGA_BATTLE = "ACTION_NEXT_SAGA_BATTLE",
                                *ACTION_START_HUNT_BATTLE = "ACTION_START_HUNT_BATTLE",
                                *ACTION_START_SKIRMISH = "ACTION_START_SKIRMISH_FROM_POPUP";
    static constexpr const char* ALL_ACTIONS[] = {ACTION_NEXT_SAGA_BATTLE, ACTION_START_HUNT_BATTLE,
                                                  ACTION_START_SKIRMISH};

    explicit ModeBattles(Lobby* lobby);

    /// With another army, perhaps.
    void TrySagaAgain(Data::MatchStartDataAndAdditionalParameters* again);
    void BeginWave(const SkirmishChallenge& challenge);
    /// As long as the player lets battles go on, and can pay for them. Answers whether it does.
    bool HuntOn(Data::HuntContractDataObject* contract);

    /// That of great armies, for players who have never seen one.
    static bool IsFirstBattleDue();
    void ShowFirstBattle();

    // --- Battles that count for nothing.
    /// The first lessons are done, and the camp is open. Something may lie over it, such as the profile from
    /// which a friendly match begins.
    bool MayWatchBattles() const;
    /// Leaves whatever is open for a battle against the army that this player has now.
    void StartFriendlyMatch(const std::string& playerId);
    void Watch(ExhibitionBattleDataObject* battle);
    /// For later screens: with the armies that these two players have now.
    void Watch(const std::string& leftId, const std::string& rightId);
    /// For later screens: with the army that this player has in the slot.
    void WatchRaid(const std::string& playerId, const std::string& armySlot, const std::string& encounterId);
    /// The server invites the player to watch one. That waits until the lobby has nothing else to do; a newer
    /// invitation takes its place. The second lobby shows none.
    void Invite(Data::UserChannelMessage* invitation);
    /// Its invitations come at some hours of the week.
    static inline bool s_listensToServer = true;
    bool IsInvited() const;
    void FollowInvitation();
    /// Home, to the player's own army.
    void EndWatched();

  private:
    using Make = Delegate<BattleState*()>;
    template <class Battle, class... Args>
    Make MakerOf(Args... args);
    struct Roll {
        LobbyButtons buttons = {};  ///< that the edges keep until the battle is there
        bool muteGearSound = false;
        bool isForBoth = false;         ///< others' armies come on both sides
        bool countsForNothing = false;  ///< so the server needn't know with which army
    };
    /// The strip of battlefields rolls, and the battle comes with the next frame.
    void Begin(const Make& makeBattle, const Roll& roll);
    /// Out of another battle, which leaves nothing on the field.
    void BeginNext(const Make& makeBattle, const Roll& roll);
    static const Roll kSaga, kSkirmish, kHunt, kFriendly, kExhibition;

    Link<Lobby> m_lobby{Self()};
    Link<Data::UserChannelMessage> m_invitation{Self()};
};

}  // namespace Brindlemark
