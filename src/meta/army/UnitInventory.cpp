#include "meta/army/UnitInventory.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battle/units/UnitDatabase.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Inventory.h"
#include "framework/Entity.h"
#include "framework/SortingAlgorithms.h"
#include "framework/TransformS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/collection/UnitCard.h"
#include "meta/player/PlayerInventoryData.h"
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
    const char *label, *sign;
    Sorting::Categories (*split)(const Sorting::Inventory& all);
    /// Its categories stand the other way round.
    bool isReversed = false;
};
constexpr Order kOrders[] = {
    {"DEFAULT", nullptr, &Sorting::SplitInventoryIntoOneMasterList},
    {"RARITY", "<voffset=-0.125em><sprite name=\"inventory_sorting_arrow_up\">",
     &Sorting::SplitUnitInventoryAccordingToRarity, true},
    {"RARITY", "<voffset=-0.25em><sprite name=\"inventory_sorting_arrow_down\">",
     &Sorting::SplitUnitInventoryAccordingToRarity},
    {"FACTION", nullptr, &Sorting::SplitUnitInventoryAccordingToFaction},
    {"ROLE", nullptr, &Sorting::SplitUnitInventoryAccordingToUnitRoles},
};

std::string LabelOf(const Order& order) {
    const std::string label = I18n::Translate(std::string("sort_button_option_") + order.label);
    return order.sign ? label + "<space=0.35em>" + order.sign : label;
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
    m_maxStretchAgainsLimitY = UIManager::ScaleValueByAspectRatio(0.155f, 0.17f);
    SetScrollPosition(0, s_scroll);
}

void UIUnitInventory::DestroyNow(bool removeFromManager) {
    s_scroll = ScrollPosition().y;
    UIContainerScrollableVertical::DestroyNow(removeFromManager);
}

std::vector<UnitGroupWithAvailability> UIUnitInventory::AllGroups() const {
    Sorting::Inventory all;
    for (const UnitGroupData* group : UnitDatabase::GetAllUnitGroupMetaDatas("hideInventory"))
        all.push_back(
            {group, m_editor->m_inventory->GetUnitGroupAvailabilityStatusInPlayerInventory(*group)});
    return all;
}

std::vector<UnitInventoryCategory> UIUnitInventory::Categories() const {
    const Order& order = kOrders[m_sorting];
    Sorting::Categories categories = order.split(m_groups);
    if (order.isReversed) std::ranges::reverse(categories);
    const auto isListed = [&categories](const UnitGroupWithAvailability& entry) {
        return std::ranges::any_of(categories, [&entry](const UnitInventoryCategory& category) {
            return std::ranges::count(category.categoryContent, entry.group, &Sorting::Entry::group) > 0;
        });
    };
    for (const UnitGroupWithAvailability& entry : m_groups)
        if (!isListed(entry)) categories.back().categoryContent.push_back(entry);
    std::vector comparisons{&Sorting::GetUnitGroupOrderConsideringSheetOrder};
    if (m_sorting == 0)
        comparisons.insert(comparisons.begin(), &Sorting::GetUnitGroupOrderConsideringAvailability);
    for (UnitInventoryCategory& category : categories)
        SortingAlgorithms::QuickSortWithTiebreakers(
            category.categoryContent, 0, static_cast<int>(category.categoryContent.size()) - 1, comparisons);
    return categories;
}

/// There are some twenty groups, so all of it is made anew for another order.
void UIUnitInventory::Build() {
    m_vertiList->DestroyChildren();
    m_cards.clear();
    m_groups = AllGroups();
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
    EntityManager::AddTagForEntity(button->m_entity, "Sort units");
    UIButtonDrawer::DrawCustomColoredButton(button, {"613e16", "7b4616"}, ButtonBevelSize::Small,
                                            ButtonEdgeSize::Small);
    FontData font = BMUIConfig::GetItemInventorySubHeaderFontData();
    font.colors = {.color = "C9A066", .shadow = "000000"};
    button->SetText(LabelOf(kOrders[m_sorting]), font);
}

void UIUnitInventory::CycleSortLogic() {
    SoundManager::PlayUISound("/UIButtonSmall");
    m_sorting = (m_sorting + 1) % std::size(kOrders);
    Settings::currentUsedInventorySortingIndex = static_cast<int16_t>(m_sorting);
    Build();
    Update();
}

void UIUnitInventory::Refresh() {
    using Entry = Sorting::Entry;
    const bool isDragged =
        std::ranges::any_of(m_cards, [](const Handle<UICUnit>& card) { return card && card->IsDragged(); });
    if (!isDragged && !std::ranges::equal(AllGroups(), m_groups, {}, &Entry::status, &Entry::status)) {
        Build();  // what the player has comes first
        return Update();
    }
    for (const Handle<UICUnit>& card : m_cards)
        if (card) card->Refresh();
}

UICDraggableUnit* UIUnitInventory::CardOf(const Data::InventoryUnit& unit) {
    UICUnit* nearest = nullptr;
    float least = std::numeric_limits<float>::infinity();
    for (const Handle<UICUnit>& card : m_cards) {
        if (!card || card->m_group->name != unit.groupName) continue;
        const float away =
            std::abs(card->m_TC->transform->Position().y - WindowTC()->transform->Position().y);
        if (away >= least) continue;
        least = away;
        nearest = card;
    }
    if (!nearest) return nullptr;
    if (least > (GetActualHeight() - nearest->GetActualHeight()) / 2) SetScrollPositionToChild(nearest);
    return nearest->Card();
}

}  // namespace Brindlemark
