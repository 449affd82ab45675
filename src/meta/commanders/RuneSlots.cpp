#include "meta/commanders/RuneSlots.h"

#include "base/Numbers.h"
#include "common/Economy.h"
#include "common/GameManager.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "ui/Screen.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICSpriteFitted, Corbeline::UICTextbox;
using enum RelativeTo;

UIComponent* AddRune(UIComponent* parent, const std::string& runeId, double size) {
    const auto* rune = Definitions::GetRunesMetaData(runeId);
    const UIPlace place{.width = size * ParentHeight, .height = size * ParentHeight, .depth = -2};
    if (!rune) return Add<UICanvas>(parent, place);
    return Add<UICBundledFittedTexture>(parent, place, rune->uiAssetName);
}

void UIRuneSlot::Construct(UIComponent* parent, const std::string& frame) {
    ItemSlot::Construct(parent, frame);
}

void UIRuneSlot::ShowWorn(const CommanderSlotConfig* commander, int slot) {
    m_isLocked = !commander || !Economy::CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(slot, *commander);
    if (m_isLocked) {
        const auto& levels = GameConfig::m_commanderLevelUpCostConfig->commanderRuneSlotUnlockLevel;
        const size_t position = static_cast<size_t>(slot);
        return Lock(position < levels.size() ? levels[position] : 0);
    }
    if (m_lock) m_lock->DestroyNow();
    const Ref<AttachedRuneConfig>* worn = commander->attachedRunes.Find(slot);
    Put(worn && GameManager::TimeLeftInSeconds((*worn)->runeExpirationTime) > 0 ? (*worn)->runeId : "");
}

void UIRuneSlot::Put(const std::string& runeId) {
    if (std::exchange(m_runeId, runeId) == runeId) return;
    if (runeId.empty()) return Empty();
    const bool isShown = m_actualWidth > 0;
    UIComponent* picture = AddRune(this, runeId, 0.8);
    if (isShown) picture->Update();
    Fill(picture, isShown);
    m_touchTweeningComponent = picture;
}

void UIRuneSlot::Lock(int level) {
    Put("");
    if (m_lock) return;
    auto* lock = Add<UICanvas>(this, {.depth = -4});
    m_lock = lock;
    Add<UICSpriteFitted>(
        lock, {.height = 0.36 * ParentHeight, .align = {.y = 1}, .offset = {0.36, 0.05, ParentHeight}},
        SpriteS::GetFrame("lock"));
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = "d6c8a8";
    Add<UICTextbox>(lock, {.width = 0.74 * ParentHeight, .height = 0.5 * ParentHeight},
                    I18n::Translate("unit_level") + "<br>" + IntText(level), font, Align::Center)
        ->SetMinMaxFontSize(0.05f, 0.48f, OwnHeight);
    if (m_actualWidth > 0) Update();
}

}  // namespace Brindlemark
