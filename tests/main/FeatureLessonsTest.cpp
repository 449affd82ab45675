/*
 * Plays the lessons that lead beginners through the saga, army editing, events, spells, tomes,
 * artifacts and raids, and checks both what is on the screen and what the server has noted. Begin
 * names the steps still to be learnt and shapes the stored player. Learn and LearnUntil then
 * follow the game's guidance, up to a step's end or a condition, and between them the tests do
 * what a player might do instead. Where the account itself needs changes, they are made first and
 * PlayedScreens::SetUp is called afterwards. A step counts as learnt once its number is in
 * ftueList, which ExpectNoted reads from the server.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "common/Settings.h"
#include "data/Abilities.h"
#include "data/Artifacts.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Saga.h"
#include "framework/CameraS.h"
#include "main/Learner.h"
#include "meta/artifacts/ArtifactInventoryState.h"
#include "meta/artifacts/SingleArtifactViewState.h"
#include "meta/battle/AbilityButton.h"
#include "meta/battle/AbilityManager.h"
#include "meta/battle/ModeBattles.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/lessons/LessonControls.h"
#include "meta/news/MessageCenter.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/progression/SeasonOverview.h"
#include "meta/raids/RaidOverview.h"
#include "meta/raids/RaidTab.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/saga/SagaBattleState.h"
#include "meta/settings/SettingsState.h"
#include "meta/shop/MenuShopState.h"
#include "meta/widgets/UnitStats.h"

namespace Brindlemark {
namespace {

using enum FtueSteps;

// Adds the way into the saga's encounters to what Learner offers. MeetEncounter prepares the
// player and ends in Meet, which can be called again to enter once more from the lobby.
class FeatureLessons : public Learner {
  protected:
    /// The player stands before that encounter of the saga, and has started it.
    SagaBattleState* MeetEncounter(int number, std::initializer_list<FtueSteps> steps) {
        Begin(steps, [number](Data::PlayerData& player) {
            constexpr int kInFirstRegion = 3;
            // The comparison gives 0 or 1, so encounters of the first two regions can be set up,
            // but none beyond.
            player.saga->region = number > kInFirstRegion;
            // Counts from 0 within the region. Encounter 3 is region 0, index 2; encounter 5 is
            // region 1, index 5 - 1 - 3 = 1; encounter 10 is region 1, index 6.
            player.saga->index = number - 1 - (player.saga->region > 0 ? kInFirstRegion : 0);
        });
        GoToSaga();
        m_player.Wait(1);
        return Meet();
    }
    // Returns while the army can still be edited, so the caller decides when the fight starts.
    SagaBattleState* Meet() {
        Lobby()->CallAction(ModeBattles::ACTION_NEXT_SAGA_BATTLE);
        auto* battle = m_player.WaitForState<SagaBattleState>();
        WaitFor(battle, BattleSubState::EDITING);
        return battle;
    }
    /// As the server has them.
    void ExpectNoted(std::initializer_list<FtueSteps> steps) {
        // The last step may still be on its way to the server, and Stored() would be read too
        // early. The count has to be exactly 1, so a step noted twice fails as well as a missing
        // one.
        WaitForAnswers();
        for (const FtueSteps step : steps)
            EXPECT_EQ(std::ranges::count(Stored()->ftueList, static_cast<int>(step)), 1)
                << static_cast<int>(step);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, FeatureLessons, kAllScreens);

// The saga's own army is emptied at the start. The groups found on the field later must therefore
// have come in during the lesson, and their power has to keep within the saga's limit.
TEST_P(FeatureLessons, LeadIntoTheSagaWithTheRankedArmy) {
    Begin({sagaIntroduction, firstSagaBattle, sagaPopup}, [](Data::PlayerData& player) {
        for (const Ref<Data::LevelMeta>& army : player.eventLevels)
            if (army->version == "saga") army->unitGroupsOnSlide.Edit().clear();
    });
    // There may be no battle yet when this is asked, so the state is checked before its phase.
    const auto isFighting = [] {
        const auto* battle = TheGame().GetActiveStateOfType<SagaBattleState>();
        return battle && battle->m_subState == BattleSubState::BATTLE;
    };
    LearnUntil(isFighting, "the first encounter");
    // Counted during the fight, before DefeatOpponent ends it.
    const size_t groups = Lobby()->m_currentLevel->GetUnitGroupNodes().size();
    EXPECT_GT(groups, 2u);
    EXPECT_LE(Lobby()->m_currentLevel->armyPower, Lobby()->m_maxSagaArmyPower->GetCurrentValue());
    DefeatOpponent();
    Learn(sagaPopup);
    ExpectNoted({sagaIntroduction, firstSagaBattle, sagaPopup});
}

TEST_P(FeatureLessons, ExplainTheSagaInFrontOfIt) {
    Begin({sagaPopup});
    m_player.WaitFor("All right");
    // The explanation belongs to the saga's menu, before an encounter has been started.
    EXPECT_TRUE(TheGame().GetActiveStateOfType<MenuSagaState>());
    Learn(sagaPopup);
    ExpectNoted({sagaPopup});
}

/// The lessons about spells come before what is said of the saga.
TEST_P(FeatureLessons, SayNothingOfTheSagaToWhoHasFoughtOnThere) {
    const SagaBattleState* battle = MeetEncounter(2, {abilitiesTestGroupBFireball, sagaPopup});
    m_player.Tap("Start battle");
    WaitFor(battle, BattleSubState::BATTLE);
    // Nothing is learnt by tapping here. The result of the battle, even a lost one, has to settle
    // the step about the saga by itself.
    DefeatOwnArmy();
    m_player.WaitUntil([] { return Knows(sagaPopup); }, "the result");
    ExpectNoted({sagaPopup});
}

TEST_P(FeatureLessons, ShowThatUnitsCanBeMovedBeforeABattle) {
    MeetEncounter(3, {editArmyBeforeBattle});
    LearnUntil([this] { return Hand(); }, "the hand");
    // Another group than the one that is shown will do.
    const auto groups = Lobby()->m_currentLevel->GetUnitGroupNodes();
    // The list is kept in a variable of its own, because min_element returns an iterator into it.
    // On a temporary there would be nothing left to point to.
    const Ref<UnitGroupNode> lowest = *std::ranges::min_element(
        groups, {}, [](const Ref<UnitGroupNode>& group) { return group->GetPosition().y; });
    // Both are taken before the drag: one to measure how far the group has moved in the world, the
    // other as the point on the screen where the finger goes down.
    const Vector2 before(lowest->GetPosition()),
        pixel(CameraS::m_mainCamera->WorldToScreen(lowest->GetPosition()));
    m_player.TapAt(pixel);
    m_player.Wait(1);
    EXPECT_TRUE(Hand()) << "a tap leads nowhere else";
    m_player.DragAt(pixel, {-0.3f, 0.1f});
    EXPECT_GT(glm::distance(before, Vector2(lowest->GetPosition())), 1);
    m_player.WaitFor("Bubble");
    Learn(editArmyBeforeBattle);
    ExpectNoted({editArmyBeforeBattle});
    m_player.Tap("Start battle");
}

TEST_P(FeatureLessons, PutGroupsBackThatWereOnlyMoved) {
    Begin(
        {deleteUnitTutorial, deployRareUnit, addRareUnit, eighthBattleEnd, ninthBattleEnd, giveGemsToPlayer},
        [](Data::PlayerData& player) {
            player.mmr = player.topRewardMmr = 50;
            player.rank = 1;
            // The others cost more than that rank allows.
            std::erase_if(player.levels.front()->unitGroupsOnSlide.Edit(),
                          [](const auto& group) { return group->unitType != "ArcherGroup"; });
        });
    // The kind of gesture tells this hand from others that may show up on the way. Hand() can be
    // empty, so it is asked first.
    LearnUntil([this] { return Hand() && Hand()->m_gesture == "DragAway"; }, "a group to take away");
    const Vector2 place = GroupOnField("ArcherGroup").place;
    // The hand's start counts from the middle of the screen, so half the size is added to get a
    // pixel. On 1600 x 900, a start of (-100, 50) becomes (700, 500).
    m_player.DragAt(Vector2(m_screenWidth, m_screenHeight) / 2.0f + Hand()->Start(), {0.05f, 0.15f});
    m_player.Wait(0.5);
    // A group that was dragged just a little is not taken away: it returns to within 0.2 of its
    // old place, and the lesson goes on until it is done properly.
    EXPECT_LT(glm::distance(GroupOnField("ArcherGroup").place, place), 0.2f);
    LearnUntil([] { return Knows(deleteUnitTutorial); }, "the lesson's end");
}

TEST_P(FeatureLessons, TellWhoTapsAGroupThatItIsDragged) {
    Begin({deployRareUnit, addRareUnit, eighthBattleEnd, ninthBattleEnd, giveGemsToPlayer},
          [](Data::PlayerData& player) {
              player.mmr = player.topRewardMmr = 50;
              player.rank = 1;
              // With an empty army there is a group left to place, so the hand shows the gesture
              // for dragging one in.
              player.levels.front()->unitGroupsOnSlide.Edit().clear();
          });
    LearnUntil([this] { return Hand() && Hand()->m_gesture == "Drag"; }, "a group to place");
    m_player.TapAt(Vector2(m_screenWidth, m_screenHeight) / 2.0f + Hand()->Start());
    m_player.WaitFor("Drag it onto the battlefield.");
    m_player.Wait(1);
    TakePictureNow("lesson_drag_it");
}

// No step is open here, so the warning can't depend on one. It has to come on both visits, and
// once closed it must stay away for the rest of the visit.
TEST_P(FeatureLessons, WarnOfAssassinsEachTime) {
    const SagaBattleState* battle = MeetEncounter(5, {});
    for (int i = 0; i < 2; ++i) {
        m_player.Tap("Bubble");
        m_player.WaitUntilGone("Bubble");
        m_player.Wait(3);
        EXPECT_FALSE(m_player.Sees("Bubble"));
        if (i > 0) break;
        m_player.Tap("ACTION_EXIT_BATTLE_BEFORE_STARTING");
        // The first battle has to be gone before Meet looks for one, or it could find the old
        // state instead of the new.
        m_player.WaitUntil([&] { return battle->IsRetired(); }, "the way back");
        WaitForHome();
        m_player.Wait(2);
        Meet();
    }
}

TEST_P(FeatureLessons, SendWhoWouldRecruitTooEarlyToTheNextBattle) {
    Begin({eighthBattleEnd, ninthBattleEnd, giveGemsToPlayer}, [](Data::PlayerData& player) {
        player.mmr = player.topRewardMmr = 60;
        player.rank = 1;
        // Enough to make recruiting worth a try. The hand points to the battle, but the player
        // goes to the army instead and has to be told so at the recruit button.
        player.resources->fragments.Set("ArcherGroup", 30);
    });
    LearnUntil([this] { return Hand() && Hand()->m_gesture == "Flick"; }, "the way to the battle");
    m_player.Tap("ENTER_ARMY_EDIT_STATE");
    m_player.Wait(1);
    m_player.Tap(UnitCard("ArcherGroup").component);
    m_player.Tap("Recruit");
    m_player.Wait(1);
    m_player.Tap(RecruitButton().component);
    m_player.WaitFor("First, on to the next battle!");
    TakePictureNow("learn_battle_first");
}

TEST_P(FeatureLessons, ShowWhatTrainingChanges) {
    Begin({upgradeUnit,
           fourthBattleEnd,
           claimProgressionReward3,
           armyPowerIntroduction,
           armyPowerPopup,
           deployUnit2,
           addUnits2,
           fifthBattleEnd,
           seasonIntroduction,
           brpIntroduction,
           brpPopup,
           sixthBattleEnd,
           seventhBattleEnd,
           claimProgressionReward4,
           deleteUnitTutorial,
           deployRareUnit,
           addRareUnit,
           eighthBattleEnd,
           ninthBattleEnd,
           giveGemsToPlayer},
          [](Data::PlayerData& player) {
              player.mmr = player.topRewardMmr = 20;
              player.rank = 0;
              // All units start at the lowest level, and the gold and fragments below let the
              // Spearmen be trained.
              for (const Ref<Data::InventoryUnit>& unit : player.resources->units)
                  unit->unitLevel = 1;
              player.resources->coins = 1000;
              player.resources->fragments.Set("SpearmanGroup", 30);
          });
    LearnUntil([] { return static_cast<bool>(UpgradeButton()); }, "the unit's page");
    m_player.WaitUntil([this] { return Hand(); }, "the hand");
    TakePictureNow("learn_training");
    // Covered() counts from the middle of the screen like Start(), so the rectangle is moved by
    // half the screen to compare it with pixels.
    Rect hand = Hand()->Covered();
    hand.x += static_cast<float>(m_screenWidth) / 2;
    hand.y += static_cast<float>(m_screenHeight) / 2;
    // Looks for a text under the hand, then climbs through its parents. Reaching the unit's stats
    // means the hand hides one of them, while running out of parents means the text belongs
    // elsewhere and is fine.
    EXPECT_FALSE(FindShown([&hand](const UIComponent* c) {
        if (!dynamic_cast<const UITextBase*>(c) || !hand.Contains(PixelOf(c))) return false;
        while (c && !dynamic_cast<const UICUnitUpgradeUIStats*>(c))
            c = c->m_parent;
        return c != nullptr;
    })) << "the hand lies on the unit's health";
}

TEST_P(FeatureLessons, ExplainWhoWaits) {
    MeetEncounter(10, {toolTipIntroduction});
    Learn(toolTipIntroduction);
    TakePictureNow("learn_61_tooltip");
    ExpectNoted({toolTipIntroduction});
}

/// There are also news that open by themselves.
TEST_P(FeatureLessons, LeadToTheFirstEvent) {
    constexpr int64_t kTwoDaysMs = 2 * 86'400'000;
    // The account seems two days old, 172,800,000 ms. Changes to it and to the player come before
    // SetUp, so that the game starts with them.
    PrepareAccount([](Backend::Account& account) { account.begunAt -= kTwoDaysMs; });
    PreparePlayer([](Data::PlayerData& player) {
        std::erase(player.ftueList, static_cast<int>(eventsIntroduction));
        RiseTo(player, 5);
    });
    PlayedScreens::SetUp();
    m_player.WaitForState<LobbyBaseState>()->m_openEvent = GameMode::SKIRMISH;  // as from the last visit
    m_player.WaitFor("Bubble");
    m_player.Wait(4);
    // The news must not open into the lesson. They are awaited in the last line of the test, when
    // it is over.
    EXPECT_FALSE(TheGame().GetActiveStateOfType<MessageState>());
    const auto row = [] { return TheGame().m_lessons->PointingRow(); };
    bool hasComeBack = false;
    // Asked again and again while the lesson is followed. It also remembers whether the event of
    // the last visit was open at one of these moments, which a single look at the end would miss.
    const auto isAtHunt = [&] {
        hasComeBack = hasComeBack || TheGame().GetActiveStateOfType<MenuSkirmishState>();
        return row() && row()->controls[0].name == "Event hunt";
    };
    LearnUntil(isAtHunt, "the hunt");
    EXPECT_FALSE(hasComeBack) << "to where the last visit ended";
    m_player.Tap("Event hunt");
    // The expectation is inside the condition so that it is checked on each poll while the hunt
    // opens, and not just once at the end. Having no row at all is fine.
    const auto isOpen = [&] {
        EXPECT_TRUE(!row() || row()->controls[0].name != "Event tab") << "leads back while it opens";
        return m_player.Sees("Bubble");
    };
    m_player.WaitUntil(isOpen, "what is said of it");
    Learn(eventsIntroduction);
    ExpectNoted({eventsIntroduction});
    m_player.WaitForState<MessageState>();
}

TEST_P(FeatureLessons, TeachSpellsInBattle) {
    // The player starts without mana, and still a spell has to be cast in each of the two battles.
    Begin({abilitiesTestGroupBFireball, abilitiesTestGroupBSpawnSkeletons, abilitiesTestFinished},
          [](Data::PlayerData& player) { player.resources->mana = 0; });
    const int gems = Self().resources->gems;
    for (const FtueSteps step : {abilitiesTestGroupBFireball, abilitiesTestGroupBSpawnSkeletons}) {
        // The number of battles fought with spells so far decides which lesson comes: 0 for the
        // fireball, 3 for the skeletons.
        Settings::playedMatchesWithAbilities = step == abilitiesTestGroupBFireball ? 0 : 3;
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::COUNTDOWN);
        EXPECT_FALSE(battle->m_abilityManager->m_abilityButtons.front()->m_readyToUse) << "nobody fights yet";
        WaitFor(battle, BattleSubState::BATTLE);
        m_player.WaitFor("Bubble");
        // The lesson has paused the fight already. Coming back to the game must not put the
        // settings on top, and after the lesson the fight has to go on.
        LeaveForAWhile();
        EXPECT_FALSE(TheGame().GetActiveStateOfType<SettingsState>()) << "the fight stands still already";
        Learn(step);
        EXPECT_FALSE(battle->m_paused);
        EXPECT_GT(battle->m_abilityManager->m_abilityMetricData.front()->useCount, 0);
        DefeatOpponent();
        LookAtResult(battle);
    }
    Learn(abilitiesTestFinished);
    ExpectNoted({abilitiesTestGroupBFireball, abilitiesTestGroupBSpawnSkeletons, abilitiesTestFinished});
    // Compared with the gems from before the first battle, as the lessons have to leave the player
    // with more.
    EXPECT_GT(Stored()->resources->gems, gems);
}

TEST_P(FeatureLessons, ShowBeginnersTheWayToThoseInBattle) {
    Begin({abilitiesTestGroupBFireball, abilitiesTestGroupBSpawnSkeletons, abilitiesTestFinished},
          [](Data::PlayerData& player) {
              player.mmr = player.topRewardMmr = 80;
              player.rank = 1;
              player.wins = 9;
          });
    m_player.WaitFor("Hand");
}

/// Of a unit that has its first slot for tomes already, or gets it now.
class TomeLessons : public FeatureLessons {
  protected:
    // The slot comes with level 3. A unit of level 2 is trained first and gets it on the way,
    // while one of level 4 has it and goes straight to the tome. Both steps have to be noted
    // either way.
    void LearnWith(int level) {
        Begin({skillSlotUnlocked, trainFirstSkill}, [level](Data::PlayerData& player) {
            for (const Ref<Data::InventoryUnit>& unit : player.resources->units)
                unit->unitLevel = unit->groupName == "SpearmanGroup" ? level : 1;
            player.resources->fragments.Set("SpearmanGroup", 30);
            player.resources->coins = 5000;
        });
        m_player.Wait(2);
        m_player.Tap("ENTER_ARMY_EDIT_STATE");
        m_player.Wait(1);
        m_player.Tap(UnitCard("SpearmanGroup").component);
        m_player.Wait(1);
        m_player.TapAt(PixelOf(FirstUnit().component));
        m_player.Wait(1);
        if (level < 3) m_player.Tap(UpgradeButton().component);
        Learn(trainFirstSkill);
        ExpectNoted({skillSlotUnlocked, trainFirstSkill});
        EXPECT_TRUE(std::ranges::any_of(Stored()->resources->units, [](const auto& unit) {
            return unit->groupName == "SpearmanGroup" && !unit->attachedSkills.IsEmpty();
        }));
    }
};
// A derived fixture is a suite of its own for GoogleTest and needs its own instantiation. The
// tests of FeatureLessons are not repeated for it.
INSTANTIATE_TEST_SUITE_P(Screens, TomeLessons, kWide);

TEST_P(TomeLessons, ComeWithTheUnitsLevel) {
    LearnWith(2);
}
TEST_P(TomeLessons, ComeToThoseWhoAreFurther) {
    LearnWith(4);
}

TEST_P(FeatureLessons, TeachWhatArtifactsDo) {
    Begin({equipArtifact, attunementIntroduction, attuneArtifact}, [](Data::PlayerData& player) {
        RiseTo(player, 5);
        // Gold and fragments are at hand so that attuning doesn't have to wait for them, unlike in
        // LaterArtifacts.
        player.resources->coins = 5000;
        player.resources->artifactFragments.Set("prismatic", 400);
        auto* item = player.resources->artifacts.emplace_back(New<Artifacts::ArtifactInventoryItem>()).Get();
        item->artifactId = "warHorn";
        item->level = 10;
        item->amount = 9;
        item->attunements = New<Artifacts::ArtifactAttunementValues>();
    });
    Learn(equipArtifact);
    // The lesson has put the one artifact into the army, and nothing else.
    EXPECT_EQ(Lobby()->m_currentLevelData->artifacts.size(), 1u);
    m_player.Tap("Artifacts of the army");
    m_player.Wait(1);
    // The way to the artifact's page is walked by the test itself. The lesson about attuning takes
    // over after the level-up.
    m_player.Tap(m_player.WaitForState<ArtifactInventoryState>()->CellOf("warHorn"));
    m_player.Tap(SingleArtifactViewState::ACTION_LEVEL_UP_ARTIFACT);
    Learn(attuneArtifact);
    ExpectNoted({equipArtifact, attunementIntroduction, attuneArtifact});
    EXPECT_TRUE(Stored()->resources->artifacts.front()->attunements->tier > 0);
}

/// Who can't do what the next lesson about artifacts is about.
class LaterArtifacts : public FeatureLessons {
  protected:
    // Hides the Begin of Learner, which therefore has to be called by its full name. The player
    // owns a single artifact and no gold.
    void Begin(FtueSteps lesson, const char* artifact, int tier) {
        Learner::Begin({lesson}, [=](Data::PlayerData& player) {
            RiseTo(player, 3);
            player.resources->coins = 0;
            auto* item =
                player.resources->artifacts.emplace_back(New<Artifacts::ArtifactInventoryItem>()).Get();
            item->artifactId = artifact;
            item->tier = tier;
            item->attunements = New<Artifacts::ArtifactAttunementValues>();
        });
        m_player.Wait(2);
    }
    // Visits the tabs one after the other, and a lesson that locks the editor would get in the
    // way. Units has to be last, since the card is looked for there.
    void ExpectWholeEditor() {
        m_player.Tap("ENTER_ARMY_EDIT_STATE");
        m_player.Wait(1);
        for (const char* tab : {"artifacts", "Looks", "Units"}) {
            m_player.Tap(tab);
            m_player.Wait(0.5);
        }
        EXPECT_TRUE(UnitCard("SpearmanGroup"));
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, LaterArtifacts, kWide);

TEST_P(LaterArtifacts, LeaveTheEditorOpenWithoutASlot) {
    Begin(equipArtifact, "thunderDrum", 0);
    EXPECT_FALSE(GameManager::m_ftueManager->RunFtue()) << "other lessons and offers would wait for it";
    ExpectWholeEditor();
}
TEST_P(LaterArtifacts, LeaveTheEditorOpenWithoutGold) {
    Begin(attuneArtifact, "warHorn", 1);
    // The step stays the next one while the gold is missing, but it must not keep the player from
    // using the editor.
    EXPECT_TRUE(GameManager::m_ftueManager->NextFtueStepIsThis(attuneArtifact));
    ExpectWholeEditor();
}
TEST_P(LaterArtifacts, LeadToTheSeasonPassMeanwhile) {
    Begin(attuneArtifact, "warHorn", 1);
    m_player.Tap("ENTER_SEASON_PATH_STATE");
    m_player.WaitForState<MenuSeasonOverviewState>();
    // The icon is found by its type, as it has to work while the lesson about attuning is still
    // waiting.
    m_player.Tap(FindShown([](const UIComponent* c) { return dynamic_cast<const UICSeasonPassIcon*>(c); }));
    m_player.WaitForState<MenuShopState>();
}

TEST_P(FeatureLessons, ExplainTheClansFirstRaid) {
    PrepareAccount([](Backend::Account& account) {
        account.player->rank = 6;
        account.player->mmr = 900;
        account.player->resources->coins = 100'000;
    });
    const std::string clan = PrepareClan();
    {
        constexpr int64_t kHour = 3'600'000;
        // Let go at the end of the block, before the game starts.
        const Backend::KeptAccount account;
        account->clanRaid = InRaid(*account, 5 * kHour, clan);
        account->clanRaid->results->tries = 0;
        for (const FtueSteps step : {raidIntro, raidModifiers, raidRationGoalReward, raidBattle})
            std::erase(account->player->ftueList, static_cast<int>(step));
    }
    PlayedScreens::SetUp();
    WaitForHome();
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::PVE});
    // They read about the boss for as long as they like.
    LearnUntil([this] { return m_player.Sees("How to beat it"); }, "the boss's page");
    m_player.Wait(3);
    EXPECT_FALSE(Hand());
    m_player.Tap("I'm ready!");
    // Stops between two steps on purpose. The game is then started anew, and the lesson has to
    // continue with the next one.
    LearnUntil([] { return Knows(raidModifiers); }, "what makes it worse");
    // Next time they open something else before they are told more.
    StartAnew();
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::PVE});
    m_player.WaitForState<RaidScreen>();
    Lobby()->CallAction(Actions::ENTER_SEASON_PATH_STATE);
    m_player.WaitForState<MenuSeasonOverviewState>();
    // The season's page now covers the raid. Six seconds are time enough for a bubble about the
    // raid to appear wrongly on top of it. After Escape the lesson goes on.
    m_player.Wait(6);
    EXPECT_FALSE(m_player.Sees("Bubble")) << "about what lies beneath";
    TakePictureNow("learn_raid_beneath");
    m_player.Press(Engine::Key::Escape);
    Learn(raidRationGoalReward);
    const ObservableValue& rations = *Lobby()->m_inventory->m_rations;
    EXPECT_GT(rations, 0);
    // The value itself and the one on display are compared, as the display may follow later.
    EXPECT_EQ(rations.GetUIValue(), rations) << "they have arrived";
    // The last tap of the lesson leads to what the raid brings.
    m_player.WaitForState<RaidOverviewState>();
    m_player.Wait(1);
    TakePictureNow("learn_raid_rewards");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(2);
    EXPECT_TRUE(FindHand(Lobby()->Overlay())) << "nothing else tells how the battle begins";
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    // Measured after the flick, so a ring that stayed where it was while the page scrolled would
    // be found too far from the boss's armour.
    const Vector2 ring = PixelOf(m_player.WaitFor("Ring")), bar = PixelOf(m_player.WaitFor("Boss armour"));
    EXPECT_LT(glm::distance(ring, bar), 50) << "it is lit where it stands";
    Learn(raidBattle);
    ExpectNoted({raidIntro, raidModifiers, raidRationGoalReward, raidBattle});
}

/// Battles of the world's raid teach nothing.
TEST_P(FeatureLessons, ShowNoHandToThoseWhoHaveFoughtTheWorldsBoss) {
    PrepareAccount([](Backend::Account& account) {
        account.player->rank = 6;
        account.player->mmr = 900;
        // The raid is the world's this time, and raidBattle is still open. Even so, no hand may
        // point to the battle.
        account.worldRaid = InRaid(account, 5 * 3'600'000);
        std::erase(account.player->ftueList, static_cast<int>(raidBattle));
    });
    PlayedScreens::SetUp();
    WaitForHome();
    Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::GRB});
    m_player.WaitFor("I'm ready!");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(2);
    // Shows that the page is really there, so that the missing hand means something.
    EXPECT_TRUE(m_player.Sees("SCROLL CANVAS"));
    EXPECT_FALSE(FindHand(Lobby()->Overlay()));
}

}  // namespace
}  // namespace Brindlemark
