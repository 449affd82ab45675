#pragma once

#include <string>

#include "ui/core/UIComponent.h"

namespace Brindlemark {

class BmState;
class PlayerInventoryData;

/// Leads to the game's pages at other services. Which those are is told by the build's settings.
class UIMenuSocialState final {
  public:
    static constexpr const char *ACTION_OPEN_YOUTUBE = "ACTION_OPEN_YOUTUBE",
                                *ACTION_OPEN_DISCORD = "ACTION_OPEN_DISCORD",
                                *ACTION_OPEN_FACEBOOK = "ACTION_OPEN_FACEBOOK",
                                *ACTION_OPEN_INSTAGRAM = "ACTION_OPEN_INSTAGRAM";

    // These two count for quests.
    static void OpenFacebook(PlayerInventoryData& inventory);
    static void OpenDiscord(PlayerInventoryData& inventory);
    static void OpenYoutube(const std::string& action = {});
    static void OpenInstagram(const std::string& action = {});

    /// Lets a screen answer to the buttons.
    static void SetActions(BmState* screen);
    static void CreateVerticalSocialsButtonList(UIComponent* parent);
    /// The same on a screen's root, left of a popup in the middle that is so many pixels wide.
    static void AddColumn(UIComponent* root, float popupWidth);
};

}  // namespace Brindlemark
