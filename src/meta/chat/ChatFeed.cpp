/*
 * Shows clan chat entries as a scrolling list in which FeedLayout decides which entries have a
 * component and where it stands. The layout calls Make and Drop to have an entry built or removed,
 * and m_elements maps entries to their components. Keys, touches and the wheel don't move
 * components themselves; they reach the layout through Push, Hold and LetGo. Step brings heights
 * and removals up to date, steps the layout and then places the components from its result, so
 * that order matters. The jump buttons stand outside the feed and take their state from the layout
 * last.
 */
#include "meta/chat/ChatFeed.h"

#include <cmath>

#include "base/Numbers.h"
#include "content/SoundManager.h"
#include "engine/Input.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "meta/chat/ChatEntries.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/chat/FragmentRequestCard.h"
#include "ui/core/LayerCamera.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;
using Goal = FeedLayout::Goal;

void ChatFeed::Construct(UIComponent* parent, ClanChatStateSubMenu* tab) {
    UIScrollableCanvas::Construct(parent, "Chat feed");
    m_tab = tab;
    m_layout = FeedLayout([this](auto& entry, const auto* previous) { return Make(entry, previous); },
                          [this](const auto& entry) { Drop(entry); });
    // A child of the feed's parent and not of the feed, so the jumps stay in place while the
    // entries move.
    m_front = New<UICanvas>(m_parent.Get());
    AddJump(m_toNewest, true, false, Goal::Newest);
    AddJump(m_toNextRequest, false, false, Goal::NextRequest);
    AddJump(m_toPreviousRequest, false, true, Goal::PreviousRequest);
}

// --- Entries

FeedLayout::Size ChatFeed::Make(FeedLayout::Entry& entry, const FeedLayout::Entry* previous) {
    const ChatElement element = AddChatEntry(this, m_tab, &entry, previous);
    // The height is read right after, so the new component has to be laid out first. The gap comes
    // as a share of the screen: 0.02 on a screen 1000 high gives 20.
    element.root->Update();
    m_elements[&entry] = element.root;
    const auto screen = static_cast<float>(UIManager::ScreenHeight);
    return {element.root->GetActualHeight(), element.gap * screen};
}

void ChatFeed::Drop(const FeedLayout::Entry& entry) {
    const auto found = m_elements.find(&entry);
    if (found == m_elements.end()) return;
    if (found->second) found->second->DestroyNow();
    // Struck out even if the component was already gone, because the key is a bare pointer that
    // must not outlive its entry.
    m_elements.erase(found);
}

UIComponent* ChatFeed::Find(const FeedLayout::Entry* entry) const {
    const auto found = m_elements.find(entry);
    return found == m_elements.end() ? nullptr : found->second.Get();
}

void ChatFeed::ShowNewest() {
    if (!m_layout.IsAtNewest()) m_layout.Clear();
}

void ChatFeed::Step() {
    UIScrollableCanvas::Step();
    // Until the first layout the height is 0 and there is no window to fill. The jumps aren't
    // stepped then either, so they keep their starting size of -1.
    if (!m_tab || m_actualHeight <= 0) return;
    const float seconds = Main::GetDeltaTime();
    constexpr float kKeySpeed = 1000;
    // Scaled by the frame's time, so the speed doesn't hang on the frame rate: 0.02 s makes a push
    // of 20. With both keys held the pushes cancel out.
    for (const auto& [key, side] : {std::pair(Engine::Key::Up, -1.0f), std::pair(Engine::Key::Down, 1.0f)})
        if (Engine::Input::IsDown(key)) m_layout.Push(side * kKeySpeed * seconds);
    m_layout.SetWindow(m_actualHeight, static_cast<float>(UIManager::ScreenHeight));
    const FeedLayout::Entries& entries = m_tab->Chat().GetEntries();
    // Comes before the layout's step, which then works with current heights. Components are placed
    // only after that step, since it may make or drop some.
    StepElements();
    m_layout.Step(entries, seconds);
    for (const FeedLayout::Element& element : m_layout.Elements())
        if (UIComponent* shown = Find(element.entry)) shown->StandAway({0, element.middle});
    StepJump(m_toNewest, m_layout.IsAtNewest() ? 0 : 1);
    StepJump(m_toNextRequest, m_layout.m_requestsBelow);
    StepJump(m_toPreviousRequest, m_layout.m_requestsAbove);
}

/// Some change their height, and what isn't listed any more goes.
void ChatFeed::StepElements() {
    const ClanChat& chat = m_tab->Chat();
    const FeedLayout::Entries& entries = chat.GetEntries();
    // Made anew, a held button would be let go, and a message that is being reported would vanish.
    const bool isInUse = !Engine::Input::Touches().empty() || TouchAreaS::HasOverrideCameraFilter();
    // While something is held, the && stops before the exchange, so the old count stays and the
    // change is still noticed later. With 3 remembered and 5 known, the exchange gives back 3 and
    // the entries are renewed; in the next frame it is 5 against 5.
    if (!isInUse && std::exchange(m_peopleKnown, chat.m_peopleKnown) != chat.m_peopleKnown)
        m_layout.Renew(entries);
    // True lets the entry go. A request card that hasn't left yet holds it back and is asked again
    // in a later frame.
    m_layout.RemoveWhatIsGone(entries, [this](const FeedLayout::Entry& entry) {
        auto* card = dynamic_cast<ChatFragmentRequestUI*>(Find(&entry));
        return !card || card->HasLeft();
    });
    // Goes by index and fetches the element anew on each turn, so no iterator is held across
    // Resize.
    for (size_t i = 0; i < m_layout.Elements().size(); ++i) {
        const FeedLayout::Element& element = m_layout.Elements()[i];
        const UIComponent* shown = Find(element.entry);
        if (shown && shown->GetActualHeight() != element.size.height)
            m_layout.Resize(*element.entry, shown->GetActualHeight());
    }
}

// --- Touches

void ChatFeed::TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                            const TouchList& touches) {
    using enum TouchAreaPhase;
    UICanvas::TouchHandler(touchArea, phase, isSecondary, touches);
    if (IsRetired() || touches.empty()) return;
    StopScrollInertia();
    QLTouch* touch = touches.front();
    if (phase == RollIn && isSecondary && !touch->m_lockedSecondary)
        TouchAreaS::LockSecondaryTouchArea(touch);
    // From the start of a drag to its end the children can't be hit, so dragging across a button
    // doesn't press it.
    if (phase == DragStart) PreventChildrenHit(true);
    if (phase == DragEnd) PreventChildrenHit(false);
    // Movement from before the touch was on the feed doesn't count, or the entries would jump as
    // it arrives.
    const float way = phase == Began || phase == RollIn ? 0 : touch->m_deltaPosition.y;
    const bool hasLeft = phase == DragEnd || phase == ReleaseIn || phase == ReleaseOut;
    hasLeft ? m_layout.LetGo(way) : m_layout.Hold(way);
}

/// Only the mouse wheel asks for it, after which it coasts as all lists do.
void ChatFeed::Scroll() {
    constexpr float kRest = 0.1f;
    // The inertia shrinks with each call until it is within kRest: at a fall-off of 0.9, 0.11
    // becomes 0.099 and nothing is pushed any more. The sign is turned, so positive inertia goes
    // the way of the Up key.
    m_scrollInertia.y *= m_scrollFallOff;
    m_allowScroll = std::abs(m_scrollInertia.y) > kRest;
    if (m_allowScroll) m_layout.Push(-m_scrollInertia.y);
}

// --- Ways to what is out of sight

/// Beside the feed, where they cover nobody. On a tablet there is little room.
void ChatFeed::AddJump(Jump& jump, bool isRight, bool isAbove, Goal goal) {
    const double side = isRight ? 1 : -1;
    jump.base =
        Add<UICanvas>(m_front.Get(), {.width = Between(0.06, 0.075, 0.075) * ScreenHeight,
                                      .height = 1 * OwnWidth,
                                      .align = {isRight ? 1.0f : 0.0f, isAbove ? 1.0f : 0.0f},
                                      .offset = {Between(0.45 * side, 1.15 * side, 1.15 * side) * OwnWidth,
                                                 (isAbove ? -0.01 : 0.12) * ParentHeight},
                                      .depth = -40});
    auto* button =
        Add<UICButton>(jump.base, {.margins = 0, .stopsTouches = true}, Delegate<void()>(this, [this, goal] {
                           // Otherwise a wheel that is still coasting would go on pushing against
                           // the roll.
                           StopScrollInertia();
                           m_layout.RollTo(goal);
                           if (goal != Goal::Newest) SoundManager::PlayUISound("/UIButtonSmall");
                       }));
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::White, ButtonBevelSize::Small,
                               ButtonEdgeSize::Small);
    const bool isForRequests = goal != Goal::Newest;
    auto* icon = Add<UICSpriteFitted>(
        button, {.width = 0.75 * ParentWidth, .height = 0.75 * ParentHeight, .depth = -2},
        SpriteS::GetFrame(isForRequests ? "shards_icon_small_neutral" : "next_dialogue"));
    // Leaves jump.count empty for the newest one, which is how StepJump knows that there is no
    // number to write.
    if (!isForRequests) {
        TransformS::SetRotation(icon->m_TC, Vector3(0, 0, -90));
        return;
    }
    // The "0" agrees with the starting value of Jump::shown, so the first count above zero
    // replaces it.
    jump.count = Add<UICTextFitted>(
        button, {.width = 0.6 * ParentWidth, .height = 0.55 * ParentHeight, .align = {1, 0}, .depth = -4},
        "0", BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void ChatFeed::BringJumpsForward() {
    GiveOwnCamera(m_front, "In front of the feed");
}

void ChatFeed::StepJump(Jump& jump, int count) {
    constexpr float kPerSecond = 27.5f, kAlmost = 0.01f;
    const float target = count > 0 ? 1.0f : 0.0f;
    // A count of 0 isn't written: going from 2 to 0, the button still says 2 while it shrinks.
    if (jump.count && count > 0 && std::exchange(jump.shown, count) != count)
        jump.count->SetText(IntText(count));
    if (jump.size == target || !jump.base->m_TC) return;
    // Covers a share of the remaining way: at 60 frames a second about 0.46, so the size goes 0,
    // 0.46, 0.71. A frame of 0.1 s would give 2.75, which the clamp cuts to 1 so that it can't
    // overshoot.
    const float way = std::clamp(kPerSecond * Main::GetDeltaTime(), 0.0f, 1.0f);
    // The starting size of -1 takes the target at once, so nothing grows or shrinks in the first
    // step.
    jump.size = jump.size < 0 ? target : jump.size + way * (target - jump.size);
    // Easing alone only comes near the target; this makes them equal, so that the early return
    // above can end the work.
    if (std::abs(jump.size - target) < kAlmost) jump.size = target;
    TransformS::SetScale(jump.base->m_TC, Vector3(1, std::max(jump.size, kAlmost), 1));
    jump.size > 0 ? jump.base->Show() : static_cast<void>(jump.base->Hide());
}

}  // namespace Brindlemark
