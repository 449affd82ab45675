#pragma once

#include "meta/commanders/CommanderScreen.h"
#include "meta/commanders/TalentTree.h"

namespace Brindlemark {

class CommanderTalentsState;

/// The tree on the left, and beside it what the chosen talent does and costs.
class UICommanderTalents final : public UICommanderScreen {
  public:
    TYPE_NAME(UICommanderTalents)
    void Construct(CommanderTalentsState* state);
    void Choose(const std::string& talentId);
    /// The commander's own talent, on the whole tree.
    void ShowFirst();
    /// After something about the talents has changed.
    void Refresh();

  private:
    void AddTree(const Artifacts::CommanderMetaData& commander);
    void AddReset();
    void ShowChosen();
    void ShowPrice(const Data::TalentDataObject& talent);

    Link<CommanderTalentsState> m_owner{Self()};
    std::string m_chosen;
    Handle<UITalentTree> m_tree;
    Handle<UIComponent> m_front, m_sheet, m_reset;
    Handle<Corbeline::UICTextFitted> m_points, m_learnt;
};

}  // namespace Brindlemark
