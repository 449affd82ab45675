#include "data/Commanders.h"

#include "framework/Entity.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "main/TroubledServer.h"
#include "meta/commanders/CommanderRunesState.h"
#include "meta/commanders/CommanderState.h"
#include "meta/commanders/CommanderTalentsState.h"
#include "meta/commanders/RuneList.h"
#include "meta/player/PlayerInventoryData.h"

namespace Brindlemark {
namespace {

class Commanders : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([this](Data::PlayerData& player) {
            player.mmr = player.topRewardMmr = 1200;
            player.rank = 8;
            player.resources->coins = 20000;
            player.resources->gems = 500;
            player.resources->artifactFragments.Set("prismatic", 900);
            player.resources->runes = {
                {"emberRune1", 7}, {"stoneRune1", 2}, {"windRune2", 300}, {"windRune3", 1}};
            player.resources->commanders = {Commander("captainAda", 3, 700), Commander("oldUlf", 0, 0)};
            player.resources->commanders.front()->active = true;
            if (m_change) m_change(player);
        });
        MainRoad::SetUp();
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
    }
    static CommanderSlotConfig* Commander(const char* id, int level, int experience) {
        auto* commander = New<CommanderSlotConfig>();
        commander->commanderId = id;
        commander->level = commander->talentPoints = level;
        commander->commanderXP = experience;
        return commander;
    }
    void Open() {
        Lobby()->CallAction(CommanderState::ACTION_OPEN);
        m_player.WaitForState<CommanderState>();
        m_player.Wait(1);
    }
    static const CommanderSlotConfig& Own(const char* id) {
        return *Lobby()->m_playerData->resources->FindCommander(id);
    }
    /// The server knows the same.
    void ExpectStored() {
        WaitForAnswers();
        const Ref<Data::PlayerData> stored = Stored();
        const auto& own = Lobby()->m_playerData->resources->commanders;
        ASSERT_EQ(stored->resources->commanders.size(), own.size());
        for (size_t i = 0; i < own.size(); ++i)
            EXPECT_EQ(stored->resources->commanders[i]->ToBSON(), own[i]->ToBSON());
        EXPECT_EQ(stored->resources->coins, Lobby()->m_inventory->m_coins->GetCurrentValue());
        EXPECT_EQ(stored->resources->gems, Lobby()->m_inventory->m_gems->GetCurrentValue());
    }
    /// Sideways first, so that the list doesn't scroll.
    void Carry(const Player::Thing& from, const Player::Thing& to) {
        const Vector2 start = PixelOf(m_player.WaitFor(from)),
                      end = PixelOf(m_player.WaitFor(to)) - Vector2(0, 45);
        Engine::Input::FingerDown(0, start);
        Step(2);
        for (int i = 1; i <= 20; ++i) {
            const float share = static_cast<float>(i) / 20;
            Engine::Input::FingerMove(0,
                                      {glm::mix(start.x, end.x, share),
                                       i < 12 ? start.y : glm::mix(start.y, end.y, (share - 0.55f) / 0.45f)});
            Step();
            if (i == 16) TakePictureNow("commanders_runes_drag");
        }
        Step(5);
        Engine::Input::FingerUp(0, end);
        m_player.Wait(0.7);
    }

    std::function<void(Data::PlayerData&)> m_change;
};

INSTANTIATE_TEST_SUITE_P(Screens, Commanders, kAllScreens);

TEST_P(Commanders, AreChosenAndRise) {
    Open();
    TakePicture("commanders_1_active");
    m_player.TapTwice(CommanderState::ACTION_UPGRADE);  // which is paid once
    m_player.WaitUntil([] { return Own("captainAda").level == 4; }, "the next level");
    OpenChests();
    EXPECT_EQ(Own("captainAda").talentPoints, 4);
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_2_raised");

    m_player.Tap("Next commander");
    m_player.Wait(1);
    TakePicture("commanders_3_stranger");
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.Wait(0.5);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<CommanderRunesState>());
    m_player.Tap(CommanderState::ACTION_SELECT);
    m_player.WaitUntil([] { return Lobby()->m_playerData->resources->FindCommander("brotherOswin"); }, "him");
    EXPECT_TRUE(Own("brotherOswin").active);
    EXPECT_FALSE(Own("captainAda").active);
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_4_recruited");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<CommanderState>(); });
    m_player.Wait(1);
    TakePicture("commanders_5_lobby");
}

TEST_P(Commanders, WearAndForgeRunes) {
    Open();
    m_player.Tap(CommanderState::ACTION_RUNES);
    m_player.WaitForState<CommanderRunesState>();
    m_player.Wait(1);
    TakePicture("commanders_runes_1");
    Carry("emberRune1", "Rune slot 2");  // still locked
    EXPECT_TRUE(Own("captainAda").attachedRunes.IsEmpty());
    Carry("emberRune1", "Rune slot 1");
    m_player.WaitUntil([] { return Own("captainAda").attachedRunes.Contains(0); }, "the rune");
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_runes_2_worn");
    Carry("stoneRune1", "Rune slot 1");
    TakePicture("popup_commanders_runes_3_replace");
    m_player.Tap("Replace");
    m_player.WaitUntil([] { return Own("captainAda").attachedRunes.At(0)->runeId == "stoneRune1"; },
                       "the other");
    ExpectStored();
    m_player.Wait(1);

    Carry("windRune2", "Rune anvil");
    for (int i = 0; i < 4; ++i)
        m_player.Tap("More runes");
    m_player.Wait(0.5);
    TakePicture("commanders_runes_4_anvil");
    m_player.Tap(CommanderRunesState::ACTION_CRAFT);  // four don't fit
    m_player.Wait(0.5);
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune2"), 300);
    m_player.Tap("Fewer runes");
    m_player.Tap(CommanderRunesState::ACTION_CRAFT);
    OpenChests();
    WaitForAnswers();
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune2"), 297);
    EXPECT_EQ(Stored()->resources->GetRuneAmount("windRune3"), 2);
    m_player.Tap("windRune2");
    m_player.Wait(0.5);
    TakePicture("commanders_runes_5_explained");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    m_player.Tap(CommanderRunesState::ACTION_REMOVE);
    TakePicture("popup_commanders_runes_6_remove");
    m_player.Tap("Remove");
    m_player.WaitUntil([] { return Own("captainAda").attachedRunes.IsEmpty(); }, "the empty slot");
    ExpectStored();
}

TEST_P(Commanders, LearnTalents) {
    Open();
    m_player.Tap(CommanderState::ACTION_TALENTS);
    m_player.WaitForState<CommanderTalentsState>();
    m_player.Wait(1);
    TakePicture("commanders_talents_1");
    m_player.Tap("longArms");
    m_player.Tap(CommanderTalentsState::ACTION_UNLOCK);  // too early
    m_player.Wait(0.5);
    EXPECT_TRUE(Own("captainAda").attachedTalents.empty());
    for (const char* talent : {"battleCry", "quickFeet"}) {
        m_player.Tap(talent);
        m_player.Tap(CommanderTalentsState::ACTION_UNLOCK);
        m_player.WaitUntil([&] { return Own("captainAda").HasTalent(talent); }, talent);
        m_player.Wait(2);
    }
    m_player.Tap(CommanderTalentsState::ACTION_UPGRADE);
    m_player.WaitUntil([] { return Own("captainAda").TalentLevel("quickFeet") == 2; }, "the upgrade");
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_talents_2_learnt");
    m_player.Tap(CommanderTalentsState::ACTION_RESET);
    TakePicture("popup_commanders_talents_3_reset");
    m_player.Tap("Take back");
    m_player.WaitUntil([] { return Own("captainAda").attachedTalents.empty(); }, "the points");
    EXPECT_EQ(Own("captainAda").talentPoints, 3);
    EXPECT_EQ(Lobby()->m_inventory->m_gems->GetCurrentValue(), 450);
    ExpectStored();
    m_player.Wait(1);
    TakePicture("commanders_talents_4_anew");
}

}  // namespace
}  // namespace Brindlemark
