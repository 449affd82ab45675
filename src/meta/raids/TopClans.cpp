#include "meta/raids/TopClans.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/raids/RaidLooks.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICBundledFittedTexture, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;

void UITopClans::Construct(UIComponent* parent, const std::vector<Ref<Data::GRBTopClan>>& clans) {
    UICButton::Construct(parent, ACTION);
    SetMargins(0);
    UIButtonDrawer::DrawButton(this, ButtonColorScheme::Toffee, ButtonBevelSize::Small);
    Add<UICSpriteFitted>(this, {.width = 0.9 * OwnHeight, .align = {.x = 0.03}, .depth = -3},
                         SpriteS::GetFrame("side_tab_icon_clan_off"));
    Add<UICTextFitted>(
        this, {.width = 0.24 * ParentWidth, .height = 0.34 * ParentHeight, .align = {0, 0}, .depth = -5},
        I18n::Translate("leading clan"), RaidPictureFont());
    for (int place = 1; const Ref<Data::GRBTopClan>& clan : clans)
        AddClan(place++, *clan);
    // The raid's view is made anew now and then, so the first one doesn't fade in.
    if (!m_rows.empty()) m_rows.front()->SetOpacity(1);
    StayAWhile();
}

void UITopClans::AddClan(int place, const Data::GRBTopClan& clan) {
    auto* row = Add<UICanvas>(
        this, {.width = 0.72 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 0.9}, .depth = -3});
    Add<UICTextFitted>(row, {.width = 0.12 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.x = 0}},
                       IntText(place) + ".", RaidPictureFont());
    Add<UICBundledFittedTexture>(row, {.width = 0.16 * ParentWidth, .align = {.x = 0.16}}, clan.bannerID);
    auto* name = Add<UICTextFitted>(
        row, {.width = 0.68 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.x = 1}},
        ClansStateUI::GetClanNameAndTagFormatted(clan.name, clan.clanTag), RaidPictureFont());
    name->SetTextAlign(Align::Left);
    row->SetOpacity(0);
    m_rows.emplace_back(row);
}

void UITopClans::StayAWhile() {
    constexpr double kSeconds = 6;
    if (m_rows.size() > 1) TimerS::CallLater(m_entity, "Next clan", kSeconds, {this, &UITopClans::ShowNext});
}

void UITopClans::ShowNext() {
    const auto move = [this](float to, float opacity) {
        UICanvas* row = m_rows[m_shown];
        row->Slide({.to = {0, to * row->GetActualHeight()}, .seconds = 0.2f});
        row->FadeTo({.to = opacity, .seconds = 0.2f});
    };
    move(-1, 0);
    m_shown = (m_shown + 1) % m_rows.size();
    move(0, 1);
    StayAWhile();
}

}  // namespace Brindlemark
