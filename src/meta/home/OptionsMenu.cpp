#include "meta/home/OptionsMenu.h"

#include <utility>

#include "battle/modes/BattleFight.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/offers/WebShopInfo.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/PopupFrames.h"
#include "net/Metrics.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

struct Option {
    const char *label, *icon, *action;
    const char* name;  ///< for the analytics
};
constexpr Option kSettings{"Settings", "icon_settings", Actions::ACTION_SETTINGS, "settings"},
    kMessages{"Messages", "button_message_center", UIMessageCenterButton::ACTION_OPEN, "news"},
    kWebShop{"Marrowick", "button_webshop", ACTION_OPEN_WEBSHOP, "webshop"};

/// News can wait until then.
bool KnowsTheGame() {
    return GameManager::m_ftueManager->IsFirstFtueCompleted();
}

bool IsInBattle() {
    return Main::m_currentGame->GetActiveStateOfType<BattleFight>();
}

}  // namespace

void UIOptionsButton::Construct(UIComponent* parent, LobbyBaseState* lobby) {
    UICButton::Construct(parent, Delegate<void()>(this, &UIOptionsButton::Open), UIConfig::WoodMaterial());
    SetMargins(0);
    SetIcon("cs_hamburger_icon");
    m_lobby = lobby;
}

void UIOptionsButton::Step() {
    UICButton::Step();
    if (IsRetired()) return;
    const bool hasBadge = KnowsTheGame() && !IsInBattle();
    if (hasBadge == static_cast<bool>(m_badge)) return;
    if (!hasBadge) return std::exchange(m_badge, {})->Destroy();
    m_badge = Add<UICNotificationMulti>(this, {.offset = {0.1, 0.1, ParentWidth}}, NewNotification);
    m_badge->Listen({m_badge,
                     [lobby = m_lobby] {
                         const Data::PlayerData& player = *lobby->m_playerData;
                         return CountUnseenNews(player) + (IsWebShopUnseen(player) ? 1 : 0);
                     }},
                    {{UIMessageCenterButton::EVENT_SOURCE, UIMessageCenterButton::EVENT_NEWS_SEEN},
                     {"GAME_EVENT_SOURCE", "RELOGIN_FINISHED_EVENT"}});
    m_badge->Update();
}

void UIOptionsButton::Open() {
    if (IsInBattle()) return (void)m_lobby->CallAction(kSettings.action);
    auto* popup = New<UIFramedPopup>(m_lobby.Get(), PopupSize::CORNER, I18n::Translate("Options"));
    const auto add = [this, popup](const Option& option) {
        auto* row = Add<UISettingsComponent>(
            popup->m_content, {.width = 0.9 * ParentWidth, .height = 0.24 * ParentWidth, .depth = -6},
            I18n::Translate(option.label), option.icon, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(),
            0.9f, "");
        row->SetHitAction({popup, [lobby = m_lobby, popup, option] {
                               popup->DestroyNow();  // it would stand frozen behind the next screen
                               // Whichever button led there.
                               Metrics::Report("ui_interaction", {{"ui_action", "click"},
                                                                  {"ui_location", "home_screen"},
                                                                  {"ui_name", option.name},
                                                                  {"ui_type", "button"}});
                               lobby->CallAction(option.action);
                           }});
        row->SetAnalyticsParams("click", "hamburger_menu", option.name, "button");
        return row;
    };
    add(kSettings);
    auto* messages = add(kMessages);
    if (KnowsTheGame()) messages->SetNotifications(m_lobby->m_playerData);
    if (HasWebShop(*m_lobby->m_playerData)) add(kWebShop)->SetWebShopNotification();
    popup->Open();
}

}  // namespace Brindlemark
