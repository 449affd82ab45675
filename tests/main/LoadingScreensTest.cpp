#include "meta/startup/LoadingScreens.h"

#include "engine/Template.h"
#include "framework/Main.h"
#include "meta/startup/TitlePicture.h"
#include "support/Picture.h"
#include "support/Player.h"
#include "ui/UITest.h"

namespace Brindlemark {
namespace {

class LoadingScreens : public UITest {
  protected:
    LoadingScreens() { m_screenWidth = 1200, m_screenHeight = 675; }
    void SetUp() override {
        static const bool areClassesKnown = (Engine::AddComponentClasses(TitleComponents()), true);
        (void)areClassesKnown;
        UITest::SetUp();
        m_state = New<State>();
    }
    void TearDown() override {
        m_state->Exit();
        m_state = nullptr;
        UITest::TearDown();
    }
    /// The percentage after some seconds.
    std::string After(double seconds) {
        m_player.Wait(seconds);
        return m_player.TextOf("LoadingBar");
    }

    Ref<State> m_state;
    Player m_player{[this] { Step(); }};
};

TEST_F(LoadingScreens, FillNoFasterThanIsReported) {
    const Ref<UISplash> splash = New<UISplash>(m_state);
    EXPECT_EQ(After(1), "0%");
    EXPECT_TRUE(PictureTest::LooksLike("splash_0"));
    splash->SetPreloadText("[7/20]");
    splash->SetLoadingBarProgression(0.5f);
    splash->SetLoadingBarProgression(0.2f);
    EXPECT_EQ(After(1), "20%") << "a fifth in a second";
    EXPECT_EQ(After(3), "50%");
    EXPECT_TRUE(PictureTest::LooksLike("splash_50"));
    splash->SetPreloadText("");
    splash->SetLoadingBarProgression(1.15f);
    EXPECT_EQ(After(0.25), "100%") << "the rest goes quickly";
    EXPECT_TRUE(PictureTest::LooksLike("splash_100"));
    splash->Destroy();
    EXPECT_FALSE(m_player.Sees("LoadingBar"));
}

}  // namespace
}  // namespace Brindlemark
