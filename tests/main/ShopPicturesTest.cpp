#include "content/I18n.h"
#include "main/ShopScreens.h"

namespace Brindlemark {
namespace {

class ShopPictures : public ShopScreens {};
INSTANTIATE_TEST_SUITE_P(Screens, ShopPictures, kAllScreens);

TEST_P(ShopPictures, ShowEveryTab) {
    OpenShop();
    for (const auto& [tab, offer] : {std::pair<std::string, std::string>("deals", "Starter Pack"),
                                     {"gachas", "Iron Chest"},
                                     {"cosmetics", "Collection of the Camp"},
                                     {"resources", "Small Pouch of Gems"}}) {
        m_player.Tap(tab);
        m_player.WaitFor(offer);
        TakePicture("shop_" + tab);
        for (const char* page : {"_2", "_3", "_4", "_5"}) {
            Scroll(0.5f);
            TakePicture("shop_" + tab + page);
        }
    }
}

TEST_P(ShopPictures, ShowWhatIsInAChest) {
    OpenShop();
    m_player.Tap("gachas");
    Find("ironChest");
    m_player.Tap("ironChest");
    m_player.Tap("Chances");
    for (const char* inside : {"Iron Chest: contents", "Spearmen", "Tomes"})
        m_player.WaitFor(inside);
    TakePicture("popup_shop_chances");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Tap("No, thanks");
    m_player.Tap("cosmetics");
    m_player.Tap("Chances");
    for (const char* inside : {"Collection of the Camp: contents", "Snowfield"})
        m_player.WaitFor(inside);
    TakePicture("popup_shop_looks");
}

TEST_P(ShopPictures, ShowWhatIsInAPack) {
    OpenShop();
    m_player.Tap("deals");
    Find("starterPack");
    m_player.Tap("What's in it");
    m_player.WaitFor("Berserkers");
    TakePicture("popup_shop_pack");
}

TEST_P(ShopPictures, SayHowManyPacksAreLeft) {
    ChangeAccount([](Backend::Account& account) { account.purchases.Set("starterPack", 1); });
    OpenShop();
    m_player.Tap("deals");
    Find("starterPackBooster1");
    m_player.Tap("starterPackBooster1");
    const Rect left = m_player.WaitFor("2/2 left")->GetRectInScreenSpace(),
               preview = m_player.WaitFor("Contents of starterPackBooster1")->GetRectInScreenSpace();
    TakePicture("popup_shop_reinforcements");
    EXPECT_LT(preview.x + preview.width, left.x);
}

/// And a tab where nothing is sold.
TEST_P(ShopPictures, HasRoomForLongNames) {
    OpenShop();
    const std::string name = "Supercalifragilistic Shieldbearers of the Ever Burning Lanterns beyond the Sea";
    Document::Fields texts;
    Data::ShopData& shop = Catalogue();
    for (const Data::ShopTabRow& tab : Data::SHOP_TABS) {
        for (const ShopBlock* block : shop.*tab.blocks) {
            texts.Set(block->identifier + "_shopBlock", name);
            for (const PurchasableItem& item : block->items) {
                texts.Set(item.identifier + "_shopBlock", name);
                texts.Set(item.offerHeader, name);
                for (const GenericItemData* thing : item.ItemContent())
                    texts.Set(thing->name, name);
            }
        }
    }
    I18n::s_onMissing = nullptr;  // all other texts
    I18n::SetLocale("en-US", texts);
    shop.resourceShop.clear();
    for (const char* tab : {"resources", "gachas", "cosmetics", "deals"}) {
        m_player.Tap(tab);
        TakePicture(std::string("shop_long_") + tab);
        m_player.ExpectTextsInPlace();
    }
    Scroll(0.5f);
    Scroll(0.5f);
    TakePicture("shop_long_deals_2");
    m_player.Tap("gachas");
    m_player.Tap("ironChest");
    TakePicture("shop_long_question");
}

}  // namespace
}  // namespace Brindlemark
