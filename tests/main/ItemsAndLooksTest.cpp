/*
 * Uses the army editor's pages for items and looks and checks that what they change reaches the
 * stored player. SetUp leads to the open editor, where each test begins. The tests read a number
 * of coins in two forms, the current value and the one on display, and compare them with the
 * stored player after the answers have come.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "content/I18n.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "main/MainRoad.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ItemsInventoryState.h"
#include "meta/army/SellItemsState.h"
#include "meta/collection/OwnedItems.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/widgets/ValueTexts.h"

namespace Brindlemark {
namespace {

class ItemsAndLooks : public MainRoad {
  protected:
    void SetUp() override {
        MainRoad::SetUp();
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
        m_player.Tap(Lobby()->Find(LobbyControl::ArmyEdit));
        m_player.WaitForState<ArmyEditState>();
        m_player.Wait(1);
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, ItemsAndLooks, kAllScreens);

TEST_P(ItemsAndLooks, ExplainAndSellWhatThePlayerOwns) {
    // Marks a tome that this test doesn't open, so that its "NEW" has to be there at the end.
    NotificationManager::AddNotification(NotificationManager::Kind::Tome, "thickHides");
    m_player.Tap("items");
    m_player.Wait(1);
    m_player.TakePicture("items_1_list");
    m_player.Tap("coins");
    m_player.Wait(0.5);
    m_player.TakePicture("popup_items_2_gold");
    m_player.Press(Engine::Key::Escape);
    // The popup has to be gone before the list below it can be tapped again.
    m_player.WaitUntil(
        [] { return !Main::m_currentGame->GetActiveStateOfType<ItemDescriptionPopupState>(); });
    m_player.Wait(0.5);

    // Taken before the sales, for the comparison with what is stored afterwards.
    const int coins = Lobby()->m_inventory->m_coins->GetCurrentValue();
    // The player has two of these. The second sale has to take the tome off the list.
    for (int sold = 0; sold < 2; ++sold) {
        m_player.Tap("sharpBlades");
        m_player.Wait(0.5);
        m_player.TakePicture("popup_items_3_tome");
        m_player.Tap(UISellButton::ACTION_OPEN_SELL_ITEMS_POPUP);
        m_player.Wait(0.5);
        m_player.TakePicture("popup_items_4_sale");
        m_player.Tap("Confirm");
        m_player.WaitUntil(
            [] { return !Main::m_currentGame->GetActiveStateOfType<ItemDescriptionPopupState>(); });
        m_player.Wait(0.5);
    }
    m_player.TakePicture("items_5_sold");
    EXPECT_FALSE(m_player.Sees("sharpBlades")) << "the last one is gone";
    EXPECT_TRUE(m_player.Sees("NEW")) << "the other tome wasn't looked at";
    // The sales have to be answered first, or the stored coins could still be the old ones.
    WaitForAnswers();
    const Ref<Data::PlayerData> stored = Stored();
    EXPECT_GT(stored->resources->coins, coins);
    EXPECT_EQ(Lobby()->m_inventory->m_coins->GetCurrentValue(), stored->resources->coins);
    // The displayed amount follows the current one with a delay, so it is checked three seconds
    // later.
    m_player.Wait(3);
    EXPECT_EQ(Lobby()->m_inventory->m_coins->GetUIValue(), stored->resources->coins)
        << "all coins have arrived";
}

TEST_P(ItemsAndLooks, HaveRoomForNineDigits) {
    const Ref<ObservableValue> coins = Lobby()->m_inventory->m_coins;
    // Both forms are set, so that the full number is on display without counting up to it.
    coins->SetCurrentValue(987'654'321);
    coins->SetUIValue(987'654'321);
    m_player.Tap("items");
    m_player.Wait(1);
    TakePicture("items_6_rich");
    // Searches depth first and answers null if there is no such text. The lambda gets itself as an
    // argument because it can't call itself by its own name.
    const auto findAmount = [](const auto& self, const UIComponent* from) -> const UIComponent* {
        if (dynamic_cast<const UIChangingAmountText*>(from)) return from;
        for (const Ref<UIComponent>& child : from->m_childs)
            if (const UIComponent* found = self(self, child)) return found;
        return nullptr;
    };
    const UIComponent* cell = m_player.WaitFor("coins");
    const UIComponent* amount = findAmount(findAmount, cell);
    ASSERT_TRUE(amount);
    // The distance between the centres plus half the text must fit into half the cell. In a cell
    // of 200, a text of 120 that is 30 off reaches 90 and fits; 45 off it reaches 105 and doesn't.
    EXPECT_LE(std::abs(PixelOf(amount).x - PixelOf(cell).x) + amount->GetActualWidth() / 2,
              cell->GetActualWidth() / 2);
}

TEST_P(ItemsAndLooks, ChangeAtOnceAndStay) {
    m_player.Tap("Looks");
    m_player.Wait(1);
    m_player.TakePicture("looks_1_open");
    // A copy, because the level's own value is about to change.
    const std::string field(Lobby()->m_currentLevelData->slide);
    m_player.Tap("iron-banner");
    m_player.Wait(0.3);
    // Dragging scrolls the page to the portraits and titles below. The fields are further up, so
    // the opposite drag comes before one is chosen.
    m_player.Drag("iron-banner", {0, 0.5f});
    m_player.Tap("profileSmith");
    m_player.Wait(0.3);
    m_player.Tap("founder");
    m_player.Wait(0.3);
    m_player.TakePicture("looks_1b_scrolled");
    m_player.Drag("profileSmith", {0, -0.5f});
    // Picks the field that isn't in use, so that there is a change whichever one the player began
    // with.
    m_player.Tap(field == "field_field" ? "field_pineforest" : "field_field");
    m_player.Wait(1.5);
    m_player.TakePicture("looks_2_changed");
    // Neither choice was confirmed with a button, so the stored player shows whether a tap alone
    // is enough.
    WaitForAnswers();
    const Ref<Data::PlayerData> stored = Stored();
    EXPECT_EQ(stored->bannerBgId, "iron-banner");
    EXPECT_EQ(stored->portraitId, "profileSmith");
    EXPECT_EQ(stored->titleId, "founder");
    EXPECT_NE(std::string(stored->levels.front()->slide), field);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1.5);
    m_player.TakePicture("looks_3_lobby");
    // As before, it leads to the player's profile.
    m_player.Tap(Lobby()->Components()->m_playerBanner->m_banner);
    m_player.WaitFor(I18n::Translate("clan_profile_popup_header"));
}

}  // namespace
}  // namespace Brindlemark
