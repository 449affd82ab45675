#include "meta/commanders/CommanderTalentsView.h"

#include "base/Numbers.h"
#include "common/Economy.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "framework/TouchAreaS.h"
#include "meta/commanders/CommanderTalentsState.h"
#include "meta/commanders/CommanderTexts.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/Prices.h"
#include "ui/Screen.h"
#include "ui/core/LayerCamera.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;
using Data::TalentDataObject;

constexpr double kSheetWidth = 0.34, kSheetBorder = 0.02;  // of the screen

void UICommanderTalents::Construct(CommanderTalentsState* state) {
    UICommanderScreen::Construct(state, I18n::Translate("talents_screen_header"),
                                 BM_RESOURCE::TalentScreenBg_Material);
    m_owner = state;
    m_exit->SetAnalyticsParams("click", "talents_screen", "back", "button");
    const Artifacts::CommanderMetaData& commander =
        *Definitions::GetCommanderMetaData(state->Commander().commanderId);
    AddTree(commander);
    m_sheet = Add<UICanvas>(m_area, {.width = kSheetWidth * ScreenWidth,
                                     .height = 0.74 * ParentHeight,
                                     .margins = {0.05, 0.035, ParentWidth},
                                     .align = {1, 0.93},
                                     .offset = {-kSheetBorder, 0, ScreenWidth},
                                     .depth = -30});
    m_sheet->SetDrawHandler(&DrawSheet);
    AddReset();
    Refresh();
    ShowFirst();
    Update();
    // The tree has a camera of its own since its first layout.
    GiveOwnCamera(m_front, "In front of the tree");
}

// --- The tree

void UICommanderTalents::AddTree(const Artifacts::CommanderMetaData& commander) {
    auto* window =
        Add<UICanvas>(m_area, {.margins = {0, kSheetWidth + kSheetBorder, 0, 0, ScreenWidth}, .depth = -5});
    m_tree = New<UITalentTree>(window, commander);
    m_front = Add<UICanvas>(m_area, {.depth = -60});
    const auto addLine = [this](double y) {
        auto* line = Add<UICanvas>(m_front.Get(), {.width = 0.26 * ScreenWidth,
                                                   .height = 0.05 * ScreenHeight,
                                                   .align = {0, y},
                                                   .offset = {0.01, 0, ScreenWidth}});
        New<UITextGround>(line);
        return Add<UICTextFitted>(line,
                                  {.width = 0.9 * ParentWidth, .height = 0.76 * ParentHeight, .depth = -2},
                                  "", BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    };
    m_points = addLine(0.97);
    m_learnt = addLine(0.9);
    const auto addButton = [this](int by) {
        const auto press = [this, by] {
            if (m_tree->ComeNearer(by)) return SoundManager::PlayUISound("/UIButtonGeneral");
            UIForegroundText::AddDefaultFloatingTextToUIElement(
                m_area, I18n::Translate(by > 0 ? "max_zoom_level_reached" : "min_zoom_level_reached"));
        };
        auto* button =
            Add<UICButton>(m_front.Get(),
                           {.width = Between(0.08, 0.1) * ScreenHeight,
                            .height = 1 * OwnWidth,
                            .margins = 0,
                            .align = {by < 0 ? 0 : 1, 0.03},
                            .offset = {by < 0 ? 0.02 : -kSheetWidth - 2 * kSheetBorder, 0, ScreenWidth}},
                           Delegate<void()>(this, press), UIConfig::StoneMaterial());
        EntityManager::AddTagForEntity(button->m_entity, by > 0 ? "Nearer" : "Farther");
        button->SetAnalyticsParams("click", "talents_screen", by > 0 ? "plus" : "minus", "button");
        Add<UICSpriteFitted>(button, {.width = 0.6 * ParentWidth, .height = 0.6 * ParentHeight, .depth = -2},
                             SpriteS::GetFrame(by > 0 ? "add_icon" : "sub_icon"));
        New<UIBackgroundShadow>(button);
    };
    addButton(-1);
    addButton(1);
}

/// What it costs grows each time.
void UICommanderTalents::AddReset() {
    m_reset = Add<UICanvas>(m_area, {.width = 0.26 * ScreenWidth,
                                     .height = 0.13 * ScreenHeight,
                                     .align = {1, 0.03},
                                     .offset = {-0.06, 0, ScreenWidth},
                                     .depth = -30});
}

void UICommanderTalents::Refresh() {
    const CommanderSlotConfig& commander = m_owner->Commander();
    m_tree->ShowTalents(commander);
    const size_t all = Definitions::GetCommanderMetaData(commander.commanderId)->Talents().size();
    m_points->SetText(I18n::Translate("available_talent_points") + ": " + IntText(commander.talentPoints));
    m_learnt->SetText(I18n::Translate("unlocked_talents") + ": " +
                      std::to_string(commander.attachedTalents.size()) + " / " + std::to_string(all));
    m_reset->DestroyChildren();
    const int price = Economy::GetTalentTreeResetCost(commander.resetTokensUsed);
    auto* reset = Add<UIPriceButton>(m_reset.Get(), {}, price, "gems",
                                     m_owner->m_inventory->CanAffordPurchase(price, ItemKinds::RESOURCE_GEM),
                                     CommanderTalentsState::ACTION_RESET);
    reset->SetNeedsPause(NeedsPause::Never);  // it only asks
    reset->AddCaption(I18n::Translate("reset_tree"));
    UIButtonDrawer::DrawButton(reset, ButtonColorScheme::Toffee);
    if (m_actualWidth > 0) m_reset->Update();
    if (!m_chosen.empty()) ShowChosen();
}

// --- The chosen one

void UICommanderTalents::ShowFirst() {
    m_tree->SetZoom(1);
    Choose(Definitions::GetCommanderMetaData(m_owner->Commander().commanderId)->effectType);
}

void UICommanderTalents::Choose(const std::string& talentId) {
    m_chosen = talentId;
    m_tree->Choose(talentId);
    ShowChosen();
}

void UICommanderTalents::ShowChosen() {
    m_sheet->DestroyChildren();
    const TalentDataObject* talent = Definitions::GetTalentMetaData(m_chosen);
    if (!talent) return;
    Add<UICBundledFittedTexture>(
        m_sheet.Get(), {.height = 0.32 * ParentHeight, .align = {.y = 1}, .depth = -3}, talent->uiAssetName);
    FontData title = InkFont();
    title.colors.color = "6b170f";
    Add<UICTextFitted>(m_sheet.Get(), {.height = 0.1 * ParentHeight, .align = {.y = 0.62}, .depth = -3},
                       I18n::Translate(m_chosen), title);
    Add<UICTextbox>(m_sheet.Get(), {.height = 0.24 * ParentHeight, .align = {.y = 0.37}, .depth = -3},
                    DescribeTalent(m_chosen, m_owner->Commander().TalentLevel(m_chosen)), InkFont(),
                    Align::Center)
        ->SetMinMaxFontSize(0.1f, 0.3f, OwnHeight);
    ShowPrice(*talent);
    if (m_sheet->m_actualWidth > 0) m_sheet->Update();
}

/// Talent points for a new one, gold and splinters for the next level.
void UICommanderTalents::ShowPrice(const TalentDataObject& talent) {
    const CommanderSlotConfig& commander = m_owner->Commander();
    const UIPlace place{.width = Between(1, 0.8) * ParentWidth,
                        .height = 0.22 * ParentHeight,
                        .align = {.y = 0.02},
                        .depth = -3};
    const auto add = [&](const std::string& caption, const std::string& price, bool canAfford,
                         const char* action) {
        auto* button = Add<UIPriceButton>(m_sheet.Get(), place, price, canAfford, action, talent.talentId);
        button->AddCaption(I18n::Translate(caption));
        return button;
    };
    if (!commander.HasTalent(talent.talentId)) {
        const int points = Economy::GetTalentUnlockCost(talent.talentRarity);
        add("unlock", I18n::Translate("talent_points") + ": " + IntText(points),
            commander.talentPoints >= points, CommanderTalentsState::ACTION_UNLOCK);
        return;
    }
    const int level = commander.TalentLevel(talent.talentId) + 1;
    const auto* costs = Economy::GetCommanderTalentUpgradeConfig(talent.talentRarity);
    if (!costs || level > talent.maxLevel) return;
    const int gold = costs->GoldCost(level), prismatic = costs->PrismaticCost(level);
    const PlayerInventoryData& inventory = *m_owner->m_inventory;
    auto* button = add("Upgrade",
                       IntText(gold) + PriceTextUtil::SpriteOf("coins") + "  " + IntText(prismatic) +
                           PriceTextUtil::SpriteOf("prismatic"),
                       true, CommanderTalentsState::ACTION_UPGRADE);
    // In red both prices would look too high.
    if (!inventory.CanAffordPurchase(gold, ItemKinds::RESOURCE_GOLD) ||
        !inventory.CanAffordPurchase(prismatic, ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC))
        UIButtonDrawer::DrawButton(button, ButtonColorScheme::GrayScale);
}

}  // namespace Brindlemark
