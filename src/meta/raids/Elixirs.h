#pragma once

#include <set>

#include "common/BmState.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

/// What the army on the field drinks before a raid's battle.
class ArmyElixirs {
  public:
    static constexpr int SLOTS = 3;
    explicit ArmyElixirs(BmState& screen) : m_screen(screen) {}
    /// "" for an empty slot.
    std::string In(int slot) const;
    std::optional<int> SlotOf(const std::string& elixir) const;
    std::optional<int> FreeSlot() const { return SlotOf(""); }
    int Owned(const std::string& elixir) const;
    /// "" empties the slot.
    void Put(int slot, const std::string& elixir);
    /// Takes out what the player has no more of.
    void RemoveUsedUp();

  private:
    BmState& m_screen;
};

/// A slot for each elixir. A tap calls the state's action with the slot's number. Without one only the
/// elixirs that the army has are shown.
class UIElixirSlots final : public UIHorizontalList {
  public:
    TYPE_NAME(UIElixirSlots)
    void Construct(UIComponent* parent, const char* action = "");
    /// The army's elixirs have changed.
    void Refresh();
    /// The battle has begun: they come one after the other, and one of each is drunk.
    void ShowDrunk();

  private:
    const char* m_action = "";
};

/// Chooses elixirs for the army's slots.
class UIElixirPicker final : public UIFramedPopup {
  public:
    TYPE_NAME(UIElixirPicker)
    void Construct(BmState* screen, int slot);
    /// Another one has come into view.
    void ShowArmy();
    /// Elixirs that the player has got, but not looked at here.
    static int CountNews();

  private:
    void Refresh();
    void AddSlot(UIComponent* row, int slot);
    void AddDescription(UIComponent* box);
    void AddElixirs(UIComponent* list);
    void AddElixir(UIComponent* row, const std::string& elixir);
    Corbeline::UICButton* AddSmallButton(UIComponent* parent, const char* text, ButtonColorScheme scheme,
                                         Delegate<void()> action);

    void TapSlot(int slot);
    void Choose(const std::string& elixir);
    void Equip();
    void Change(int slot, const std::string& elixir, const char* sound);

    std::string m_chosen;     ///< has a frame
    std::string m_explained;  ///< stays after it was put into a slot
    int m_changedSlot = -1;   ///< shows that its elixir is new
    Handle<Corbeline::UIContainerScrollableVertical> m_scroller;
    Handle<UIComponent> m_shownExplained;
    /// All slots are full: the player is asked which one the chosen elixir shall have.
    bool m_isReplacing = false;
    std::vector<std::string> m_elixirs;  ///< those that the player has come first
    std::set<std::string> m_news;        ///< of these, which the player sees for the first time
};

}  // namespace Brindlemark
