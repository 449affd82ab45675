#include "main/ShopScreens.h"

namespace Brindlemark {
namespace {

class ShopPictures : public ShopScreens {};
INSTANTIATE_TEST_SUITE_P(Screens, ShopPictures, kAllScreens);

TEST_P(ShopPictures, ShowEveryTab) {
    OpenShop();
    for (const char* tab : {"deals", "gachas", "cosmetics", "resources"}) {
        m_player.Tap(tab);
        TakePicture(std::string("shop_") + tab);
        for (const char* page : {"_2", "_3", "_4", "_5"}) {
            Scroll(0.5f);
            TakePicture(std::string("shop_") + tab + page);
        }
    }
}

TEST_P(ShopPictures, ShowWhatIsInAChest) {
    OpenShop();
    m_player.Tap("gachas");
    Find("goldenChest");
    m_player.Tap("goldenChest");
    m_player.Tap("Chances");
    TakePicture("popup_shop_chances");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Tap("No, thanks");
    m_player.Tap("cosmetics");
    m_player.Tap("Chances");
    TakePicture("popup_shop_looks");
}

}  // namespace
}  // namespace Brindlemark
