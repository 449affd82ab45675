#include "Long.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "tools/ToolScene.h"
#include "tools/inspector/Inspector.h"
#include "ui/widgets/UITextbox.h"

using Engine::Key;

namespace {

class FrameworkScene : public ToolScene {
  protected:
    FrameworkScene() : ToolScene("framework") {}
};

TEST_F(FrameworkScene, EndsWithWhatItBeganWith) {
    Step(2);
    const int entities = EntityManager::LiveCount();
    for (int i = 0; i < 5; ++i) {
        Step(WholeOrShort(10000, 250));
        m_player.TakePicture("framework_" + std::to_string(i));
        if (i == 3) {
            EXPECT_EQ(EntityManager::GetEntitiesByTag("BigStack").size(), 500);
            Step(100);
            EXPECT_EQ(EntityManager::GetEntitiesByTag("BigStack").size(), 0);
        }
        m_player.Press(Key::Space);
    }
    Step(2);
    EXPECT_EQ(EntityManager::LiveCount(), entities);
    EXPECT_EQ(TouchAreaS::LiveCount(), 4) << "the first test again";
}

TEST_F(FrameworkScene, LetsTheViewWidenUnderTheFinger) {
    m_player.Press(Key::Space);
    Step(30);
    Engine::Camera* camera = CameraS::m_mainCamera;
    const float before = camera->m_size;
    m_player.DragAt({1430, 840}, {0.1f, 0});
    EXPECT_GT(camera->m_size, before + 10);
    m_player.Tap("Size");
    Engine::ScreenKeyboard::SetText("300");
    Step();
    m_player.Press(Key::Enter);
    Step(2);
    EXPECT_FLOAT_EQ(camera->m_size, 300);
    m_player.TakePicture("framework_panel");
}

}  // namespace
