#pragma once

#include "common/BmState.h"

class CommanderSlotConfig;

namespace Brindlemark {

class UICommanderTalents;

namespace Data {
class TalentDataObject;
}

/// The talents of a commander. Points for new ones come with levels, and gold makes those stronger that they
/// have.
class CommanderTalentsState final : public BmState {
  public:
    TYPE_NAME(CommanderTalentsState)
    static constexpr const char *ACTION_UNLOCK = "UNLOCK_TALENT", *ACTION_UPGRADE = "UPGRADE_TALENT",
                                *ACTION_RESET = "OPEN_RESET_TREE_CONFIRMATION_POPUP";
    void Construct(BmState* screen, std::string commanderId);
    void Enter() override;
    void Exit() override;
    void StateDataUpdated() override;

    /// As the player's record has them now.
    const CommanderSlotConfig& Commander() const;

  private:
    void Unlock(const std::string& talentId);
    void Upgrade(const std::string& talentId);
    void AskToReset();
    void Reset();
    void Tell(const char* text) const;
    void Close();

    std::string m_commanderId;
    Handle<UICommanderTalents> m_view;
};

}  // namespace Brindlemark
