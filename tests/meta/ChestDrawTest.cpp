/*
 * Draws from a chest for each of three pool names, after setting the rules and entering a lobby,
 * and compares the names of the units that come out. Four groups share the unit U and differ in
 * their pools, and two of them are unlocked, so the results tell whether unlocks counted.
 */
#include "meta/shop/ChestDraw.h"

#include "data/Gacha.h"
#include "meta/LobbyTest.h"

namespace Brindlemark {
namespace {

using ChestDraws = LobbyTest;

TEST_F(ChestDraws, AreOfUnlockedUnitsOrOfAPoolOfTheirOwn) {
    GameRules::Set(R"({"raidRationsConfig": {}, "energyRationsConfig": {}, "etherealRationsConfig": {},
        "units": [{"name": "U"}],
        "groups": [{"name": "Spears", "unitName": "U", "isLive": true, "customPool": ["default_pool"]},
                   {"name": "Giants", "unitName": "U", "isLive": true, "customPool": ["default_pool"]},
                   {"name": "Wolves", "unitName": "U", "isLive": true, "customPool": ["wild"]},
                   {"name": "Bears", "unitName": "U", "isLive": true, "customPool": ["wild"]}]})");
    EnterLobby(R"({"resources": {}, "unlocks": {"unitGroups": ["Spears", "Wolves"]}})");
    // A chest that names no pool draws as from default_pool, where Giants are left out for want of
    // an unlock. In the wild pool unlocks don't matter: Bears come beside Wolves.
    for (const auto& [pool, units] :
         {std::pair("", "Spears "), {"default_pool", "Spears "}, {"wild", "Wolves Bears "}}) {
        const Ref<Data::GachaConfigDataObject> chest =
            Corbeline::DataObject::FromJSON<Data::GachaConfigDataObject>(
                R"({"gachaEntries": [{"category": "unit", "amount": 1}]})");
        chest->customPool = pool;
        std::string things;
        for (const ChestDraw& draw : ChestDraw::Of(*chest, *m_lobbyGame->m_lobby, 1))
            for (const GenericItemData* thing : draw.things)
                things += thing->name + " ";
        EXPECT_EQ(things, units) << pool;
    }
}

}  // namespace
}  // namespace Brindlemark
