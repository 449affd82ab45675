#include "meta/offers/OfferCarouselView.h"

#include <cmath>

#include "framework/Main.h"
#include "framework/TransformS.h"
#include "ui/core/LayerCamera.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"

namespace Brindlemark {

using enum RelativeTo;

void UIOfferCarousel::Construct(State* state, const std::vector<Card>& cards, const Delegate<void()>& exit) {
    UIRootContainer::Construct(state, false, false, false, false, "Carousel");
    CreateUniqueCamera();  // the row has one, too, so none can have all touches
    auto* shade = Add<UICanvas>(this, {.depth = 10, .stopsTouches = true});
    shade->SetDrawHandler(UIDrawHandlers::Filled(Color{0.02f, 0.03f, 0.05f, 0.82f}));
    SetBackAction({this, [] {}});
    FreezeBackground();
    m_exit = exit;
    m_holder = Add<UICanvas>(this, {.depth = -10});
    ShowCards(cards);
    m_row->m_changePage = m_row->m_itemCount - 1;
    m_row->SnapInstantlyToCurrentTargetPage();
    m_dragSpeed = m_row->m_maxScrollInertialX;
    m_row->m_maxScrollInertialX = std::min(
        m_dragSpeed, 0.025f * static_cast<float>(UIManager::ScreenWidth));  // slow enough to see each
    constexpr float kGrow = 1.25f, kRest = 0.35f;
    m_waits = cards.size() > 1 ? kGrow + kRest : kGrow;
    Appear({.seconds = 0.3f});
    for (const Header& header : m_headers)
        header.card->ScaleTo({.from = 0.5f, .seconds = kGrow, .style = TweenStyle::CubicInOut});
}

/// The row covers the screen and has a camera of its own since its first layout: what is to be touched lies
/// in front of it. Until the row has slid by, that keeps touches from the cards.
void UIOfferCarousel::AddFront() {
    constexpr double kExit = 0.085;
    if (m_front) m_front->DestroyNow();
    const bool isOpen = m_canLeave && !m_isHeld;
    m_front = Add<UICanvas>(this, {.depth = -300, .stopsTouches = !m_canLeave});
    auto* corner = Add<UICanvas>(m_front.Get(), {.width = kExit * ScreenHeight,
                                                 .height = kExit * ScreenHeight,
                                                 .align = {1, 1},
                                                 .offset = {-0.03, -0.03, ScreenHeight},
                                                 .depth = -50});
    UIButtonDrawer::CreateExitButton(corner, isOpen ? Delegate<void()>(m_exit) : nullptr,
                                     isOpen ? "46e869" : "2c3b2f");
    GiveOwnCamera(m_front, "In front of the row");
    m_front->Update();
}

void UIOfferCarousel::EnableButtons() {
    m_canLeave = true;
    m_row->m_maxScrollInertialX = m_dragSpeed;
    SetBackAction(m_exit);
    AddFront();
}

void UIOfferCarousel::HoldExit() {
    m_isHeld = true;
    AddFront();
}

void UIOfferCarousel::ShowCards(const std::vector<Card>& cards) {
    m_isHeld = false;
    const float position = m_row ? m_row->ScrollPosition().x : 0;
    m_headers.clear();
    m_dots.clear();
    m_holder->DestroyChildren();
    // Their buttons end above the dots.
    const float width =
        UIManager::ScaleValueByAspectRatioTwoReferencePoints({1.7778f, 2.1111f}, {0.56f, 0.48f});
    m_row = New<UICarousel>(
        m_holder, UICarousel::Form{.count = static_cast<int>(cards.size()), .width = width, .gap = 0.015});
    m_row->SetScrollPosition(position, 0);
    for (const Card& card : cards)
        AddCard(card);
    if (cards.size() > 1) AddDots();
    Update();
    AddFront();
}

void UIOfferCarousel::AddCard(const Card& card) {
    auto* holder =
        Add<UICanvas>(m_row->AddPlace(), {.width = 1 * ParentWidth, .height = 0.5 * OwnWidth, .depth = -5});
    auto* header = Add<UICanvas>(holder, {.width = 0.8 * ParentWidth,
                                          .height = 0.12 * ParentHeight,
                                          .align = {.y = 1},
                                          .offset = {0, 1.35, OwnHeight},
                                          .depth = 5});
    auto* text = New<Corbeline::UICTextFitted>(header, card.header, BMUIConfig::GetRankUpHeaderFontData());
    card.make(holder);
    m_headers.push_back({text, holder});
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
    for (size_t i = 0; i < m_headers.size(); ++i) {
        auto* dot = Add<UICanvas>(row, {.width = 1 * OwnHeight, .height = 1 * ParentHeight});
        dot->SetDrawHandler(circle("00000099"));
        auto* light =
            Add<UICanvas>(dot, {.width = 0.66 * ParentWidth, .height = 0.66 * ParentHeight, .depth = -1});
        light->SetDrawHandler(circle("fbd4aa"));
        m_dots.emplace_back(light);
    }
}

/// The header of the card in the middle comes out from behind it.
void UIOfferCarousel::Step() {
    constexpr float kNear = 0.6f, kApproach = 0.14f, kHidden = 3;
    UIRootContainer::Step();
    if (m_waits > 0 && (m_waits -= Main::m_dt) <= 0) m_row->m_changePage = 1 - m_row->m_itemCount;
    if (!m_canLeave && m_waits <= 0 && m_row->ScrollPosition().x < 0.01f) EnableButtons();
    for (size_t i = 0; i < m_headers.size(); ++i) {
        Header& header = m_headers[i];
        const float nearness = m_row->Nearness(static_cast<int>(i));
        header.rise = std::lerp(header.rise, nearness > kNear && m_waits <= 0 ? 1.0f : 0.0f, kApproach);
        Vector3 place = header.text->m_TC->transform->LocalPosition();
        place.y = kHidden * (header.rise - 1) * header.text->m_actualHeight;
        TransformS::SetPosition(header.text->m_TC, place);
        if (i < m_dots.size()) TransformS::SetScale(m_dots[i]->m_TC, nearness);
    }
}

}  // namespace Brindlemark
