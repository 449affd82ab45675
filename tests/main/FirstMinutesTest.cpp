#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/widgets/PointingHand.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {
namespace {

/// Somebody who has never played, and only does what the game shows.
class FirstMinutes : public MainRoad {
  protected:
    void SetUp() override {
        Installation::BeginWithLessons();
        PrepareWorld([](Backend::World& world) {
            world.player->ftueList = {0, 1};
            world.acceptedTerms = 1000;
        });
        MainRoad::SetUp();
    }

    static UIPointingHand* FindHand(UIComponent* component) {
        if (component->m_hidden || component->IsRetired()) return nullptr;
        if (auto* hand = dynamic_cast<UIPointingHand*>(component)) return hand;
        for (const Ref<UIComponent>& child : component->m_childs)
            if (UIPointingHand* hand = FindHand(child)) return hand;
        return nullptr;
    }
    UIPointingHand* Hand() {
        if (!m_player.Sees("Lesson points")) return nullptr;
        return FindHand(m_player.WaitFor("Lesson points"));
    }

    /// Answers whether there was something to do.
    bool DoWhatIsShown() {
        if (m_player.CanTouch("Bubble")) return Note("a bubble"), m_player.Tap("Bubble"), true;
        if (m_player.CanTouch("All right")) return Note("a popup"), m_player.Tap("All right"), true;
        if (m_player.CanTouch("Reward screen")) return m_player.Tap("Reward screen"), true;
        const UIPointingHand* hand = Hand();
        if (!hand) return LookAtRewards();
        const Vector2 middle = Vector2(m_screenWidth, m_screenHeight) / 2.0f, place = middle + hand->Start();
        const Vector2 way = (hand->End() - hand->Start()) / static_cast<float>(m_screenHeight);
        Note(hand->m_gesture.c_str());
        if (hand->m_gesture == "Flick") {
            m_player.FlickAt(place, {0, 0.5f});
        } else if (hand->m_gesture == "Drag") {
            m_player.DragAt(place, way);
        } else {
            m_player.TapAt(place);
        }
        return true;
    }
    void Note(const char* what) {
        const double now = Main::m_gameTimeSinceAppStarted;
        const std::string name =
            "minutes_" + std::to_string(static_cast<int>(GameManager::m_ftueManager->m_nextFtueStep)) + "_" +
            what;
        if (m_seen.insert(name).second) TakePictureNow(std::to_string(100 + m_seen.size()) + name);
        std::cerr << "[" << static_cast<int>(now) << " s] step "
                  << static_cast<int>(GameManager::m_ftueManager->m_nextFtueStep) << ": " << what << "\n";
    }
    std::set<std::string> m_seen;
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstMinutes, kAllScreens);

TEST_P(FirstMinutes, LeadAnObedientPlayerToTheFreeLobby) {
    constexpr double kLongest = 6 * 60;
    m_player.WaitForState<MenuState>();
    const double start = Main::m_gameTimeSinceAppStarted;
    const FtueManager& lessons = *GameManager::m_ftueManager;
    while (!lessons.IsFirstFtueCompleted()) {
        DoWhatIsShown();
        m_player.Wait(0.5);
        if (HasFailure()) return;
        if (Main::m_gameTimeSinceAppStarted - start > kLongest) {
            m_player.WaitFor("an end of the lessons");  // there is none
        }
    }
}

}  // namespace
}  // namespace Brindlemark
