#pragma once

#include "data/Gacha.h"
#include "meta/camp/CampButton.h"
#include "ui/core/ObservableValue.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

class GachaSlot;
class Lobby;

/// A place for a chest in the camp: it gathers keys, waits for the player to start it, takes its time, and
/// can be opened then.
class UICGachaSlot final : public UICampButton {
  public:
    TYPE_NAME(UICGachaSlot)
    /// Called with the slot.
    static constexpr const char *ACTION_OPEN_SKIP_DIALOG = "ACTION_OPEN_SKIP_DIALOG",
                                *ACTION_WATCH_AD_GACHA = "ACTION_WATCH_AD_GACHA",
                                *ACTION_CLAIM_REWARDS = "ACTION_CLAIM_REWARDS";
    void Construct(UIComponent* parent, GachaSlot* slot, Lobby* lobby);

    /// Goes over to what the slot is now, as far as it was shown otherwise.
    void SlotDataChanged();
    void Step() override;

    Link<GachaSlot> m_gachaSlot{Self()};

  private:
    void Pressed();
    void ChangeState(bool animated);
    void AddProgress(bool animated);
    void AddChest(const char* animation, bool animated);
    void CountKeys(int keys);
    void ShowKeys(int count);
    /// Leaves the plate, with the chest that may stand on it.
    void ClearAroundPlate();
    void AddTime(bool animated);
    void AddButtons(bool animated);
    void AddCaption();
    void UpdateTimer();
    void Explain();
    /// It flies away, which takes so many seconds.
    float RemoveChest();

    Link<Lobby> m_lobby{Self()};
    std::string m_shown;
    int m_price = -1;
    Link<ObservableValue> m_keys{Self()};
    /// Seconds until it shows what the slot is now: first a bar fills, or a chest leaves.
    float m_changesIn = -1;
    Handle<UIComponent> m_plate, m_bar, m_star;
    Handle<UISkeleton> m_chest;
    Handle<Corbeline::UICTextFitted> m_skipPriceText;
};

}  // namespace Brindlemark
