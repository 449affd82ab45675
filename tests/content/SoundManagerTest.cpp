/*
 * Plays the game's sounds through SoundManager and reads the outcome from the sound instances
 * attached to one entity. The fixture loads the bank, initializes the manager on that entity and
 * then prepares the battle sounds, which leaves seven standing instances. Sounds of single units
 * add further components to the same entity, while single shots show up in the count of live
 * objects. Tests move time on with Step, SoundManager::Update or the audio engine's own Update.
 */
#include "content/SoundManager.h"

#include "content/Content.h"
#include "content/Downloads.h"
#include "data/ClientConfig.h"
#include "engine/Audio.h"

using Brindlemark::SoundManager;
using Corbeline::AudioMiddlewareManager;
using Corbeline::Settings;

namespace {

class GameSounds : public Installed<ScreenTest> {
  protected:
    void SetUp() override {
        Installed::SetUp();
        AudioMiddlewareManager::LoadBank("Game.bank");
        m_entity = EntityManager::AddEntity();
        SoundManager::Initialize(m_entity);
        SoundManager::InitBattleSoundDatas();
    }
    void TearDown() override {
        // The mute flags are static and would silence the tests that run later.
        Settings::muteMusic = Settings::muteSound = false;
        Installed::TearDown();
        Engine::Audio::Close();
    }

    // These values are indexes into the entity's sound components, so they must follow the order
    // of creation. Single is index 7, the first place after the seven standing instances, and
    // exists once a unit has asked for a sound of its own.
    enum Sound { Menu, Camp, BattleAmbient, Attacks, Steps, Voices, Music, Single };
    /// In the order in which they were made.
    Engine::SoundInstance& Get(Sound sound) const {
        return *EntityManager::GetComponentsByEntity<SoundC>(m_entity)
                    .at(static_cast<size_t>(sound))
                    ->eventInstance;
    }
    static int SingleShots() {
        for (const auto& [name, count] : LiveObjects()) {
            // Seven live instances belong to the fixture, and the rest are taken for single shots.
            // A unit's own sound would be counted too, so tests that use this number don't start
            // one.
            if (name == "SoundInstance") return count - 7;
        }
        return 0;
    }

    Handle<Entity> m_entity;
};

TEST_F(GameSounds, FollowThePlayersSettings) {
    Settings::muteMusic = true;
    // With music muted, the extra true leaves even the track number alone. Without it, the call
    // below stores track 2 but stays silent.
    SoundManager::PlayMusic(2, true);
    EXPECT_EQ(Get(Menu).Parameter("TrackNumber"), 0);
    SoundManager::PlayMusic(2);
    SoundManager::PlaySingleShot("/UIButtonSmall", {}, 1, true);
    EXPECT_EQ(Get(Menu).Parameter("TrackNumber"), 2);
    EXPECT_FALSE(Get(Menu).IsPlaying());
    EXPECT_EQ(SingleShots(), 0);
    SoundManager::PlayAmbientNoise();
    // The same shot was dropped above when its last argument was true; muted music doesn't hold it
    // back here.
    SoundManager::PlaySingleShot("/UIButtonSmall", {});
    EXPECT_TRUE(Get(Camp).IsPlaying());
    EXPECT_EQ(SingleShots(), 1);
    Settings::muteMusic = false;
    SoundManager::PlayMusic(0);
    EXPECT_TRUE(Get(Menu).IsPlaying());
}

TEST_F(GameSounds, GoOnFromScreenToScreen) {
    const auto listen = [] {
        for (int i = 0; i < 3; ++i)
            Engine::Audio::Update(0.1f);
    };
    SoundManager::PlayMusic(0);
    listen();
    const double heard = Get(Menu).TimelinePosition();
    EXPECT_GT(heard, 0);
    SoundManager::PlayMusic(0);
    EXPECT_EQ(Get(Menu).TimelinePosition(), heard);
    SoundManager::PlayMusic(1);
    EXPECT_EQ(Get(Menu).TimelinePosition(), 0) << "another track";
    // Moves the position away from 0 again, so that the 0 expected after the fade proves a
    // restart.
    listen();
    SoundManager::FadeOutMusic();
    SoundManager::PlayMusic(1);
    EXPECT_EQ(Get(Menu).TimelinePosition(), 0) << "it was about to end";
}

TEST_F(GameSounds, ComeFromTheLatestBank) {
    Engine::Audio::UnloadAllBanks();
    auto* file = New<Corbeline::FileMetaModel>();
    file->name = "Game.bank";
    file->version = "1";
    file->data = *Engine::Files::Read(Engine::Files::ShippedFolder() + "/streaming/Game.bank");
    // The shipped bytes arrive as if downloaded. Handling them loads the bank from the downloads
    // folder, and the plain name is still enough to unload it.
    Corbeline::DownloadHandler::HandleFile(file);
    EXPECT_EQ(Engine::Audio::LoadedBanks(), std::vector<std::string>{Downloads("Game.bank")});
    SoundManager::PlaySingleShot("/UIButtonSmall", {});
    EXPECT_EQ(SingleShots(), 1);
    AudioMiddlewareManager::UnloadBank("Game.bank");
    EXPECT_TRUE(Engine::Audio::LoadedBanks().empty());
}

TEST_F(GameSounds, GrowWithTheArmies) {
    for (int i = 0; i < 160; ++i)
        SoundManager::AddToLoop("Metal");
    SoundManager::AddToScatter("Dog");
    SoundManager::AddToMoving(m_entity, "Humanoid", false);
    SoundManager::AddToMusic("Boss");
    SoundManager::RemoveFromLoop("Unheard");
    for (int i = 0; i < 12; ++i)
        SoundManager::Update();
    // Loop, step and voice counts are divided by 320: 160 / 320 gives 0.5 and one unit gives 1 /
    // 320. The music parameter is the plain count of 1.
    EXPECT_EQ(Get(Attacks).Parameter("Metal"), 0.5f);
    EXPECT_EQ(Get(Steps).Parameter("Humanoid"), 1 / 320.0f);
    EXPECT_EQ(Get(Voices).Parameter("Dog"), 1 / 320.0f);
    EXPECT_EQ(Get(Music).Parameter("Boss"), 1);

    SoundManager::AddToAlive("Metal");
    // The 160 loops added above don't enter this count, which is kept apart.
    EXPECT_EQ(SoundManager::GetAttackingCount("Metal"), 1);
    EXPECT_EQ(SoundManager::GetAliveTreshold("Electric"), std::numeric_limits<int>::max());
    SoundManager::SetAliveThreshold("Metal", 5);
    // A higher threshold doesn't replace the 5 already set.
    SoundManager::SetAliveThreshold("Metal", 8);
    EXPECT_EQ(SoundManager::GetAliveTreshold("Metal"), 5);
}

TEST_F(GameSounds, JoinTheShotsOfAGroup) {
    SoundManager::PlayBattleSounds();
    EXPECT_TRUE(Get(Attacks).IsPlaying());
    Step(5);
    EXPECT_EQ(SingleShots(), 0);
    for (int i = 0; i < 15; ++i)
        SoundManager::AddToGroup("Archer");
    Step(20);
    // Fifteen requests for one group end in a single shot.
    EXPECT_EQ(SingleShots(), 1);
    SoundManager::StopBattleSounds();
    SoundManager::AddToGroup("Archer");
    Step(60);
    EXPECT_FALSE(Get(Attacks).IsPlaying());
    // The earlier shot may have ended by now or not, so the check is that no second one joined it.
    EXPECT_LE(SingleShots(), 1);
}

TEST_F(GameSounds, OfSingleUnitsEndAfterTheBattle) {
    const auto count = [&] { return EntityManager::GetComponentsByEntity<SoundC>(m_entity).size(); };
    const auto move = [&] { SoundManager::AddToMoving(m_entity, "Unit_MoveLoop", true); };
    move();
    EXPECT_TRUE(Get(Single).IsPlaying());
    SoundManager::RemoveFromMoving(m_entity, "Unit_MoveLoop", true);
    EXPECT_FALSE(Get(Single).IsPlaying());
    move();
    // The stopped instance is taken up again; a new one would make nine.
    EXPECT_EQ(count(), 8u);
    SoundManager::StopBattleSounds();
    // Stopping the battle leaves the component in place for a while: it is still there after 118
    // steps and gone by 123.
    Step(118);
    EXPECT_EQ(count(), 8u);
    Step(5);
    EXPECT_EQ(count(), 7u);

    move();
    SoundManager::StopBattleSounds();
    SoundManager::InitBattleSoundDatas();
    EXPECT_EQ(count(), 7u) << "the next battle begins in silence";
    move();
    // Long enough for the removal left over from the previous stop to have come due, which must
    // not take the new battle's sound.
    Step(200);
    EXPECT_EQ(count(), 8u) << "and keeps its own";
}

}  // namespace
