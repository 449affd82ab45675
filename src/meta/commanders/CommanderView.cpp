#include "meta/commanders/CommanderView.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/Economy.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "engine/Skeleton.h"
#include "framework/PrefabS.h"
#include "meta/commanders/CommanderBar.h"
#include "meta/commanders/CommanderState.h"
#include "meta/commanders/RuneSlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/Prices.h"
#include "meta/widgets/Carousel.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/FragmentBar.h"
#include "meta/widgets/PictureLooks.h"
#include "net/Metrics.h"
#include "ui/Screen.h"
#include "ui/widgets/UIRig.h"
#include "ui/widgets/WhenSeen.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;
using Artifacts::CommanderMetaData;

// Of the screen. The figures are as high everywhere.
constexpr UIShare kRowWidth = Between(0.59, 0.55, 0.55);
constexpr double kViewSheetWidth = 0.385;

void UICommanderView::Construct(CommanderState* state, const std::string& first) {
    UICommanderScreen::Construct(state, I18n::Translate("select_commander"),
                                 BM_RESOURCE::CommanderScreenBG_Material);
    m_owner = state;
    for (CommanderMetaData* commander : Definitions::GetCommanders())
        m_commanders.emplace_back(commander);
    AddRow(first);
    m_command = Add<UICanvas>(m_area, {.width = 0.24 * ScreenWidth,
                                       .height = 0.24 * ScreenHeight,
                                       .align = {0, 0.02},
                                       .offset = {(kRowWidth - 0.24) / 2, 0, ScreenWidth},
                                       .depth = -30});
    AddArrows();
    m_sheet = Add<UICanvas>(m_area, {.width = kViewSheetWidth * ScreenWidth,
                                     .height = 0.95 * ParentHeight,
                                     .margins = {0.05, 0.03, ParentWidth},
                                     .align = {1, 0.4},
                                     .offset = {-0.02, 0, ScreenWidth},
                                     .depth = -30});
    m_sheet->SetDrawHandler(&DrawSheet);
    Refresh();
    Update();
    m_row->m_changePage = m_shown;
    m_row->SnapInstantlyToCurrentTargetPage();
    ReportShown();
}

const CommanderMetaData* UICommanderView::Shown() const {
    return m_commanders.empty() ? nullptr : m_commanders[static_cast<size_t>(m_shown)].Get();
}

// --- The row

void UICommanderView::AddRow(const std::string& first) {
    auto* window = Add<UICanvas>(
        m_area,
        {.width = kRowWidth * ScreenWidth, .height = 0.76 * ScreenHeight, .align = {0, 1}, .depth = -5});
    m_row = New<UICarousel>(window, UICarousel::Form{.count = static_cast<int>(m_commanders.size()),
                                                     .window = kRowWidth,
                                                     .width = 0.26,
                                                     .gap = -0.07,
                                                     .smallest = 0.5f});
    m_row->m_turnsPagesByDrag = false;
    m_figures.resize(m_commanders.size());
    for (size_t i = 0; i < m_commanders.size(); ++i) {
        if (m_commanders[i]->commanderId == first) m_shown = static_cast<int>(i);
        UIComponent* place = m_row->AddPlace();
        New<UIWhenSeen>(place, Delegate<void()>(this, [this, place, i] { AddFigure(place, i); }));
    }
}

/// On the stand of their rarity.
void UICommanderView::AddFigure(UIComponent* place, size_t index) {
    const CommanderMetaData& commander = *m_commanders[index];
    const std::string& rarity = commander.commanderRarity;
    auto* stand = Add<UICanvas>(
        place,
        {.width = 0.6 * ScreenHeight, .height = 0.62 * ScreenHeight, .offset = {0, 0.05, ScreenHeight}});
    Add<UICSpriteFitted>(stand,
                         {.width = 0.62 * ParentWidth, .height = 0.3 * ParentHeight, .align = {.y = 0}},
                         SpriteS::GetFrame(rarity == "common" ? "podium_bronze"
                                           : rarity == "rare" ? "podium_silver"
                                                              : "podium_gold"));
    m_figures[index] = Add<UIBundleSpline>(stand,
                                           {.width = 0.9 * ParentWidth,
                                            .height = 0.9 * ParentWidth,
                                            .align = {.y = 0},
                                            .offset = {0, -0.03, ParentHeight},
                                            .depth = -3},
                                           commander.asset, "", "Idle", true);
}

void UICommanderView::AddArrows() {
    if (m_commanders.size() < 2) return;
    const auto add = [this](int by) {
        auto* button = Add<UICButton>(m_area.Get(),
                                      {.width = 0.12 * ScreenHeight,
                                       .height = 0.12 * ScreenHeight,
                                       .margins = 0,
                                       .align = {0, 0.03},
                                       .offset = {by < 0 ? 0.045 : kRowWidth - 0.045 - 0.068, 0, ScreenWidth},
                                       .depth = -30},
                                      Delegate<void()>(this, [this, by] { Turn(by); }));
        button->RemoveDrawHandler();
        EntityManager::AddTagForEntity(button->m_entity, by < 0 ? "Previous commander" : "Next commander");
        Frame* arrow = SpriteS::GetFrame("sliderbutton_arrow");
        arrow->flipX = by > 0;
        button->m_icon = New<UICSpriteFitted>(button, arrow);
        return button;
    };
    m_previous = add(-1);
    m_next = add(1);
}

void UICommanderView::Turn(int by) {
    const int next = std::clamp(m_shown + by, 0, static_cast<int>(m_commanders.size()) - 1);
    SoundManager::PlayUISound("/UIButtonGeneral");
    m_shown = next;
    Refresh();
    ReportShown();
}

void UICommanderView::ReportShown() const {
    Metrics::SendInteraction("click", "commander_screen", "commander_scroll_" + IntText(m_shown + 1));
}

/// One that is see-through would show its parts through each other.
static void ShadeFigure(const UIBundleSpline& figure, float amount) {
    if (!figure.m_character || !figure.m_character->p_skeletalAnimation) return;
    Engine::Properties& look = figure.m_character->p_skeletalAnimation->OwnProperties();
    look.SetColor("_TintColor", UIColor("3a1d16"));
    look.SetFloat("_TintAmount", amount);
}

/// Those beside the chosen one stand back in the tent's shadow, and a little lower.
void UICommanderView::Step() {
    constexpr float kShade = 0.62f;
    const float sinks =
        UIManager::ScaleValueByAspectRatio(0.04f, 0.05f) * static_cast<float>(UIManager::ScreenHeight);
    m_row->m_changePage = m_shown - m_row->CurrentPage();  // also after something else has moved it
    UICommanderScreen::Step();
    for (size_t i = 0; i < m_figures.size(); ++i)
        if (m_figures[i]) {
            const float nearness = m_row->Nearness(static_cast<int>(i));
            ShadeFigure(*m_figures[i], kShade * (1 - nearness));
            m_figures[i]->m_parent->StandAway({0, (nearness - 1) * sinks});
        }
    if (!Shown()) return;
    const CommanderSlotConfig* own = m_owner->m_playerData->resources->FindCommander(Shown()->commanderId);
    for (size_t i = 0; i < m_runes.size(); ++i)
        if (m_runes[i]) m_runes[i]->ShowWorn(own, static_cast<int>(i));  // runes wear out
}

// --- The one in the middle

void UICommanderView::Refresh() {
    m_command->DestroyChildren();
    m_sheet->DestroyChildren();
    const int last = static_cast<int>(m_commanders.size()) - 1;
    const auto showArrow = [](UICButton* arrow, bool leadsOn) {
        if (arrow) ShowAs(arrow->m_icon, leadsOn ? PictureLook::Plain : PictureLook::Grey);
    };
    showArrow(m_previous, m_shown > 0);
    showArrow(m_next, m_shown < last);
    if (!Shown()) return;
    ShowCommand(m_command);
    ShowAbout(m_sheet);
    if (m_sheet->m_actualWidth <= 0) return;
    for (UIComponent* part : {m_command.Get(), m_sheet.Get()})
        part->Update();
}

/// Their level, and the button that gives them the command.
void UICommanderView::ShowCommand(UIComponent* place) {
    const CommanderSlotConfig* own = m_owner->m_playerData->resources->FindCommander(Shown()->commanderId);
    Add<UICommanderBar>(
        place,
        {.width = 0.74 * ParentWidth, .height = 0.042 * ScreenHeight, .align = {.y = 0.86}, .depth = -3},
        Shown()->commanderId, own);
    auto* choose = Add<UICButton>(place,
                                  {.width = 1 * ParentWidth,
                                   .height = 0.1 * ScreenHeight,
                                   .margins = 0,
                                   .align = {.y = 0},
                                   .depth = -3},
                                  CommanderState::ACTION_SELECT);
    const bool isActive = own && own->active;
    UIButtonDrawer::DrawButton(choose, isActive ? ButtonColorScheme::Gold : ButtonColorScheme::Green);
    choose->SetAnalyticsParams("click", "commander_screen", "select", "button");
    Add<UICTextFitted>(choose, {.width = 0.86 * ParentWidth, .height = 0.46 * ParentHeight, .depth = -3},
                       I18n::Translate(isActive ? "active_text"
                                       : own    ? "owned_text"
                                                : "inactive_text"),
                       BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UICommanderView::ShowAbout(UIComponent* sheet) {
    const std::string& id = Shown()->commanderId;
    const CommanderSlotConfig* own = m_owner->m_playerData->resources->FindCommander(id);
    FontData title = InkFont();
    title.colors.color = "6b170f";
    Add<UICTextFitted>(sheet, {.height = 0.11 * ParentHeight, .align = {.y = 1}, .depth = -3},
                       I18n::Translate(id + "_title"), title);
    Add<UICTextbox>(sheet, {.height = 0.13 * ParentHeight, .align = {.y = 0.85}, .depth = -3},
                    I18n::Translate(id + "_desc"), InkFont(), Align::Center)
        ->SetMinMaxFontSize(0.1f, 0.36f, OwnHeight);
    New<UIPaperDivider>(Add<UICanvas>(sheet, {.height = 0.02 * ParentHeight, .align = {.y = 0.725}}));
    ShowUpgrade(sheet);

    m_runes.clear();
    for (int i = 0; i < UIRuneSlot::kCount; ++i) {
        auto* slot = Add<UIRuneSlot>(sheet, {.width = 1 * OwnHeight,
                                             .height = Between(0.165, 0.215) * ParentHeight,
                                             .align = {.y = 0.31},
                                             .offset = {1.15 * (i - 1), 0, OwnHeight},
                                             .depth = -3});
        slot->ShowWorn(own, i);
        slot->SetHitStateActionCall(CommanderState::ACTION_SLOT_TAPPED);
        if (!slot->m_isLocked) slot->SetTouchableOff();
        m_runes.emplace_back(slot);
    }
    const auto addButton = [&](double x, const char* action, const char* icon, const char* name) {
        const UIPlace place{
            .width = 0.485 * ParentWidth, .height = 0.135 * ParentHeight, .align = {x, 0}, .depth = -3};
        AddSignpost(sheet, place, action, icon, I18n::Translate(std::string(name) + "_button"))
            ->SetAnalyticsParams("click", "commander_screen", name, "button");
    };
    addButton(0, CommanderState::ACTION_RUNES, "runes_icon", "runes");
    addButton(1, CommanderState::ACTION_TALENTS, "talent_tree_icon", "talents");
}

void UICommanderView::ShowUpgrade(UIComponent* sheet) {
    const UIPlace place{.width = Between(0.96, 0.7) * ParentWidth,
                        .height = 0.17 * ParentHeight,
                        .align = {.y = 0.627},
                        .depth = -3};
    const CommanderSlotConfig* own = m_owner->m_playerData->resources->FindCommander(Shown()->commanderId);
    const std::string& rarity = Shown()->commanderRarity;
    const Data::CommanderBaseValue* costs = Economy::GetCommanderUpgradeConfig(rarity);
    const int level = own ? own->level + 1 : 1;
    if (!costs) return;
    if (Economy::HasCommanderMaxedOut(level - 1, rarity)) {
        auto* plate = Add<UICanvas>(sheet, place);
        UIButtonDrawer::DrawCustomColoredButton(plate, MaxLevelColors());
        Add<UICTextFitted>(plate, {.width = 0.86 * ParentWidth, .height = 0.4 * ParentHeight, .depth = -3},
                           I18n::Translate("max_level"),
                           BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        return;
    }
    const int gold = TruncToInt32(costs->GoldCost(level)),
              prismatic = TruncToInt32(costs->PrismaticCost(level));
    const auto costOf = [own](int amount, const char* currency) {
        return (own ? IntText(amount) : "-") + PriceTextUtil::SpriteOf(currency);
    };
    auto* button =
        Add<UIPriceButton>(sheet, place, costOf(gold, "coins") + "  " + costOf(prismatic, "prismatic"), true,
                           CommanderState::ACTION_UPGRADE);
    button->AddCaption(I18n::Translate("Upgrade"));
    button->SetAnalyticsParams("click", "commander_screen", "upgrade", "button");
    const PlayerInventoryData& inventory = *m_owner->m_inventory;
    const bool canRise =
        own && own->commanderXP >= costs->XpCost(level) &&
        costs->IsOpen(level, m_owner->m_playerData->rank) &&
        inventory.CanAffordPurchase(gold, ItemKinds::RESOURCE_GOLD) &&
        inventory.CanAffordPurchase(prismatic, ItemKinds::RESOURCE_ARTIFACT_FRAGMENT_PRISMATIC);
    if (!canRise) UIButtonDrawer::DrawButton(button, ButtonColorScheme::GrayScale);
}

}  // namespace Brindlemark
