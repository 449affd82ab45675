/*
 * Walks through the table of currencies and checks that the rest of the game can show each one.
 * The first test looks up pictures, particles and texts, the second writes amounts into the
 * player's data and reads them back through the inventory. Both take their cases from CURRENCIES,
 * so a new entry is tested without a change here.
 */
#include "data/Currencies.h"

#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "framework/SpriteS.h"
#include "meta/LobbyTest.h"
#include "meta/Widgets.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/ItemPicture.h"

namespace Brindlemark {
namespace {

class CurrenciesOnScreen : public WidgetsTest {};

/// A player who gets one sees what it is.
TEST_F(CurrenciesOnScreen, HaveAllPicturesAndWords) {
    for (const Currency& currency : CURRENCIES) {
        const std::string name(currency.name);
        SCOPED_TRACE(name);
        // An empty name means that the currency has no such picture, which is allowed; a name that
        // is given must lead to a frame.
        for (const char* picture : {currency.icon, currency.reward, currency.pile})
            EXPECT_TRUE(!*picture || SpriteS::GetFrame(picture, false)) << picture;
        if (currency.canBeWon) {
            EXPECT_TRUE(SpriteS::GetFrame(GetItemFrameName(ItemKinds::RESOURCE, name, 1), false));
            // A name that comes back unchanged counts as one without a translation.
            EXPECT_NE(I18n::Translate(name), name);
        }
        // The resource bar counts on what flies there.
        EXPECT_TRUE(!currency.IsOwned() ||
                    ResourceManager::GetObjectTemplate(std::string(currency.particles) + "_Template"));
        // This holds both ways: an owned currency without a description fails, and so does a
        // description on one that isn't owned.
        EXPECT_EQ(currency.IsOwned(), *currency.description != '\0') << "what is owned is explained";
        EXPECT_TRUE(!*currency.description || I18n::Translate(currency.description) != currency.description);
    }
}

class CurrenciesInInventory : public LobbyTest {};

TEST_F(CurrenciesInInventory, ShowWhatThePlayerHas) {
    EnterLobby(R"({"resources": {"coins": 100}})");
    Data::PlayerResources& resources = *m_inventory->m_playerData->resources;
    // The amount grows before it is stored, so the first currency tested gets 6, the next 7. As no
    // two share a number, a value read from the wrong currency is noticed.
    for (int amount = 5; const Currency& currency : CURRENCIES) {
        if (!currency.IsOwned() || currency.refills) continue;
        const std::string name(currency.name);
        (currency.isFragment ? resources.artifactFragments[name] : *resources.FindCurrency(name)) = ++amount;
        // The amount was written straight into the player's data, so the inventory has to take it
        // over before its observable value is read.
        m_inventory->ForceResourceSync();
        EXPECT_EQ(m_inventory->GetObservableValue(name)->GetUIValue(), amount) << name;
    }
}

}  // namespace
}  // namespace Brindlemark
