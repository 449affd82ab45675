#pragma once

#include "meta/widgets/ItemDrag.h"

class CommanderSlotConfig;

namespace Brindlemark {

/// A rune as players see it; an unknown one shows nothing.
UIComponent* AddRune(UIComponent* parent, const std::string& runeId, double size);

/// A commander's place for a rune: empty, filled, or locked until they have risen.
class UIRuneSlot : public ItemSlot {
  public:
    TYPE_NAME(UIRuneSlot)
    static constexpr int kCount = 3;
    void Construct(UIComponent* parent, const std::string& frame = "runes_slot");
    /// What the commander wears there. None stands for one whom the player doesn't have.
    void ShowWorn(const CommanderSlotConfig* commander, int slot);
    /// "" empties it.
    void Put(const std::string& runeId);

    bool m_isLocked = false;
    std::string m_runeId;

  private:
    void Lock(int level);
    Handle<UIComponent> m_lock;
};

}  // namespace Brindlemark
