#pragma once

#include "common/Actions.h"
#include "common/BmState.h"

class CommanderSlotConfig;
class HttpC;

namespace Brindlemark {

class UICommanderView;

namespace Artifacts {
class CommanderMetaData;
}

/// All commanders of the game, one after the other. The player chooses here who leads the ranked armies,
/// raises them, and goes on to their runes and talents.
class CommanderState final : public BmState {
  public:
    TYPE_NAME(CommanderState)
    static constexpr const char *ACTION_OPEN = Actions::ACTION_COMMANDAR_STATE,
                                *ACTION_SELECT = "SELECT_COMMANDER", *ACTION_UPGRADE = "UPGRADE_COMMANDER",
                                *ACTION_RUNES = "OPEN_RUNES_SCREEN", *ACTION_TALENTS = "OPEN_TALENTS_SCREEN",
                                *ACTION_SLOT_TAPPED = "RUNE_SLOT_TAPPED";
    void Construct(BmState* screen);
    void Enter() override;
    void Exit() override;
    void StateDataUpdated() override;

    /// The one in the middle; none when the game has none.
    const Artifacts::CommanderMetaData* Shown() const;
    /// The same as the player has them; none when they don't.
    const CommanderSlotConfig* Own() const;

  private:
    void Choose();
    void Upgrade();
    void ShowChest(HttpC* answer);
    void OpenRunes();
    void OpenTalents();
    /// Answers whether the player has the one in the middle, and says so if not.
    bool HasShown() const;
    void Tell(const char* text, const std::vector<Any>& arguments = {}) const;
    void Close();

    Handle<UICommanderView> m_view;
    bool m_isClosing = false;
};

}  // namespace Brindlemark
