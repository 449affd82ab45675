#pragma once

#include "meta/commanders/CommanderScreen.h"
#include "meta/commanders/RuneList.h"
#include "meta/commanders/RuneSlots.h"

namespace Brindlemark {

class CommanderRunesState;
class UISlider;

/// On the left what the commander wears, and the anvil below it; on the right all runes that the player has.
class UICommanderRunes final : public UICommanderScreen {
  public:
    TYPE_NAME(UICommanderRunes)
    /// Its number among the places that runes can be dragged to. Those before it are the commander's.
    static constexpr int kAnvil = UIRuneSlot::kCount;
    void Construct(CommanderRunesState* state, ItemPlaces* places);
    /// After the player's runes have changed.
    void Refresh();

    // --- The anvil.
    /// "" clears it.
    void PutOnAnvil(std::string runeId);
    const std::string& OnAnvil() const { return m_anvil->m_runeId; }
    int CraftCount() const;
    /// So many make some of the next kind, and none are left over.
    bool CanCraft() const;
    void ShowWhetherItFits();

    /// Says in the list's place what a rune does.
    void Explain(const std::string& runeId);
    /// Answers whether it did.
    bool StopExplaining();

    std::vector<Handle<UIRuneSlot>> m_slots;

  private:
    void AddWorn();
    void AddHowToWear();
    void AddAnvil();
    void ShowForge(int owned);
    void AddCount(int owned);
    void ShowSigns(int slot);

    Link<CommanderRunesState> m_owner{Self()};
    Handle<UIRuneSlot> m_anvil;
    Handle<UISlider> m_count;
    Handle<Corbeline::UICButton> m_craft;
    Handle<UIComponent> m_forge, m_shelf, m_explanation, m_howToWear;

    Handle<UIRuneList> m_list;
    /// What stands on the filled slots: the time that is left, and the bin.
    std::vector<Handle<UIComponent>> m_signs;
};

}  // namespace Brindlemark
