#include "meta/widgets/EventLooks.h"

#include "base/Numbers.h"
#include "common/BmState.h"
#include "content/I18n.h"
#include "data/Events.h"
#include "data/Player.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/ModeBanners.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/ScreenOf.h"
#include "meta/widgets/Timers.h"
#include "ui/Screen.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICBundledFittedTexture, Corbeline::UICTextFitted;

UICanvas* AddModeBanner(UIComponent* parent, const UIPlace& place, const ModeRow& mode) {
    auto* banner = Add<UICanvas>(parent, place);
    AddRibbon(banner, mode.ribbon);
    Add<UICTextFitted>(banner,
                       {.width = 0.75 * ParentWidth,
                        .height = 0.56 * ParentHeight,
                        .offset = {0, 0.08, ParentHeight},
                        .depth = -3},
                       I18n::Translate(mode.title), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    return banner;
}

std::string NameOfEvent(const ModeRow& mode) {
    const Data::EventDataObject* event = EventConfigDataLoader::GetEventConfigData(mode.Kind());
    const std::string name = I18n::Translate("event_" + std::string(mode.event) + "_name");
    return event ? name + " #" + IntText(event->identifier + 1) : name;
}

int PlayerRankOn(const UIComponent& view) {
    const Ref<BmState> screen = ScreenOf(view);
    return screen ? screen->m_playerData->rank : 0;
}

// --- The countdown

void UIEventCountdown::Construct(UIComponent* parent, const std::string& key, const Counted& counted) {
    UICanvas::Construct(parent, false, "Countdown");
    SetDrawHandler(+[](UIComponent* c) {
        UIPainter painter(c);
        painter.Fill(painter.RoundedRect(0.25f * c->GetActualHeight(), 8), "00000080");
    });
    const double label = key.empty() ? 0 : 0.48;
    if (!key.empty()) {
        FontData font = BMUIConfig::GetDefaultWhiteFontData();
        font.colors.color = "b3a277";
        Add<UICTextFitted>(this,
                           {.width = 0.9 * label * ParentWidth,
                            .height = 0.72 * ParentHeight,
                            .align = {.x = 0.02},
                            .depth = -2},
                           I18n::Translate(key), font)
            ->SetTextAlign(Align::Right);
    }
    // The time begins beside the clock, which is as large as the plate is high.
    auto* time = Add<UICanvas>(
        this,
        {.width = (1 - label) * ParentWidth, .margins = {1.4, 0.2, 0, 0, OwnHeight}, .align = {.x = 1}});
    Add<UIAnimatedClock>(time,
                         {.width = 1.3 * ParentHeight,
                          .height = 1.3 * ParentHeight,
                          .align = {.x = 0},
                          .depth = -3,
                          .ignoreParentMargins = true},
                         counted.isUrgent);
    auto* text = Add<UICTimerText>(time, {.height = 0.78 * ParentHeight, .depth = -2}, counted.secondsLeft(),
                                   BMUIConfig::GetDefaultWhiteFontData());
    text->SetTextAlign(Align::Left);
    text->SetTimerDelegates(counted.secondsLeft, counted.finished);
}

// --- The header

void UIEventHeader::Construct(UIComponent* parent, const ModeRow& mode, bool hasBegun) {
    UICanvas::Construct(parent, false, "Event header");
    AddRibbon(this, mode.ribbon);
    UIPlace middle{
        .width = 0.56 * ParentWidth, .height = 0.5 * ParentHeight, .offset = {0, 0.08, ParentHeight}};
    if (!hasBegun) return AddTitle(middle, I18n::Translate("next_event"), "fcfae6");
    middle.offset = {0, 0.01, ParentHeight};
    AddTitle(middle, NameOfEvent(mode), "fcfae6");
    m_portrait = Add<UICanvas>(
        this, {.width = 1 * ParentHeight, .align = {.x = 0}, .offset = {0.15, 0.15, OwnHeight}, .depth = -3});
    Add<UICBundledFittedTexture>(m_portrait.Get(), {.height = 1.5 * ParentWidth, .align = {.y = 0}},
                                 "event_" + std::string(mode.event) + "_portrait");
    const UIPlace above{.width = 0.56 * ParentWidth,
                        .height = 0.22 * ParentHeight,
                        .align = {.y = 1},
                        .offset = {0, -0.15, OwnHeight}};
    mode.mode == GameMode::HUNT ? AddTitle(above, I18n::Translate("hunt_event"), "f4a79a")
                                : AddTitle(above, I18n::Translate("event_skirmish_title"), "f6ae41");
}

void UIEventHeader::AddTitle(const UIPlace& place, const std::string& text, const char* color) {
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = color;
    Add<UICTextFitted>(this, place, text, font)->Place({.depth = -4});
}

UIFramedPopup* ShowEventInfo(State* state, GameMode mode, const Delegate<void(UIComponent*)>& addMore) {
    constexpr int kPerGroup = 2;
    const ModeRow& look = ModeRow::Of(mode);
    const std::string event(look.event);
    const bool isRaid = mode == GameMode::GRB;
    const int count = isRaid ? 5 : 6;
    auto* popup =
        New<UIFramedPopup>(state, PopupSize::PAPER, I18n::Translate(isRaid ? "grb_info_title" : look.title));
    auto* sheet = Add<UICanvas>(popup->m_content, {.margins = {0.05, 0.05, 0.05, 0.05}});
    Add<Corbeline::UICBundledFittedTexture>(
        sheet, {.width = 0.18 * ParentWidth, .align = {0, 1}, .depth = -3}, "event_" + event + "_portrait");
    auto* list =
        Add<UIFixedHeightVList>(sheet, {.width = 0.78 * ParentWidth, .align = {.x = 1}, .depth = -3});
    static_cast<UIList*>(list)->SetSpacing(0.015f, ParentHeight);
    for (int i = 1; i <= count; ++i) {
        auto* text = Add<Corbeline::UICTextbox>(
            list, {.height = 1 * Siblings},
            I18n::Translate(event + (isRaid ? "_info_" : "_event_info_") + IntText(i)),
            popup->m_material->GetBodyFontData(), Align::Left);
        text->SetFontColors({.color = "38211a"});
        text->SetMinMaxFontSize(0.01f, 0.034f, ScreenHeight);
        if (i % kPerGroup == 0 && i < count)
            Add<UIPaperDivider>(Add<UICanvas>(list, {.height = 0.02 * ParentHeight}), {});
    }
    if (addMore) addMore(Add<UICanvas>(list, {.height = 2 * Siblings}));
    popup->Open();
    return popup;
}

}  // namespace Brindlemark
