#pragma once

#include <vector>

#include "data/Clan.h"

namespace Brindlemark {

class Leaderboards;

/// What the lobby remembers of clans until the player logs in again.
class ClanNotes final : public Object {
  public:
    TYPE_NAME(ClanNotes)
    using Members = std::vector<Ref<Data::PlayerProfileData>>;
    ClanNotes();
    /// Those of the lobby that the player is in.
    static ClanNotes& Current();

    /// None for a clan whose members aren't known, or not any more.
    const Members* FindMembers(const std::string& clanId) const;
    void KeepMembers(const std::string& clanId, const Members& members, int seconds);
    void ForgetMembers(const std::string& clanId) { m_members.Remove(clanId); }

    /// The player waits for that clan's answer.
    bool HasApplied(std::string_view clanId) const;

    std::vector<Ref<Data::TeamApplicationDataObject>> m_applications;
    /// None until the player looks at one.
    Ref<Leaderboards> m_leaderboards;
    /// Which of them opens next: a row of the table in ClanLeaderboardState.cpp.
    int m_nextBoard = 0;
    /// The one that the player has begun to found.
    Ref<Data::TeamDataObject> m_draft;
    /// When to ask for the player's own clan and its members again, in seconds since 1970; 0 for now.
    int64_t m_nextMemberLoad = 0;
    /// In which members are shown: a row of the table in ClanInformationStateUI.cpp.
    int m_memberOrder = 0;
    /// The player was in a clan and isn't any more, which they haven't seen yet.
    bool m_hasLostClan = false;

  private:
    struct KnownMembers {
        Members members;
        int64_t until = 0;  ///< seconds since 1970, by the server's clock
    };
    OrderedMap<std::string, KnownMembers> m_members;
};

}  // namespace Brindlemark
