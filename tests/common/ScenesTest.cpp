/*
 * Drives a SceneManager frame by frame through plain changes, changes behind a loading scene, and
 * changes that are replaced or stopped. The scenes append "+name" to a shared log when they load
 * and "-name" when they are destroyed, so one string proves both what happened and in which order.
 * The fixture supplies the current game whose scene the manager changes, and its Run() is what
 * moves a requested change forward.
 */
#include "common/Scenes.h"

#include "engine/Time.h"
#include "framework/UnloadUnusedAssets.h"
#include "support/EmptyGame.h"
#include "support/Framework.h"

using namespace Engine;

namespace {

std::string g_log;

struct TestScene final : IScene {
    explicit TestScene(std::string name) { m_name = std::move(name); }
    void Load() override {
        g_log += "+" + m_name;
        m_initComplete = true;
    }
    void Initialize() override {}
    void Reset() override {}
    void Update() override { ++m_updates; }
    void Destroy() override {
        g_log += "-" + m_name;
        m_initComplete = false;
    }
    int m_updates = 0;
};

class Scenes : public ScreenTest {
  protected:
    void SetUp() override {
        ScreenTest::SetUp();
        Main::m_currentGame = New<EmptyGame>();
        // The last scene of an earlier test can log its "-name" during TearDown, after that test's
        // checks, so the log is emptied here.
        g_log.clear();
    }
    void TearDown() override {
        m_scenes->DestroyCurrentScene();
        m_scenes = nullptr;
        Main::m_currentGame = nullptr;
        ScreenTest::TearDown();
    }
    // One frame updates the manager first, then the scene's objects, then takes the framework's
    // step.
    void Run(int frames) {
        for (int i = 0; i < frames; ++i) {
            m_scenes->UpdateLogic();
            Scene::Update();
            Step();
        }
    }

    Ref<SceneManager> m_scenes = New<SceneManager>();
};

TEST_F(Scenes, LoadWhenTheOldOneIsGone) {
    const Ref<TestScene> first = New<TestScene>("a"), second = New<TestScene>("b");
    m_scenes->ChangeScene(first);
    EXPECT_EQ(Main::m_currentGame->m_currentScene, first.Get());
    Run(10);
    EXPECT_GT(first->m_updates, 0);
    m_scenes->ChangeScene(second);
    Run(1);
    EXPECT_EQ(g_log, "+a-a") << "what the old one used is still being given up";
    Run(10);
    EXPECT_EQ(g_log, "+a-a+b");
    EXPECT_EQ(m_scenes->GetCurrentScene(), second.Get());
    EXPECT_EQ(Scene::Find("UNUSED RESOURCE UNLOADER"), nullptr);
}

TEST_F(Scenes, ChangeBehindALoadingScene) {
    const Ref<TestScene> first = New<TestScene>("a"), second = New<TestScene>("b");
    m_scenes->ChangeScene(first);
    Run(10);
    const size_t cameras = CameraS::m_cameras.size();
    m_scenes->ChangeScene(second, New<BasicLoadingScene>());
    Run(1);
    const Camera* camera = CameraS::m_cameras.back();
    EXPECT_EQ(camera->Owner()->Name(), "Loading Screen Camera");
    const SceneObject* shown = Scene::Find("LoadingScreen");
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->Layer(), camera->Owner()->Layer());
    Run(28);
    EXPECT_EQ(g_log, "+a");
    EXPECT_NEAR(shown->Position().x, 1000 / 30.0, 1) << "almost in the middle";
    Run(12);
    EXPECT_EQ(g_log, "+a-a+b");
    EXPECT_GT(second->m_updates, 0);
    Run(30);
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
    EXPECT_EQ(Scene::Find("LoadingScreen"), nullptr);
}

TEST_F(Scenes, ChangesCanBeReplacedAndStopped) {
    const Ref<TestScene> first = New<TestScene>("a"), second = New<TestScene>("b"),
                         third = New<TestScene>("c");
    m_scenes->ChangeScene(first);
    Run(10);
    // The change to the first scene ended during the ten frames, so there is nothing left to stop.
    EXPECT_FALSE(m_scenes->StopSceneChange());
    const size_t cameras = CameraS::m_cameras.size();
    m_scenes->ChangeScene(second, New<BasicLoadingScene>());
    Run(5);
    m_scenes->StopSceneChange();
    EXPECT_EQ(Main::m_currentGame->m_currentScene, first.Get());
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
    // The change behind a loading scene in the test above is over by frame 41 (1 + 28 + 12), so 50
    // quiet frames show that this one was really dropped.
    Run(50);
    EXPECT_EQ(g_log, "+a");

    m_scenes->ChangeScene(second, New<BasicLoadingScene>());
    Run(5);
    m_scenes->ChangeScene(third, New<BasicLoadingScene>());
    Run(5);
    // Each of the two loading scenes brings one camera.
    EXPECT_EQ(CameraS::m_cameras.size(), cameras + 2)
        << "the first loading scene stays until the old scene goes";
    Run(80);
    // No "+b" appears: a target that is replaced in time is never loaded.
    EXPECT_EQ(g_log, "+a-a+c");
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
}

}  // namespace
