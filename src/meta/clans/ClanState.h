#pragma once

#include "common/Actions.h"
#include "common/BmState.h"

class HttpC;
class UIComponent;

namespace Corbeline {
class UIPopupTabs;
class UIRootContainer;
}  // namespace Corbeline

namespace Brindlemark {

namespace Data {
class RaidData;
class TeamDataObject;
}  // namespace Data

/// What the clans' screen shows, each in a tab of its own. Those of members and those of all others take
/// turns.
enum class ClanTab { Chat, Info, Recommendations, Create, Leaderboards, Search };

/// Clans and all that has to do with them, over whatever runs in the lobby. A battle beneath stands still.
class ClanState final : public BmState {
  public:
    TYPE_NAME(ClanState)
    static constexpr const char* ACTION_OPEN = Actions::ACTION_ENTER_CLAN_STATE;

    void Construct(const IBmState& shared);
    void Construct(const IBmState& shared, ClanTab tab);
    void Enter() override;
    void Exit() override;
    void Close();

    // The player's clan has changed by what they did: takes over what the server says of it. The clans'
    // screen opens anew, or closes, if it is open.

    static void Joined(BmState* screen, Data::TeamDataObject* clan, Data::RaidData* raidData,
                       ClanTab tab = ClanTab::Chat);
    static void Left(BmState* screen);
    /// Somebody may have let the player in. Games hear of that with the next opponent otherwise.
    static void FindOwnClan(BmState* screen);
    /// The same, and somebody may have invited them.
    static void LookForNews(BmState* screen);

  private:
    struct TabRow;
    static const TabRow kTabs[];

    bool IsShown(const TabRow& tab) const;
    void AddTab(const TabRow& tab);
    void OpenTab(const TabRow& tab, UIComponent* content);
    void TakeApplications(HttpC* answer);
    /// However that came about.
    void ClanChanged();
    void OpenAnew(ClanTab tab);
    void TellWhatHappened();

    ClanTab m_firstTab = ClanTab::Chat;
    bool m_isInClan = false;
    Link<Corbeline::UIRootContainer> m_ui{Self()};
    Handle<Corbeline::UIPopupTabs> m_tabs;
};

}  // namespace Brindlemark
