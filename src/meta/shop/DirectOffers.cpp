#include "meta/shop/DirectOffers.h"

#include "common/Actions.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Shop.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/PurchasePopup.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/PictureLooks.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "meta/widgets/Tooltips.h"
#include "net/Requests.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted;
using enum RelativeTo;

std::optional<int> RefreshPriceOf(const ShopBlock& block) {
    const ShopRotationGemsDeductionConfig* all = GameConfig::m_shopRotationGemsDeductionConfig;
    if (!all) return {};
    for (const auto& [name, prices] : {std::pair("directArtifactOffers", &all->artifactsGemConfig),
                                       {"directShardOffers", &all->unitShardsGemConfig},
                                       {"directSkins", &all->skinsGemConfig}}) {
        if (block.identifier != name || prices->empty() || block.gemCountIndex < 0) continue;
        // The last one holds from then on.
        return (*prices)[std::min(static_cast<size_t>(block.gemCountIndex), prices->size() - 1)];
    }
    return {};
}

// --- The header's buttons

void UIDirectOfferButtons::Construct(UIComponent* header, const ShopBlock& block) {
    UICanvas::Construct(header, false, "Direct offers");
    Place({.width = 2.2 * OwnHeight, .height = 0.86 * ParentHeight, .align = {0.97, 0.55}, .depth = -8});
    const auto add = [this](double x, const char* icon, Delegate<void()> action) {
        auto* button = Add<UICButton>(this, {.width = 1 * OwnHeight, .align = {.x = x}}, std::move(action));
        button->RemoveDrawHandler();
        button->SetMargins(0);
        return std::pair(button, New<UICSpriteFitted>(button, SpriteS::GetFrame(icon)));
    };
    m_info = add(0, "shop_wooden_info_button", {this, &UIDirectOfferButtons::Explain}).first;
    constexpr int kShown = 3;
    if (!RefreshPriceOf(block)) return;
    const auto [refresh, picture] = add(1, "rotate_shop_icon", {});
    if (block.identifier != "directSkins" || block.skinOffersRemaining > kShown) {
        refresh->SetHitStateActionCall(ACTION_REFRESH_DIRECT_SHOP_OFFERS, block.identifier);
    } else {  // all that are left are there already
        ShowAs(picture, PictureLook::Grey);
        refresh->SetHitAction({refresh, [refresh = refresh] {
                                   UIForegroundText::AddDefaultFloatingTextToUIElement(
                                       refresh, "skins_offer_over_floating_text");
                               }});
    }
    EntityManager::AddTagForEntity(refresh->m_entity, "refresh_" + block.identifier);
}

void UIDirectOfferButtons::Explain() {
    constexpr float kSeconds = 10;
    New<UICToolTip>(m_info, std::vector<UICToolTip::Paragraph>{{"", I18n::Translate("directShardTooltip")}},
                    TooltipForm{.seconds = kSeconds})
        ->Open();
}

// --- The question

class UIRefreshDirectShopOffersPopup final : public UIPriceQuestion {
  public:
    TYPE_NAME(UIRefreshDirectShopOffersPopup)
    void Construct(State* state, int price, bool canAfford) {
        UIFramedPopup::Construct(state, PopupSize::ALERT_BOX_CENTER, I18n::Translate("refresh_header"));
        SetCloseAction({state, [state] { state->CallAction("ACTION_EXIT"); }});
        AddText(I18n::Translate("refresh_description"));
        m_price = Add<UIPriceButton>(AddAnswers(0.94, 0.1), {.width = 1 * Siblings}, price, "gems", canAfford,
                                     "ACTION_REFRESH_OFFERS");
        m_price->AddCaption(I18n::Translate("refresh_now"));
        Open();
    }
};

void RefreshDirectShopOffersState::Construct(BmState* shop, const ShopBlock* block) {
    BmState::Construct(*shop);
    m_shopBlock = block->DeepCopy<ShopBlock>();
    for (const char* exit : {"ACTION_EXIT", Actions::BACK})
        SetAction(exit, {this, &RefreshDirectShopOffersState::ExitPressed});
    SetAction("ACTION_REFRESH_OFFERS", {this, &RefreshDirectShopOffersState::RefreshShopRotationOffers});
}

void RefreshDirectShopOffersState::Enter() {
    BmState::Enter();
    ShowPopup();
}

void RefreshDirectShopOffersState::ShowPopup() {
    if (m_uiPopup) m_uiPopup->DestroyNow();
    m_price = RefreshPriceOf(*m_shopBlock).value_or(0);
    m_uiPopup =
        New<UIRefreshDirectShopOffersPopup>(this, m_price, m_inventory->CanAffordPurchase(m_price, "gems"));
    New<TemporaryResourceBar>(*this, m_uiPopup);
}

void RefreshDirectShopOffersState::Execute() {
    BmState::Execute();
    if (m_processingUpdateData) TakeTodaysOffers();
}

/// Since midnight others are for sale anyway, and the price has begun anew. Unless there are none today.
void RefreshDirectShopOffersState::TakeTodaysOffers() {
    const Data::ShopData* shop = ShopDataManager::CurrentShopData();
    if (shop == m_oldShop) return;
    for (const Data::ShopTabRow& tab : Data::SHOP_TABS) {
        for (const ShopBlock* block : shop->*tab.blocks) {
            if (block->identifier != m_shopBlock->identifier || block->items.empty()) continue;
            if (ShopDataManager::HasEnded(block)) return;
            m_processingUpdateData = false;
            m_shopBlock = block->DeepCopy<ShopBlock>();
            return ShowPopup();
        }
    }
    m_processingUpdateData = false;
    ExitPressed();
}

void RefreshDirectShopOffersState::Exit() {
    BmState::Exit();
    m_uiPopup->Destroy();
}

void RefreshDirectShopOffersState::ExitPressed() {
    if (!m_processingRefreshAction && !m_processingUpdateData && !IsRetired()) m_stateMachine->ClearState();
}

void RefreshDirectShopOffersState::RefreshShopRotationOffers() {
    if (m_processingRefreshAction || m_processingUpdateData) return;
    if (ShopDataManager::HasEnded(m_shopBlock)) {
        m_processingUpdateData = true;
        m_oldShop = ShopDataManager::CurrentShopData();
        m_uiPopup->ShowThatItWaits();
        return ShopDataManager::InvalidateShopDataExpirationDate();
    }
    if (!CanPay(this, m_price, "gems", true)) return;
    m_processingRefreshAction = true;
    m_uiPopup->ShowThatItWaits();
    SoundManager::PlayUISound("/UIButtonGeneral");
    Data::ShopData::RefreshDirectShopOffers(
        m_shopBlock->specialOfferId, m_shopBlock->gemCountIndex,
        Answered(this, {this, &RefreshDirectShopOffersState::DirectShopOffersRefreshedOK},
                 {this, [this] {
                      m_processingRefreshAction = false;
                      ShopDataManager::InvalidateShopDataExpirationDate();
                      ExitPressed();
                  }}));
}

void RefreshDirectShopOffersState::DirectShopOffersRefreshedOK(HttpC* c) {
    const Ref<Data::ShopData> shop = Corbeline::AnswerOf<Data::ShopData>(c);
    if (!shop) return Corbeline::GenericFailureCallback(c);
    m_inventory->ConsumeSpendResourcesFromUIImmediately(ItemKinds::RESOURCE_GEM, m_price);
    m_inventory->m_playerData->resources->gems = m_inventory->m_gems->GetCurrentValue();
    ShopDataManager::CheckIfSafeToUpdate(shop);
    if (IsRetired()) return;
    constexpr double kUntilSeen = 2;
    TimerS::CallLater(m_stateEntity, "closes", kUntilSeen, {this, [this] {
                                                                m_processingRefreshAction = false;
                                                                ExitPressed();
                                                            }});
}

}  // namespace Brindlemark
