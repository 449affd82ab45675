#include "meta/settings/SocialLinks.h"

#include "common/BmState.h"
#include "content/Pages.h"
#include "data/Config.h"
#include "data/Quests.h"
#include "framework/Main.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/QuestManager.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::Config;

namespace {

/// Where the game has no page, one of its own says so.
std::string AddressAt(const std::string& service, const std::string& page) {
    return page.empty() ? Corbeline::PageAddress("community_url") : service + page;
}

void OpenForQuest(const std::string& address, const char* quest, PlayerInventoryData& inventory) {
    Corbeline::OpenAddress(address);
    inventory.m_questManager->ProgressQuest(quest);
    inventory.m_questManager->SendToServer();
}

}  // namespace

void UIMenuSocialState::OpenFacebook(PlayerInventoryData& inventory) {
    const bool hasApp = Main::CheckPackageAppIsPresent("com.facebook.katana");
    const char* place = hasApp ? "fb://page/" : "https://www.facebook.com/";
    OpenForQuest(AddressAt(place, Config::m_config->FACEBOOK_PAGE), "likeFacebook", inventory);
}

void UIMenuSocialState::OpenDiscord(PlayerInventoryData& inventory) {
    OpenForQuest(Corbeline::PageAddress("news_URL_Discord"), "joinDiscord", inventory);
}

void UIMenuSocialState::OpenYoutube(const std::string&) {
    const bool hasApp = Main::CheckPackageAppIsPresent("com.youtube.android");
    const char* place = hasApp ? "https://www.youtube.com/user/" : "https://www.youtube.com/channel/";
    Corbeline::OpenAddress(AddressAt(place, Config::m_config->YOUTUBE_CHANNEL));
}

void UIMenuSocialState::OpenInstagram(const std::string&) {
    const bool hasApp = Main::CheckPackageAppIsPresent("com.instagram.android");
    const char* place = hasApp ? "https://www.instagram.com/_u/" : "https://www.instagram.com/";
    Corbeline::OpenAddress(AddressAt(place, Config::m_config->INSTAGRAM_ACCOUNT));
}

void UIMenuSocialState::SetActions(BmState* screen) {
    screen->SetAction(ACTION_OPEN_YOUTUBE, {screen, [] { OpenYoutube(); }});
    screen->SetAction(ACTION_OPEN_INSTAGRAM, {screen, [] { OpenInstagram(); }});
    screen->SetAction(ACTION_OPEN_FACEBOOK, {screen, [screen] { OpenFacebook(*screen->m_inventory); }});
    screen->SetAction(ACTION_OPEN_DISCORD, {screen, [screen] { OpenDiscord(*screen->m_inventory); }});
}

void UIMenuSocialState::CreateVerticalSocialsButtonList(UIComponent* parent) {
    static constexpr const char* kButtons[][2] = {{ACTION_OPEN_YOUTUBE, "youtube_icon"},
                                                  {ACTION_OPEN_DISCORD, "discord_icon"},
                                                  {ACTION_OPEN_FACEBOOK, "facebook_icon"},
                                                  {ACTION_OPEN_INSTAGRAM, "instagram_icon"}};
    auto* list = Add<UIVerticalList>(
        parent,
        {.width = 0.85 * ParentWidth, .align = {.y = 0.5}, .offset = {0.05, 0, ParentWidth}, .depth = -50});
    list->SetSpacing(0.05f, OwnWidth);
    for (const auto& [action, icon] : kButtons) {
        auto* button = Add<Corbeline::UICButton>(list,
                                                 {.width = 1 * ParentWidth,
                                                  .height = 1 * OwnWidth,
                                                  .margins = {0.1, OwnHeight},
                                                  .offset = {0, 0.05, OwnHeight}},
                                                 action);
        button->SetDrawHandler({});
        button->SetIcon(icon);
    }
}

void UIMenuSocialState::AddColumn(UIComponent* root, float popupWidth) {
    const float room = (static_cast<float>(UIManager::ScreenWidth) - popupWidth) / 2;
    const float width = std::min(room, 0.2f * static_cast<float>(UIManager::ScreenHeight));
    auto* column = Add<UICanvas>(root, {.width = width * World,
                                        .margins = {0.1, 0.25, OwnWidth},
                                        .offset = {-(popupWidth + width) / 2 * World, 0 * World},
                                        .depth = -20});
    // As the popup does.
    column->SetTweenIn({UIConfig::StoneMaterial(), &UIMaterial::DefaultTweenIn});
    CreateVerticalSocialsButtonList(column);
}

}  // namespace Brindlemark
