/*
 * Drives an animator by text descriptions of its states and checks what it does to a scene object.
 * Text becomes AnimatorStates, SetStates hands them to the animator, and Pass moves time on and
 * updates the scene, which is when triggers, transitions and curves take effect. Curves can also
 * be applied without an animator, through a Clip. Scene and time are global and are reset after
 * each test.
 */
#include "engine/Animator.h"

#include <gtest/gtest.h>

#include "engine/Scene.h"
#include "engine/Time.h"
#include "support/Damage.h"
#include "support/LogReader.h"

namespace Engine {
namespace {

// Burst lasts one second, as long as its curve, and peaks at 0.5. It needs both the trigger and a
// Height above 1, which the default of 1.5 fulfils.
constexpr std::string_view kFountain = R"(
parameter Height float 1.5
parameter FountainBurst trigger
layer Water
state Calm loops
curve localScale.y 0:1 1:1
state Burst
curve localScale.y 0:1 0.5:3 1:1
go Calm Burst when FountainBurst when Height above 1
go Burst Calm at end
layer Light
state On
state Off
go On Off when not FountainBurst when Height below 1
)";

class AnimatorTest : public testing::Test {
  protected:
    void SetUp() override {
        m_object = SceneObject::Create("fountain");
        m_animator = m_object->Add<Animator>();
    }
    void TearDown() override {
        Scene::Reset();
        Time::Reset();
    }
    static void Pass(float seconds) {
        Time::Advance(seconds);
        Scene::Update();
    }
    Handle<SceneObject> m_object;
    Handle<Animator> m_animator;
};

TEST_F(AnimatorTest, TriggersLeadFromStateToState) {
    EXPECT_FALSE(m_animator->IsInitialized());
    m_animator->SetStates(AnimatorStates::FromText(kFountain, "fountain"));
    ASSERT_TRUE(m_animator->IsInitialized());
    ASSERT_EQ(m_animator->LayerCount(), 2);
    const int32_t calm = m_animator->StateHash(0);

    Pass(0.1f);
    EXPECT_EQ(m_animator->StateHash(0), calm);
    m_animator->SetTrigger("FountainBurst");
    Pass(0.1f);
    EXPECT_NE(m_animator->StateHash(0), calm);
    EXPECT_FALSE(m_animator->Bool("FountainBurst"));
    // A scale of exactly 3 means that Burst stands at 0.5: the frame of 0.1 that switched the
    // state did not count toward it. Another 0.5 later then reaches the end at 1.
    Pass(0.5f);
    EXPECT_EQ(m_object->LocalScale().y, 3);
    m_animator->m_speed = 0;
    Pass(9);
    EXPECT_NE(m_animator->StateHash(0), calm);
    m_animator->m_speed = 1;
    Pass(0.5f);
    EXPECT_EQ(m_animator->StateHash(0), calm);
}

TEST_F(AnimatorTest, LoopsKeepTheirPaceForDays) {
    m_animator->SetStates(
        AnimatorStates::FromText("layer Water\nstate Calm loops\ncurve localScale.y 0:0 1:1", "fountain"));
    // Four days are 345600 seconds, where neighbouring floats lie 0.03125 apart. A float that
    // summed them up would take a frame of 1/60 for 0.03125, and 30 frames would add 0.94 instead
    // of 0.5. Whole hours end on whole loops, so the curve does not wrap within the half second
    // that follows.
    for (int hour = 0; hour < 4 * 24; ++hour)
        Pass(3600);
    const float before = m_object->LocalScale().y;
    for (int frame = 0; frame < 30; ++frame)
        Pass(1 / 60.0f);
    EXPECT_NEAR(m_object->LocalScale().y, before + 0.5f, 0.01f);
}

TEST_F(AnimatorTest, ComesBackToACapturedState) {
    m_animator->SetStates(AnimatorStates::FromText(kFountain, "fountain"));
    const int32_t calm = m_animator->StateHash(0);
    m_animator->SetTrigger("FountainBurst");
    Pass(0.1f);
    const int32_t burst = m_animator->StateHash(0);
    m_animator->SetFloat("Height", 4);
    m_animator->Rebind();
    EXPECT_EQ(m_animator->StateHash(0), calm);
    EXPECT_EQ(m_animator->Float("Height"), 1.5f);
    m_animator->Play(burst, 0);
    EXPECT_EQ(m_animator->StateHash(0), burst);
    // Neither an unknown state nor an unknown layer changes what is playing.
    m_animator->Play(12345, 0);
    m_animator->Play(burst, 7);
    EXPECT_EQ(m_animator->StateHash(0), burst);
    ASSERT_EQ(m_animator->Parameters().size(), 2u);
    EXPECT_EQ(m_animator->Parameters()[1].kind, AnimatorStates::Parameter::Kind::Trigger);
}

TEST_F(AnimatorTest, DamagedFilesAreRefused) {
    const LogReader log;
    const std::string_view kTexts[] = {
        "state Lost",
        "layer A",
        "parameter A wish",
        "layer A\nstate B\ngo B C",
        "layer A\nstate B sings",
        "layer A\nstate B\ncurve localScale.y",
        "layer A\ncurve localScale.y 0:1",
        "layer A\nstate B\ngo B B when Nothing",
    };
    for (const std::string_view text : kTexts)
        EXPECT_EQ(AnimatorStates::FromText(text, "damaged"), nullptr) << text;

    Random random(5);
    for (int i = 0; i < 2000; ++i) {
        const Bytes bytes = Damaged(AsBytes(kFountain), random);
        AnimatorStates* states = AnimatorStates::FromText(AsText(bytes), "damaged");
        // Some damage leaves a valid text. Its states must then run on an animator that may have
        // run others before.
        if (!states) continue;
        m_animator->SetStates(states);
        Pass(0.5f);
        if (i % 100 == 0) EndFrame();
    }
}

TEST_F(AnimatorTest, ClipsMoveWhatTheyHaveCurvesFor) {
    Clip* clip = New<Clip>();
    // From 0 to 4 in two seconds gives 1 at 0.5. There is no curve for y, so it keeps its 7.
    clip->SetCurve("localPosition.x", Curve::Line(0, 0, 2, 4));
    m_object->SetLocalPosition({0, 7, 0});
    clip->Apply(*m_object, 0.5f);
    EXPECT_EQ(m_object->LocalPosition(), Vector3(1, 7, 0));

    const Quaternion turned = FromEuler({0, 180, 30});
    const std::pair<const char*, float> kParts[] = {{"localRotation.x", turned.x},
                                                    {"localRotation.y", turned.y},
                                                    {"localRotation.z", turned.z},
                                                    {"localRotation.w", turned.w}};
    for (const auto& [property, value] : kParts)
        clip->SetCurve(property, Curve::Line(0, value, 1, value));
    clip->Apply(*m_object, 0.1f);
    // A quaternion and its negative are the same turn, so the sign of the product does not matter.
    EXPECT_NEAR(std::abs(glm::dot(m_object->LocalRotation(), turned)), 1, 1e-5f);
}

}  // namespace
}  // namespace Engine
