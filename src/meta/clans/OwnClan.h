#pragma once

#include "app/BmState.h"
#include "meta/clans/ClanNotes.h"

class UIComponent;

namespace Brindlemark {

class ClanInformationStateUI;

/// The tab with the player's own clan. The members stay up to date while it is open.
class ViewOwnClanInfoState final : public BmState {
  public:
    TYPE_NAME(ViewOwnClanInfoState)
    void Construct(const IBmState& shared, UIComponent* content);
    void Enter() override;
    void Execute() override;

    /// The newest word of the server about who is in the player's clan, whatever is open.
    static void TakeMembers(Data::PlayerData& player, const ClanNotes::Members& members);

  private:
    void ShowClan();
    void ShowMembers();
    void LoadMembers();
    void LoadClan();
    void AskWhetherToLeave();
    void Unlink() override;

    Ref<UIComponent> m_content;
    Handle<ClanInformationStateUI> m_view;
    bool m_isLoading = false;
    bool m_hasNews = false;  ///< that aren't shown yet
};

}  // namespace Brindlemark
