#include "main/MainRoad.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/news/MessageCenter.h"
#include "meta/news/ReviewState.h"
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

/// What players are asked after some victories.
class Review : public MainRoad {
  protected:
    void Ask() {
        auto* menu = m_player.WaitForState<MenuState>();
        m_player.Wait(2);
        EXPECT_TRUE(RequestReviewState::AbleToShowRequestForReviewPopup());
        menu->m_subStateMachine->ChangeStateImmediately(New<RequestReviewState>(*menu));
        m_player.WaitFor("Do you like Varnhold?");
        m_player.TakePicture("popup_review");
    }
    void ExpectEnd() {
        m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<RequestReviewState>(); });
        EXPECT_FALSE(RequestReviewState::AbleToShowRequestForReviewPopup());
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, Review, kAllScreens);

TEST_P(Review, RewardsWhoLikesTheGameOnce) {
    Ask();
    const int gems = Lobby()->m_playerData->resources->gems;
    m_player.Tap("Yes");
    m_player.WaitFor("We like you, too! Here is a little something.");
    m_player.TakePicture("popup_review_gems");
    m_player.Tap("OK");
    m_player.WaitFor("How many stars would you give?");
    EXPECT_EQ(Lobby()->m_playerData->resources->gems, gems + 30);
    EXPECT_FALSE(RequestReviewState::AbleToShowRequestForReviewPopup()) << "whatever comes now";
    m_player.Tap("OK");  // does nothing before there are stars
    m_player.Tap("Star 3");
    m_player.Tap("Star 5");
    m_player.Tap("Star 4");
    m_player.TakePicture("popup_review_stars");
    m_player.Tap("OK");
    m_player.WaitFor("Thank you! We will do our best to earn the rest.");
    m_player.Wait(1);
    EXPECT_FALSE(m_player.CanTouch("Star 2")) << "they are only shown";
    m_player.TakePicture("popup_review_thanks");
    m_player.Press(Engine::Key::Escape);
    ExpectEnd();
}

TEST_P(Review, LetsOthersGo) {
    Ask();
    m_player.Tap("No");
    m_player.WaitFor("What could be better? Would you like to write to us?");
    m_player.TakePicture("popup_review_support");
    m_player.Tap("No");
    ExpectEnd();
}

}  // namespace
}  // namespace Brindlemark
