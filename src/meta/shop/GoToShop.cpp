#include "meta/shop/GoToShop.h"

#include <algorithm>

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/lobby/MenuState.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Navigation.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

namespace {

constexpr const char *kExit = "ACTION_EXIT", *kGoToShop = "ACTION_GO_TO_SHOP";

class UIGotoShopPopup final : public UIRootContainer {
  public:
    TYPE_NAME(UIGotoShopPopup)
    void Construct(State* state, const std::string& resource, bool isInTheMiddle);
};

void UIGotoShopPopup::Construct(State* state, const std::string& resource, bool isInTheMiddle) {
    UIRootContainer::Construct(state, false, false);
    m_material = UIConfig::WoodMaterial();
    CoverAll();
    auto* beside = New<UICanvas>(this, true, "beside");
    beside->SetDrawHandler(UIDrawHandlers::Filled(Color{0, 0, 0, 0.75f}));
    beside->SetHitStateActionCall(kExit);
    const std::vector<Any> name{I18n::Translate(resource)};

    auto* box = Add<Corbeline::UIPopup>(this, {}, UIConfig::WoodMaterial());
    box->Place({.width = 0.8 * ScreenShortest,
                .height = 0.6 * ScreenShortest,
                .align = {.x = isInTheMiddle ? 0.5f : 0.95f},
                .depth = -10});
    box->SetTouchable();
    box->m_header = New<UIHeaderTitle>(box, I18n::Translate("go_to_shop_title", name), true,
                                       Delegate<void()>(state, [state] { state->CallAction(kExit); }));
    auto* content = New<UIContainer>(box, nullptr, "ContainerScaleToParent");
    box->m_content = content;
    const ResourceUIData* look = BMUIConfig::ResourceUIDatas().Find(resource);
    if (look)
        Add<UICSpriteFitted>(content, {.height = 0.6 * ParentHeight, .align = {.y = 1}, .depth = -2},
                             SpriteS::GetFrame(look->rewardFrameName));
    Add<UICTextbox>(content,
                    {.width = 0.9 * ParentWidth,
                     .height = 0.2 * ParentHeight,
                     .align = {.y = 0},
                     .offset = {0, 0.19, ParentHeight},
                     .depth = -4},
                    I18n::Translate("go_to_shop_description", name), BMUIConfig::GetBannerNameFontData(),
                    Align::Center);
    auto* button = Add<UICButton>(content,
                                  {.width = 3.4 * OwnHeight,
                                   .height = 0.1 * ScreenShortest,
                                   .align = {.y = 0},
                                   .offset = {0, -0.2, OwnHeight},
                                   .depth = -6},
                                  kGoToShop);
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::Green);
    button->SetText(I18n::Translate("go_to_shop_button"), BMUIConfig::GetBannerNameFontData());
    Update();
    TweenIn();
}

}  // namespace

void GoToShopPopupState::Construct(std::string missingResourceName, bool screenCenterPopup) {
    State::Construct();
    m_missingResourceName = std::move(missingResourceName);
    m_screenCenterPopup = screenCenterPopup;
    SetAction(kExit, {this, &GoToShopPopupState::Leave});
    SetAction("Back", {this, &GoToShopPopupState::Leave});
    SetAction(kGoToShop, {this, &GoToShopPopupState::GotoShop});
}

void GoToShopPopupState::Enter() {
    m_uiPopup = New<UIGotoShopPopup>(this, m_missingResourceName, m_screenCenterPopup);
    State::Enter();
}

void GoToShopPopupState::Exit() {
    m_uiPopup->Destroy();
    State::Exit();
}

void GoToShopPopupState::Unlink() {
    State::Unlink();
    m_uiPopup = nullptr;
}

void GoToShopPopupState::Leave() {
    SoundManager::PlayUISound("/UIButtonClose");
    m_stateMachine->ClearState();
}

/// A purchase that couldn't be paid ends, too.
void GoToShopPopupState::GotoShop() {
    constexpr int kResources = 3;
    if (GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::giveGemsToPlayer)) {
        EventS::SendEvent(
            UINavigationTabsMainRight::EVENT_SOURCE, UINavigationTabsMainRight::EVENT_CHANGE_TAB,
            New<ChangeTabEventData>(MenuState::SubMenuState::SHOP, kResources, false,
                                    GetShopBlockNameForResourceName(m_missingResourceName), true));
    } else {
        UIForegroundText::AddDefaultFloatingTextToUIElementCenter(m_uiPopup, "shop_not_ready");
    }
    const Ref<State> purchase = m_parentState;
    Leave();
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

bool CanPay(BmState* screen, int price, std::string_view currency, bool inTheMiddle) {
    if (screen->m_inventory->CanAffordPurchase(price, currency)) return true;
    SoundManager::PlayUISound("/UIError2");
    GoToShop(screen, std::string(currency), inTheMiddle);
    return false;
}

void GoToShop(State* screen, const std::string& missingResource, bool inTheMiddle) {
    screen->m_subStateMachine->ChangeState(New<GoToShopPopupState>(missingResource, inTheMiddle));
}

}  // namespace Brindlemark
