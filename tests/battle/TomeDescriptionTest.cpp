#include "battle/units/TomeDescription.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "content/I18n.h"
#include "data/Tomes.h"
#include "support/GameRules.h"

namespace Brindlemark {
namespace {

class TomeDescriptionTest : public testing::Test {
  protected:
    TomeDescriptionTest() {
        UnitDatabase::Initialize();
        GameRules::Set(R"({
            "abilities": [{"name": "Wait", "cooldown": 9},
                          {"name": "Cut", "animationName": "Attack", "cooldown": 1.5, "abilitySpeed": 0.5}],
            "units": [{"name": "U", "colliderShape": "circle", "abilityIds": ["Cut", "Wait"]}],
            "groups": [{"name": "G", "unitName": "U", "formation": "line",
                        "unitMultiFactions": ["order", "chaos"]}],
            "tomes": [
                {"tomeId": "block1", "isLive": true, "family": "block", "uiParsingLogic": "changeBaseStat",
                 "effects": [{"effectID": "b", "effectType": "ChangeBaseStat", "values": {"value": "0.12,0.2"}}]},
                {"tomeId": "block2", "isLive": true, "family": "block", "uiParsingLogic": "changeBaseStat",
                 "tomeLevel": 1,
                 "effects": [{"effectID": "b", "effectType": "ChangeBaseStat", "values": {"value": "0.12,0.2"}}]},
                {"tomeId": "curse", "isLive": true, "family": "block", "uiParsingLogic": "changeBaseStat",
                 "effects": [{"effectID": "c", "effectType": "ChangeBaseStat", "values": {"value": "-0.5"}}]},
                {"tomeId": "flame", "isLive": true, "family": "burn", "uiParsingLogic": "addAbility",
                 "effects": [{"effectID": "f", "effectType": "AddAbilityToUnit",
                              "values": {"value": "0.7", "setKeyValues": "applyProbability.35"}}]},
                {"tomeId": "both", "isLive": true, "family": "burn,reload", "uiParsingLogic": "cooldown",
                 "effects": [{"effectID": "x", "effectType": "AddImmunity", "values": {"coolDown": "7,6"}}]},
                {"tomeId": "berserk", "isLive": true, "family": "berserk", "uiParsingLogic": "berserk",
                 "unique": true,
                 "effects": [{"effectID": "r", "effectType": "BuffAttackOnDamage",
                              "values": {"value": "0.3", "hpThreshold": "0.4"}}]},
                {"tomeId": "sparks", "isLive": true, "family": "enhance", "uiParsingLogic": "addEffectForAbility",
                 "effects": [{"effectID": "s", "effectType": "AddEffectForAbility", "values": {"value": "0.1"}}]},
                {"tomeId": "faction_nature", "isLive": true, "family": "changeFaction"}
            ]})");
        I18n::SetLocale("en-US", {{"block_tome_name", "Block"},
                                  {"berserk_tome_name", "Berserk"},
                                  {"curse_tome_name", "The Curse"},
                                  {"block_tome_description", "Blocks {0}"},
                                  {"faction_human", "Order"},
                                  {"faction_undead", "Chaos"},
                                  {"faction_beast", "Nature"}});
    }
    ~TomeDescriptionTest() override {
        I18n::SetLocale("en-US", {});
        UnitDatabase::Shutdown();
    }

    /// Joined, with short words for the markup.
    static std::string List(const std::string& selected, const std::vector<std::string>& slots,
                            int selectedSlot = 0, int stat = 0) {
        TomeDescription::Slots tomes{};
        for (size_t i = 0; i < slots.size(); ++i)
            tomes[i] = UnitDatabase::FindTome(slots[i]);
        const std::string inSlot = slots.empty() ? "" : slots[static_cast<size_t>(selectedSlot)];
        std::string text =
            Join(TomeDescription::ListTomeParametersForStat(
                     stat, inSlot, selected, UnitDatabase::GetUnitGroup("G"), tomes, selectedSlot),
                 "|");
        for (const auto& [markup, word] :
             {std::pair("<color=#FFFFFF>", "["),
              {"<color=#433F35>", "]"},
              {"<color=#00FF00>", "green"},
              {"<color=#ff0000>", "red"},
              {" <size=80%><sprite name=\"upgrade_stat_arrow\"><size=100%> ", "^"},
              {" <size=80%><sprite name=\"downgrade_stat_arrow\"><size=100%> ", "v"}})
            text = ReplaceAll(text, markup, word);
        return text;
    }

    GameRules m_rules;
};

TEST_F(TomeDescriptionTest, NameTomes) {
    const struct {
        const char *tome, *family;
        int level;
        const char* name;
    } cases[] = {{"block2", "block", 1, "Block II"},
                 {"block2", "block", 5, "Block"},
                 {"curse", "block", 1, "The Curse"},
                 {"berserk", "berserk", 1, "Berserk"},
                 {"flame", "burn", 0, "burn_tome_name"}};
    for (const auto& [tome, family, level, name] : cases)
        EXPECT_EQ(TomeDescription::GetTranslatedTomeName(tome, family, level), name);
    EXPECT_EQ(TomeDescription::GetTranslatedTomeDescription("block2_tome_description", "block", {"9"}),
              "Blocks 9");
    const auto* group = UnitDatabase::GetUnitGroup("G");
    EXPECT_EQ(TomeDescription::GetTranslationKeyForTomeDependingOnContext("faction_nature", nullptr),
              "faction_nature_tome_description_no_unit");
    EXPECT_EQ(TomeDescription::GetTranslationKeyForTomeDependingOnContext("faction_nature", group),
              "faction_nature_tome_description");
}

TEST_F(TomeDescriptionTest, ShowTheirNumbers) {
    const struct {
        const char* selected;
        std::vector<std::string> slots;
        int slot, stat;
        const char* text;
    } cases[] = {
        // What the slots hold
        {"", {}, 0, 0, ""},
        {"", {"block1", "block2"}, 0, 0, "[32]"},
        {"", {"flame", "flame"}, 0, 0, "[100]"},
        {"", {"both", "both"}, 0, 1, "[14]"},
        {"", {"sparks"}, 0, 0, "[20]"},
        // What a tome would give
        {"block1", {}, 0, 0, "[12]"},
        {"block1", {"flame", "block2"}, 0, 0, "[12]green^32]"},
        {"block1", {"block1", "block2"}, 0, 0, "[32]"},
        {"curse",
         {"flame", "block2"},
         0,
         0,
         "[50]red"
         "v-30]"},
        {"flame", {"both", "flame", "flame"}, 0, 0, "[70]green^170]"},
        {"berserk", {"flame", "berserk"}, 0, 0, "[40]|[30]"},
        {"faction_nature", {"flame"}, 0, 0, "Order,Chaos|^|greenNature"},
    };
    for (const auto& [selected, slots, slot, stat, text] : cases)
        EXPECT_EQ(List(selected, slots, slot, stat), text) << selected << " among " << Join(slots, ",");
}

}  // namespace
}  // namespace Brindlemark
