#pragma once

#include "meta/camp/CampGround.h"
#include "meta/camp/CampPools.h"
#include "meta/camp/GachaSlotWidget.h"

namespace Brindlemark {

enum class FtueSteps;

/// What stands in the camp of ranked battles: what gathers there, and the chests.
class UIBattleMenu final : public UICampGround {
  public:
    TYPE_NAME(UIBattleMenu)
    static constexpr const char* ACTION_WATCH_AD_GOLD = "ACTION_WATCH_AD_GOLD";
    void Construct(UIComponent* container, Lobby* lobby);

    /// After chest slots have changed.
    void SyncSlots();
    void Step() override;

    Handle<UICampResourcePool> m_goldPool, m_bonusRPPool, m_autoRollPool;
    std::vector<Handle<UICGachaSlot>> m_gachaSlots;

  private:
    /// Hidden until the player has learnt about it.
    void ShowFrom(FtueSteps lesson, UIComponent* thing);
    void AddPools();
    void AddGoldAd();
    void UpdateGoldAd();
    void AddSlots();
    UICanvas* AddStrip(const std::string& tag);
    void AddRecord();
    void TellWhyAutoRollWaits();

    struct Later {
        FtueSteps lesson;
        Handle<UIComponent> thing;
    };
    std::vector<Later> m_later;
    Handle<class UIAdOfferButton> m_goldAdButton;
    Handle<UICanvas> m_record, m_whyAutoRollWaits;
};

}  // namespace Brindlemark
