/*
 * Checks canvases that show objects through cameras of their own: a camera's window must be cut to
 * what the list around it shows, be switched off when its canvas is hidden, and vanish with the
 * list. A second test puts the same objects into a window and into a filtered picture, side by
 * side, and compares the whole with a stored picture.
 */
#include "engine/Template.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/widgets/Canvas3D.h"
#include "ui/widgets/ScrollableCanvas.h"

using enum RelativeTo;

namespace {

class Rooms : public UITest {
  protected:
    void SetUp() override {
        UITest::SetUp();
        CameraS::m_mainCamera->m_background = {0.42f, 0.56f, 0.3f, 1};
        constexpr std::string_view kArcher = R"({"scale": [180, 180, 1], "components": [
            {"class": "SkeletonAnimation", "skeleton": "units/archer", "skin": "archer-1", "animation": "Idle"}]})";
        m_archer = Engine::Resources::Read<Engine::ObjectTemplate>(
            {"Archer", ".template", Bytes(kArcher.begin(), kArcher.end())});
    }
    void TearDown() override {
        m_archer = nullptr;
        UITest::TearDown();
    }
    // The viewport is given in shares of the screen; times 400 and 300 and rounded, it can be
    // compared as x, y, width and height.
    static std::string WindowOf(const UI3DCanvas* room) {
        const Rect& window = room->m_stage.m_camera->m_viewport;
        std::string text;
        for (const float value : {window.x * 400, window.y * 300, window.width * 400, window.height * 300})
            text += (text.empty() ? "" : " ") + std::to_string(std::lround(value));
        return text;
    }
    Ref<Engine::ObjectTemplate> m_archer;
};

TEST_F(Rooms, AreSeenAsFarAsTheListAroundThemReaches) {
    auto* list = Add<UIScrollableCanvas>(nullptr, {.width = 200 * World, .height = 200 * World});
    list->m_maxScrollInertialX = 100;
    UI3DCanvas* rooms[3];
    // The rooms' middles lie at -50, 70 and 190, and the list reaches from -100 to 100. The second
    // room spans 20 to 120, so 80 of its 100 are left; the third starts at 140 and isn't seen.
    for (int i = 0; i < 3; ++i)
        rooms[i] = Add<UI3DCanvas>(
            list, {.width = 100 * World, .height = 80 * World, .offset = {120.0 * i - 50, 0, World}});
    list->Update();
    Step();
    EXPECT_EQ(WindowOf(rooms[0]), "100 110 100 80");
    EXPECT_EQ(WindowOf(rooms[1]), "220 110 80 80") << "cut off on the right";
    EXPECT_LT(rooms[1]->m_stage.m_camera->Owner()->LocalPosition().x, 0);
    EXPECT_EQ(rooms[2]->m_stage.m_camera->m_viewport.width, 0);

    // The handle turns empty once the camera is gone, so it can still be asked after the list is
    // destroyed.
    const Handle<Engine::Camera> camera = rooms[0]->m_stage.m_camera;
    rooms[0]->Hide();
    Step();
    EXPECT_FALSE(camera->IsEnabled());
    list->Destroy();
    EXPECT_FALSE(camera);
}

TEST_F(Rooms, ShowWhatStandsInThem) {
    auto* row = New<UICanvas>(nullptr);
    auto* window = Add<UI3DCanvas>(row, {.width = 0.5 * ParentWidth, .align = {.x = 0}});
    auto* picture = Add<UI3DRenderTextureCanvas>(row, {.width = 0.5 * ParentWidth, .align = {.x = 1}});
    for (const float turn : {0.0f, 60.0f}) {
        window->AddSceneObject(m_archer, {turn - 30, -100, turn * 3}, {0, turn, 0});
        picture->AddSceneObject(m_archer, {turn - 30, -100, turn * 3}, {0, turn, 0});
    }
    picture->SetFilter(Color{1, 0.8f, 0.5f, 0.8f});
    row->Update();
    Step(2);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_rooms"));
}

}  // namespace
