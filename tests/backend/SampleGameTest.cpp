/*
 * Checks that the sample game's data files are consistent and that what they name can be loaded,
 * seen, heard and fought with. The first tests copy the JSON files into a scratch folder with one
 * text changed and look at what the loader says about it. Others walk the definitions of the
 * fixture's m_game and compare them with skeletons, bundles, sound events, the rank ladder and the
 * unit database. The rest let the game choose opponents and compose their armies, and hold the
 * results against the limits of rank, power and field size. Engine and database state is global,
 * so tests that fill it also empty it at their end.
 */
#include "backend/Backend.h"

#include "backend/bots/Opponents.h"
#include "base/AtClamped.h"
#include "base/Text.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Ladder.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "engine/Audio.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "support/Assets.h"
#include "support/LogReader.h"

namespace Backend {
namespace {

/// The sample game with one text in one file replaced.
std::string FaultsWith(const std::string& from, const std::string& folder, const std::string& file,
                       std::string_view what, std::string_view with) {
    // The folder may still hold the copy of an earlier case. As each file of the source is written
    // again below, a text replaced by that case is back to normal before this one loads.
    Engine::Files::MakeFolder(folder);
    for (const std::string& name : Engine::Files::List(from)) {
        std::string text(AsText(*Engine::Files::Read(from + "/" + name)));
        if (name == file) {
            // Guards the test against changes of the sample data. Were the text gone from the
            // file, nothing would be replaced, and a caller that expects no faults would pass
            // without having tried anything.
            EXPECT_NE(text.find(what), text.npos) << what;
            // Replaces each place where the text stands, so one case can cause faults in several
            // lines. Callers therefore search the returned text for the fault they want and don't
            // compare the whole of it.
            text = ReplaceAll(text, what, with);
        }
        Engine::Files::Write(folder + "/" + name, text);
    }
    // Faults come as one exception whose text lists them. An empty result means that the changed
    // game was loaded without complaint, which some callers want.
    try {
        SampleGame::Load(folder);
    } catch (const std::exception& error) {
        return error.what();
    }
    return {};
}

// Each case spoils one text and expects a message of the form "units.json:12: there is no ...".
// File, line and words must match, since whoever edits the data finds the mistake by them.
TEST_F(BackendTest, ASampleGameWithFaultsTellsWhereTheyAre) {
    struct Case {
        // The text to look for must be written just as in the file, with its quotes and spaces.
        // The fault is what follows file and line in the message. An empty replacement takes a
        // member out, to see that it is missed.
        const char *file, *what, *with, *fault;
    };
    // Besides misspelt members and values there are names that are right in themselves but point
    // to nothing. The cinderhulk case is one of these: a unit's default skin needs a partner with
    // "rival_" before its name, and this one has none.
    const Case cases[] = {
        {"units.json", "\"unitMass\": 11", "\"unitMas\": 11", "there is no member \"unitMas\""},
        {"units.json", "\"animationSpeed\": 1,", "\"animationSpeed\": \"fast\",",
         "\"animationSpeed\" can't have this value"},
        {"units.json", "[\"SpearThrust\"]", "[\"SpearThrow\"]", "\"SpearThrow\" is not in abilities"},
        {"abilities.json", "\"buffName\": \"Stunned\"", "\"buffName\": \"Stuned\"",
         "\"Stuned\" is not in buffs"},
        {"abilities.json", "\"tongueImpactAbilityName\": \"TongueSlap\"",
         "\"tongueImpactAbilityName\": \"TongSlap\"", "\"TongSlap\" is not in abilities"},
        {"abilities.json", "\"enemyCollisionEffects\": \"ThrowBack,RangedDamage\"",
         "\"enemyCollisionEffects\": \"ThrowBack,RangedDamege\"", "\"RangedDamege\" is not in effects"},
        {"abilities.json", "\"hitParticleEffect\": \"FireExplosion\"",
         "\"hitParticleEffect\": \"FireExplotion\"", "\"FireExplotion\" is not in particleEffects"},
        {"artifacts.json", "\"effectType\": \"GiantArtifactHealEffect\"",
         "\"effectType\": \"GiantHealEffect\"", "\"GiantHealEffect\" is not in artifactEffectTypes"},
        {"commanders.json", "\"effectType\": \"VoidWillEffect\"", "\"effectType\": \"VoidWill\"",
         "\"VoidWill\" is not in artifactEffectTypes"},
        {"artifacts.json", "\"buffName\": \"Stunned\"", "\"bufName\": \"Stunned\"",
         "\"bufName\" is no value of EnhanceMeleeEffect"},
        {"commanders.json", "\"pullRadius\"", "\"pulRadius\"",
         "\"pulRadius\" is no value of VoidCollapseEffect"},
        {"commanders.json", "\"targetMasks\": \"Enemy\"", "\"targetMasks\": \"Enmy\"",
         "\"Enmy\" is not in targets"},
        {"tomes.json", "\"stat\": \"critChance\"", "\"stats\": \"critChance\"",
         "\"stats\" is no value of ChangeBaseStat"},
        {"tomes.json", "buffName.Burning", "buffName.Burnnig", "\"Burnnig\" is not in buffs"},
        {"tomes.json", "buffName.Burning", "bufName.Burning", "\"bufName\" is no value of ApplyBuff"},
        {"quests.json", "\"requiredAmount\": 2, ", "", "there is no \"requiredAmount\""},
        {"units.json", "\"rarity\": \"bronze\", ", "", "there is no \"rarity\""},
        {"units.json", "\"unitCount\": \"8\"", "", "there is no \"unitCount\""},
        {"artifacts.json", "\"tierUIType\": \"percentage\", ", "", "there is no \"tierUIType\""},
        {"artifacts.json", "\"maxStepsPerTier\": [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12], ", "",
         "there is no \"maxStepsPerTier\""},
        {"looks.json", "\"battleMusic\": \"Ranged\"", "\"battleMusic\": \"Raged\"",
         "\"Raged\" is not in battleMusic"},
        {"units.json", "\"deathEffect\": \"Stone\"", "\"deathEffect\": \"Stoned\"",
         "\"Stoned\" is not in particleEffects"},
        {"units.json", "\"defaultSkin\": \"spearman\"", "\"defaultSkin\": \"cinderhulk\"",
         "\"rival_cinderhulk\" is not in skins"},
        {"abilities.json", "\"effectType\": \"Taunt\"", "\"effectType\": \"Tount\"",
         "\"Tount\" is not in effectTypes"},
        {"abilities.json", "\"dodgeChance\"", "\"dogdeChance\"",
         "\"dogdeChance\" is no value of DodgeAttacks"},
        {"abilities.json", "\"speed\": 20,",
         "\"speed\": 20, \"values\": {\"hitSoundEffect\": \"Unit_StoneHit\"},",
         "\"hitSoundEffect\" is no value of LineProjectile"},
        {"abilities.json", "\"SkullBurst\"]", "\"HurryByArtifact\"]", "it would never end"},
        {"abilities.json", "\"Condition,Burn\"", "\"Condition,Bern\"", "\"Bern\" is not in buffTags"},
        {"chests.json", "\"name\": \"GemPouch\"", "\"name\": \"IronChest\"", "\"IronChest\" is there twice"},
        {"abilities.json", "\"audioAbilityLoop\": \"Heal\"", "\"audioAbilityLoop\": \"Heel\"",
         "\"Heel\" is not in attackSounds"},
        {"looks.json", "\"audioUnitMovementLoop\": \"UntamedBeast\"",
         "\"audioUnitMovementLoop\": \"TamedBeast\"", "\"TamedBeast\" is not in movementSounds"},
        {"shop.json", "\"category\": \"fragment\"", "\"category\": \"fragmnet\"",
         "\"fragmnet\" is no kind of item"},
        {"shop.json", "\"name\": \"PriestGroup\"", "\"name\": \"NunGroup\"", "\"NunGroup\" is not in groups"},
        {"news.json", "\"ACTION_MENU_TO_HUNT\"", "\"https://elsewhere\"",
         "\"https://elsewhere\" is not in links"},
        {"opponents.json", "\"Odda the Miller\",", "\"Odda the Miller\"", "this is no JSON"},
    };
    for (const Case& test : cases) {
        const std::string text(AsText(*Engine::Files::Read(GameFolder() + "/" + test.file)));
        const auto line =
            1 + std::count(text.begin(), text.begin() + static_cast<ptrdiff_t>(text.find(test.what)), '\n');
        const std::string faults =
            FaultsWith(GameFolder(), m_folder + "/game", test.file, test.what, test.with);
        // The number is made a std::string first and joined in parentheses, because two plain C
        // strings can't be added. The search allows for other faults before and after the wanted
        // one.
        EXPECT_NE(faults.find(test.file + (":" + std::to_string(line)) + ": " + test.fault), faults.npos)
            << "expected in line " << line << ": " << test.fault << "\nfound:\n"
            << faults;
    }
    // A beam takes it back.
    EXPECT_EQ(
        FaultsWith(GameFolder(), m_folder + "/game", "abilities.json", "\"Sparks\"]}", "\"SlowFeet\"]}"), "");
    // Or the world's boss would stand there and wait for its hearts to go.
    constexpr std::string_view kShare = "\"phaseHealthPercentage\": ";
    // Takes the value "1" from the bosses' phases, so that 0.9 is the most that is left of it. The
    // fault concerns how the data fit together, so just its words are looked for, with no file or
    // line.
    const std::string faults = FaultsWith(GameFolder(), m_folder + "/game", "bosses.json",
                                          std::string(kShare) + "\"1\"", std::string(kShare) + "\"0.9\"");
    EXPECT_NE(faults.find("needs raids with days, bosses"), faults.npos) << faults;
}

// A rating of 6000 for new players must not count as a fault, even if nobody else in the data
// comes near it.
TEST_F(BackendTest, NewPlayersCanStandAboveAllOthers) {
    EXPECT_EQ(FaultsWith(GameFolder(), m_folder + "/game", "player.json", "\"mmr\": 90", "\"mmr\": 6000"),
              "");
}

// A function of its own because ASSERT_TRUE returns from the function it stands in. After such a
// failure the remaining units are skipped, but the caller still goes on to its cleanup, and the
// atlas and skeletons held by locals here have been let go by then.
static void FindLooksOfUnits(const SampleGame& game) {
    using namespace Brindlemark::Data;
    // Searches by whichever member is handed in and gives null when there is no such record, so
    // that callers can assert on it before they use it.
    const auto find = [](const auto& records, auto name, const std::string& wanted) {
        const auto found = std::find_if(records.begin(), records.end(),
                                        [&](const auto& record) { return (*record).*name == wanted; });
        return found == records.end() ? nullptr : found->Get();
    };
    const MetaDataObject& definitions = *game.definitions;
    const Ref<Engine::SpriteAtlas> remains =
        Engine::Resources::Load<Engine::SpriteAtlas>("Units/Remains/SkullAtlas");
    ASSERT_TRUE(remains);
    for (const Ref<UnitDataObject>& unit : definitions.units) {
        SCOPED_TRACE(unit->name);
        // A figure by the name before the dash, with a skin of the whole name.
        const SkinDataObject* skin = find(definitions.skins, &SkinDataObject::skinID, unit->defaultSkin);
        ASSERT_TRUE(skin);
        std::string asset = skin->assetName;
        // The figure's own name has no such prefix, so it must go before the name is split:
        // "rival_imp-red" becomes "imp-red", and from that come the figure "imp" and its skin
        // "imp-red".
        if (asset.starts_with("rival_")) asset.erase(0, std::string_view("rival_").size());  // other colours
        const std::string name = asset.substr(0, asset.find('-'));
        const Ref<Engine::SkeletonData> body = Engine::Resources::Load<Engine::SkeletonData>("units/" + name);
        ASSERT_TRUE(body);
        // Without a dash the split leaves the whole name, so name and asset would be equal. That
        // fails here, as the skin has to be a variant of the figure.
        EXPECT_TRUE(name != asset && body->FindSkin(asset)) << asset;
        EXPECT_TRUE(Engine::Files::Exists(Engine::Files::ShippedFolder() + "/streaming/" + skin->uiAssetName +
                                          ".bundle_android"));
        for (const std::string& id : unit->abilityIds) {
            const AbilityDataObject* ability = find(definitions.abilities, &AbilityDataObject::name, id);
            ASSERT_TRUE(ability);
            if (ability->animationName.empty()) continue;
            EXPECT_TRUE(body->HasAnimation(ability->animationName)) << ability->animationName;
            // A blow is felt when it is seen to land.
            const Handle<Engine::SkeletonAnimation> figure = Engine::SkeletonAnimation::Create(body);
            // Starting with the expected time lets animations without a "hit" event pass. With
            // several such events the last one counts, since each overwrites the one before.
            float struck = ability->abilitySpeed;
            figure->m_onEvent.Add({figure.Get(), [&](Engine::SkeletonTrack* track, const std::string& name) {
                                       if (name == "hit") struck = track->Time();
                                   }});
            figure->Play(0, ability->animationName, false);
            // Plays two seconds in steps of a sixtieth, so a hit that comes later than that goes
            // unnoticed.
            for (int frame = 0; frame < 120; ++frame)
                figure->Update(1 / 60.0f);
            // The leeway of 0.04 seconds is a little more than two of these steps, which take
            // about 0.033.
            EXPECT_NEAR(struck, ability->abilitySpeed, 0.04f) << id;
        }
        // Remains are called by what stands between dash and number in the picture's name.
        std::string corpse = unit->deathGfx;
        // Only the first letter changes: "BigBones" is looked for as "remains-bigBones_1".
        corpse[0] = static_cast<char>(std::tolower(corpse[0]));
        EXPECT_TRUE(remains->Find("remains-" + corpse + "_1")) << corpse;
    }
    for (const Ref<ProjectileDataObject>& projectile : definitions.projectiles)
        EXPECT_TRUE(Engine::Resources::Load<Engine::ObjectTemplate>("Projectiles/" + projectile->assetName))
            << projectile->name;
}

TEST_F(BackendTest, AllUnitsCanBeSeenInBattle) {
    FindLooksOfUnits(*SampleGame::Load(GameFolder()));
    // The figures made for the test go first and the assets after them, as assets still in use by
    // a figure would not count as unused.
    Engine::Scene::Reset();
    FreeUnusedAssets();
}

TEST_F(BackendTest, OpponentsWearWhatPlayersDoInOtherColours) {
    // Gives null for an unknown id. The test needs that as well, to show that a skin is absent.
    const auto find = [this](const std::string& id) -> const Brindlemark::Data::SkinDataObject* {
        for (const auto& skin : m_game->definitions->skins)
            if (skin->skinID == id) return skin;
        return nullptr;
    };
    // The pointers themselves are not const, so that the second pair of skins can take their place
    // below.
    const auto *own = find("sunKnight"), *rival = find("rival_sunKnight");
    ASSERT_TRUE(own && rival);
    // The prefix belongs to the asset name alone. The picture for menus and the sounds are shared
    // by both sides.
    EXPECT_EQ(rival->assetName, "rival_" + own->assetName);
    EXPECT_EQ(rival->uiAssetName, own->uiAssetName);
    EXPECT_EQ(rival->audioUnitFlavorLoop, own->audioUnitFlavorLoop);
    // Rival skins are for opponents, so they must be kept out of chests and cosmetic pools, while
    // the player's own skin stays obtainable.
    EXPECT_TRUE(rival->notInGacha && !own->notInGacha && rival->cosmeticPools.empty());
    own = find("emberNecromancer");
    rival = find("rival_emberNecromancer");
    ASSERT_TRUE(own && rival);
    // The value holds a unit and its skin with a comma between them. For the rival just the skin
    // changes, so what it summons wears the rival's colours too.
    EXPECT_EQ(own->values.At("spawnedUnitNameAndSkin"), "SkeletonUnit,emberSkeleton");
    EXPECT_EQ(rival->values.At("spawnedUnitNameAndSkin"), "SkeletonUnit,rival_emberSkeleton");
    EXPECT_FALSE(find("rival_cinderhulk")) << "a boss has no other side";
    for (const auto& skin : m_game->definitions->skins) {
        // Here the prefix stays on, other than in FindLooksOfUnits: "rival_imp-red" gives
        // "rival_imp", so the rival figure needs a bundle by that name.
        const std::string figure = skin->assetName.substr(0, skin->assetName.find('-'));
        EXPECT_TRUE(Engine::Files::Exists(Engine::Files::ShippedFolder() + "/streaming/" + figure +
                                          ".bundle_android"))
            << skin->skinID << " would be invisible";
    }
}

TEST_F(BackendTest, AllUnitsCanBeHeardInBattle) {
    // Has to come before the events are asked for, since they are in this bank. Without it each
    // sound would fail, so the test stops at once.
    ASSERT_TRUE(Engine::Audio::LoadBank(Engine::Files::ShippedFolder() + "/streaming/Game.bank"));
    const auto expectSound = [](const std::string& name) {
        // No name means no sound is wanted, which is fine here. Whether an ability may be silent
        // is checked separately below.
        EXPECT_TRUE(name.empty() || Engine::Audio::NewInstance("event:/" + name)) << name;
    };
    for (const auto& ability : m_game->definitions->abilities) {
        // Joined just to see whether one of the three is set. An ability that is animated must
        // have a sound of some sort, but the single sound is the one looked up in the bank.
        const std::string sounds =
            ability->audioAbilitySingle + ability->audioAbilityLoop + ability->audioAbilitySingleGroup;
        EXPECT_TRUE(ability->animationName.empty() || !sounds.empty()) << ability->name;
        expectSound(ability->audioAbilitySingle);
    }
    for (const auto& projectile : m_game->definitions->projectiles)
        if (const std::string* hit = projectile->values.Find("hitSoundEffect")) expectSound(*hit);
    for (const auto& skin : m_game->definitions->skins)
        expectSound(skin->audioUnitDeath);
    Engine::Audio::Close();
}

TEST_F(BackendTest, ArtifactsOfAllRaritiesAreInChests) {
    // The best chance over all chests is kept for each rarity on its own, so the three may come
    // from different chests.
    double common = 0, rare = 0, mythic = 0;
    for (const auto& chest : m_game->definitions->gachas) {
        for (const auto& entry : chest->gachaEntries) {
            if (entry->category != Brindlemark::ItemKinds::ARTIFACT) continue;
            // Chances are in percent, and what rare and mythic leave is common: 20 and 5 leave 75.
            // An entry that leaves nothing can't lower what another chest offers.
            common = std::max(common, 100 - entry->rareChance - entry->mythicChance);
            rare = std::max(rare, entry->rareChance);
            mythic = std::max(mythic, entry->mythicChance);
        }
    }
    EXPECT_GT(common, 0);
    EXPECT_GT(rare, 0);
    EXPECT_GT(mythic, 0);
}

/// The list of runes has a shelf for each rarity.
TEST_F(BackendTest, RunesOfAllRaritiesCanBeForged) {
    const auto& runes = m_game->definitions->runes;
    std::vector<std::string> rarities;
    // Follows the upgrades from the first rune in the list until one has no further result. The
    // first rune therefore has to be a common one, and each upgrade has to go up by exactly one
    // rarity.
    for (std::string id = runes.front()->runeId; !id.empty();) {
        const auto& rune = *std::ranges::find(runes, id, [](const auto& rune) { return rune->runeId; });
        rarities.push_back(rune->runeRarity);
        id = rune->upgradeResult;
    }
    EXPECT_EQ(rarities, std::vector<std::string>({"common", "uncommon", "rare", "epic", "legendary"}));
}

TEST_F(BackendTest, EachRankBringsSomethingForTheArmy) {
    const Brindlemark::Data::MetaDataObject& rules = *m_game->definitions;
    const auto& slots = rules.artifactSlotConfig->artifactSlots;
    // Begins with 1, as each rank is compared with the one below it. Any one of three things will
    // do: more army power, a new group or a new artifact slot.
    for (int rank = 1; rank < std::ssize(rules.rankConfigs); ++rank) {
        const auto isNew = [rank](const auto& thing) { return thing->unlockRank == rank; };
        const bool isStronger =
            AtClamped(rules.rankConfigs, rank)->armyPower > AtClamped(rules.rankConfigs, rank - 1)->armyPower;
        EXPECT_TRUE(isStronger || std::ranges::any_of(rules.groups, isNew) ||
                    std::ranges::any_of(slots, isNew))
            << rank;
    }
}

/// Armies don't roll on by themselves past a new reward. Lessons end elsewhere than a game without them
/// begins.
TEST_F(BackendTest, VictoriesAtLowRanksDontAllBringAReward) {
    const Brindlemark::Ladder ranks(m_game->definitions->progressionThresholds);
    // Two starting points are tried: the rating of a new player and that of the last battle in the
    // tutorial.
    for (const int first : {m_game->newPlayer->mmr, m_game->tutorial->battles.back()->rating}) {
        int victories = 0, quiet = 0;
        // Plays nothing but victories until the fourth group of the ladder is reached. The reward
        // for winning must be above zero, or the rating would stand still and the loop would not
        // end.
        for (int rating = first; ranks.GroupAt(rating) < 4; ++victories) {
            // Raises the rating and keeps the old one in one go, so that the steps before and
            // after the same victory are compared.
            const int before = std::exchange(rating, rating + m_game->battleRewards->winMmr);
            quiet += ranks.StepAt(rating) == ranks.StepAt(before);
        }
        // At least a third of the victories must stay on the same step. Of ten, four quiet ones
        // are enough (12 against 10), three are not (9 against 10).
        EXPECT_GE(quiet * 3, victories) << first;
    }
}

// The field takes four rows of four groups. Armies written by hand in the data are checked here,
// composed ones in a test further down.
TEST_F(BackendTest, AllArmiesFitOnTheField) {
    const auto check = [](const std::string& name, const ArmyRows& rows) {
        EXPECT_LE(rows.size(), 4u) << name;
        for (const std::vector<std::string>& row : rows)
            EXPECT_LE(row.size(), 4u) << name;
    };
    check("newArmy", m_game->newArmy);
    for (const Ref<SagaArmy>& army : m_game->sagaArmies)
        check(army->place, army->army);
}

TEST_F(BackendTest, OpponentsTakeTurnsAndAreNearThePlayersRating) {
    struct Case {
        int rating, farthest;
    };
    for (const auto& [rating, farthest] : {Case{150, 40}, {4400, 250}}) {
        SCOPED_TRACE(rating);
        // A fixed seed gives the same draws in each run, so the counts below don't fail by chance.
        Random chance(1);
        std::set<std::string> names, faces;
        std::string last;
        for (int i = 0; i < 100; ++i) {
            const Opponent& opponent = ChooseOpponent(*m_game, rating, last, chance);
            // The last name is handed to ChooseOpponent so that nobody comes twice in a row. At
            // first it is empty, which rules nobody out.
            EXPECT_NE(opponent.name, last);
            EXPECT_NEAR(opponent.mmr, rating, farthest);
            last = opponent.name;
            names.insert(last);
            // Portrait and country together make a face, so the same portrait with another flag
            // counts as a different one.
            faces.insert(opponent.portraitId + opponent.countryCode);
        }
        // A hundred draws must bring more than 20 names and 15 faces, or players would soon meet
        // the same few again.
        EXPECT_GT(names.size(), 20u);
        EXPECT_GT(faces.size(), 15u);
    }
    EXPECT_FALSE(FindOpponent(*m_game, "nobody"));
}

class BotsTest : public BackendTest {
  protected:
    Ref<Brindlemark::Data::LevelMeta> ArmyAt(const Opponent& person, int64_t time) {
        // Builds the context for ArmyOfToday by hand, so that a test can choose the time itself
        // and needs no request to the server. The realm, messaging and message list are there to
        // fill it.
        return ArmyOfToday({*m_game, m_nothing, m_nobody, time, m_told}, person);
    }

  private:
    Realm m_nothing{""};
    Messaging m_nobody{{}};
    std::vector<Message> m_told;
};

TEST_F(BotsTest, SomebodyIsTheSameEverywhereAndHasOneArmyADay) {
    Login();
    const Document match = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"];
    const std::string name = match["opponentProfile"]["name"].AsText();
    std::string escaped;
    // Spaces are the one thing escaped, as they can't stand in a request: "Odda the Miller"
    // becomes "Odda%20the%20Miller".
    for (const char c : name)
        escaped += c == ' ' ? "%20" : std::string(1, c);
    // The profile shown with a match and the one asked for by name must agree in each member, so
    // the name has to be enough to find the same person again.
    EXPECT_EQ(Ask("/v1/player/profile?id=" + escaped), match["opponentProfile"]);

    // Whole-number division drops the part of the day that has passed: two and a half days become
    // two.
    const int64_t morning = m_now / kDayMs * kDayMs;
    for (const Ref<Opponent>& person : m_game->opponents) {
        SCOPED_TRACE(person->name);
        // Compares addresses, not contents. With two persons of one name, the search would find
        // the same one for both, and the other would fail here.
        EXPECT_EQ(FindOpponent(*m_game, person->name), person.Get()) << "another one has that name";
        const Ref<Brindlemark::Data::LevelMeta> army = ArmyAt(*person, morning);
        // Compares the armies as a whole in their stored form. The last millisecond of the day
        // must still give the same army, and the first of the next day another one.
        EXPECT_EQ(ArmyAt(*person, morning + kDayMs - 1)->ToBSON(), army->ToBSON());
        EXPECT_NE(ArmyAt(*person, morning + kDayMs)->ToBSON(), army->ToBSON());
        const int rank = RankAt(*m_game->definitions, person->mmr);
        EXPECT_LE(army->armyPower, AtClamped(m_game->definitions->rankConfigs, rank)->armyPower);
        // Together with the line above this leaves one point of leeway: where the rank allows a
        // power of 8, the army must have 7 or 8.
        EXPECT_GE(army->armyPower, AtClamped(m_game->definitions->rankConfigs, rank)->armyPower - 1);
    }
}

TEST_F(BotsTest, OpponentsCarryNothingThatTheirArmyHasNoUseFor) {
    const Brindlemark::Data::MetaDataObject& definitions = *m_game->definitions;
    int forFactions = 0;
    for (const Ref<Opponent>& person : m_game->opponents) {
        const Ref<Brindlemark::Data::LevelMeta> army = ArmyAt(*person, m_now);
        for (const auto& carried : army->artifacts) {
            const std::string& faction =
                Get(definitions.artifacts, &Brindlemark::Artifacts::ArtifactItemMetaData::artifactId,
                    carried->artifactId)
                    .faction;
            // Artifacts without a faction are of use to any army, so there is nothing to check.
            if (faction.empty()) continue;
            ++forFactions;
            int power = 0;
            for (const auto& info : army->unitGroupsOnSlide) {
                const auto& group = UnitGroup(definitions, info->unitType);
                if (std::ranges::count(group.unitMultiFactions, faction) > 0) power += group.Cost();
            }
            // Groups of the artifact's faction must make up at least a third of the army's power:
            // with a power of 10 they need 4, as 3 times 3 is too little.
            EXPECT_GE(power * 3, army->armyPower) << person->name << " carries " << carried->artifactId;
        }
    }
    // Makes sure that the check above had something to do. With no faction artifacts at all the
    // loop would pass without a single comparison.
    EXPECT_GT(forFactions, 5);
}

/// Only those that players' groups could learn, too.
TEST_F(BotsTest, OpponentsHaveLearntTomes) {
    const Brindlemark::Data::MetaDataObject& rules = *m_game->definitions;
    const std::vector<int>& levels = rules.unitUpgradeCostConfig->skillSlotUnlockLevel;
    double learnt = 0, possible = 0;
    for (const Ref<Opponent>& person : m_game->opponents) {
        SCOPED_TRACE(person->name);
        const Ref<Brindlemark::Data::LevelMeta> army = ArmyAt(*person, m_now);
        const int rank = RankAt(rules, person->mmr);
        for (const auto& info : army->unitGroupsOnSlide) {
            // Grows with each tome of this group, so each one is judged against those listed
            // before it, as if they had been learnt in that order.
            std::vector<const Brindlemark::Data::TomeDataObject*> others;
            for (const auto& skill : army->skills) {
                // The army keeps the tomes of all its groups in one list, where the inventory id
                // tells whose they are.
                if (skill->unitId != info->inventoryId) continue;
                const auto& tome =
                    Get(rules.tomes, &Brindlemark::Data::TomeDataObject::tomeId, skill->skillId);
                EXPECT_TRUE(tome.CanBeLearnt(UnitGroup(rules, info->unitType), skill->slot, rank, others))
                    << info->unitType << ": " << skill->skillId;
                // A slot is also the index of the level that opens it, so a group below that level
                // can't have anything there.
                EXPECT_GE(info->unitLevel, levels[static_cast<size_t>(skill->slot)]) << info->unitType;
                others.push_back(&tome);
            }
            learnt += static_cast<double>(others.size());
            // Counts the slots open at the group's level: with slots opening at 3, 6 and 9, a
            // group of level 7 has two.
            possible += static_cast<double>(
                std::ranges::count_if(levels, [&](int level) { return level <= info->unitLevel; }));
        }
    }
    // The share is taken over all opponents together, so some groups may know nothing as long as
    // more than three tenths of the open slots are filled.
    EXPECT_GT(learnt / possible, 0.3);
}

TEST_F(BackendTest, OpponentsSpendAllTheirPowerOnWhatTheirRankHas) {
    const auto shoots = [this](const std::string& name) {
        // The first role decides. A group that has shooting as a later role counts as a fighter
        // for the front.
        return UnitGroup(*m_game->definitions, name).roles.front() == "damageRanged";
    };
    Random chance(1);
    for (int i = 0; i < 2000; ++i) {
        // Ranks go from 2 to 7 and powers from 1 to 12: round 15 has rank 5 and power 4.
        const int rank = 2 + i % 6, power = 1 + i % 12;
        const auto& opponent = m_game->opponents[static_cast<size_t>(i) % m_game->opponents.size()];
        const ArmyRows rows = ComposeArmy(*m_game->definitions, opponent->favourites, rank, power, chance);
        int cost = 0;
        bool isBehindShooters = false;
        EXPECT_LE(rows.size(), 4u);
        for (const std::vector<std::string>& row : rows) {
            EXPECT_LE(row.size(), 4u);
            for (const std::string& name : row) {
                const auto& group = UnitGroup(*m_game->definitions, name);
                EXPECT_TRUE(group.isLive && group.unlockRank <= rank) << name;
                cost += group.Cost();
                // Rows are listed from front to back. Once a row begins with shooters, the next
                // one must hold nothing but shooters, or fighters would be stuck behind them.
                EXPECT_TRUE(!isBehindShooters || shoots(name)) << name << " stands behind those who shoot";
            }
            // Set after the row has been checked, so it applies to the next row. The row's first
            // group speaks for all of it, which is why no row may be empty.
            isBehindShooters = shoots(row.front());
        }
        // The power must be used up exactly, even when it is as small as 1. Staying below it is as
        // wrong as going over it.
        EXPECT_EQ(cost, power);
    }
}

TEST_F(BackendTest, AllUnitGroupsOfTheSampleGameCanFight) {
    using namespace Brindlemark;
    UnitDatabase::Initialize();
    // Has to be there before the definitions are added, to catch what is logged about them. Any
    // mention of "Unit" counts as a complaint.
    LogReader log;
    GameConfig::SetConfig(*m_game->definitions);
    UnitDatabase::AddDefinitions(*m_game->definitions);
    EXPECT_EQ(log.Text().find("Unit"), std::string::npos) << log.Text();
    // A group turned away by the database would be missing from the loop below and so escape its
    // checks. Comparing the counts brings that to light.
    EXPECT_EQ(UnitDatabase::GetUnitGroups().size(), m_game->definitions->groups.size());
    for (const UnitGroupData* group : UnitDatabase::GetUnitGroups()) {
        const UnitData* unit = UnitDatabase::GetUnit(group->unitName);
        EXPECT_GT(unit->GetLevelInfo(1).health, 0) << group->name;
        EXPECT_GT(group->GetLevelInfo(1).unitCount, 0) << group->name;
        EXPECT_EQ(UnitDatabase::GetSkin(unit->defaultSkinId)->skinID, unit->defaultSkinId) << group->name;
        // Units that can't move may go without a swing. All others need a swing time above zero.
        const bool standsStill = unit->movementType == "static";  // and lets others fight
        EXPECT_TRUE(standsStill || unit->CalculateSwingTime() > 0) << group->name;
    }
    // Database and config are shared by the whole process, so they are emptied here for the tests
    // that follow.
    UnitDatabase::Shutdown();
    GameConfig::Shutdown();
}

}  // namespace
}  // namespace Backend
