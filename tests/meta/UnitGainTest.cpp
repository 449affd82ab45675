/*
 * Checks what GainOf says about fragments on offer to players who own no unit, one or two of a
 * group. Each case builds a player from JSON, asks GainOf, and turns the result into one line of
 * text, so a failure shows all that matters at once.
 */
#include "meta/widgets/UnitGain.h"

#include "data/Gacha.h"
#include "meta/LobbyTest.h"
#include "meta/player/PlayerInventoryData.h"

namespace Brindlemark {
namespace {

using UnitGains = LobbyTest;

TEST_F(UnitGains, TellWhatFragmentsWouldDo) {
    // With a growth of 2 the cases below need 1 fragment for the first unit, 2 to leave level 1
    // and 4 to leave level 2. Level 3 is the highest.
    GameRules::Set(R"({
        "units": [{"name": "SpearmanUnit"}],
        "groups": [{"name": "Spearmen", "unitName": "SpearmanUnit", "rarity": "gold"}],
        "raidRationsConfig": {}, "energyRationsConfig": {}, "etherealRationsConfig": {},
        "inventoryConfig": {}, "rankMultiplierConfig": {},
        "unitUpgradeCostConfig": {"maxLevel": 3, "maxCostScaleLevel": 9, "mythicFragmentGrowth": 2,
                                  "mythicGoldGrowth": 2, "mythicGoldBaseValue": 10}})");
    EnterLobby(R"({"resources": {}})");
    // The units are JSON objects without the brackets around them, so an empty text makes an empty
    // list. Holding one fragment already keeps a group from being "new", even with no unit owned.
    // Of two units the one that can still rise is chosen, and with 1 + 1 of 2 the sum just reaches
    // the need.
    const struct {
        const char *name, *units;
        int fragments, offered;
        const char* gain;
    } cases[] = {
        {"a new unit", "", 0, 5, "new"},
        {"the first fragments", "", 1, 5, "1 + 5 of 1"},
        {"just enough", R"({"groupName": "Spearmen", "inventoryId": "a", "unitLevel": 1})", 1, 1,
         "level 1: 1 + 1 of 2, rises"},
        {"one too few", R"({"groupName": "Spearmen", "inventoryId": "a", "unitLevel": 2})", 2, 1,
         "level 2: 2 + 1 of 4"},
        {"the best of two that can rise",
         R"({"groupName": "Spearmen", "inventoryId": "a", "unitLevel": 1}, {"groupName": "Spearmen", "inventoryId": "b", "unitLevel": 3})",
         0, 2, "level 1: 0 + 2 of 2, rises"},
        {"none that can rise", R"({"groupName": "Spearmen", "inventoryId": "a", "unitLevel": 3})", 9, 9,
         "level 3: maxed"},
        {"no room for another",
         R"({"groupName": "Spearmen", "inventoryId": "a", "unitLevel": 3}, {"groupName": "Spearmen", "inventoryId": "b", "unitLevel": 3})",
         99, 2, "level 3: maxed"},
    };
    for (const auto& [name, units, fragments, offered, expected] : cases) {
        SCOPED_TRACE(name);
        // The closing brackets end the units, the resources and the player, in this order.
        const std::string player = R"({"rank": 2, "resources": {"fragments": {"Spearmen": )" +
                                   std::to_string(fragments) + R"(}, "units": [)" + units + "]}}";
        const Ref<PlayerInventoryData> inventory =
            New<PlayerInventoryData>(Corbeline::DataObject::FromJSON<Data::PlayerData>(player), nullptr,
                                     ArmySlotLevelManager::Start{});
        const UnitGain gain = GainOf(*inventory, GenericItemData("fragment", "Spearmen", 0, offered));
        std::string text = std::to_string(gain.fragments) + " + " + std::to_string(gain.offered) + " of " +
                           std::to_string(gain.needed);
        // The order matters: "maxed" replaces the counts, the level goes in front of either, and
        // ", rises" comes last. A new unit overrides the whole text.
        if (gain.isMaxed) text = "maxed";
        if (gain.isOwned) text = "level " + std::to_string(gain.level) + ": " + text;
        if (gain.canUpgrade) text += ", rises";
        EXPECT_EQ(gain.isNew ? "new" : text, expected);
    }
}

}  // namespace
}  // namespace Brindlemark
