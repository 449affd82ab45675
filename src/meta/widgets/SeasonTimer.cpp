#include "meta/widgets/SeasonTimer.h"

#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/GameConfig.h"
#include "data/Season.h"
#include "framework/TransformS.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICTextFitted;

/// The era's, light enough for dark grounds.
static FontData SeasonFont() {
    FontData font = BMUIConfig::GetEraThemedTextFontData();
    font.colors = {.color = "e9dcff", .shadow = "20120b", .outline = "20120b"};
    return font;
}

std::string SeasonName() {
    return I18n::Translate("season") + " " + std::to_string(GameManager::GetCurrentSeasonNumber());
}

UICTimerText* AddSeasonTimer(UIComponent* parent, const UIPlace& place, const FontData& font,
                             const std::string& prefix, int units) {
    const auto secondsLeft = [] { return GameConfig::m_seasonConfig->SecondsLeftToSeasonEnd(); };
    auto* timer = Add<UICTimerText>(parent, place, secondsLeft(), font, prefix, "",
                                    I18n::Translate("season_has_ended"), units);
    timer->SetTimerDelegates({nullptr, secondsLeft});
    return timer;
}

UIFixedWidthHList* AddSeasonRow(UIComponent* parent, const std::string& text) {
    const FontData font = SeasonFont();
    auto* row = New<UIFixedWidthHList>(parent);
    Add<UICTextFitted>(row, {.width = 1 * Siblings}, text, font)->SetTextAlign(Align::Right);
    Add<UIAnimatedClock>(row, {.width = 1.5 * ParentHeight});
    AddSeasonTimer(row, {.width = 1 * Siblings}, font)->SetTextAlign(Align::Left);
    return row;
}

void AddSeasonLine(UIComponent* banner) {
    const FontData font = SeasonFont();
    // On long screens the rank's badge reaches down to it.
    const UIShare left = Between(0, 0.01, 0.12);
    auto* line = Add<UICanvas>(banner, {.width = 0.97 * ParentWidth,
                                        .height = Between(0.11, 0.1, 0.09) * ParentHeight,
                                        .align = {.y = 1},
                                        .offset = {0, 1.1, OwnHeight},
                                        .depth = -2});
    line->AdjustMarginsForNotch(0.05f);
    Add<UICTextFitted>(line,
                       {.width = 0.5 * ParentWidth, .align = {.x = 0}, .offset = {left, 0, ParentWidth}},
                       I18n::Translate("current_era_name") + " - " + SeasonName(), font)
        ->SetTextAlign(Align::Left);
    AddSeasonTimer(line, {.width = 0.37 * ParentWidth, .align = {.x = 1}}, font,
                   I18n::Translate("season_ends_in") + " ")
        ->SetTextAlign(Align::Right);
}

void ShowSeasonTimer(UIComponent* explained) {
    static constexpr std::pair<int, const char*> kColors[] = {
        {6 * 3600, "#c92f00"}, {12 * 3600, "#c96b00"}, {24 * 3600, "#fff3bd"}};
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    // Towards the middle of the screen, where it leaves the other buttons at the edge to be seen.
    const double side = explained->m_TC->transform->Position().x < 0 ? 1 : -1;
    auto* tooltip = New<UICToolTipCustomizable>(
        explained,
        TooltipForm{.width = 0.28 * ScreenHeight, .offset = {0.2 * side, 0, ScreenHeight}, .seconds = 5});
    // It opens by itself, so all goes on beneath it: the first tap on the button counts.
    tooltip->CloseOnTouchElsewhere();
    tooltip->m_contentList->SetTouchableOff();
    auto* row = Add<UIFixedWidthHList>(tooltip->m_contentList.Get(), {.height = 0.14 * ParentWidth});
    Add<UIAnimatedClock>(row, {.width = 1 * Siblings});
    auto* timer = AddSeasonTimer(row, {.width = 6 * Siblings}, font);
    Add<UITextGround>(timer, {.depth = 1});  // for the red of the last hours
    timer->m_timeZeroedText = "-";
    timer->m_useCustomTextColoring = true;
    for (const auto& [limit, color] : kColors) {
        font.colors.color = color;
        timer->AddCustomFontDataTimePair({limit, font});
    }
    tooltip->Open();
}

void ShowEraTimer(UIComponent* explained) {
    New<UICToolTip>(explained, I18n::Translate("seasonal_powers_era_timer_tooltip_body"))->Open();
}

}  // namespace Brindlemark
