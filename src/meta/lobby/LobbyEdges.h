#pragma once

#include <span>

#include "content/I18n.h"
#include "meta/lobby/EdgeButtons.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class ClanChatOverlay;
class LobbyBaseState;
class UIElixirResourceButton;

/// What stands along the edges of the lobby, over all that runs in it.
class UILobbyEdges final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UILobbyEdges)
    void Construct(LobbyBaseState* lobby, std::span<const EdgeButton> buttons);
    void Step() override;

    /// For the lobby whose screen between battles has tabs, and for the one with a menu for each mode.
    static std::span<const EdgeButton> BesideTabs();
    static std::span<const EdgeButton> OfBattleMenus();

    /// Of what is written there.
    const std::string m_locale = I18n::GetLocale();

  private:
    bool ElixirWorks() const;
    void AddElixir();

    Link<LobbyBaseState> m_lobby{Self()};
    Link<ClanChatOverlay> m_clanMessages{Self()};
    Handle<UIElixirResourceButton> m_elixir;
};

}  // namespace Brindlemark
