#include "meta/home/ShopButton.h"

#include "common/Actions.h"
#include "common/GameManager.h"
#include "meta/player/ShopDataManager.h"
#include "meta/widgets/Badges.h"
#include "ui/Screen.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using enum RelativeTo;

void UIShopButton::Construct(UIComponent* parent, LobbyBaseState*) {
    UICButton::Construct(parent, Actions::ENTER_SHOP_STATE, UIConfig::WoodMaterial());
    SetMargins(0);
    m_icon = Add<Corbeline::UICSpriteFitted>(
        this, {.width = 0.97 * ParentWidth, .height = 0.97 * ParentWidth, .depth = -1},
        SpriteS::GetFrame("side_tab_icon_shop_on"));
    Add<UICNotificationMulti>(this, {.offset = {0.1, 0.1, ParentWidth}}, ShopNotification)
        ->ListenAllShopNotifications();
}

void UIShopButton::Step() {
    UICButton::Step();
    const bool isLoading = !ShopDataManager::IsShopDataAvailable();
    if (isLoading == static_cast<bool>(m_loading)) return;
    m_icon->SetSharedMaterial(isLoading ? GameManager::m_sharedUIAtlasGrayscaleMaterial.Get() : nullptr);
    m_icon->Update();
    if (!isLoading) return m_loading->DestroyNow();
    m_loading =
        Add<UILoadingCircle>(this, {.width = 0.9 * ParentWidth, .height = 0.9 * ParentHeight, .depth = -5});
    m_loading->Update();
}

}  // namespace Brindlemark
