#pragma once

#include "common/BmState.h"
#include "meta/clans/ClanNotes.h"

class UIComponent;

namespace Brindlemark {

class ClanInformationStateUI;

/// The tab with the player's own clan, which stays up to date while it is open.
class ViewOwnClanInfoState final : public BmState {
  public:
    TYPE_NAME(ViewOwnClanInfoState)
    void Construct(const IBmState& shared, UIComponent* content);
    void Enter() override;
    void Execute() override;

    // The newest word of the server about the player's clan, whatever is open.
    /// All but its members.
    static void TakeClan(Data::PlayerData& player, Data::TeamDataObject* clan);
    static void TakeMembers(Data::PlayerData& player, const ClanNotes::Members& members);
    /// Asks for all of it.
    static void Load(Data::PlayerData* player, const Delegate<void()>& ended);

  private:
    void ShowClan();
    void ShowMembers();
    static void ShowNews();
    void LoadMembers();
    void AskWhetherToLeave();

    Link<UIComponent> m_content{Self()};
    Handle<ClanInformationStateUI> m_view;
    bool m_isLoading = false;
    bool m_hasNews = false;  ///< that aren't shown yet
};

}  // namespace Brindlemark
