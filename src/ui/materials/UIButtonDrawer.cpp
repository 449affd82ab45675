#include "ui/materials/UIButtonDrawer.h"

using Brindlemark::UIButtonDrawer;

const UIColor UIButtonDrawer::m_directionalLightColor = "#ffffe6";
const UIColor UIButtonDrawer::m_grayTopColor = "#597175";
const ColorsByDirection UIButtonDrawer::m_grayColorsByDirection{"#7c9da3", "#b2d4d9", "#84a7ad", "#596d70",
                                                                "#4c5c5e", "#485452", "#3f4b4d", "#6b807c"};

ColorsByDirection UIButtonDrawer::CreateColorsByDirection(UIColor top, UIColor bottom, UIColor light,
                                                          float angle) {
    // How much an edge has of the top's colour. The first edge points up, the others follow clockwise.
    constexpr float kTopShares[] = {0.5f, 2.0f / 3, 0.75f, 2.0f / 3, 0.5f, 1.0f / 3, 0.25f, 1.0f / 3};
    std::vector<UIColor> colors;
    for (int i = 0; i < 8; ++i) {
        const float radians = (static_cast<float>(i) * 45 - 90 - angle) * kDegreesToRadians;
        const bool isLit = std::cos(radians) >= 0;
        const float facing = (std::cos(2 * radians) + 1) / 2;
        const float lumination = isLit ? 2.25f * std::pow(facing, 2.25f) : -0.6f * std::pow(facing, 0.2f);
        const Color face = Lerp(bottom, top, kTopShares[i]);
        colors.push_back((face + light * lumination) * (1 / (1 + lumination)));
    }
    return ColorsByDirection(std::move(colors));
}
