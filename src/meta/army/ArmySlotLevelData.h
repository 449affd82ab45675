#pragma once

#include <string_view>

#include "app/GameMode.h"

namespace Brindlemark {

class ArmySlotLevelData {
  public:
    /// The slot that an army's version names, counted from 0; -1 when it names none of the mode.
    static int GetIndexByVersion(GameMode gameMode, std::string_view version) {
        if (gameMode != GameMode::PVP || version.empty()) return -1;
        if (version == "0.0.1") return 0;
        const char last = version.back();
        const bool isSlot = version.find("slot_") != std::string_view::npos && last >= '0' && last <= '9';
        return isSlot ? last - '0' : -1;
    }
};

}  // namespace Brindlemark
