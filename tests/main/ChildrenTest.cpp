#include <set>

#include "Long.h"
#include "base/Random.h"
#include "data/Artifacts.h"
#include "framework/CameraS.h"
#include "framework/TouchAreaS.h"
#include "main/PreparedPlayer.h"
#include "main/WayHome.h"
#include "ui/core/UILayer.h"

namespace Brindlemark {
namespace {

/// They touch whatever they see, and some of it at random.
class Children : public WayHome {
  protected:
    /// There is something on every screen, and much that can be paid for.
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            RiseTo(player, 5);
            player.resources->coins = player.resources->gems = player.resources->eternite = 100'000;
            player.gachaSlots[0]->keys = player.gachaSlots[0]->maxProgression;
            for (const char* color : {"red", "green", "blue", "prismatic"})
                player.resources->artifactFragments.Set(color, 400);
            auto* artifact = New<Artifacts::ArtifactInventoryItem>();
            artifact->artifactId = "warHorn";
            artifact->amount = 3;
            artifact->attunements = New<Artifacts::ArtifactAttunementValues>();
            player.resources->artifacts.emplace_back(artifact);
        });
        WayHome::SetUp();
    }

    void Touch(Random& random) {
        Vector2 place(random.Range(0, m_screenWidth), random.Range(0, m_screenHeight));
        const std::vector<Vector2> things = m_player.TouchablePlaces();
        if (!things.empty() && random.Value() < 0.5f)
            place = things[static_cast<size_t>(random.Range(0, static_cast<int>(things.size())))];
        const Vector2 way = random.InsideUnitCircle() * (random.Value() < 0.5f ? 0.0f : 40.0f);
        Engine::Input::FingerDown(0, place);
        for (int frames = random.Range(1, 10); frames > 0; --frames) {
            Step();
            Engine::Input::FingerMove(0, place += way);
        }
        Engine::Input::FingerUp(0, place);
        Step(random.Range(1, 60));
    }

    /// What a screen could leave behind in the lobby.
    static std::multiset<std::string> Lobby() {
        std::multiset<std::string> things;
        for (const Handle<Engine::Camera>& camera : CameraS::m_cameras)
            things.insert(camera->Owner()->Name());
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            things.emplace(root->TypeName());
        if (TouchAreaS::GetTouchCameraFilter()) things.insert("touches for one camera alone");
        return things;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, Children, kAllScreensAndLobbies);

TEST_P(Children, AlwaysFindTheWayHomeAndLeaveNothing) {
    WaitForHome();
    m_player.WaitUntil([this] { return GoBack(); }, "the lobby");
    m_player.Wait(5);
    const std::multiset<std::string> before = Lobby();
    for (int child = 0; child < WholeOrShort(17, 1); ++child) {
        SCOPED_TRACE(child);
        Random random(m_screenWidth + child);
        for (int touch = 0; touch < 200; ++touch)
            Touch(random);
        m_player.WaitUntil([this] { return GoBack(); }, "the way back to the lobby");
        // What says something for a while goes, and finished quests are told one after the other.
        m_player.Wait(10);
        while (m_player.Sees("Quest banners")) {
            // They wait behind what may open by itself.
            m_player.WaitUntil([this] { return GoBack(); }, "the lobby");
            m_player.Wait(1);
        }
        m_player.WaitUntil([this] { return GoBack(); }, "the lobby");
        EXPECT_EQ(Lobby(), before);
    }
}

}  // namespace
}  // namespace Brindlemark
