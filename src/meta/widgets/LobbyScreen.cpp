#include "meta/widgets/LobbyScreen.h"

#include "base/Numbers.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LocalizedFontManager.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TimerS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/player/ModeLocks.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/LeavingPopups.h"
#include "meta/widgets/PointingHand.h"
#include "meta/widgets/RankBadges.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UITabIsLocked::Construct(UIComponent* view, const std::string& text, int rank) {
    constexpr float kTextSize = 0.042f, kBehindTabs = -40;
    UICanvas::Construct(view, true, "Locked tab");
    Place({.depth = kBehindTabs});
    SetDrawHandler(UIDrawHandlers::Filled(Color{0, 0, 0, 0.6f}));
    if (rank > 0) {
        auto* badge = New<UICRankShieldIcon>(
            Add<UICanvas>(this, {.height = 0.2 * ScreenHeight, .offset = {0, 0.14, ScreenHeight}}), rank);
        New<Corbeline::UICTextFitted>(badge->m_rankTextCanvas, IntText(rank),
                                      BMUIConfig::GetBannerRankFontData());
    }
    const FontData font{.font = Corbeline::LocalizedFontManager::HeaderFont(),
                        .colors = {.color = "#FDF6DA", .shadow = "#000000"}};
    auto* reason = Add<Corbeline::UICTextbox>(this, {.width = 0.8 * ParentWidth}, text, font, Align::Center);
    reason->SetFontSize(kTextSize, ScreenHeight);
    reason->AdjustHeightToTextHeight(true);
}

void UICComingSoonText::Construct(UIComponent* container) {
    constexpr float kFalls = 0.32f, kSeconds = 0.25f;
    UICanvas::Construct(container);
    Place({.height = 0.1 * ScreenShortest});
    New<Corbeline::UICTextFitted>(this, I18n::Translate("Coming soon.."),
                                  UIConfig::StoneMaterial()->GetHeaderFontData());
    container->Update();
    Slide({.from = Vector2(0, kFalls * static_cast<float>(UIManager::ScreenHeight)), .seconds = kSeconds});
    ScaleTo({.from = 0.6f, .seconds = kSeconds, .style = TweenStyle::CubicOut});
}

void LobbyScreen::Construct(Lobby* lobby, UIComponent* container) {
    BmState::Construct(*lobby);
    m_lobby = lobby;
    m_container = container;
    for (const char* action : {Actions::BACK, Actions::ACTION_SHOW_BUTTON_SETUP, ACTION_LEAVE})
        PassAction(action);
}

void LobbyScreen::Enter() {
    EndLeavingPopups();  // also those of the screen before
    m_beside = m_lobby->Components();
    BmState::Enter();
}

void LobbyScreen::Exit() {
    BmState::Exit();
    if (m_lock) m_lock->DestroyNow();
    HideFlick();
}

void LobbyScreen::ShowOnField(GameMode camp, GameMode army, GameMode banner) {
    m_banner = banner;
    m_beside->CreatePlayerBanner(banner, true, true);
    m_lobby->ShowCamp(camp);
    m_lobby->ChangeToDifferentArmyslots(army);
}

void LobbyScreen::ShowButtons(LobbyButtons more) {
    more.showSettings = more.showClans = more.showQuests = more.showMessageCenter = true;
    more.showSeasonPathButton = more.showExitButton = true;
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(more);
    SetupMenuButtons();
}

void LobbyScreen::LeaveOnBack() {
    SetAction(Actions::BACK, {this, [this] {
                                  SoundManager::PlayUISound("/UIButtonClose");
                                  CallAction(ACTION_LEAVE);
                              }});
}

void LobbyScreen::TellWhatArmyLacks(bool atOnce) {
    UIArmyInstructionText* text = m_beside->m_armyInstructionText;
    if (atOnce)
        text->UpdateArmyPowerText(true);
    else
        text->PassOverWhatLacks();
}

void LobbyScreen::ShowFlick() {
    if (m_hand) return;
    auto* hand = New<UIPointingHand>(m_lobby->Overlay(), "Flick");
    hand->Update();
    hand->PointAt({static_cast<float>(UIManager::ScreenWidth) / 7, 0});
    hand->TellToLetGo();
    m_hand = hand;
    // Until a lesson has something else to show.
    TimerS::AddTickerComponent(hand->m_entity, "lesson", 1, 0, false,
                               {hand, [hand] {
                                    if (GameManager::m_ftueManager->m_isTeaching) hand->DestroyNow();
                                }});
}

void LobbyScreen::HideFlick() {
    if (m_hand) m_hand->DestroyNow();
}

void LobbyScreen::HelpToFlick() {
    using Scroller = BackgroundScrollerRight;
    const auto onScroller = [this](const char* event, auto handler) {
        EventS::SubscribeToEvent(m_stateEntity, Scroller::EVENT_SOURCE, event, {this, handler});
    };
    // A lesson has a hand of its own.
    const auto isTaught = [] { return GameManager::m_ftueManager->m_isTeaching; };
    onScroller(Scroller::EVENT_TAPPED, [this, isTaught] {
        if (!isTaught()) ShowFlick();
    });
    onScroller(Scroller::EVENT_THROW_FELL_BACK, [this, isTaught] {
        constexpr int kPatience = 2;
        if (!isTaught() && ++m_failedThrows >= kPatience) ShowFlick();
    });
    // The throw was right, even if the battle begins a while later or the army has nobody to fight.
    for (const char* event : {Scroller::EVENT_SCROLL_STARTED, Scroller::EVENT_TRIED_TO_ROLL_INVALID_ARMY})
        onScroller(event, [this] { HideFlick(); });
}

void LobbyScreen::Lock(const std::string& why, int rank) {
    if (m_lock) m_lock->DestroyNow();
    if (why.empty()) return;
    m_lock = New<UITabIsLocked>(m_lobby->Overlay(), why, rank);
    m_lock->Update();
}

void LobbyScreen::LockUntilRankOf(GameMode mode) {
    Lock(WhyLocked(mode, *m_playerData), ModeRow::Of(mode).firstRank());
}

}  // namespace Brindlemark
