/*
 * Checks that followers carry their transforms along with a scrolled root. Scroll takes the
 * distance from the start, not a step, and calculates the values before it applies them. Followers
 * nest, so a move reaches the things below, while the physics kind falls after a slide that drops
 * away.
 */
#include "framework/Main.h"
#include "ui/UITest.h"
#include "ui/core/ScrollFollower.h"

using Brindlemark::ScrollFollower;
using Brindlemark::ScrollFollowerPhysics;

namespace {

/// On a screen 300 pixels high.
class Followers : public UITest {
  protected:
    static TransformC* Thing(float y) {
        return TransformS::AddComponent(EntityManager::AddEntity("Thing"), {0, y, 0});
    }
    static float HeightOf(const TransformC* thing) { return thing->transform->Position().y; }
    static void Scroll(ScrollFollower* root, float way) {
        root->CalculateValues(way);
        root->UpdatePosition();
    }
};

TEST_F(Followers, RideOnTheSlide) {
    TransformC *slide = Thing(10), *cart = Thing(50), *chest = Thing(70);
    const Ref<ScrollFollower> root = New<ScrollFollower>(nullptr, slide);
    auto* onSlide = New<ScrollFollower>(root, cart);
    New<ScrollFollower>(onSlide, chest);
    const auto heights = [&] { return Vector3(HeightOf(slide), HeightOf(cart), HeightOf(chest)); };
    Scroll(root, 25);
    EXPECT_EQ(heights(), Vector3(35, 75, 95));
    // The first flag stops the follower's own thing, the second those below it. The calls add up,
    // so the chest still rests after the second one.
    onSlide->Disable(false, true);
    Scroll(root, 0);
    EXPECT_EQ(heights(), Vector3(10, 50, 95));
    onSlide->Disable(true, false);
    Scroll(root, 5);
    EXPECT_EQ(heights(), Vector3(15, 50, 95));
    onSlide->EnableAll();
    Scroll(root, 0);
    EXPECT_EQ(heights(), Vector3(10, 50, 70));

    // The slide has moved, and something else has put the cart down anew.
    Scroll(root, 10);
    // Put at 100 while the slide is 10 further on, the cart gets 100 - 10 = 90 as its new base.
    TransformS::SetGlobalPosition(cart, {0, 100, 0});
    onSlide->ReCalculateBasePos();
    Scroll(root, 0);
    EXPECT_EQ(heights(), Vector3(10, 90, 70));
    onSlide->Destroy();
    Scroll(root, 5);
    EXPECT_EQ(heights(), Vector3(15, 90, 70));
    root->Destroy();
}

TEST_F(Followers, FallAndArePushedWhenTheyLieLoose) {
    Step();  // time begins
    TransformC* chest = Thing(0);
    const Ref<ScrollFollower> root = New<ScrollFollower>(nullptr, Thing(0));
    New<ScrollFollowerPhysics>(root, chest);
    Scroll(root, 100);
    EXPECT_EQ(HeightOf(chest), 100) << "at first it stands where it belongs";

    const float dt = Main::GetDeltaTime();
    Scroll(root, 0);
    // One frame raises the speed by 15000 * dt and then moves by speed * dt, hence dt twice.
    EXPECT_NEAR(HeightOf(chest), 100 - 15000 * dt * dt, 0.01f);
    float lowest = HeightOf(chest);
    // Counts the step above as the first; the limit of 100 ends the loop if the chest doesn't
    // land.
    int frames = 1;
    for (; HeightOf(chest) > 0.5f && frames < 100; ++frames) {
        Scroll(root, 0);
        EXPECT_LE(HeightOf(chest), lowest);
        EXPECT_GE(HeightOf(chest), 0);
        lowest = HeightOf(chest);
    }
    EXPECT_GT(frames, 4);
    EXPECT_LT(frames, 60);

    // Lets the scale settle at 1, so that the squash checked below comes from the push alone.
    for (int i = 0; i < 60; ++i)
        Scroll(root, 0);
    EXPECT_NEAR(chest->transform->LocalScale().y, 1, 0.001f);
    Scroll(root, 100);
    EXPECT_EQ(HeightOf(chest), 100) << "the slide takes it along";
    EXPECT_LT(chest->transform->LocalScale().y, 1);
    root->Destroy();
}

}  // namespace
