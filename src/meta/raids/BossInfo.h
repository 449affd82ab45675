#pragma once

#include "data/Raid.h"
#include "meta/raids/RaidKind.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

/// All about a raid's boss. The game stands still meanwhile, also a battle; the raid doesn't.
class UIBossInfo final : public UIFramedPopup {
  public:
    TYPE_NAME(UIBossInfo)
    /// The server may not know yet of a heart that the player has just taken.
    void Construct(State* screen, const RaidKind& kind, Data::RaidState* raid, int newlyTakenHearts = 0);
    /// The player never read about that boss. It is new no longer once this is open.
    static bool IsNew(const Data::RaidState& raid);
    void Destroy() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void LetGameGoOn();
    void AddNameplate();
    void AddNumbers(UIComponent* list, int heartsLeft);
    UICanvas* AddBox(UIComponent* parent, const UIPlace& place, const char* header);
    void AddDescription(UIComponent* list, bool isNew);
    void AddAbilities(UIComponent* list);

    const RaidKind* m_kind = nullptr;
    Link<Data::RaidState> m_raid{Self()};
    bool m_holdsGame = false;
};

}  // namespace Brindlemark
