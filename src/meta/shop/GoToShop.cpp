#include "meta/shop/GoToShop.h"

#include <algorithm>

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Shop.h"
#include "framework/Main.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/widgets/PopupFrames.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

void GoToShopPopupState::Construct(std::string missingResourceName, bool screenCenterPopup,
                                   std::string otherWay) {
    State::Construct();
    m_missingResourceName = std::move(missingResourceName);
    m_otherWay = std::move(otherWay);
    m_screenCenterPopup = screenCenterPopup;
    SetAction(ACTION_GO_TO_SHOP, {this, &GoToShopPopupState::GotoShop});
}

void GoToShopPopupState::Enter() {
    const std::vector<Any> name{I18n::Translate(m_missingResourceName)};
    m_popup = New<UIFramedPopup>(
        this, m_screenCenterPopup ? PopupSize::ALERT_BOX_CENTER : PopupSize::ALERT_BOX_RIGHT_SIDE,
        I18n::Translate("go_to_shop_title", name));
    if (const ResourceUIData* look = BMUIConfig::ResourceUIDatas().Find(m_missingResourceName))
        m_popup->AddPicture(look->rewardFrameName);
    // Those are found, and hardly sold.
    const bool areGems = m_missingResourceName == "gems";
    m_popup->AddText(I18n::Translate(areGems ? "go_to_shop_description_gems" : "go_to_shop_description") +
                     (m_otherWay.empty() ? "" : "\n" + m_otherWay));
    m_popup->AddButton(I18n::Translate("go_to_shop_button"), {})->SetHitStateActionCall(ACTION_GO_TO_SHOP);
    m_popup->SetCloseAction({this, [this] { m_stateMachine->ClearState(); }});
    m_popup->Open("");
    State::Enter();
}

void GoToShopPopupState::Exit() {
    if (m_popup) m_popup->Destroy();
    State::Exit();
}

void GoToShopFor(std::string_view resource) {
    if (Lobby* lobby = Lobby::Current())
        lobby->GoTo({.kind = LobbyPlace::Shop,
                     .shopTab = ShopTab::resources,
                     .block = GoToShopPopupState::GetShopBlockNameForResourceName(resource)});
}

/// A purchase that couldn't be paid ends, too.
void GoToShopPopupState::GotoShop() {
    const Lobby* lobby = Lobby::Current();
    if (GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::giveGemsToPlayer) &&
        (!lobby || lobby->CanLeaveBattle())) {
        GoToShopFor(m_missingResourceName);
    } else {
        UIForegroundText::AddDefaultFloatingTextToUIElementCenter(m_popup, "shop_not_ready");
    }
    const Ref<State> purchase = m_parentState;
    m_popup->Close();
    if (dynamic_cast<ConfirmPurchaseState*>(purchase.Get()) && purchase->m_stateMachine)
        purchase->m_stateMachine->ClearState();
}

std::string GoToShopPopupState::GetShopBlockNameForResourceName(std::string_view resourceName) {
    static constexpr std::pair<std::string_view, const char*> kBlocks[] = {
        {"coins", "goldPackage"},
        {"gems", "gemIaps"},
        {"eternite", "eternitePacks"},
        {"bonusRP", "bonusRpPacks"},
        {"autoRolls", "autospinTokens"},
        {"premiumRations", "portalKeys"},
        {"etherealRations", "etherealPortalKeys"},
        {"red", "artifactFragments"},
        {"green", "artifactFragments"},
        {"blue", "artifactFragments"},
        {"prismatic", "DirectPrismaticV2"},
    };
    const auto block = std::ranges::find(kBlocks, resourceName, [](const auto& row) { return row.first; });
    return block == std::end(kBlocks) ? std::string(resourceName) : block->second;
}

bool CanPay(BmState* screen, int price, std::string_view currency, bool inTheMiddle,
            const std::string& otherWay) {
    if (screen->m_inventory->CanAffordPurchase(price, currency)) return true;
    SoundManager::PlayUISound("/UIError2");
    GoToShop(screen, std::string(currency), inTheMiddle, otherWay);
    return false;
}

void GoToShop(State* screen, const std::string& missingResource, bool inTheMiddle,
              const std::string& otherWay) {
    screen->m_subStateMachine->ChangeState(New<GoToShopPopupState>(missingResource, inTheMiddle, otherWay));
}

}  // namespace Brindlemark
