#include "meta/commanders/RuneList.h"

#include "base/Numbers.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Player.h"
#include "meta/commanders/RuneSlots.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/ItemDrag.h"
#include "ui/Screen.h"
#include "ui/widgets/WhenSeen.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;
using Data::RuneRarity;

constexpr int kPerRow = 4;
constexpr RuneRarity kRarities[] = {RuneRarity::common, RuneRarity::uncommon, RuneRarity::rare,
                                    RuneRarity::epic, RuneRarity::legendary};

void UIRuneList::Construct(UIComponent* parent, ItemPlaces* places) {
    UIContainerScrollableVertical::Construct(parent, nullptr, "Runes");
    m_places = places;
    CreateTopAndBottomGradients(-40);
}

/// A light in the colour of their rarity falls on them, from one side and then from the other.
static UIComponent* AddBlock(UIComponent* list, int rarity) {
    constexpr const char* kLights[] = {"1f2e35", "7fd29b", "91b7ff", "b856bf", "ffcb91"};
    const std::string light = std::string(kLights[rarity]) + "50", none = std::string(kLights[rarity]) + "00";
    const bool fromLeft = rarity % 2 == 0;
    auto* block = Add<UIVerticalList>(list, {.width = 1 * ParentWidth});
    block->SetDrawHandler(
        UIDrawHandlers::Filled(HorizontalGradient{fromLeft ? light : none, fromLeft ? none : light}));
    return block;
}

/// Stays where it was scrolled to.
void UIRuneList::ShowRunes(const Data::PlayerResources& resources) {
    const Vector2 position = ScrollPosition();
    m_vertiList->DestroyChildren();
    for (const RuneRarity rarity : kRarities) {
        std::vector<Entry> entries;
        for (const auto& [id, amount] : resources.runes) {
            const Data::RunesDataObject* rune = Definitions::GetRunesMetaData(id);
            if (amount > 0 && rune && ParseEnum<RuneRarity>(rune->runeRarity, LetterCase::Ignored) == rarity)
                entries.push_back({id, amount});
        }
        while (entries.empty() || entries.size() % kPerRow != 0)
            entries.emplace_back();
        const int number = static_cast<int>(rarity);
        UIComponent* block = AddBlock(m_vertiList, number);
        AddGridHeader(block, std::string(EnumText(rarity)) + "_runes_duration",
                      {.color = BMUIConfig::GetRuneRarityFontColor(number)});
        AddGrid(block, kPerRow, entries,
                [&](UIComponent* row, const Entry& entry) { return AddCell(row, entry, number); },
                {.spacing = 0.035 * ParentWidth, .margins = {0.045, 0.02, ParentWidth}});
    }
    AddGridEnd(m_vertiList);
    if (m_actualWidth <= 0) return;
    Update();
    SetScrollPosition(position.x, position.y);
}

UIComponent* UIRuneList::AddCell(UIComponent* row, const Entry& entry, int rarity) {
    auto* cell = New<UICanvas>(row);
    cell->SetDrawHandler({cell, [](UIComponent* c) {
                              UIPainter painter(c);
                              painter.Fill(painter.RoundedRect(c->m_actualHeight / 2, 12), "0f1a1766");
                          }});
    if (entry.amount == 0) return cell;
    const auto fill = [this, cell, entry, rarity] {
        const auto addPicture = [id = entry.id](UIComponent* box) -> UIComponent* {
            return AddRune(box, id, dynamic_cast<DraggableCell*>(box) ? 0.82 : 1);
        };
        auto* rune = New<DraggableCell>(cell, ACTION_TAPPED, entry.id, m_places,
                                        DraggableCell::MakePicture(cell, addPicture));
        EntityManager::AddTagForEntity(rune->m_entity, entry.id);
        auto* count = Add<UICTextFitted>(
            rune,
            {.width = 0.9 * ParentWidth,
             .height = 0.28 * ParentHeight,
             .align = {1, 0},
             .offset = {0.08, -0.06, ParentWidth},
             .depth = -4},
            IntText(entry.amount),
            BMUIConfig::GetCustomFontDataWithOutline(BMUIConfig::GetRuneRarityFontColor(rarity)));
        count->SetTextAlign(Align::Right);
    };
    New<UIWhenSeen>(cell, Delegate<void()>(this, fill));
    return cell;
}

}  // namespace Brindlemark
