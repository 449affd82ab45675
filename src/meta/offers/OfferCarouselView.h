#pragma once

#include <string>
#include <vector>

#include "meta/widgets/Carousel.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// A row of large cards over the whole screen. One stands in the middle, larger than the others.
class UIOfferCarousel final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIOfferCarousel)
    struct Card {
        std::string header;
        /// Fills the place, which is half as high as wide.
        Delegate<void(UIComponent* place)> make;
    };
    /// Whoever looks at it can leave once the row has slid by.
    void Construct(State* state, const std::vector<Card>& cards, const Delegate<void()>& exit);
    /// At the place where the row is.
    void ShowCards(const std::vector<Card>& cards);
    bool CanLeave() const { return m_canLeave; }
    /// Nobody can leave until the cards are shown anew.
    void HoldExit();
    void Step() override;

  private:
    struct Header {
        Handle<UIComponent> text, card;
        float rise = 0;  ///< from behind its card
    };
    void AddCard(const Card& card);
    void AddDots();
    void AddFront();
    void EnableButtons();

    std::vector<Header> m_headers;
    std::vector<Handle<UIComponent>> m_dots;
    Handle<UIComponent> m_holder;
    Handle<UICarousel> m_row;
    Handle<UIComponent> m_front;
    Dropped<Delegate<void()>> m_exit{Self()};
    bool m_canLeave = false, m_isHeld = false;
    /// Until the row, which shows its end at first, slides by.
    float m_waits = 0;
    float m_dragSpeed = 0;  ///< of the row, once it can be dragged
};

}  // namespace Brindlemark
