/*
 * Follows the effects of artifacts, elixirs, runes and talents from an army's data to the units
 * and the battle they act on. The fixture registers an effect class that only writes down each
 * call, and defines small artifacts and the like whose effects are of that class. Tests equip a
 * side, let TakeUp turn its data into effects, start the battle or only its start effects, and
 * compare the notes. Notes are static and pile up until TakeNotes empties them, so each comparison
 * covers just what happened since the one before.
 */
#include "battle/artifacts/ArmyEffects.h"

#include "Battlefield.h"
#include "battle/abilities/Values.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/SideDependantUnitValues.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Level.h"
#include "data/Player.h"
#include "support/LogReader.h"

namespace Brindlemark {
namespace {

using Artifacts::ArmyEffects;
using Artifacts::ArtifactEffect;
using Corbeline::DataObject;
using Notes = std::map<std::string, int>;

/// Counts what it is asked to do: "horn 2/33 on ours".
class NotingEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(NotingEffect)
    void ReadValues(Values& values) override { values.Read("calls", m_calls); }
    void GetUnitsAddedInByArtifact(std::set<std::string>& unitNames) override {
        // Stands for an artifact whose effect fails while its army is being taken up.
        if (m_calls == "nobody") throw std::runtime_error("nobody comes");
        if (!m_calls.empty()) unitNames.insert(m_calls);
    }
    void ApplyEffectsInEditor(SideDependantUnitValues& side) override {
        // Any number of the side would do as a place where the sum can be seen. Adding and
        // subtracting the same value has to lead back to 0.
        side.m_plagueTickRateMultiplier += m_primaryValue;
    }
    void RemoveEffectsInEditor(SideDependantUnitValues& side) override {
        side.m_plagueTickRateMultiplier -= m_primaryValue;
    }
    void TakeEffectOnUnits(Unit* unit, BattleFight* battle) override {
        if (unit) m_units.push_back(unit);  // as effects do that have to come back to them
        // A missing unit means that the effect acts on the battle as a whole, and a missing battle
        // that it acts on a unit which joins later. The counts in the notes therefore tell how
        // many units, or how many ticks, an effect has reached.
        const std::string where = !unit ? "battle" : unit->m_enemy ? "theirs" : "ours";
        ++s_notes[m_artifactID + " " + FloatText(m_primaryValue) + "/" + FloatText(m_secondaryValue) +
                  " on " + where + (battle ? "" : " joining")];
    }
    // The references above keep units alive, so they have to be let go here once the effects are
    // no longer needed.
    void Unlink() override { m_units.clear(); }

    // Static because the effects are created from data, out of a test's reach.
    static inline Notes s_notes;

  private:
    std::string m_calls;
    std::vector<Ref<Unit>> m_units;
};

class ArmyEffectsTest : public Battlefield {
  protected:
    void SetUp() override {
        Battlefield::SetUp();
        NotingEffect::s_notes.clear();
        // Has to stay the last entry, since TearDown removes it with pop_back.
        ArtifactEffect::Classes().push_back(MakerOf<ArtifactEffect, NotingEffect>());
        // The plus turns the lambda into a plain function pointer. That allows no capture, which
        // is why s_mode is static.
        BmState::s_armySlotsType = +[](const Ref<PlayerInventoryData>&) { return s_mode; };
        s_mode = GameMode::PVP;
        Corbeline::Settings::isChinaUI = true;
        // The odd entries are meant: spaces around a trigger, a trigger that does not exist, a
        // list of triggers in one string, a rune whose rank of 3 exceeds its two values, one
        // without effects, and a talent of value type "na". The tests below rely on each of them.
        Define(R"(
            "artifacts": [
                {"artifactId": "horn", "values": {"applyEffectInEditor": ""}, "primaryEffect": {
                    "effectType": "NotingEffect", "tierBaseVal": 1, "tierIncrementVal": 0.5, "levelBaseVal": 10,
                    "levelIncrementVal": 1, "triggers": ["OnStart", " OnSpawn "], "values": {"calls": "GhoulUnit"}},
                 "secondaryEffects": [
                    {"effectType": "NotingEffect", "baseVal": 3, "stepIncrement": 1, "maxStepsPerTier": [1, 9], "triggers": ["OnceOnStart"]},
                    {"effectType": "NotingEffect", "baseVal": 4, "triggers": ["Cooldown"]},
                    {"effectType": "NotingEffect", "baseVal": 5, "triggers": ["Cooldown"]}]},
                {"artifactId": "bell", "primaryEffect": {"effectType": "NotingEffect", "tierBaseVal": 7, "triggers": ["OnOpponentStart", "OnOpponentSpawn", "Never"]}},
                {"artifactId": "broken", "primaryEffect": {"effectType": "NotingEffect", "values": {"calls": "nobody"}}}],
            "elixirs": [
                {"elixirId": "tonic", "elixirType": "auto", "isLive": true, "effectType": "NotingEffect", "mainGameplayValue": 0.2},
                {"elixirId": "poison", "elixirType": "auto", "isLive": true, "effectType": "NotingEffect", "mainGameplayValue": 0.3, "values": {"AffectsEnemies": ""}},
                {"elixirId": "raid", "elixirType": "timed", "isLive": true, "effectType": "NotingEffect"}],
            "commander": [{"commanderId": "maren", "isLive": true}],
            "runes": [
                {"runeId": "oak", "isLive": true, "rank": 2, "runeEffects": [{"effectType": "NotingEffect", "value": [0.1, 0.4], "triggers": "OnStart, Cooldown"}, {"effectType": "NotingEffect", "triggers": "OnStart"}]},
                {"runeId": "elm", "isLive": true, "rank": 3, "runeEffects": [{"effectType": "NotingEffect", "value": [0.1, 0.4], "triggers": "OnStart"}]},
                {"runeId": "plain", "isLive": true}],
            "talents": [
                {"talentId": "zeal", "isLive": true, "talentEffects": [{"effectType": "NotingEffect", "value": [0.6, 0.7], "triggers": "OnStart", "values": {"initEffect": ""}}]},
                {"talentId": "calm", "isLive": true, "talentEffects": [{"effectType": "NotingEffect", "value": [1], "valueType": "na", "triggers": "OnStart"}]}])");
    }

    void TearDown() override {
        ArtifactEffect::Classes().pop_back();
        BmState::s_armySlotsType = nullptr;
        // The elixir is held in a static and would otherwise be drunk in the next test too.
        GameManager::autoElixirId->clear();
        Battlefield::TearDown();
    }

    Data::LevelData& Army(Side side) {
        return side == Side::Left ? *m_battle->m_currentLevelData : *m_battle->m_opponentLevelData;
    }
    // Takes the members of the JSON object without its braces.
    void Equip(Side side, const std::string& artifact) {
        Army(side).artifacts.push_back(
            DataObject::FromJSON<Artifacts::ArtifactInventoryItem>("{" + artifact + "}"));
    }
    // Replaces all the commanders the player has, so the new one is the only one active.
    CommanderSlotConfig* HireCommander(const std::string& members) {
        auto* commander = DataObject::FromJSON<CommanderSlotConfig>(
            R"({"commanderId": "maren", "active": true, )" + members + "}");
        m_battle->m_playerData->resources->commanders = {commander};
        return commander;
    }
    void DrinkElixir(const std::string& id, int seconds = 60) {
        GameManager::autoElixirId = id;
        m_battle->m_playerData->autoElixirExpiration = In(seconds * 1000);
    }
    // Counted from the server's time, so a negative number gives a moment that has passed.
    static DateTime In(int milliseconds) {
        return Corbeline::ServerTime::UtcNow() + TimeSpan::FromMilliseconds(milliseconds);
    }
    // Hands over the notes and leaves an empty map behind, ready for the next step.
    static Notes TakeNotes() { return std::exchange(NotingEffect::s_notes, {}); }
    /// What each of a side's units gets at the start.
    Notes StartNotes(Side side) {
        TakeUp(side);
        BrindlemarkUnitSystem::Registry& system = BrindlemarkUnitSystem::Get();
        // Giants are added only if nobody stands there yet, so repeated calls in one test do not
        // heap them up. One unit a side gives the counts of 1 that the tests expect.
        if (system.m_singleUnits.Count() == 0)
            for (const Side army : {Side::Left, Side::Right})
                AddGroup("GiantGroup", 1, {-6, 0}, army);
        // Runs the start effects directly, without starting the battle or ticking it, so effects
        // of other moments leave no notes.
        BrindlemarkUnitSystem::ActivateOnStartArtifactEffects(*system.m_playerArtifactEffects,
                                                              *system.m_enemyArtifactEffects, m_battle);
        // Drops what was taken up, so that the next call in the same test starts from the data
        // again and does not add to it.
        BrindlemarkUnitSystem::ForgetBattle();
        return TakeNotes();
    }

    static inline GameMode s_mode = GameMode::PVP;
};

TEST_F(ArmyEffectsTest, ActInTheirMomentOnTheirSide) {
    // For the first value, tier 2 gives 1 + 2 × 0.5 = 2. For the second, level 3 alone would give
    // 10 + 3 = 13, so the tier counts there as well to reach 33. The roll of 5000 adds five steps
    // of 1 to the base 3, which makes 8, while a roll of 0 leaves the next one at its base 4.
    Equip(
        Side::Left,
        R"("artifactId": "horn", "tier": 2, "level": 3, "attunements": {"tier": 4, "rolls": [5000, 0, 0]})");
    Equip(Side::Right, R"("artifactId": "bell")");
    // At level 2 the talent takes the second of its values, 0.7, in place of 0.6.
    HireCommander(
        R"("attachedTalents": ["zeal"], "upgradedTalents": [{"talentId": "zeal", "currentLevel": 2}])")
        ->attachedRunes.Set(0, DataObject::FromJSON<AttachedRuneConfig>(R"({"runeId": "oak"})"));
    // A rune needs a moment of expiry in the future, or it would not count as equipped.
    m_battle->m_playerData->resources->commanders[0]->attachedRunes.At(0)->runeExpirationTime = In(5000);
    DrinkElixir("poison");
    Army(Side::Right).elixirs = {DataObject::FromJSON<Data::LevelConsumableSlot>(R"({"elixirId": "tonic"})")};

    // Taking up an army also names the units that its artifacts may bring in, here from the
    // "calls" of the horn. Both armies are taken up before there are units.
    EXPECT_EQ(TakeUp(Side::Left), std::set<std::string>{"GhoulUnit"});
    TakeUp(Side::Right);
    const int ours = Living(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Left));
    const int theirs = Living(AddGroup("ArcherGroup", 1, {-9, 0}, Side::Right));
    Start();
    // What acts once on start comes with Start itself; the units are reached only in the first
    // tick.
    EXPECT_EQ(TakeNotes(), (Notes{{"horn 8/8 on battle", 1}}));
    Tick();
    // The bell belongs to the right side but waits for its opponent's start, so it acts on ours,
    // just as our poison acts on theirs. The rune on the battle is the Cooldown half of its
    // trigger string.
    EXPECT_EQ(TakeNotes(), (Notes{{"horn 2/33 on ours", ours},
                                  {"oak 0.4/0.4 on ours", ours},
                                  {"zeal 0.7/0.7 on ours", ours},
                                  {"bell 7/0 on ours", ours},
                                  {"poison 0.3/0.3 on theirs", theirs},
                                  {"tonic 0.2/0.2 on theirs", theirs},
                                  {"horn 4/4 on battle", 1},
                                  {"oak 0.4/0.4 on battle", 1}}));
    Tick(3);
    // Cooldown effects come once a tick, three here, and the start effects do not come again.
    EXPECT_EQ(TakeNotes(), (Notes{{"horn 4/4 on battle", 3}, {"oak 0.4/0.4 on battle", 3}}));

    // AddGroup alone brings these notes, with no tick between. Newcomers get what has a spawn
    // trigger and the elixirs, but not the rune and the talent, which act on start only.
    const int late = Living(AddGroup("SpearmanGroup", 1, {-12, 3}, Side::Left));
    EXPECT_EQ(TakeNotes(), (Notes{{"horn 2/33 on ours joining", late}, {"bell 7/0 on ours joining", late}}));
    const int lateEnemies = Living(AddGroup("SpearmanGroup", 1, {-12, 3}, Side::Right));
    EXPECT_EQ(TakeNotes(), (Notes{{"poison 0.3/0.3 on theirs joining", lateEnemies},
                                  {"tonic 0.2/0.2 on theirs joining", lateEnemies}}));
}

TEST_F(ArmyEffectsTest, CommandersCountInRankedBattlesAndRaids) {
    const std::string talents = R"("attachedTalents": ["calm", "zeal"])";
    HireCommander(talents);
    Army(Side::Right).commander = DataObject::FromJSON<Data::EquippedCommanderInfo>(
        R"({"attachedRunes": ["oak", "plain", "elm"], )" + talents + "}");
    // The talent of type "na" counts as 0 although its value is 1. A rune of rank 3 finds no third
    // value and also gives 0, while rank 2 takes the second, 0.4.
    const Notes ours = {{"calm 0/0 on ours", 1}, {"zeal 0.6/0.6 on ours", 1}};
    const Notes theirs = {{"calm 0/0 on theirs", 1},
                          {"zeal 0.6/0.6 on theirs", 1},
                          {"elm 0/0 on theirs", 1},
                          {"oak 0.4/0.4 on theirs", 1}};
    for (const GameMode mode :
         {GameMode::PVP, GameMode::PVE, GameMode::GRB, GameMode::SAGA, GameMode::HUNT}) {
        SCOPED_TRACE(static_cast<int>(mode));
        s_mode = mode;
        const bool count = mode != GameMode::SAGA && mode != GameMode::HUNT;
        for (const bool newLobby : {true, false}) {
            Corbeline::Settings::isChinaUI = newLobby;
            // The player's commander needs both a mode that counts and the setting. The opponent's
            // comes with the level data and depends on the mode alone.
            EXPECT_EQ(StartNotes(Side::Left), count && newLobby ? ours : Notes());
            EXPECT_EQ(StartNotes(Side::Right), count ? theirs : Notes());
        }
    }
}

TEST_F(ArmyEffectsTest, WhatStandsBeforeSomethingUnknownDoesNotCount) {
    // An unknown id drops what was listed before it, not what follows. So the bell is lost and the
    // horn stays, and in the same way only the last rune and the last talent remain.
    for (const char* id : {"bell", "gone", "horn"})
        Equip(Side::Right, R"("artifactId": ")" + std::string(id) + '"');
    Army(Side::Right).commander = DataObject::FromJSON<Data::EquippedCommanderInfo>(
        R"({"attachedRunes": ["oak", "gone", "elm"], "attachedTalents": ["zeal", "gone", "calm"]})");
    EXPECT_EQ(StartNotes(Side::Right),
              (Notes{{"horn 1/10 on theirs", 1}, {"elm 0/0 on theirs", 1}, {"calm 0/0 on theirs", 1}}));
}

TEST_F(ArmyEffectsTest, RunesExpire) {
    const Ref<CommanderSlotConfig> commander = HireCommander(R"("level": 1)");
    // The times are in milliseconds from now and double as ids. The rune with 900 left has not
    // expired yet but does not count any more, so the limit lies somewhere between 900 and 1500.
    for (const auto& [slot, time] : {std::pair(2, 1500), {0, 900}, {1, -1}, {3, 60000}}) {
        auto* rune = New<AttachedRuneConfig>();
        rune->runeId = std::to_string(time);
        rune->runeExpirationTime = In(time);
        commander->attachedRunes.Set(slot, rune);
    }
    EXPECT_EQ(commander->Equipped()->attachedRunes, (std::vector<std::string>{"1500", "60000"}));
}

TEST_F(ArmyEffectsTest, OnlyElixirsInForceAreDrunk) {
    const auto drink = [this](const std::string& id, int seconds) {
        DrinkElixir(id, seconds);
        return StartNotes(Side::Left);
    };
    EXPECT_EQ(drink("tonic", 60), (Notes{{"tonic 0.2/0.2 on ours", 1}}));
    // The same elixir does nothing once it has run out, nor outside PVP further down, and one of
    // type "timed" does not work in this way at all.
    EXPECT_EQ(drink("tonic", -1), Notes());
    EXPECT_EQ(drink("raid", 60), Notes());
    s_mode = GameMode::PVE;
    EXPECT_EQ(drink("tonic", 60), Notes());
    s_mode = GameMode::PVP;
    // Unlike with artifacts, an unknown elixir is merely passed over, and so is the timed one. The
    // first that can be used is the poison, and the tonic after it is left out. Being the
    // opponent's, the poison falls on ours.
    for (const char* id : {"gone", "raid", "poison", "tonic"}) {
        auto* slot = New<Data::LevelConsumableSlot>();
        slot->elixirId = id;
        Army(Side::Right).elixirs.push_back(slot);
    }
    EXPECT_EQ(StartNotes(Side::Right), (Notes{{"poison 0.3/0.3 on ours", 1}}));
}

TEST_F(ArmyEffectsTest, SomeShowBeforeTheBattle) {
    const auto shown = [] { return SideDependantUnitValues::InEditor()->m_plagueTickRateMultiplier; };
    // At tier 1 the horn shows 1 + 0.5 = 1.5. The bell lacks applyEffectInEditor, so its 7 is not
    // added.
    Equip(Side::Left, R"("artifactId": "horn", "tier": 1)");
    Equip(Side::Left, R"("artifactId": "bell")");
    const ArmyEffects::ArtifactList& artifacts = Army(Side::Left).artifacts;
    ArmyEffects::ApplyAnyDynamicArtifactMainEffectsToEditorArmy(artifacts);
    EXPECT_EQ(shown(), 1.5f);
    ArmyEffects::RemoveAnyDynamicArtifactMainEffectsToEditorArmy(artifacts);
    EXPECT_EQ(shown(), 0);
    HireCommander(R"("attachedTalents": ["calm", "zeal"])");
    // A mode in which commanders do not count shows nothing. In PVP only the talent with
    // initEffect shows, with its first value, 0.6.
    ArmyEffects::ApplyAnyDynamicTalentToEditorArmy(*m_battle->m_playerData, GameMode::SAGA);
    EXPECT_EQ(shown(), 0);
    ArmyEffects::ApplyAnyDynamicTalentToEditorArmy(*m_battle->m_playerData, GameMode::PVP);
    EXPECT_EQ(shown(), 0.6f);

    // The opponent's have to be there as soon as their army is.
    Army(Side::Right).artifacts = artifacts;
    TakeUp(Side::Left);
    TakeUp(Side::Right);
    // Taking up the player's army does not put the horn's editor effect into the battle's values,
    // but taking up the opponent's does.
    EXPECT_EQ(m_battle->m_playerSideValues->m_plagueTickRateMultiplier, 0);
    EXPECT_EQ(m_battle->m_opponentSideValues->m_plagueTickRateMultiplier, 1.5f);
}

TEST_F(ArmyEffectsTest, ThoseOfTheGameReachWhomTheyAreFor) {
    const Unit* giant = UnitsOf(AddGroup("GiantGroup", 1, {-6, 0}, Side::Left))[0];
    // Measured before the army is taken up, so the test covers a unit that was there earlier than
    // the effects.
    const float reach = giant->m_effectRange;
    Equip(Side::Left, R"("artifactId": "thunderDrum", "tier": 1)");
    Equip(Side::Left,
          R"("artifactId": "voidEye", "tier": 1, "attunements": {"tier": 4, "rolls": [5000, 5000, 5000]})");
    TakeUp(Side::Left);
    EXPECT_FLOAT_EQ(giant->m_effectRange, reach * m_battle->m_playerSideValues->m_aoeRangeMultiplier)
        << "it stood there before";
    // Without this the check above would also pass with a multiplier of 1.
    EXPECT_GT(giant->m_effectRange, reach);
    const auto counts = [](bool enemy) {
        const auto& listing = Artifacts::TeamArtifactEffectListing::Of(enemy);
        return std::pair(listing.m_playerOnStartArtifactEffects.size(), listing.m_onUnitSpawnEffects.size());
    };
    EXPECT_EQ(counts(false), std::pair(size_t{0}, size_t{0}));
    // The artifact is ours, yet its effects are listed for the enemy's units, one for those at the
    // start and one for those that spawn later. Our own lists stay empty.
    EXPECT_EQ(counts(true), std::pair(size_t{1}, size_t{1})) << "the eye rises where opponents die";
}

TEST_F(ArmyEffectsTest, ABattleGoesOnWhateverFails) {
    for (const char* id : {"bell", "broken"})
        Equip(Side::Right, R"("artifactId": ")" + std::string(id) + '"');
    // The broken artifact throws while the army is taken up, and the bell next to it still acts.
    EXPECT_EQ(StartNotes(Side::Right), (Notes{{"bell 7/0 on ours", 1}}));
    NewBattle();

    BrindlemarkUnitSystem::Registry& system = BrindlemarkUnitSystem::Get();
    int celebrations = 0;
    const auto fail = [] { throw std::runtime_error("broken"); };
    // Callbacks belong to a battle, so they are set after NewBattle and carry the new pointer. One
    // throws at the start and another in each round of celebrations, after the one that counts.
    system.m_onceOnStartArtifactCallbacks = {{m_battle, [fail](BattleFight*) { fail(); }}};
    system.m_battleCelebrationUpdateActions = {{m_battle, [&celebrations] { ++celebrations; }},
                                               {m_battle, fail}};
    AddGroup("SpearmanGroup", 1, {-6, 0}, Side::Left);
    AddGroup("GiantGroup", 9, {-6, 0}, Side::Right);
    Start();
    // Spearmen of level 1 lose to giants of level 9, so the fight has a known end. At least one
    // celebration a tick afterwards shows that the failing action does not stop the others.
    EXPECT_EQ(FightToTheEnd(), BattleFight::EndResult::Defeat);
    Tick(3);
    EXPECT_GE(celebrations, 3);
}

TEST_F(ArmyEffectsTest, AnUnknownEffectDoesNothing) {
    LogReader log;
    // The result is an object and not null, so callers can use it without a check; the failure is
    // found only in the log.
    ArtifactEffect* effect = ArtifactEffect::GetArtifactEffect("Unheard", {});
    effect->TakeEffectOnUnits(nullptr, m_battle);
    EXPECT_TRUE(log.Text().starts_with(
        "Tried to create artifact effect of type Unheard, failed to create the effect\n"));
}

TEST_F(ArmyEffectsTest, VoicesFollowTheShareOfGenders) {
    const std::vector<Unit*> ours = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Left));
    const std::vector<Unit*> theirs = UnitsOf(AddGroup("SpearmanGroup", 1, {-9, 0}, Side::Right));
    // Gives each unit the gender at its place in the list, and 0 to those beyond the list's end.
    // The two results are the share of gender 2 among our units and among both armies.
    const auto shares = [&](const std::vector<int>& own, const std::vector<int>& enemy) {
        for (const auto& [units, genders] : {std::pair(&ours, &own), {&theirs, &enemy}})
            for (size_t i = 0; i < units->size(); ++i)
                (*units)[i]->m_gender = i < genders->size() ? (*genders)[i] : 0;
        m_battle->SetGenderValues();
        return std::pair(BattleFight::m_genderValuePlayerUnits, BattleFight::m_genderValueAllUnits);
    };
    // Three of our four are 2, which gives 0.75, and three of all eight give 0.375. Units with 0
    // are left out of the division, or these shares would shrink in a larger group.
    EXPECT_EQ(shares({2, 2, 1, 2}, {1, 1, 1, 1}), std::pair(0.75f, 0.375f));
    EXPECT_EQ(shares({1, 1}, {2, 2}), std::pair(0.0f, 0.5f));
    EXPECT_EQ(shares({1}, {}), std::pair(0.0f, 0.0f));
}

}  // namespace
}  // namespace Brindlemark
