#include "base/Crypto.h"
#include "base/Guard.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "content/Pages.h"
#include "data/News.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "main/MainRoad.h"
#include "meta/ads/AdManager.h"
#include "meta/army/ArmyEditState.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/news/MessageCenter.h"
#include "meta/news/ReviewState.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/WebPictures.h"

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
    /// Also those that came while the popup still bounced.
    static void ExpectPicturesInTheirFrames() {
        int count = 0;
        FindShown([&](const UIComponent* c) {
            if (!dynamic_cast<const WebTextureDrawer*>(c->m_drawer.Get())) return false;
            for (const PrefabC* shown : EntityManager::GetComponentsByEntity<PrefabC>(c->m_entity)) {
                EXPECT_NEAR(shown->p_object->WorldScale().x, 1, 0.001f);
                ++count;
            }
            return false;
        });
        EXPECT_GT(count, 0);
    }
    void ScrollTo(const char* text) {
        for (int i = 0; i < 20 && !m_player.CanTouch(text); ++i)
            m_player.Drag("ContainerVerticalScroll", {0, 0.4f});
    }
    void FollowLink() {
        static std::string opened;
        opened.clear();
        Engine::Platform::SetAddressOpener([](const std::string& address) {
            opened = address;
            return true;
        });
        m_player.Tap("To our page");
        m_player.WaitUntil([] { return opened == Corbeline::PageAddress("support_url"); }, "the page");
        Engine::Platform::SetAddressOpener(nullptr);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, News, kAllScreens);

TEST_P(News, AreMarkedReadAndNotMarkedAgain) {
    m_player.WaitForState<MenuState>();
    EXPECT_EQ(CountUnseenNews(*Lobby()->m_playerData), 3);
    Open();
    TakePicture("popup_news");
    ExpectPicturesInTheirFrames();
    m_player.WaitFor("NEW");
    m_player.Tap("Each season a new path");  // stays at the top, though others are newer
    m_player.WaitForState<MessageState>();
    m_player.Wait(1);
    TakePicture("popup_news_season");
    FollowLink();
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Tap("Welcome to the camp!");
    m_player.WaitForState<MessageState>();
    m_player.Wait(1);
    TakePicture("popup_news_welcome");
    ScrollTo("To our page");
    FollowLink();
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<MessageState>(); });
    m_player.Wait(0.5f);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<MessageCenterState>(); });
    EXPECT_EQ(CountUnseenNews(*Lobby()->m_playerData), 0);
    m_player.Wait(0.5f);
    for (const UIComponent* part : Lobby()->Find(LobbyControl::MessageCenter)->m_childs) {
        const auto* badge = dynamic_cast<const UICNotificationMulti*>(part);
        EXPECT_EQ(badge ? badge->Count() : 0, 0);
    }

    Open();
    EXPECT_FALSE(m_player.Sees("NEW"));
}

TEST_P(News, AreThreePagesLongAtMost) {
    Open();
    auto* list =
        dynamic_cast<Corbeline::UIContainerScrollableVertical*>(m_player.WaitFor("ContainerVerticalScroll"));
    for (int page = 0; page < 3; ++page) {
        ScrollTo("Load more");
        m_player.Wait(1);
        const float seen = list->WindowTC()->transform->LocalPosition().y;
        m_player.Tap("Load more");
        m_player.Wait(1);
        EXPECT_NEAR(list->WindowTC()->transform->LocalPosition().y, seen, 3) << "older news come below";
    }
    ScrollTo("No more news");
    m_player.Wait(1);
    m_player.TakePicture("news_end");

    // A message leads back to where the player was.
    const Vector2 place = list->ScrollPosition();
    m_player.TapAt({m_screenWidth / 2, m_screenHeight / 2});
    m_player.WaitForState<MessageState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_NEAR(list->ScrollPosition().y, place.y, 0.01f);
}

/// Their list comes back when the message has faded away.
TEST_P(News, LeaveTheArmyAloneWhileAMessageCloses) {
    Open();
    m_player.Tap("Each season a new path");
    m_player.WaitForState<MessageState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    const UnitGroupNode* group = Lobby()->m_currentLevel->GetUnitGroupNodes().front();
    m_player.TapAt(Vector2(CameraS::m_mainCamera->WorldToScreen(group->m_TC->transform->Position())));
    m_player.Wait(1);
    EXPECT_FALSE(TheGame().GetActiveStateOfType<ArmyEditState>());
    EXPECT_TRUE(m_player.CanTouch("Each season a new path"));
}

/// A day later there is something that everybody is to read.
class LatestNews : public News {
  protected:
    void SetUp() override {
        constexpr int64_t kTwoDaysMs = 2 * 86'400'000;
        PrepareAccount([](Backend::Account& account) { account.begunAt -= kTwoDaysMs; });
        News::SetUp();
    }
    static bool IsOpen() { return TheGame().GetActiveStateOfType<MessageState>(); }
};
INSTANTIATE_TEST_SUITE_P(Screens, LatestNews, kAllScreens);

TEST_P(LatestNews, OpenByThemselvesOnceAndOverNothingElse) {
    m_player.WaitForState<MenuState>();
    Lobby()->CallAction("ACTION_OWN_PLAYER_BANNER_SELECTED");
    Lobby()->CallAction("ACTION_SETTINGS");
    m_player.WaitFor("Music");
    m_player.Wait(4);
    EXPECT_FALSE(IsOpen());
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_FALSE(IsOpen());  // the player's profile is open
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<MessageState>();
    m_player.Press(Engine::Key::Escape);  // was meant for what lay there before
    m_player.Wait(1);
    EXPECT_TRUE(IsOpen());
    TakePicture("popup_news_latest");
    m_player.TapAt({10, m_screenHeight - 10});
    m_player.WaitUntil([] { return !IsOpen(); }, "the lobby");
    EXPECT_EQ(CountUnseenNews(Self()), 0);
    StartAnew();
    m_player.Wait(4);
    EXPECT_FALSE(IsOpen());
    Open();
    EXPECT_FALSE(m_player.Sees("NEW"));
}

TEST_P(LatestNews, LeaveTheBackKeyToWhatOpensOverThem) {
    m_player.WaitForState<MessageState>();
    Lobby()->CallAction("ACTION_SETTINGS");
    m_player.WaitFor("Music");
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([this] { return !m_player.Sees("Music"); }, "the news");
}

TEST_P(LatestNews, WaitForTheEndOfAnAd) {
    m_player.WaitForState<MenuState>();
    Corbeline::AdManager::ShowAd({}, "AdGoldCartCamp");
    m_player.Wait(4);
    EXPECT_FALSE(IsOpen());
    m_player.Tap(I18n::Translate("ad_skip"));
    m_player.WaitForState<MessageState>();
}

/// What the last season has brought comes first, and flies to the resource bar before anything covers that.
class NewsOfNewSeason : public LatestNews {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            RiseTo(player, 6);
            player.rankPoints = 40;
        });
        Backend::LocalServer::s_hoursAhead = 14 * 24;
        LatestNews::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, NewsOfNewSeason, kBothLobbies);

TEST_P(NewsOfNewSeason, WaitForItsRewards) {
    m_player.WaitForState<GachaState>();
    m_player.WaitUntil(
        [this] {
            EXPECT_FALSE(IsOpen());
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.2);
            return !TheGame().GetActiveStateOfType<GachaState>();
        },
        "the end of the rewards");
    m_player.Wait(0.8);
    TakePictureNow("news_after_rewards");
    EXPECT_FALSE(IsOpen());
    m_player.WaitForState<MessageState>();
    EXPECT_FALSE(Lobby()->Overlay()->m_hidden);  // the page lies over the lobby, whichever it is
}

class UnusualNews : public News {
  protected:
    void Show(const std::string& picture) {
        m_player.Tap(Lobby()->Find(LobbyControl::MessageCenter));
        m_player.WaitForState<MessageCenterState>();
        TakePicture(picture);
    }
    void Close() {
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntil([] { return !TheGame().GetActiveStateOfType<MessageCenterState>(); }, "the lobby");
        m_player.Wait(0.5);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, UnusualNews, kAllScreens);

TEST_P(UnusualNews, CanBeReadTheSame) {
    m_player.WaitForState<MenuState>();
    m_player.Wait(2);
    auto& news = Self().news;
    const std::vector<Ref<Data::MessageDataObject>> usual = std::exchange(news, {});
    Show("news_none");
    EXPECT_FALSE(m_player.Sees("No more news"));
    Close();

    std::string text;
    while (text.size() < 5000)
        text += "The wagons roll over the hills, and whoever has sharp ears hears them. ";
    auto* message = usual[0]->DeepCopy<Data::MessageDataObject>();
    message->sticky = false;
    message->bannerText = text.substr(0, 300);
    message->content.resize(1);
    message->content[0] = New<Data::MessageBlockDataObject>();
    message->content[0]->text = text;
    message->link = nullptr;
    news.emplace_back(message);
    Show("popup_news_long");
    m_player.Tap(message->bannerText);
    m_player.WaitForState<MessageState>();
    TakePicture("popup_news_long_text");
    for (int i = 0; i < 8; ++i)
        m_player.Drag("ContainerVerticalScroll", {0, 0.5f});
    TakePicture("popup_news_long_text_end");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    Close();

    // Far more than the server sends.
    for (int i = 0; news.size() < 10'000; ++i) {
        news.emplace_back(usual[1]->DeepCopy<Data::MessageDataObject>())->id += std::to_string(i);
    }
    Show("news_many");
    Close();
}

class NewsInAllLanguages : public UnusualNews {};
INSTANTIATE_TEST_SUITE_P(WideScreen, NewsInAllLanguages, kWide);

TEST_P(NewsInAllLanguages, CanBeRead) {
    for (const std::string locale : {"ru-RU", "ko-KR", "zh-TW"}) {
        m_player.WaitForState<MenuState>();
        Corbeline::LanguageManager::SetLocale(locale);
        StartAnew();
        Show("popup_news_" + locale);
        EXPECT_TRUE(m_player.Sees(I18n::Translate("News")));
        m_player.Tap(I18n::Translate("news_welcome_title"));
        m_player.WaitForState<MessageState>();
        TakePicture("popup_news_welcome_" + locale);
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.5);
        Close();
    }
    Corbeline::LanguageManager::SetLocale("en-US");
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
        TakePicture("popup_review");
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
    TakePicture("popup_review_gems");
    m_player.Tap("OK");
    m_player.WaitFor("How many stars would you give?");
    EXPECT_EQ(Lobby()->m_playerData->resources->gems, gems + 30);
    EXPECT_FALSE(RequestReviewState::AbleToShowRequestForReviewPopup()) << "whatever comes now";
    m_player.Tap("OK");  // does nothing before there are stars
    m_player.Tap("Star 3");
    m_player.Tap("Star 5");
    m_player.Tap("Star 4");
    TakePicture("popup_review_stars");
    m_player.Tap("OK");
    m_player.WaitFor("Thank you! We will do our best.");
    m_player.Wait(1);
    EXPECT_FALSE(m_player.CanTouch("Star 2")) << "they are only shown";
    TakePicture("popup_review_thanks");
    m_player.Press(Engine::Key::Escape);
    ExpectEnd();
}

/// The store's own question for a rating.
struct Store final : Engine::Review {
    bool IsSupported() override { return true; }
    void Prepare(const Delegate<void(bool success)>& done) override {
        if (done) done(true);
    }
    void Launch(const Delegate<void()>& done) override { ++m_asked; }
    int m_asked = 0;
};

TEST_P(Review, LeadsWhoIsHappyToTheStore) {
    Store store;
    const ScopedValue<Engine::Review*> replaced(Engine::Sdk::review, &store);
    Ask();
    m_player.Tap("Yes");
    m_player.Tap("OK");
    m_player.Tap("Star 5");
    m_player.Tap("OK");
    m_player.WaitFor(I18n::Translate("please_leave_review_on_app_store"));
    TakePicture("popup_review_store");
    m_player.Tap(I18n::Translate("sure"));
    ExpectEnd();
    EXPECT_EQ(store.m_asked, 1);
}

TEST_P(Review, AsksForNoStoreWhereThereIsNone) {
    Ask();
    m_player.Tap("Yes");
    m_player.Tap("OK");
    m_player.Tap("Star 5");
    m_player.Tap("OK");
    m_player.WaitFor(I18n::Translate("thanks_for_feedback"));
    TakePicture("popup_review_thanks_5");
    m_player.Press(Engine::Key::Escape);
    ExpectEnd();
}

TEST_P(Review, LetsOthersGo) {
    Ask();
    m_player.Tap("No");
    m_player.WaitFor("What could be better? Would you like to see what helps most often?");
    TakePicture("popup_review_support");
    m_player.Tap("No");
    ExpectEnd();
}

TEST_P(Review, TellsTheSupportWhoAsks) {
    static std::string opened;
    opened.clear();
    Engine::Platform::SetAddressOpener([](const std::string& address) {
        opened = address;
        return true;
    });
    Ask();
    m_player.Tap("No");
    m_player.Tap("Yes");
    ExpectEnd();
    Engine::Platform::SetAddressOpener(nullptr);
    const std::string page = Corbeline::PageAddress("support_url") + "?";
    ASSERT_TRUE(opened.starts_with(page)) << opened;
    const Bytes data = Base64Decode(opened.substr(page.size())).value_or(Bytes());
    EXPECT_NE(std::string(data.begin(), data.end()).find("=" + Self().tag + "&"), std::string::npos);
}

class TenthVictory : public Review {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { player.wins = 8; });
        Review::SetUp();
    }
    void Win() {
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        DefeatOpponent();
        LookAtResult(battle);
    }
    static bool IsAsked() { return TheGame().GetActiveStateOfType<RequestReviewState>(); }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, TenthVictory, kWide);

TEST_P(TenthVictory, BringsTheQuestion) {
    Win();
    EXPECT_FALSE(IsAsked());
    Win();
    m_player.WaitUntil(&IsAsked, "the question");
    m_player.Tap("No");
    m_player.Tap("No");
    ExpectEnd();
    Win();
    m_player.Wait(2);
    EXPECT_FALSE(IsAsked());
}

}  // namespace
}  // namespace Brindlemark
