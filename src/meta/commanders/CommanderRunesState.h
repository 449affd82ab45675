#pragma once

#include "common/BmState.h"

class CommanderSlotConfig;
class HttpC;

namespace Brindlemark {

class ItemPlaces;
class UICommanderRunes;

/// The runes of a commander: players drag them from their list to where the commander wears them, or to the
/// anvil, where several make one of the next kind.
class CommanderRunesState final : public BmState {
  public:
    TYPE_NAME(CommanderRunesState)
    static constexpr const char *ACTION_CRAFT = "CRAFT_RUNE", *ACTION_COUNT = "CRAFT_RUNES_COUNT",
                                *ACTION_REMOVE = "ACTION_REMOVE_RUNE_BUTTON_CLICKED";
    void Construct(BmState* screen, std::string commanderId);
    void Enter() override;
    void Exit() override;
    void StateDataUpdated() override;

    /// As the player's record has them now.
    CommanderSlotConfig& Commander() const;
    /// Takes off what has run out, on the commander's own screen, too.
    void ForgetExpired();

  private:
    void Drop(const std::string& runeId, int slot);
    void Equip(const std::string& runeId, int slot);
    void AskToReplace(const std::string& runeId, int slot);
    void AskToRemove(int slot);
    void PutOnAnvil(const std::string& runeId);
    void ClearAnvil();
    void Craft();
    void Tell(const char* text, const std::vector<Any>& arguments = {}) const;
    void Close();

    std::string m_commanderId;
    Link<ItemPlaces> m_places{Self()};
    Handle<UICommanderRunes> m_view;
};

}  // namespace Brindlemark
