#include "main/MainRoad.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/news/MessageCenter.h"
#include "meta/widgets/Badges.h"

namespace Brindlemark {
namespace {

class News : public MainRoad {
  protected:
    void Open() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(2);
        m_player.Tap(Lobby()->Find(LobbyControl::MessageCenter));
        m_player.WaitForState<MessageCenterState>();
        m_player.Wait(1);
    }
    void ScrollTo(const char* text) {
        for (int i = 0; i < 20 && !m_player.CanTouch(text); ++i)
            m_player.Drag("ContainerVerticalScroll", {0, 0.4f});
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, News, kAllScreens);

TEST_P(News, AreMarkedReadAndNotMarkedAgain) {
    m_player.WaitForState<MenuState>();
    EXPECT_EQ(CountUnseenNews(*Lobby()->m_playerData), 3);
    Open();
    m_player.TakePicture("popup_news");
    m_player.WaitFor("NEW");
    m_player.Tap("A new season");  // stays at the top, though others are newer
    m_player.WaitForState<MessageState>();
    m_player.Wait(1);
    m_player.TakePicture("popup_news_season");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Tap("Welcome to the camp!");
    m_player.WaitForState<MessageState>();
    m_player.Wait(1);
    m_player.TakePicture("popup_news_welcome");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<MessageState>(); });
    m_player.Wait(0.5f);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<MessageCenterState>(); });
    EXPECT_EQ(CountUnseenNews(*Lobby()->m_playerData), 0);

    Open();
    EXPECT_FALSE(m_player.Sees("NEW"));
}

TEST_P(News, AreThreePagesLongAtMost) {
    Open();
    for (int page = 0; page < 3; ++page) {
        ScrollTo("Load more");
        m_player.Tap("Load more");
        m_player.Wait(1);
    }
    ScrollTo("No more news");
    m_player.TakePicture("news_end");
}

}  // namespace
}  // namespace Brindlemark
