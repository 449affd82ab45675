#include <utility>

#include "data/Definitions.h"
#include "data/Player.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {
namespace {

// A popup with two pages and a request, written with docs/SCREENS.md alone. It shows how little a new one
// takes.

/// Suggests another portrait, and shows it when it was taken.
class PortraitPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(PortraitPopup)
    void Construct(BmState* screen, std::string portrait) {
        UIFramedPopup::Construct(screen, PopupSize::PURCHASE, "A new face");
        m_portrait = std::move(portrait);
        AddText("Some of your soldiers say that this portrait would suit you better. Will you try it?");
        AddPicture(Definitions::GetPortraitAssetName(m_portrait));
        AddButton("Try it", {this, &PortraitPopup::Take});
        AddButton("No", {this, &PortraitPopup::Close}, ButtonColorScheme::Gray);
        Open();
    }

  private:
    void Take() {  // nothing can be touched until the server answers
        m_old = std::exchange(m_screen->m_playerData->portraitId, m_portrait);
        m_screen->m_playerData->SendPortraitUpdate(
            Awaited(m_screen, {this, &PortraitPopup::ShowTaken}, {this, &PortraitPopup::TakeBack}));
    }
    void TakeBack() {  // refused, and the player has read why
        m_screen->m_playerData->portraitId = m_old;
        Close();
    }
    void ShowTaken() {
        BeginPage("Well chosen");
        AddText("All who meet you will see it. How do you like it yourself?");
        AddStars({this, &PortraitPopup::Close});
        Open();
    }

    std::string m_portrait, m_old;
};

class NewPopups : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer(
            [](Data::PlayerData& player) { player.resources->portraits.emplace_back("profileWitch"); });
        MainRoad::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, NewPopups, kAllScreens);

TEST_P(NewPopups, AskTheServerBetweenTheirPages) {
    auto* screen = m_player.WaitForState<MenuBattleState>();
    m_player.Wait(2);
    New<PortraitPopup>(screen, "profileWitch");
    TakePicture("popup_new_1");
    m_player.TapTwice("Try it");
    m_player.WaitFor("Well chosen");
    TakePicture("popup_new_2");
    EXPECT_EQ(Stored()->portraitId, "profileWitch");
    m_player.Tap("Star 4");
    m_player.WaitUntilGone("Well chosen");
}

TEST_P(NewPopups, TakeBackWhatTheServerRefuses) {
    auto* screen = m_player.WaitForState<MenuBattleState>();
    m_player.Wait(2);
    const std::string old = screen->m_playerData->portraitId;
    New<PortraitPopup>(screen, "profileRanger");  // which the player doesn't have
    m_player.Tap("Try it");
    m_player.WaitFor("Not found");
    m_player.Tap("OK");
    m_player.WaitUntilGone("A new face");
    EXPECT_EQ(screen->m_playerData->portraitId, old);
}

}  // namespace
}  // namespace Brindlemark
