#include "meta/offers/OfferCarouselView.h"

#include <algorithm>
#include <cmath>

#include "framework/Main.h"
#include "framework/TransformS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

using enum RelativeTo;

constexpr double kCardWidth = 0.56, kGap = 0.015;  // of the screen

void UIOfferCarousel::Construct(State* state, const std::vector<Card>& cards, const Delegate<void()>& exit) {
    UIRootContainer::Construct(state, false, false, false, false, "Carousel");
    CreateUniqueCamera();  // the row has one, too, so none can have all touches
    auto* shade = Add<UICanvas>(this, {.depth = 10, .stopsTouches = true});
    shade->SetDrawHandler(UIDrawHandlers::Filled(Color{0.02f, 0.03f, 0.05f, 0.82f}));
    SetBackAction({this, [] {}});
    m_exit = exit;
    m_holder = Add<UICanvas>(this, {.depth = -10});
    AddExit("2c3b2f", {});
    m_shield = Add<UICanvas>(this, {.depth = -300, .stopsTouches = true});
    ShowCards(cards);
    if (m_row) {
        m_row->m_changePage = m_row->m_itemCount - 1;
        m_row->SnapInstantlyToCurrentTargetPage();
    }
    m_waits = 0.65f;
    Appear({.seconds = 0.3f});
}

void UIOfferCarousel::Unlink() {
    UIRootContainer::Unlink();
    m_exit = nullptr;
}

void UIOfferCarousel::AddExit(const char* color, const Delegate<void()>& exit) {
    constexpr double kExit = 0.085;
    if (m_exitPlace) m_exitPlace->DestroyNow();
    m_exitPlace = Add<UICanvas>(this, {.width = kExit * ScreenHeight,
                                       .height = kExit * ScreenHeight,
                                       .align = {1, 1},
                                       .offset = {-0.03, -0.03, ScreenHeight},
                                       .depth = -350});
    UIButtonDrawer::CreateExitButton(m_exitPlace.Get(), exit, color);
}

void UIOfferCarousel::Enable() {
    m_shield->DestroyNow();
    SetBackAction(m_exit);
    AddExit("46e869", m_exit);
    m_exitPlace->Update();
}

void UIOfferCarousel::ShowCards(const std::vector<Card>& cards) {
    const float position = m_row ? m_row->ScrollPosition().x : 0;
    m_places.clear();
    m_dots.clear();
    m_holder->DestroyChildren();
    UIComponent* list = nullptr;
    if (cards.size() > 1) {
        m_row = New<UIScrollableSnappingCanvas>(m_holder, "Offers", static_cast<int>(cards.size()));
        auto* row = Add<UIHorizontalList>(m_row.Get(), {.margins = {(1 - kCardWidth) / 2, 0, ScreenWidth}});
        row->SetSpacing(static_cast<float>(kGap), ScreenWidth);
        list = row;
        m_row->SetScrollPosition(position, 0);
    } else {
        list = New<UICanvas>(m_holder);
    }
    for (const Card& card : cards)
        AddCard(list, card);
    if (cards.size() > 1) AddDots();
    Update();
}

void UIOfferCarousel::AddCard(UIComponent* row, const Card& card) {
    auto* slot = Add<UICanvas>(row, {.width = kCardWidth * ScreenWidth, .height = 1 * ScreenHeight});
    auto* holder = Add<UICanvas>(slot, {.width = 1 * ParentWidth, .height = 0.5 * OwnWidth, .depth = -5});
    auto* header = Add<UICanvas>(holder, {.width = 0.8 * ParentWidth,
                                          .height = 0.12 * ParentHeight,
                                          .align = {.y = 1},
                                          .offset = {0, 1.35, OwnHeight},
                                          .depth = 5});
    auto* text = New<Corbeline::UICTextFitted>(header, card.header, BMUIConfig::GetRankUpHeaderFontData());
    card.make(holder);
    m_places.push_back({holder, text});
}

void UIOfferCarousel::AddDots() {
    auto* row = Add<UIHorizontalList>(
        m_holder.Get(), {.height = 0.026 * ScreenHeight, .align = {.y = Between(0.14, 0.07)}, .depth = -20});
    row->SetSpacing(0.012f, ScreenHeight);
    const auto circle = [](const char* color) {
        return UIDrawDelegate(nullptr, [color](UIComponent* c) {
            UIPainter painter(c);
            painter.Fill(painter.RoundedRect(c->m_actualHeight / 2, 8), color);
        });
    };
    for (size_t i = 0; i < m_places.size(); ++i) {
        auto* dot = Add<UICanvas>(row, {.width = 1 * OwnHeight, .height = 1 * ParentHeight});
        dot->SetDrawHandler(circle("00000099"));
        auto* light =
            Add<UICanvas>(dot, {.width = 0.66 * ParentWidth, .height = 0.66 * ParentHeight, .depth = -1});
        light->SetDrawHandler(circle("fbd4aa"));
        m_dots.emplace_back(light);
    }
}

/// The nearer a card is to the middle, the larger it is.
void UIOfferCarousel::Step() {
    constexpr float kSmall = 0.72f, kApproach = 0.175f, kHidden = 3;
    UIRootContainer::Step();
    if (m_waits > 0 && (m_waits -= Main::m_dt) <= 0 && m_row) m_row->m_changePage = 1 - m_row->m_itemCount;
    if (m_shield && m_waits <= 0 && (!m_row || m_row->ScrollPosition().x < 0.01f)) Enable();
    const float step = kCardWidth + kGap;
    const size_t count = m_places.size();
    const float middle = m_row ? m_row->ScrollPosition().x * static_cast<float>(count - 1) : 0;
    for (size_t i = 0; i < count; ++i) {
        Place& place = m_places[i];
        const float distance = std::min(std::abs(static_cast<float>(i) - middle) * step / 0.5f, 1.0f);
        const float wanted = std::lerp(1.0f, kSmall, distance);
        place.rise = std::lerp(place.rise, distance < 0.4f && m_waits <= 0 ? 1.0f : 0.0f, 0.14f);
        Vector3 header = place.header->m_TC->transform->LocalPosition();
        header.y = kHidden * (place.rise - 1) * place.header->m_actualHeight;
        TransformS::SetPosition(place.header->m_TC, header);
        if (std::abs(place.size - wanted) < 0.001f) continue;
        place.size = place.size == 0 ? wanted : std::lerp(place.size, wanted, kApproach);
        TransformS::SetScale(place.holder->m_TC, place.size);
        if (i < m_dots.size())
            TransformS::SetScale(m_dots[i]->m_TC,
                                 std::clamp((place.size - kSmall) / (1 - kSmall), 0.0f, 1.0f));
    }
}

}  // namespace Brindlemark
