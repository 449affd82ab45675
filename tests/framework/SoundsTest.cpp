/*
 * Tests sound components against a small real sound bank, from the component down to the sound
 * instance it drives. The fixture loads the bank, starts the screen framework and puts the
 * listener at the origin, so a sound's x position is its distance. Tests then change components or
 * entities, let frames pass with `Step` where the effect comes with the update, and read the
 * instance through a handle that turns false once it is gone.
 */
#include <filesystem>
#include <fstream>

#include "base/Guard.h"
#include "engine/Audio.h"
#include "support/Framework.h"

using namespace Engine;

namespace {

/// With the event "/Steps", which is a loop that fades from 10 to 110 units away.
class Sounds : public ScreenTest {
  protected:
    // The bank is written to a directory named after the process, so that test processes running
    // side by side don't share one. It can be deleted right after LoadBank, before the tests play
    // from it.
    void SetUp() override {
        const auto bank = std::filesystem::temp_directory_path() / ("sounds" + std::to_string(getpid()));
        std::filesystem::create_directories(bank);
        std::filesystem::copy("assets/sounds/Game.bank/steps_loop.ogg", bank);
        std::ofstream(bank / "events.txt")
            << "event Steps\n sounds steps_loop.ogg\n loop\n distance 10 110\n";
        EXPECT_TRUE(Audio::LoadBank(bank));
        std::filesystem::remove_all(bank);
        ScreenTest::SetUp();
        SoundS::SetListener(At(0)->transform, false);
    }

    void TearDown() override {
        // The framework goes down first, while the audio its sounds belong to is still open.
        ScreenTest::TearDown();
        Audio::Close();
        EndFrame();
    }

    static TransformC* At(float x) {
        TransformC* tc = EntityManager::AddEntityWithTC();
        TransformS::SetPosition(tc, {x, 0, 0});
        return tc;
    }
};

TEST_F(Sounds, FollowTheirTransformAndGoWithTheirEntity) {
    SoundC* steps = SoundS::AddComponent(At(20), "/Steps", 0.5f);
    const Handle<SoundInstance> instance = steps->eventInstance;
    // Adding a component creates its instance with the given volume but doesn't start it.
    EXPECT_FALSE(instance->IsPlaying());
    EXPECT_EQ(instance->Volume(), 0.5f);
    SoundS::PlaySound(steps);
    EXPECT_TRUE(instance->IsPlaying());
    TransformS::SetPosition(steps->p_TC, {30, 0, 0});
    Step(2);
    EXPECT_EQ(instance->Position().x, 30);
    EntityManager::RemoveEntity(steps->p_entity);
    Step();
    EXPECT_FALSE(instance);
}

TEST_F(Sounds, StartOnlyWhenTheyMay) {
    // With the general switch off, a plain PlaySound is ignored, while a true second argument
    // starts the sound regardless. The guard puts the switch back at the end.
    const ScopedValue<bool> off(SoundS::m_canPlaySounds, false);
    SoundC* steps = SoundS::AddComponent(At(20), "/Steps");
    SoundS::PlaySound(steps);
    EXPECT_FALSE(steps->eventInstance->IsPlaying());
    SoundS::PlaySound(steps, true);
    EXPECT_TRUE(steps->eventInstance->IsPlaying());
    // An event missing from the bank still yields a component, and playing it leaves isPlaying
    // false instead of failing.
    SoundC* unknown = SoundS::AddComponent(At(20), "/Unknown");
    SoundS::PlaySound(unknown, true);
    SoundS::PlaySingleShot("/Unknown", {});
    EXPECT_FALSE(unknown->isPlaying);
}

TEST_F(Sounds, OfManyPlacesAreAsLoudAsTheNearest) {
    SoundC* members[3];
    // The places are 35, 85 and 135 units away. Between 10 and 110 the loudness falls in a
    // straight line: (110 - 35) / 100 = 0.75, times the volume 0.8, gives 0.6; 85 gives 0.25 * 0.8
    // = 0.2; 135 is out of earshot.
    for (int i = 0; i < 3; ++i)
        members[i] = SoundS::AddCombineSoundComponent(At(35.0f + 50.0f * i), "steps", "/Steps", 0.8f);
    const Handle<SoundInstance> shared = members[0]->eventInstance;
    // Lets one frame pass first, because the shared volume is worked out in the update, and counts
    // a paused or stopped sound as 0.
    const auto volume = [&] {
        Step();
        return shared->IsPlaying() && !shared->IsPaused() ? shared->Volume() : 0;
    };
    EXPECT_EQ(volume(), 0);
    SoundS::PlaySound(members[1]);
    EXPECT_NEAR(volume(), 0.2, 1e-5);
    SoundS::PlaySound(members[0]);
    EXPECT_NEAR(volume(), 0.6, 1e-5);
    // Pausing the nearest member hands the volume to the next one that plays, here the one at 85.
    SoundS::PauseSound(members[0]);
    EXPECT_NEAR(volume(), 0.2, 1e-5);
    SoundS::SetPauseForAllSounds(true);
    EXPECT_EQ(volume(), 0);
    // Resuming one member doesn't lift the pause laid on all sounds; its effect shows once that is
    // taken back.
    SoundS::ResumeSound(members[0]);
    EXPECT_EQ(volume(), 0) << "it goes on when none is paused any more";
    SoundS::SetPauseForAllSounds(false);
    EXPECT_NEAR(volume(), 0.6, 1e-5);
    TransformS::SetPosition(members[0]->p_TC, {500, 0, 0});
    TransformS::SetPosition(members[1]->p_TC, {500, 0, 0});
    EXPECT_EQ(volume(), 0);
    // Nearer than 10 units nothing is taken off, so the full 0.8 is heard.
    TransformS::SetPosition(members[1]->p_TC, {0, 0, 0});
    EXPECT_NEAR(volume(), 0.8, 1e-5);
    // The instance outlives a single member and goes when the last ones are removed.
    SoundS::RemoveComponent(members[0]);
    EXPECT_NEAR(volume(), 0.8, 1e-5);
    SoundS::RemoveAllSounds();
    EXPECT_FALSE(shared);
}

/// Switches whole entities, as screens do with what they cover.
TEST_F(Sounds, TextsAndAreasRestWithTheirEntity) {
    TransformC* parent = At(0);
    TransformC* tc = At(0);
    TransformS::ParentComponent(tc, parent);
    SoundC* loop = SoundS::AddComponent(tc, "/Steps");
    SoundS::PlaySound(loop);
    const auto addText = [&] {
        return TextMeshS::AddComponent(tc, {}, nullptr, 20, Align::Center, CameraS::m_uiCamera);
    };
    const TextMeshC* text = addText();
    TextMeshC* hidden = addText();
    TextMeshS::SetVisibility(hidden, false, true);
    TouchAreaC* area = TouchAreaS::AddRectArea(tc, "area", 10, 10, CameraS::m_uiCamera);
    TweenC* resting = TweenS::AddTween(tc->p_entity, TweenStyle::Linear, 0, 1, 1, 0);
    // With both flags off the tween was resting before its entity was switched, so waking the
    // entity must not start it.
    resting->m_active = resting->m_wasActive = false;

    // Names what is switched on at the moment, in a fixed order, so that one string compares five
    // states.
    const auto state = [&] {
        std::string on;
        if (!loop->eventInstance->IsPaused()) on += "loop ";
        if (text->m_go->IsActive()) on += "text ";
        if (hidden->m_go->IsActive()) on += "hidden ";
        if (area->m_active) on += "area ";
        if (resting->m_active) on += "tween ";
        return on;
    };
    EXPECT_EQ(state(), "loop text area ");
    // Visibility touches the text alone. On the way back, the text that had been hidden by itself
    // stays hidden.
    EntityManager::SetVisibilityOfEntity(tc->p_entity, false);
    EXPECT_EQ(state(), "loop area ");
    EntityManager::SetVisibilityOfEntity(tc->p_entity, true);
    EXPECT_EQ(state(), "loop text area ");
    // Switched through the parent, the child follows because of tcChildren. The touch area stays
    // on since affectTouchAreas is not set.
    ActivitySwitch how{.active = false, .visibility = true, .tcChildren = true};
    EntityManager::SetActivityOfEntity(parent->p_entity, how);
    EXPECT_EQ(state(), "area ");
    how.active = true;
    EntityManager::SetActivityOfEntity(parent->p_entity, how);
    EXPECT_EQ(state(), "loop text area ");

    // Assigning a new value also puts the fields not named here back to their defaults, so
    // visibility is no longer switched and the text stays.
    how = {.active = false, .affectTouchAreas = true, .setWasActive = true};
    EntityManager::AddTagForEntity(tc->p_entity, "tag");
    // Tagging twice must not make the entity count twice in the result below.
    EntityManager::AddTagForEntity(tc->p_entity, "tag");
    EXPECT_EQ(EntityManager::SetActivityOfEntitiesWithTag({"tag"}, how).size(), 1u);
    EXPECT_EQ(state(), "text ");
    how = {.active = true, .affectTouchAreas = true};
    EntityManager::SetActivityOfEntity(tc->p_entity, how);
    EXPECT_EQ(state(), "text ") << "being off has become their own state";
    // With setWasActive the remembered state is overwritten too, so even the tween that had rested
    // from the beginning runs now.
    how.setWasActive = true;
    EntityManager::SetActivityOfEntity(tc->p_entity, how);
    EXPECT_EQ(state(), "loop text area tween ");
}

}  // namespace
