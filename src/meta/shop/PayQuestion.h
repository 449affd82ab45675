#pragma once

#include "common/BmState.h"
#include "data/Callbacks.h"

class UIComponent;

namespace Brindlemark {

class UIPayQuestion;

/// Asks whether to pay for something small, and has it done:
///
///     PayQuestionState::Open(this, {.title = "reroll_header",
///                                   .text = "reroll_description",
///                                   .price = {this, &HuntState::RerollPrice},
///                                   .pay = {this, &HuntState::Reroll},
///                                   .done = {this, &HuntState::Rerolled}});
///
/// Who has too little is shown the way to the shop.
class PayQuestionState final : public BmState {
  public:
    TYPE_NAME(PayQuestionState)
    struct Question {
        std::string title, text;   ///< keys
        std::string caption = {};  ///< the same, above the price
        /// May change while the player thinks. None when there is nothing to ask any more; 0 is free.
        Delegate<std::optional<int>()> price;
        std::string currency = "gems";  ///< or "ad", at the placement
        std::string placement = {};
        /// Sends the request, with what it costs: nothing after an ad.
        Delegate<void(int price, const Corbeline::RequestCallbacks&)> pay;
        /// Gets the answer. The question is closed by then.
        Corbeline::HttpCallback done;
        /// Fills the upper half of the popup, if it is given.
        Delegate<void(UIComponent* area)> picture = {};
    };
    /// In the sub-machine of the screen.
    static void Open(BmState* screen, const Question& question);

    void Construct(BmState* screen, const Question& question);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void Confirmed();
    void Pay(int price);
    void Leave();

    Dropped<Question> m_question{Self()};
    Link<UIPayQuestion> m_popup{Self()};
    bool m_isPaying = false;
};

}  // namespace Brindlemark
