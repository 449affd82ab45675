#pragma once

#include "common/BmState.h"

class UIComponent;

namespace Brindlemark {

class GenericItemData;
class UIAdSequencePopup;

namespace Data {
class AdSequenceDataObject;
class BasicResource;
}  // namespace Data

/// A chest or money that an ad brings.
Ref<GenericItemData> AdItemOf(const Data::BasicResource& reward);

/// Shows the rewards that ads bring one after the other, and gives the next one when an ad was watched.
class AdSequenceState final : public BmState {
  public:
    TYPE_NAME(AdSequenceState)
    static constexpr const char* ACTION_WATCH_AD_PRESSED = "ACTION_WATCH_AD_PRESSED";
    /// What was won opens over the camp, and flies from the cart.
    void Construct(BmState* camp, UIComponent* cart = nullptr);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// Players keep what they are watching.
    bool IsWatching() const { return m_isWatching; }

  private:
    void WatchAdPressed();
    void Claim();
    void Leave();

    Link<BmState> m_camp{Self()};
    Handle<UIComponent> m_cart;
    Link<Data::AdSequenceDataObject> m_adSequence{Self()};
    Link<UIAdSequencePopup> m_ui{Self()};
    bool m_isWatching = false, m_lastAdSkipped = false;
};

}  // namespace Brindlemark
