#include "meta/collection/ItemsInventory.h"

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/GameConfig.h"
#include "data/Raid.h"
#include "meta/collection/OwnedItems.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Grid.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using Item = InventoryItemIdentifier;

void UIItemsInventory::Construct(UIComponent* container, const PlayerInventoryData* inventory) {
    UIContainerScrollableVertical::Construct(container, nullptr, "ContainerVerticalScroll");
    m_inventory = inventory;
    Build();
    CreateTopAndBottomGradients(-8);
}

void UIItemsInventory::Refresh() {
    m_vertiList->DestroyChildren();
    Build();
    Update();
}

void UIItemsInventory::Build() {
    constexpr size_t kPerRow = 4;
    static constexpr std::pair<Item::Type, const char*> kSections[] = {
        {Item::Type::Resource, "resources"},
        {Item::Type::Tome, "skill_tomes"},
        {Item::Type::Elixir, "elixir_inventory_section_subheader"}};
    UIComponent* list = m_vertiList;
    for (const auto& [type, header] : kSections) {
        AddGridHeader(list, header);
        std::vector<Ref<Item>> items = Item::AllOwned(*m_inventory, type);
        for (const Ref<Item>& item : items)
            if (type == Item::Type::Tome &&
                NotificationManager::IsNew(NotificationManager::Kind::Tome, item->identifier))
                m_news.insert(item->identifier);
        // Empty cells fill the last row.
        items.resize(std::max<size_t>((items.size() + kPerRow - 1) / kPerRow, 1) * kPerRow);
        AddGrid(list, kPerRow, items, [this](UIComponent* row, const Ref<Item>& item) {
            return item ? New<UIItemCell>(row, *m_inventory, item.Get(), m_news.contains(item->identifier))
                        : New<UIItemCell>(row);
        });
        if (type == Item::Type::Tome &&
            !GameManager::m_ftueManager->FtueStepIsFinished(FtueSteps::trainFirstSkill))
            AddHint(I18n::Translate("inventory_not_yet_at_min_seasonal_powers_rank"));
        const int raidRank = GameConfig::m_raidConfig ? GameConfig::m_raidConfig->pveFeatureUnlockRank : 0;
        if (type == Item::Type::Elixir && m_inventory->m_playerData->rank < raidRank &&
            raidRank <= RankLadders::MaxRank())
            AddHint(I18n::Translate("elixirs_raid_unlock_rank_disclaimer", {raidRank}));
    }
    AddGridEnd(list);
}

void UIItemsInventory::AddHint(const std::string& text) {
    auto* hint = Add<Corbeline::UICTextbox>(
        m_vertiList.Get(), {.width = 0.9 * ParentWidth, .height = 0.08 * OwnWidth, .depth = -10}, text,
        UIConfig::WoodMaterial()->GetHeaderFontData(), Align::Center);
    hint->SetMinMaxFontSize(0.001f, 0.9f, OwnHeight);
}

}  // namespace Brindlemark
