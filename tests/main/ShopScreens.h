#pragma once

#include "data/Shop.h"
#include "main/MainRoad.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/ShopDataManager.h"
#include "meta/shop/MenuShopState.h"

namespace Brindlemark {

/// A player who goes shopping.
class ShopScreens : public MainRoad {
  protected:
    /// Changes what the server knows of the player, behind the game's back.
    void ChangeAccount(const std::function<void(Backend::Account&)>& change) {
        WaitForHome();
        WaitForAnswers();
        EndServer();
        change(*Backend::KeptAccount());
        const Ref<State> old = WaitForHome();
        TheGame().Login(true);
        const auto isBack = [&] {
            // The server may need a while to be there again.
            if (m_player.CanTouch("Retry")) m_player.Tap("Retry");
            return old->IsRetired() && Lobby() && Lobby()->Overlay();
        };
        m_player.WaitUntil(isBack, "the new login");
    }
    void SetMoney(int gems, int coins) {
        ChangeAccount([&](Backend::Account& account) {
            account.player->resources->gems = gems;
            account.player->resources->coins = coins;
        });
    }

    void OpenShop() {
        m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
        m_player.Wait(2);
        GoToStart();
        const UIComponent* shop = Lobby()->Find(LobbyControl::Shop);
        shop ? m_player.Tap(shop) : m_player.Tap("Shop tab");
        m_player.WaitForState<ShopSubMenuState>();
        m_player.Wait(0.5);
    }
    /// Drags the shop until the card can be touched.
    void Find(const std::string& card) {
        for (int drags = 0; drags < 60 && !m_player.CanTouch(card); ++drags)
            Scroll(drags < 30 ? 0.25f : -0.25f);
    }
    /// By a share of the screen's height, further when it is more than 0.
    void Scroll(float by) {
        const Vector2 shop{0.7f * static_cast<float>(m_screenWidth),
                           0.5f * static_cast<float>(m_screenHeight)};
        m_player.FlickAt(shop, GetParam().isSecondLobby ? Vector2(-by, 0) : Vector2(0, by), 0.3);
        m_player.Wait(0.5);
    }

    static Data::ShopData& Catalogue() { return *ShopDataManager::CurrentShopData(); }
    static PlayerInventoryData& Inventory() { return *Lobby()->m_inventory; }
};

}  // namespace Brindlemark
