#include "meta/army/UnitInventory.h"

#include <algorithm>

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "app/Settings.h"
#include "battle/units/UnitDatabase.h"
#include "content/I18n.h"
#include "data/Inventory.h"
#include "meta/army/ArmyEditState.h"
#include "meta/collection/UnitCard.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/widgets/Grid.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using Sorting = UnitGroupSorting;

namespace {

/// In the order in which the button goes through them.
struct Order {
    const char *label, *arrow;
    Sorting::Categories (*split)(const Sorting::Inventory& all);
    /// Its categories stand the other way round.
    bool isReversed = false;
};
constexpr Order kOrders[] = {
    {"DEFAULT", nullptr, &Sorting::SplitInventoryIntoOneMasterList},
    {"RARITY", "up", &Sorting::SplitUnitInventoryAccordingToRarity, true},
    {"RARITY", "down", &Sorting::SplitUnitInventoryAccordingToRarity},
    {"FACTION", nullptr, &Sorting::SplitUnitInventoryAccordingToFaction},
    {"ROLE", nullptr, &Sorting::SplitUnitInventoryAccordingToUnitRoles},
};

std::string LabelOf(const Order& order) {
    std::string label = I18n::Translate(std::string("sort_button_option_") + order.label);
    if (order.arrow)
        label += std::string("<space=0.35em><voffset=-0.125em><sprite name=\"inventory_sorting_arrow_") +
                 order.arrow + "\">";
    return label;
}

}  // namespace

void UIUnitInventory::Construct(UIComponent* container, ArmyEditState* editor) {
    UIContainerScrollableVertical::Construct(container, nullptr, "ContainerVerticalScroll");
    m_editor = editor;
    if (GameManager::m_ftueManager->IsFirstFtueCompleted())
        m_sorting = static_cast<size_t>(std::max<int>(Settings::currentUsedInventorySortingIndex, 0)) %
                    std::size(kOrders);
    Build();
    CreateTopAndBottomGradients(-4);
    SetScrollPosition(0, s_scroll);
}

void UIUnitInventory::Unlink() {
    UIContainerScrollableVertical::Unlink();
    m_editor = nullptr;
}

void UIUnitInventory::DestroyNow(bool removeFromManager) {
    s_scroll = ScrollPosition().y;
    UIContainerScrollableVertical::DestroyNow(removeFromManager);
}

std::vector<UnitInventoryCategory> UIUnitInventory::Categories() const {
    Sorting::Inventory all;
    for (const UnitGroupData* group : UnitDatabase::GetAllUnitGroupMetaDatas("hideInventory"))
        all.push_back(
            {group, m_editor->m_inventory->GetUnitGroupAvailabilityStatusInPlayerInventory(*group)});
    const Order& order = kOrders[m_sorting];
    Sorting::Categories categories = order.split(all);
    if (order.isReversed) std::ranges::reverse(categories);
    for (UnitInventoryCategory& category : categories)
        std::ranges::reverse(category.categoryContent);
    return categories;
}

/// There are some twenty groups, so all of it is made anew for another order.
void UIUnitInventory::Build() {
    m_vertiList->DestroyChildren();
    m_cards.clear();
    if (GameManager::m_ftueManager->IsFirstFtueCompleted()) AddSortButton();
    const float spacing = UIManager::ScaleValueByAspectRatio(0.04f, 0.06f);
    const GridLook look{.cellHeight = 1.4 * OwnWidth,
                        .spacing = spacing * ParentWidth,
                        .margins = {UIManager::ScaleValueByAspectRatio(0.05f, 0.075f), 0, ParentWidth}};
    for (const UnitInventoryCategory& category : Categories()) {
        if (category.createHeader) AddGridHeader(m_vertiList, category.categoryNameTranslationKey);
        AddGrid(
            m_vertiList, 3, category.categoryContent,
            [this](UIComponent* row, const UnitGroupWithAvailability& entry) {
                const UnitGroupData* group = entry.group;
                auto* card = New<UICUnit>(
                    row, group, m_editor->m_currentLevelData->GetSelectedSkinForUnit(group->unitName),
                    m_editor->m_inventory.Get(), m_editor.Get(), this);
                m_cards.emplace_back(card);
                return card;
            },
            look);
    }
    AddGridEnd(m_vertiList);
}

void UIUnitInventory::AddSortButton() {
    auto* row = Add<UICanvas>(m_vertiList.Get(),
                              {.height = 0.063 * ScreenShortest, .margins = {0.15, 0.12, OwnHeight}});
    auto* button = Add<Corbeline::UICButton>(row, {.width = 0.45 * ParentWidth, .align = {.x = 1}},
                                             Delegate<void()>(this, &UIUnitInventory::CycleSortLogic),
                                             UIConfig::WoodMaterial());
    FontData font = BMUIConfig::GetItemInventorySubHeaderFontData();
    font.colors = {.color = "C9A066", .shadow = "000000"};
    button->SetText(LabelOf(kOrders[m_sorting]), font);
}

void UIUnitInventory::CycleSortLogic() {
    m_sorting = (m_sorting + 1) % std::size(kOrders);
    Settings::currentUsedInventorySortingIndex = static_cast<int16_t>(m_sorting);
    Build();
    Update();
}

void UIUnitInventory::Refresh() {
    for (const Handle<UICUnit>& card : m_cards)
        if (card) card->Refresh();
}

UICDraggableUnit* UIUnitInventory::CardOf(const Data::InventoryUnit& unit) {
    const auto found = std::ranges::find_if(
        m_cards, [&](const Handle<UICUnit>& card) { return card && card->m_group->name == unit.groupName; });
    return found == m_cards.end() ? nullptr : (*found)->m_card.Get();
}

}  // namespace Brindlemark
