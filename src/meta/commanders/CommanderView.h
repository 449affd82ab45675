#pragma once

#include "meta/commanders/CommanderScreen.h"

class UIBundleSpline;

namespace Brindlemark {

class CommanderState;
class UICarousel;
class UIRuneSlot;

namespace Artifacts {
class CommanderMetaData;
}

/// The commanders in a row that two arrows turn, and beside them all about the one in the middle.
class UICommanderView final : public UICommanderScreen {
  public:
    TYPE_NAME(UICommanderView)
    /// Begins with that one, if there is one of that name.
    void Construct(CommanderState* state, const std::string& first);
    void Step() override;

    /// None when there is none at all.
    const Artifacts::CommanderMetaData* Shown() const;
    /// After something about the commanders has changed.
    void Refresh();

  private:
    void AddRow(const std::string& first);
    void AddFigure(UIComponent* place, size_t index);
    void AddArrows();
    void Turn(int by);
    void ReportShown() const;
    void ShowCommand(UIComponent* place);
    void ShowAbout(UIComponent* sheet);
    void ShowUpgrade(UIComponent* sheet);

    Link<CommanderState> m_owner{Self()};
    Dropped<std::vector<Ref<Artifacts::CommanderMetaData>>> m_commanders{Self()};
    int m_shown = 0;
    Handle<UICarousel> m_row;
    std::vector<Handle<UIBundleSpline>> m_figures;
    Handle<Corbeline::UICButton> m_previous, m_next;
    /// What is made anew for each of them.
    Handle<UIComponent> m_command, m_sheet;
    std::vector<Handle<UIRuneSlot>> m_runes;
};

}  // namespace Brindlemark
