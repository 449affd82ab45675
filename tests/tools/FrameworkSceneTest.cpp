#include "Long.h"
#include "engine/Mesh.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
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

TEST_F(FrameworkScene, ColoursWhatIsTouched) {
    Step(30);
    const auto touch = [](void (*report)(int, Vector2, float), Vector2 place) {
        report(0, Vector2(CameraS::m_mainCamera->WorldToScreen({place, 0})), 1);
        Step(2);
    };
    // That of the first line on the area.
    const auto colorOf = [](std::string_view name) {
        for (IComponent* area : EntityManager::GetComponentsByType(ComponentType::TouchArea)) {
            if (static_cast<TouchAreaC*>(area)->m_name != name) continue;
            return EntityManager::GetComponentByEntity<PrefabC>(area->p_entity)->p_mesh->m_colors.at(0);
        }
        return kClear;
    };
    EXPECT_EQ(colorOf("rect LEFT"), kWhite);
    touch(&Engine::Input::FingerDown, {-60, -30});
    EXPECT_EQ(colorOf("rect LEFT"), (Color{0, 1, 0, 1}));
    touch(&Engine::Input::FingerMove, {60, -30});
    EXPECT_EQ(colorOf("rect LEFT"), (Color{1, 0.922f, 0.016f, 1}));
    EXPECT_EQ(colorOf("rect RIGHT"), (Color{0, 1, 1, 1}));
    Engine::Input::FingerUp(0, Vector2(CameraS::m_mainCamera->WorldToScreen({60, -30, 0})));
    Step(3);
    EXPECT_EQ(colorOf("rect LEFT"), (Color{0.5f, 0.5f, 0.5f, 1}));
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
