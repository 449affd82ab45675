#include "meta/shop/Plates.h"

#include <algorithm>

#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using Kind = ItemKinds;

const PlateLook PlateLook::Grey{"8d8d88", "4d4d4a", "d5d5cf", "6b6b66"};
const PlateLook PlateLook::Wagon{"cf5a76", "6d1f3d"};
const PlateLook PlateLook::Paper{"fdf0cf", "dcc08c", "c58748", "6e4630"};

namespace {

struct Row {
    std::string_view category, name, rarity;
    PlateLook look;
};
/// The first one that fits. What a row leaves out fits all.
constexpr Row kPlates[] = {
    {Kind::RESOURCE, Kind::RESOURCE_GOLD, "", {"dd9a3c", "7e4413"}},
    {Kind::RESOURCE, Kind::RESOURCE_GEM, "", {"5b9fb8", "1f4a63"}},
    {Kind::RESOURCE, Kind::RESOURCE_ETERNITE, "", {"4b8f9f", "1c3f55"}},
    {Kind::RESOURCE, Kind::RESOURCE_BONUSRP, "", {"8e78cc", "3f2f73"}},
    {Kind::RESOURCE, Kind::RESOURCE_AUTOROLLS, "", {"7f9a5c", "37502a"}},
    {Kind::RESOURCE, "", "", {"b0703f", "55301c"}},
    {Kind::GACHA, "", "", {"9a6a9e", "432a55"}},
    {Kind::DAILY_GACHA, "", "", {"9a6a9e", "432a55"}},
    {"", "", Kind::GOLD, {"b074ea", "53248c"}},
    {"", "", Kind::SILVER, {"5fa2dd", "214d7c", "f4f6f2", "7d8288"}},
    {"", "", "", {"bb8049", "5f3b26", "f3cf9a", "8a5226"}},
};

void Draw(UIComponent* c, const PlateLook& look, float footer) {
    const float size = UIManager::ScreenShortestSize();
    const float radius = 0.016f * size, edge = 0.0055f * size;
    UIPainter painter(c);
    const Points outline = painter.RoundedRect(radius, 5);
    painter.Fill(outline, VerticalGradient{look.bottom, look.top});
    const float width = c->m_actualWidth - 2 * edge, height = c->m_actualHeight - 2 * edge;
    // Light on the upper half, and a ground for the price.
    painter.Fill(DebugDraw::GetRect(width, 0.5f * height, {0, 0.25f * height}),
                 VerticalGradient{"ffffff00", "ffffff2e"}, {.depth = -0.1f});
    if (footer > 0)
        painter.Fill(DebugDraw::GetRect(width, footer * height, {0, (footer - 1) / 2 * height}),
                     VerticalGradient{"20120bb0", "20120b8c"}, {.depth = -0.1f});
    painter.Stroke(outline, VerticalGradient{look.edgeBottom, look.edgeTop}, edge, {.depth = -0.2f});
    painter.Stroke(outline, "38211a", {0.0025f * size, GeometryGenerator::Position::Outside},
                   {.depth = -0.2f});
}

}  // namespace

const PlateLook& PlateLook::Of(const GenericItemData& item) {
    const auto fits = [](std::string_view wanted, std::string_view value) {
        return wanted.empty() || wanted == value;
    };
    return std::ranges::find_if(kPlates,
                                [&](const Row& row) {
                                    return fits(row.category, item.category) && fits(row.name, item.name) &&
                                           fits(row.rarity, item.rarity);
                                })
        ->look;
}

UIDrawDelegate DrawPlate(const PlateLook& look, float footer) {
    return {nullptr, [look, footer](UIComponent* c) { Draw(c, look, footer); }};
}

UIDrawDelegate DarkPanel(float alpha) {
    return {nullptr, [alpha](UIComponent* c) {
                UIPainter painter(c);
                painter.Fill(painter.RoundedRect(0.012f * UIManager::ScreenShortestSize(), 4),
                             Color{0.086f, 0.086f, 0.086f, alpha});
            }};
}

}  // namespace Brindlemark
