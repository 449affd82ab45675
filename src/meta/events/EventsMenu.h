#pragma once

#include <array>

#include "meta/camp/CampGround.h"

class UIRig;

namespace Brindlemark {

class UICEventSlot;

namespace Data {
class EventDataObject;
}

/// The camp of events: a fountain, and around it a place for each of them.
class UIEventsMenu final : public UICampGround {
  public:
    TYPE_NAME(UIEventsMenu)
    static constexpr int kSlots = 6;

    void Construct(UIComponent* container, Lobby* lobby);
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void AddFountain();
    void FountainHit();
    /// Somebody cheers now and then, and all of them in turn.
    void CharacterAnimation();

    std::array<Handle<UICEventSlot>, kSlots> m_eventSlots;
    Handle<UIRig> m_fountain;
    std::vector<size_t> m_toCheer;
};

}  // namespace Brindlemark
