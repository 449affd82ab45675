/*
 * Fills a panel with what a chest gives. AddChestContents first looks at the entries: a chest that
 * holds nothing but elixirs goes to AddElixirs, which shows a grid of the kinds, and other chests
 * become a list. For the list, LinesOf matches the entries against the fixed rows of kContents and
 * adds up their amounts, and AddLine draws each result as an icon with text. Powerstone packs also
 * get the texts of AddSeason, for which the list gives up a third of the height.
 */
#include "meta/shop/ChestContents.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/Economy.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Season.h"
#include "data/Units.h"
#include "meta/collection/ItemTooltips.h"
#include "meta/shop/Plates.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/Timers.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;
using Kind = ItemKinds;

namespace {

/// A line about a chest. What is sure to be rare gets lines of its own below its kind's.
struct ContentRow {
    std::string_view category, name;
    const char *icon, *label;
    std::string_view rarity;  ///< that is certain; "" for all
};
// The order here is the order on the panel. A kind's rows must stay together, since
// AddChestContents puts a divider wherever the category changes from one line to the next.
constexpr ContentRow kContents[] = {
    {Kind::RESOURCE, Kind::RESOURCE_GOLD, "resource_gold", "gold_text", ""},
    {Kind::RESOURCE, Kind::RESOURCE_GEM, "resource_diamond", "gems_text", ""},
    {Kind::UNIT, "", "shards_icon_small_neutral", "unit_shards", ""},
    {Kind::UNIT, "", "shards_icon_small_rare", "guaranteed_rares", Kind::SILVER},
    {Kind::UNIT, "", "shards_icon_small_mythic", "guaranteed_mythics", Kind::GOLD},
    {Kind::TOME, "", "powers_icon_small_neutral", "{0}tome", ""},
    {Kind::TOME, "", "powers_icon_small_rare", "guaranteed_rares", Kind::SILVER},
    {Kind::TOME, "", "powers_icon_small_mythic", "guaranteed_mythics", Kind::GOLD},
    {Kind::ARTIFACT, "", "artifact_icon_small_neutral", "{0}artifact", ""},
    {Kind::ARTIFACT, "", "artifact_icon_small_rare", "guaranteed_rares", Kind::SILVER},
    {Kind::ARTIFACT, "", "artifact_icon_small_mythic", "guaranteed_mythics", Kind::GOLD},
    {Kind::RUNE, "", "runes_icon", "{0}rune", ""},
};

// An entry that promises nothing gives "", which no row with a rarity matches, so it counts in its
// kind's general row alone.
std::string_view CertainRarity(const Data::GachaEntryDataObject& entry) {
    return entry.IsGuaranteedRare() ? Kind::SILVER : entry.IsGuaranteedMythic() ? Kind::GOLD : "";
}

/// Units of some rarities come with a later rank. Before it, others lie in their place.
bool CanKeepPromise(const Data::GachaConfigDataObject& chest, const ContentRow& row, int rank) {
    // The check concerns unit rows with a rarity, and chests without a pool of their own. Such a
    // row stays if at least one unit of that rarity in the default pool is unlocked at this rank.
    // Otherwise LinesOf drops it, while its draws still count in the general row for units. Each
    // name in the pool must have a unit group, as the result is used without a check.
    const auto* units = Definitions::GetUnitPool(Kind::DEFAULT_GACHA_POOL);
    if (row.category != Kind::UNIT || row.rarity.empty() || !chest.customPool.empty() || !units) return true;
    return std::ranges::any_of(*units, [&](const std::string& name) {
        return Definitions::GetUnitGroup(name)->rarity == row.rarity &&
               GameManager::IsUnitUnlocked(name, rank, 0);
    });
}

// The row points into kContents, which lives as long as the program, so lines can be copied and
// returned freely.
struct Line {
    const ContentRow* row;
    double chance;
    int amount;
};

/// Draws of one kind with the same chance are one.
std::vector<Line> LinesOf(const Data::GachaConfigDataObject& chest, int rank, int count) {
    std::vector<Line> lines;
    // An entry can count in two rows, because a row without a rarity takes all draws of its kind.
    // Ten plain unit shards and two that are surely rare, all at 100%, give a line of 12 and below
    // it a line of 2.
    for (const ContentRow& row : kContents) {
        if (!CanKeepPromise(chest, row, rank)) continue;
        // Lines from here on belong to the current row. The search below starts there, or a draw
        // could be added to another row's line that happens to have the same chance.
        const size_t first = lines.size();
        for (const Data::GachaEntryDataObject* entry : chest.gachaEntries) {
            // Whole units and fragments of them share the rows for units.
            const std::string_view category =
                entry->category == Kind::UNIT_FRAGMENT ? Kind::UNIT : std::string_view(entry->category);
            if (category != row.category || (!row.name.empty() && entry->name != row.name) ||
                (!row.rarity.empty() && CertainRarity(*entry) != row.rarity))
                continue;
            // The amount depends on the rank and grows with the number of chests, but the chance
            // stays that of the single draw.
            const int amount = Economy::AmountIn(chest, *entry, rank) * count;
            const auto same =
                std::find_if(lines.begin() + static_cast<ptrdiff_t>(first), lines.end(),
                             [&](const Line& line) { return line.chance == entry->chanceToAppear; });
            // Chances are compared exactly. Draws of 5 and 10 at 100% become one line of 15, while
            // one of 5 at 20% gets a line of its own.
            if (same == lines.end()) {
                lines.push_back({&row, entry->chanceToAppear, amount});
            } else {
                same->amount += amount;
            }
        }
    }
    return lines;
}

void AddLine(UIComponent* place, const Line& line) {
    Add<UICSpriteFitted>(place, {.width = 1 * OwnHeight, .align = {.x = 0}},
                         SpriteS::GetFrame(line.row->icon));
    std::string text = IntText(line.amount) + " " + I18n::Translate(line.row->label, {line.amount});
    // A draw that is certain shows no percentage.
    if (line.chance < 100) text += " (" + I18n::Number(DoubleText(line.chance)) + "%)";
    // Gold is told by the row's name, as it has no rarity. Other rows without a rarity take the
    // bronze font.
    Add<UICTextFitted>(
        place, {.width = 0.8 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.x = 1}}, text,
        line.row->name == Kind::RESOURCE_GOLD
            ? BMUIConfig::GetGoldFontData(false)
            : BMUIConfig::GetRarityFontData(line.row->rarity.empty() ? Kind::BRONZE : line.row->rarity))
        ->SetTextAlign(Align::Left);
}

/// Between two kinds.
void DrawDivider(UIComponent* c) {
    UIPainter(c).Fill(DebugDraw::GetRect(c->m_actualWidth, c->m_actualHeight), Color{1, 0.85f, 0.65f, 0.25f});
}

/// Tomes come from those of the era.
void AddSeason(UIComponent* place) {
    // Without a season the countdown is left out, but the title and the note still appear.
    const Data::SeasonConfigDataObject* season = GameConfig::m_seasonConfig;
    const FontData white = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    Add<UICTextFitted>(place,
                       {.width = 0.9 * ParentWidth, .height = 0.1 * ParentHeight, .align = {.y = 0.97}},
                       I18n::Translate("current_era_name"), BMUIConfig::OfferTimerFontData());
    // The delegate holds its own Ref to the season, so the countdown keeps to the one it began
    // with even if m_seasonConfig is replaced meanwhile.
    if (season)
        Add<UICTimerText>(place,
                          {.width = 0.9 * ParentWidth, .height = 0.08 * ParentHeight, .align = {.y = 0.85}},
                          season->SecondsLeftToEraEnd(), white, I18n::Translate("ends_in_timer_text") + " ",
                          "", I18n::Translate("season_has_ended"))
            ->SetTimerDelegates({place, [held = Ref(season)] { return held->SecondsLeftToEraEnd(); }});
    Add<UICTextFitted>(place,
                       {.width = 0.9 * ParentWidth, .height = 0.08 * ParentHeight, .align = {.y = 0.04}},
                       I18n::Translate("powerstone_additional_info_text"), white);
}

/// All that it may be. Each can be tapped for an explanation.
void AddElixirs(UIComponent* place, int count) {
    constexpr int kPerRow = 6, kRows = 2;
    const FontData white = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    const auto text = [&](double height, double align, const std::string& line, const FontData& font) {
        Add<UICTextFitted>(
            place, {.width = 0.9 * ParentWidth, .height = height * ParentHeight, .align = {.y = align}}, line,
            font);
    };
    text(0.13, 0.97, IntText(count) + " " + I18n::Translate("random_elixirs", {count}), white);
    text(0.09, 0.79, I18n::Translate("available_elixirs"), BMUIConfig::OfferTimerFontData());
    // This is a copy of the list, so sorting and cutting it leaves the definitions as they are.
    std::vector<Artifacts::RaidConsumableMetaData*> elixirs = Definitions::GetRaidConsumables();
    std::ranges::stable_sort(elixirs, {}, &Artifacts::RaidConsumableMetaData::sortOrder);
    // The grid has room for 6 * 2 = 12 kinds. Sorting comes first, so those with the highest
    // sortOrder are the ones cut off.
    if (elixirs.size() > kPerRow * kRows) elixirs.resize(kPerRow * kRows);
    for (size_t i = 0; i < elixirs.size(); ++i) {
        // The eighth elixir, i = 7, gets column 1 and row 1, and so the alignment 1 / 5 = 0.2
        // across and 0.55 - 0.3 = 0.25 up.
        const auto column = static_cast<double>(i % kPerRow), row = static_cast<double>(i / kPerRow);
        auto* cell = Add<UICanvas>(place, {.width = 0.15 * ParentWidth,
                                           .height = 1 * OwnWidth,
                                           .align = {column / (kPerRow - 1), 0.55 - 0.3 * row},
                                           .depth = -2});
        GenericItemData elixir;
        elixir.category = Kind::ELIXIR;
        elixir.name = elixirs[i]->elixirId;
        // A cell stands for a kind that may come. How many come is said in the title.
        elixir.amount = 1;
        New<UIItemPicture>(cell, elixir);
        New<UICGenericItemTooltipHandler>(cell, elixir);
    }
    text(0.08, 0.04, I18n::Translate("elixir_shop_description"), white);
}

}  // namespace

void AddChestContents(UIComponent* place, const Data::GachaConfigDataObject& chest, int rank, int count,
                      double leastRows) {
    place->SetDrawHandler(DarkPanel(0.35f));
    // This adds up the entries of all kinds, which is right for elixirs because the sum is used
    // solely when there is nothing else.
    int elixirs = 0;
    bool hasOthers = false;
    for (const Data::GachaEntryDataObject* entry : chest.gachaEntries) {
        hasOthers |= entry->category != Kind::ELIXIR;
        elixirs += entry->amount;
    }
    // A chest without entries has no others either, but its sum is 0, so it gets an empty list
    // instead of the grid.
    if (!hasOthers && elixirs > 0) return AddElixirs(place, elixirs * count);
    const bool isOfSeason = Kind::IsPowerstonePack(&chest);
    if (isOfSeason) AddSeason(place);
    auto* list = Add<UICanvas>(place, {.width = 0.92 * ParentWidth,
                                       .height = (isOfSeason ? 0.66 : 1) * ParentHeight,
                                       .align = {.y = 0.4},
                                       .depth = -2});
    const std::vector<Line> lines = LinesOf(chest, rank, count);
    // Three lines with leastRows at 4.5 are 1 / 4.5 = 0.22 high each and start at 0.5 + 0.33 =
    // 0.83, so the block is centred. Six lines are 1 / 6 high and fill the list from 1 down to 0.
    // Powerstone packs count as at least 3 rows, whatever leastRows says.
    const double height = 1 / std::max(static_cast<double>(lines.size()), isOfSeason ? 3.0 : leastRows);
    double top = 0.5 + height * static_cast<double>(lines.size()) / 2;
    std::string_view previous;
    for (const Line& line : lines) {
        const std::string_view kind = line.row->category;
        // The exchange has to run for the first line too, so that previous is set, and therefore
        // stands before the test that spares that line a divider.
        if (std::exchange(previous, kind) != kind && &line != &lines.front())
            Add<UICanvas>(list, {.width = 0.95 * ParentWidth,
                                 .height = 0.004 * ParentHeight,
                                 .align = {.y = 0},
                                 .offset = {0, top, ParentHeight}})
                ->SetDrawHandler({nullptr, &DrawDivider});
        top -= height;
        // A row uses 0.86 of its height, with 0.07 left free below and above.
        AddLine(Add<UICanvas>(list, {.height = 0.86 * height * ParentHeight,
                                     .align = {.y = 0},
                                     .offset = {0, top + 0.07 * height, ParentHeight}}),
                line);
    }
}

}  // namespace Brindlemark
