#include "meta/offers/WebShopInfo.h"

#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "engine/Platform.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/PopupFrames.h"
#include "net/Metrics.h"
#include "net/URL.h"

namespace Brindlemark {

static std::string Today() {
    return Corbeline::ServerTime::UtcNow().Format("yyyy-MM-dd");
}

bool HasWebShop(const Data::PlayerData& player) {
    return player.configWebshop && player.configWebshop->showWebshopButton;
}

bool IsWebShopUnseen(const Data::PlayerData& player) {
    return HasWebShop(player) && Settings::lastWebshopViewDate != Today();
}

void AddWebShopBadge(UIComponent* button, Lobby* lobby) {
    auto* badge =
        Add<UICNotificationMulti>(button, {.offset = {0.1, 0.1, RelativeTo::ParentWidth}}, NewNotification);
    badge->Listen({badge, [lobby] { return IsWebShopUnseen(*lobby->m_playerData) ? 1 : 0; }},
                  {{UIMessageCenterButton::EVENT_SOURCE, UIMessageCenterButton::EVENT_NEWS_SEEN},
                   {"GAME_EVENT_SOURCE", "RELOGIN_FINISHED_EVENT"}});
}

/// The shop knows from it who comes.
static std::string AddressFor(const Data::PlayerData& player) {
    const bool isApple = Engine::Platform::Info().platform == "iOS";
    auto* url = New<Corbeline::URL>(player.configWebshop->webshopLink);
    url->AddParameter("utm_source", "vh");
    url->AddParameter("utm_medium", isApple ? "ios" : "android");
    url->AddParameter("utm_campaign", "button");
    url->AddParameter("user_id", player.playerId);
    url->AddParameter("player_tag", player.tag);
    url->AddParameter("dev_account", player.devAccount ? 1 : 0);
    url->AddParameter("other", player.rank);
    return url->ConstructURL();
}

void ExplainWebShop(BmState* screen) {
    auto* popup = New<UIFramedPopup>(screen, PopupSize::PURCHASE, I18n::Translate("webshop_popup_header"));
    popup->AddPicture("webshop_help");
    popup->AddText(I18n::Translate("webshop_desc_1"));
    popup->AddButton(I18n::Translate("Marrowick"), {popup, [popup, player = screen->m_playerData] {
                                                        Metrics::Report("ui_interaction",
                                                                        {{"ui_action", "Click"},
                                                                         {"ui_location", "main_screen"},
                                                                         {"ui_name", "WebshopButton"},
                                                                         {"ui_type", "Button"}});
                                                        Engine::Platform::OpenAddress(AddressFor(*player));
                                                        popup->Close();
                                                    }});
    popup->SetCloseAction({nullptr, [] {
                               Settings::lastWebshopViewDate = Today();
                               EventS::SendEvent(UIMessageCenterButton::EVENT_SOURCE,
                                                 UIMessageCenterButton::EVENT_NEWS_SEEN);
                           }});
    popup->Open();
}

}  // namespace Brindlemark
