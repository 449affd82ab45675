#include "meta/shop/StorePurchases.h"

#include "common/Actions.h"
#include "content/I18n.h"
#include "data/Gacha.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/widgets/PopupFrames.h"
#include "net/LoginState.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using Corbeline::FinishedPurchase, Corbeline::IAPManager;
using State_ = Corbeline::IAPPurchaseDialogueReturnState;
using enum RelativeTo;

namespace {

/// The keys of a title and a text, by what went wrong.
struct Message {
    State_ state;
    const char *title, *text;
};
constexpr Message kMessages[] = {
    {State_::PURCHASE_FAILED_RETRY_INADVISABLE, "purchase_failed_title", "puchase_failed_message"},
    {State_::UNKNOWN_ERROR, "purchase_failed_title", "puchase_failed_message"},
    {State_::PLAYER_ID_MISMATCH, "purchase_failed_player_header", "purchase_failed_player"},
    {State_::PURCHASE_DEFERRED, "purchase_deferred_title", "puchase_deferred_message"},
    {State_::DUPLICATE_PURCHASE, "purchase_duplicate_title", "puchase_duplicate_message"},
};

/// Who has given up needs no message.
void Tell(State* screen, State_ state, const Delegate<void()>& read) {
    const Message* message = std::ranges::find(kMessages, state, &Message::state);
    if (message == std::end(kMessages)) return read();
    auto* popup = New<UIFramedPopup>(screen, PopupSize::NOTICE, I18n::Translate(message->title));
    popup->AddText(I18n::Translate(message->text));
    popup->AddButton(I18n::Translate("ok"), {popup, &UIFramedPopup::Close});
    popup->SetCloseAction(read);
    popup->Open();
}

}  // namespace

bool BuyInStore(BmState* screen, const Corbeline::ServerProduct* product, const StoreAnswer& done) {
    if (Corbeline::LoginState::m_loggingIn || !product || !IAPManager::GetProductWithInAppId(product->iapId))
        return false;
    const Ref<BmState> owner = screen;
    const auto tell = [owner, done](State_ state) {
        const bool isDeferred = state == State_::PURCHASE_DEFERRED;
        if (!owner->IsRetired())
            Tell(owner, state, {owner, [done, isDeferred] { done(nullptr, isDeferred); }});
    };
    if (!IAPManager::HavePendingPurchases())
        return IAPManager::PurchaseConsumable(
            *product, {screen, [done, tell](FinishedPurchase* purchase, State_ state) {
                           purchase ? done(purchase, false) : tell(state);
                       }});
    // One that was refused doesn't stand in the way of what the player wants now.
    const Ref<const Corbeline::ServerProduct> wanted = product;
    return IAPManager::RetryUnfinishedPurchases(
        {screen, [owner, wanted, done, tell](FinishedPurchase* purchase, State_ state) {
             if (purchase) return done(purchase, false);
             if (!owner->IsRetired() && !BuyInStore(owner, wanted, done)) tell(state);
         }});
}

void ShowStorePurchase(BmState* screen, const FinishedPurchase& purchase, const Delegate<void()>& then) {
    PurchasableItem bought;
    if (purchase.iap) {
        bought.identifier = purchase.iap->shopItemId;
        const Data::ShopData* shop = ShopDataManager::CurrentShopData();
        if (const PurchasableItem* item = shop ? shop->GetItemWithOfferPopupId(bought.identifier) : nullptr)
            bought = *item;
    }
    TakePurchase(screen, bought, *purchase.claimData, then);
}

// --- Those that were interrupted

void FinishPendingPurchasesState::Construct(BmState* screen) {
    BmState::Construct(*screen);
    m_screen = screen;
    SetAction(Actions::BACK, {this, [] {}});
}

void FinishPendingPurchasesState::Enter() {
    BmState::Enter();
    m_ui = New<UIFramedPopup>(this, PopupSize::ALERT_BOX_CENTER,
                              I18n::Translate("purchase_confirmation_loading_header"));
    m_ui->m_header->m_exitButton->Hide();
    Add<UILoadingCircle>(m_ui->m_content.Get(),
                         {.width = 0.12 * ScreenShortest, .height = 0.12 * ScreenShortest, .depth = -5});
    Add<UICanvas>(m_ui, {.depth = -200, .stopsTouches = true});
    m_ui->Open();
    IAPManager::RetryUnfinishedPurchases({this, &FinishPendingPurchasesState::BackAfterIAPPurchase});
}

void FinishPendingPurchasesState::Exit() {
    BmState::Exit();
    m_ui->Destroy();
}

void FinishPendingPurchasesState::BackAfterIAPPurchase(FinishedPurchase* purchase, State_ state) {
    if (IsRetired()) return;
    const Ref<BmState> screen = m_screen;
    m_stateMachine->ClearState();
    if (purchase) return ShowStorePurchase(screen, *purchase, {});
    Tell(screen, state, {screen, [] {}});
}

}  // namespace Brindlemark
