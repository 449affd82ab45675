#pragma once

#include "meta/lobby/LobbyBaseState.h"

namespace Brindlemark {

/// The lobby that begins with a home screen. Behind it are a map of all kinds of battles, a menu for each of
/// them, and the shop: one of these runs at a time.
class ChinaLobbyState final : public LobbyBaseState {
  public:
    TYPE_NAME(ChinaLobbyState)
    void Construct(Data::PlayerData* playerData, const Armies& levels, const Armies& eventLevels);
    void ShowHome(GameMode mode) override;
    void Open(const LobbyPlace& wanted) override;
    /// The same from a screen that the player closes, which has a sound of its own.
    void GoBack(const LobbyPlace& wanted);

    /// Those of a screen without an army, while one is open.
    UIComponent* Find(LobbyControl control) const override;
    UIMenuComponents* Components() const override;
    UIComponent* Overlay() const override;
    bool HasSideScreen(std::string_view action) const override;

  private:
    Delegate<void()> ChangeTo(const LobbyPlace& place);
    BmState* MakeScreenAt(const LobbyPlace& place);
    std::span<const EdgeButton> Edges() const override;
    bool HasCommanders() const override { return true; }
    void ClearForBattle() override;
    std::string Talents() const;
    void ShowTalents();

    std::string m_shownTalents;
    LobbyPlace m_place;  ///< the last one but the shop, which leads back there
};

}  // namespace Brindlemark
