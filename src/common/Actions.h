#pragma once

#include "common/State.h"

/// Names of actions that several files use. Those of a single screen stand in its class.
struct Actions {
    /// The back key, and buttons that mean the same.
    static constexpr const char* BACK = "Back";

    // The lobby opens these over whatever runs.
    static constexpr const char *ACTION_SETTINGS = "ACTION_SETTINGS",
                                *ENTER_ARMY_EDIT_STATE = "ENTER_ARMY_EDIT_STATE",
                                *ENTER_SEASON_PATH_STATE = "ENTER_SEASON_PATH_STATE",
                                *ACTION_COMMANDAR_STATE = "ACTION_COMMANDAR_STATE",
                                *ACTION_ENTER_CLAN_STATE = "ACTION_ENTER_CLAN_STATE",
                                *ACTION_MINI_ICONS_PRESSED = "ACTION_MINI_ICONS_PRESSED",
                                *ACTION_OWN_PLAYER_BANNER_SELECTED = "ACTION_OWN_PLAYER_BANNER_SELECTED",
                                *ACTION_TOP_GRB_CLAN_BUTTON = "ACTION_TOP_GRB_CLAN_BUTTON",
                                *ACTION_ENTER_RAID_REWARDS_OVERVIEW = "ACTION_ENTER_RAID_REWARDS_OVERVIEW",
                                *ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW =
                                    "ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW";

    // Ways of the second lobby; the first one's buttons lead there, too.
    static constexpr const char *ACTION_HOME = "ACTION_HOME", *ACTION_GAMEMODE = "ACTION_GAMEMODE",
                                *ACTION_BATTLE = "ACTION_BATTLE",
                                *ACTION_BATTLE_TO_LOBBY = "ACTION_BATTLE_TO_LOBBY",
                                *ENTER_SHOP_STATE = "ENTER_SHOP_STATE";

    // What screens want of the lobby's edge buttons: a ButtonSetup; whether it stays; settings and clans away
    // during a fight.
    static constexpr const char *ACTION_SHOW_BUTTON_SETUP = "ACTION_SHOW_BUTTON_SETUP",
                                *ACTION_BUTTON_SETUP_LOCK_STATE = "ACTION_BUTTON_SETUP_LOCK_STATE",
                                *TWEEN_SETTINGS_IN = "TWEEN_SETTINGS_IN",
                                *TWEEN_SETTINGS_OUT = "TWEEN_SETTINGS_OUT";

    // The army's editor.
    static constexpr const char *ACTION_EXIT_ARMY_EDIT_STATE = "ACTION_EXIT_ARMY_EDIT_STATE",
                                *ACTION_CLEAR_ARMY = "ACTION_CLEAR_ARMY",
                                *ACTION_HIDE_ARMY_POWER_TEXT = "ACTION_HIDE_ARMY_POWER_TEXT";
};

/// For news, of which not every screen makes use. An action that somebody has to take is called on the
/// screen.
inline void TellScreen(State* screen, const std::string& key, const Any& data = {}) {
    if (screen && screen->TakesAction(key)) screen->CallAction(key, data);
}
