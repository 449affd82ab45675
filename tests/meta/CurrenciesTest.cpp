#include "data/Currencies.h"

#include "content/I18n.h"
#include "framework/SpriteS.h"
#include "meta/LobbyTest.h"
#include "meta/Widgets.h"
#include "meta/widgets/ItemPicture.h"

namespace Brindlemark {
namespace {

class CurrenciesOnScreen : public WidgetsTest {};

/// A player who gets one sees what it is.
TEST_F(CurrenciesOnScreen, HaveAllPicturesAndWords) {
    for (const Currency& currency : CURRENCIES) {
        const std::string name(currency.name);
        SCOPED_TRACE(name);
        for (const char* picture : {currency.icon, currency.reward, currency.pile})
            EXPECT_TRUE(!*picture || SpriteS::GetFrame(picture, false)) << picture;
        if (currency.canBeWon) {
            EXPECT_TRUE(SpriteS::GetFrame(GetItemFrameName(ItemKinds::RESOURCE, name, 1), false));
            EXPECT_NE(I18n::Translate(name), name);
        }
        EXPECT_EQ(*currency.pile == '\0', *currency.description == '\0') << "what is owned is explained";
        EXPECT_TRUE(!*currency.description || I18n::Translate(currency.description) != currency.description);
    }
}

class CurrenciesInInventory : public LobbyTest {};

TEST_F(CurrenciesInInventory, CanBeWatchedByScreens) {
    EnterLobby(R"({"resources": {"coins": 100}})");
    for (const Currency& currency : CURRENCIES)
        EXPECT_TRUE(!*currency.pile || m_inventory->GetObservableValue(currency.name)) << currency.name;
}

}  // namespace
}  // namespace Brindlemark
