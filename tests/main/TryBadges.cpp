/*
 * Draws the badges of buttons next to each other over the lobby and takes a picture to be looked
 * at; it checks no values. The widgets hang on a root of their own, which is destroyed at the end.
 */
#include "meta/lobby/LobbyBaseState.h"
#include "meta/widgets/Badges.h"
#include "support/PlayedGame.h"
#include "data/Player.h"
#include "data/News.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Popups.h"
using namespace Brindlemark;
using enum RelativeTo;
TEST_F(PlayedGame, ZBadges) {
    m_player.WaitForState<LobbyBaseState>();
    m_player.Wait(1);
    auto* root = New<Corbeline::UIRootContainer>(Main::m_currentGame->GetCurrentState());
    root->CreateUniqueCamera();
    auto* row = Add<UIHorizontalList>(root, {.height = 0.12 * ScreenHeight, .align = {.y = 0.8f}});
    row->SetSpacing(0.05f);
    // Adds another button to the row with each call, so every badge gets its own.
    const auto button = [&] { auto* b = Add<Corbeline::UICButton>(row, {.width = 0.15 * ScreenWidth}); b->SetText("Units", BMUIConfig::GetSettingsButtonOffFontData()); return b; };
    // The counts try no number, one digit and two digits.
    New<UICNotificationSingle>(button(), NewNotification, 0);
    New<UICNotificationSingle>(button(), RewardNotification, 3);
    New<UICNotificationSingle>(button(), ShopNotification, 12);
    New<UICNotificationEvent>(button());
    // A player made up for the picture, so the one in the game keeps its news. It has to outlive
    // both calls that take its address.
    Data::PlayerData player;
    for (int i = 0; i < 3; ++i) { player.news.emplace_back(New<Data::MessageDataObject>()); player.news.back()->releaseTime = DateTime::Now(); }
    auto* news = Add<UIMessageCenterButton>(root, {.width = 0.1 * ScreenHeight, .height = 0.1 * ScreenHeight, .align = {0.2f, 0.3f}});
    auto* menu = Add<UISettingsComponent>(root, {.width = 0.3 * ScreenWidth, .height = 0.1 * ScreenHeight, .align = {0.7f, 0.3f}}, "Messages", "button_message_center", BMUIConfig::GetSettingsButtonOffFontData(), 1.0f, "X");
    root->Update();
    news->SetNotifications(&player);
    menu->SetNotifications(&player);
    m_player.Wait(2);
    m_player.TakePicture("badges");
    m_player.Wait(0.3);
    root->Destroy();
}
