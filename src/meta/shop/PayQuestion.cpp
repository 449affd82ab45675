#include "meta/shop/PayQuestion.h"

#include "common/Actions.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ItemKinds.h"
#include "meta/ads/AdManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/Prices.h"
#include "meta/shop/PurchasePopup.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/TemporaryResourceBar.h"

namespace Brindlemark {

using enum RelativeTo;

static constexpr const char *kExit = "ACTION_EXIT", *kConfirm = "ACTION_CONFIRM_PAYMENT";

class UIPayQuestion final : public UIPriceQuestion {
  public:
    TYPE_NAME(UIPayQuestion)
    void Construct(State* state, const PayQuestionState::Question& question);
    void ShowPrice(int price, const std::string& currency, bool canAfford);

  private:
    Handle<UIComponent> m_answers;
    std::string m_caption;
    int m_shownPrice = -1;
};

void UIPayQuestion::Construct(State* state, const PayQuestionState::Question& question) {
    UIFramedPopup::Construct(state, question.picture ? PopupSize::PURCHASE : PopupSize::ALERT_BOX_RIGHT_SIDE,
                             I18n::Translate(question.title));
    SetCloseAction({state, [state] { state->CallAction(kExit); }});
    if (question.picture) question.picture(Add<UICanvas>(AboveButtons(), {.height = 3 * Siblings}));
    AddText(I18n::Translate(question.text));
    m_caption = question.caption;
    m_answers = AddAnswers(0.94, 0.1);
}

void UIPayQuestion::ShowPrice(int price, const std::string& currency, bool canAfford) {
    if (std::exchange(m_shownPrice, price) == price) return;
    if (m_price && currency == ItemKinds::RESOURCE_ADS) return;  // it says what the ad brings
    if (m_price) return m_price->SetPrice(PriceTextUtil::GetPriceText(price, currency), canAfford);
    m_price = Add<UIPriceButton>(m_answers, {.width = 1 * Siblings}, price, currency, canAfford, kConfirm);
    if (!m_caption.empty()) m_price->AddCaption(I18n::Translate(m_caption));
    m_answers->Update();
}

// --- The question

void PayQuestionState::Open(BmState* screen, const Question& question) {
    screen->m_subStateMachine->ChangeState(New<PayQuestionState>(screen, question));
}

void PayQuestionState::Construct(BmState* screen, const Question& question) {
    BmState::Construct(*screen);
    m_question = question;
    for (const char* exit : {kExit, Actions::BACK})
        SetAction(exit, {this, [this] {
                             if (!m_isPaying) Leave();
                         }});
    SetAction(kConfirm, {this, [this] { Confirmed(); }});
}

void PayQuestionState::Enter() {
    BmState::Enter();
    m_popup = New<UIPayQuestion>(this, m_question);
    Execute();
    m_popup->Open();
    New<TemporaryResourceBar>(*this, m_popup);
}

void PayQuestionState::Execute() {
    BmState::Execute();
    if (m_isPaying || IsRetired()) return;
    const std::optional<int> price = m_question.price();
    if (!price) return Leave();
    const bool isForAd = m_question.currency == ItemKinds::RESOURCE_ADS;
    m_popup->ShowPrice(*price, m_question.currency,
                       isForAd || m_inventory->CanAffordPurchase(*price, m_question.currency));
}

void PayQuestionState::Exit() {
    BmState::Exit();
    m_popup->Destroy();
}

void PayQuestionState::Leave() {
    if (!IsRetired()) m_stateMachine->ClearState();
}

void PayQuestionState::Confirmed() {
    if (m_isPaying) return;
    if (m_question.currency == ItemKinds::RESOURCE_ADS)
        return Corbeline::AdManager::Watch(m_popup, m_question.placement, {this, [this] { Pay(0); }}, true);
    const std::optional<int> price = m_question.price();
    if (price && CanPay(this, *price, m_question.currency, true)) Pay(*price);
}

void PayQuestionState::Pay(int price) {
    if (IsRetired()) return;
    m_isPaying = true;
    m_popup->ShowThatItWaits();
    SoundManager::PlayUISound("/UIButtonGeneral");
    const Ref<PlayerInventoryData> inventory = m_inventory;
    const auto taken = [this, inventory, done = m_question.done](HttpC* answer) {
        inventory->TakeAnswer(answer);
        Leave();
        done(answer);
        SoundManager::PlayUISound("/UIPurchaseSuccessful");
    };
    m_question.pay(price, Answered(this, {this, taken}, {this, [this](const Any&) { Leave(); }}));
}

}  // namespace Brindlemark
