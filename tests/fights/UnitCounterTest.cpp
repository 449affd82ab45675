/*
 * Watches the unit counter on the screen while a skirmish runs, and drags it to another place. The
 * fixture drives battle, scene and interface together frame by frame, and the simulated player
 * uses the same frames. The expected text is counted from the units themselves and then looked for
 * on the screen.
 */
#include "tools/UnitCounter.h"

#include "Battlefield.h"
#include "engine/Time.h"
#include "support/Player.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UICanvas.h"

namespace Brindlemark {

namespace {

class CountedFight : public Skirmish {
  protected:
    void SetUp() override {
        Skirmish::SetUp();
        UIManager::Initialize();
        m_counter = Engine::SceneObject::Create("Counter");
        m_counter->Add<UnitCounter>();
        Frame(2);  // the game's scene begins before its interface
        UIManager::m_config = New<BMUIConfig>();
        Frame(31);
    }
    void TearDown() override {
        // The counter goes first, while the interface and the battle it shows still exist.
        m_counter->DestroyNow();
        UIManager::Shutdown();
        Skirmish::TearDown();
    }
    void Frame(int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            Engine::Time::Advance(1.0f / 60);
            Tick();
            Engine::Scene::Update();
            UIManager::Update();
        }
    }

    Handle<Engine::SceneObject> m_counter;
    Player m_player{[this] { Frame(); }};
};

TEST_F(CountedFight, TellsHowManyUnitsLive) {
    const auto text = [this] {
        const auto isAlive = [](const Unit* unit) { return !unit->m_dead; };
        return std::to_string(std::ranges::count_if(m_own, isAlive) +
                              std::ranges::count_if(m_enemies, isAlive)) +
               " Units";
    };
    const std::string all = text();
    EXPECT_TRUE(m_player.Sees(all)) << all;
    // Runs until the first unit falls, but for 6000 frames at most. The counter may lag behind, so
    // the old text has to be gone only 31 frames later.
    for (int i = 0; i < 6000 && text() == all; ++i)
        Frame();
    ASSERT_NE(text(), all) << "somebody has fallen";
    Frame(31);
    EXPECT_FALSE(m_player.Sees(all)) << "half a second later";

    const UIComponent* window = UIManager::m_uiComponents.back();
    const Rect before = window->GetRectInScreenSpace();
    // The drag is measured by the height: 0.3 of 300 are 90 points, which across a width of 400
    // make only 0.225.
    m_player.DragAt({400 - 62, 300 - 30}, {-0.3f, -0.3f});
    Frame(90);
    const Rect after = window->GetRectInScreenSpace();
    EXPECT_NEAR(after.x, before.x - 90.0f / 400, 0.01f) << "stays where it was dropped";
    EXPECT_NEAR(after.y, before.y - 0.3f, 0.01f);
    m_player.TakePicture("unit_counter");
}

}  // namespace

}  // namespace Brindlemark
