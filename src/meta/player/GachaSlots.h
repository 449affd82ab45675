#pragma once

#include <vector>

#include "data/Gacha.h"

namespace Brindlemark {

/// One of the player's places for a chest, and what the camp has shown of it last: battles change slots while
/// nobody looks, and the camp catches up.
class GachaSlot final : public Object {
  public:
    TYPE_NAME(GachaSlot)
    explicit GachaSlot(Data::GachaSlotDataObject* data);
    void SetUpdatedGachaData(Data::GachaSlotDataObject* data);
    /// The camp shows it as it is now.
    void SynchUIData();

    /// One of GachaSlotObjectState.
    std::string_view State() const { return m_slotData->GetState(); }
    int GetTimerDuration() const;
    /// The whole time, before the timer has begun.
    int TimeLeftInSeconds() const;
    /// In gems.
    int GetSkipPrice() const;

    Ref<Data::GachaSlotDataObject> m_slotData;
    /// None for a chest that isn't defined.
    Ref<Data::GachaConfigDataObject> m_gachaConfig;
    /// Its keys are those that the next victories bring.
    bool m_isProgressActive = false;

    // As shown.
    std::string m_state;
    int m_progress = 0;
    bool m_isProgressActiveUI = false;
};

/// All of them, by number. Whoever gets new records from the server hands them over.
class GachaSlotManager final : public Object {
  public:
    TYPE_NAME(GachaSlotManager)
    using Records = std::vector<Ref<Data::GachaSlotDataObject>>;
    explicit GachaSlotManager(const Records& slots);

    void SetUpdatedGachaSlotDatas(const Records& slots);
    void SetUpdatedGachaSlotData(Data::GachaSlotDataObject* slot) { SetUpdatedGachaSlotDatas({slot}); }
    void SyncUIToData();
    /// Once per tick: tells when there are more or fewer chests to be opened.
    void Update();
    int GetClaimableGachasCount() const { return m_claimableGachasCount; }
    /// A chest has become complete that the camp doesn't show yet.
    bool HasAnyGachaProgressedToNextState() const;
    /// None when all chests are complete.
    GachaSlot* GetActiveProgressSlot() const;
    /// One chest opens at a time.
    bool IsAnyOpening() const;

    std::vector<Ref<GachaSlot>> m_gachaSlots;

  private:
    int m_claimableGachasCount = 0;
};

}  // namespace Brindlemark
