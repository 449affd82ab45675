#include "meta/chat/FeedLayout.h"

#include <algorithm>

namespace Brindlemark {

/// Between the newest entry and the window's lower edge, in heights of the screen like all of these.
static constexpr float kRoomBelow = 0.025f;
/// So much of an entry has to be in the window.
static constexpr float kSeen = 0.075f;
static constexpr float kFastest = 5, kSearchSpeed = 3;

/// Asked of all entries in each frame.
static bool IsOpenRequest(const FeedLayout::Entry& entry) {
    return entry.TypeName() == Data::FragmentRequest::kTypeName &&
           static_cast<const Data::FragmentRequest&>(entry).donationsLeft > 0;
}

void FeedLayout::SetWindow(float height, float screen) {
    m_window = height;
    m_screen = screen;
}

// --- What moves it

void FeedLayout::Hold(float way) {
    m_isHeld = true;
    m_way = way;
    m_goal = Goal::None;
}

void FeedLayout::Push(float way) {
    m_push += way;
    m_goal = Goal::None;
}

void FeedLayout::RollTo(Goal goal) {
    m_goal = m_isHeld ? Goal::None : goal;
    m_passed.clear();
    for (const Element& element : m_elements)
        if (IsInView(element) && IsOpenRequest(*element.entry)) m_passed.push_back(element.entry);
}

/// Answers how far it moves in this frame.
float FeedLayout::Accelerate(float seconds) {
    constexpr float kKept = 0.9f, kWhenFound = 0.25f;
    if (m_isHeld) {
        m_speed = 0;
    } else if (m_goal == Goal::None) {
        m_speed *= kKept;
    } else {
        const float speed = m_goal == Goal::Newest ? kFastest : kSearchSpeed;
        m_speed = (m_goal == Goal::PreviousRequest ? -speed : speed) * m_screen;
        if (HasFoundRequest()) {
            m_goal = Goal::None;
            m_speed *= kWhenFound;
        }
    }
    if (seconds > 0) m_speed += m_way / seconds;
    if (!m_isHeld) m_speed = std::clamp(m_speed, -kFastest * m_screen, kFastest * m_screen);
    m_isHeld = false;
    m_way = 0;
    return m_speed * seconds + std::exchange(m_push, 0.0f);
}

/// The first one that wasn't in view before has come in all the way.
bool FeedLayout::HasFoundRequest() const {
    const auto isNew = [this](const Element& element) {
        return IsOpenRequest(*element.entry) && std::ranges::count(m_passed, element.entry) == 0;
    };
    const auto isSeen = [this](const Element& element) { return IsInView(element); };
    if (m_goal == Goal::NextRequest) {
        const auto from = std::ranges::find_if(m_elements, isSeen);
        const auto found = std::find_if(from, m_elements.end(), isNew);
        return found != m_elements.end() && found->Bottom() > -m_window / 2;
    }
    if (m_goal != Goal::PreviousRequest) return false;
    const auto from = std::find_if(m_elements.rbegin(), m_elements.rend(), isSeen);
    const auto found = std::find_if(from, m_elements.rend(), isNew);
    return found != m_elements.rend() && found->Top() < m_window / 2;
}

bool FeedLayout::IsInView(const Element& element) const {
    const float edge = m_window / 2 - kSeen * m_screen;
    return element.Bottom() < edge && element.Top() > -edge;
}

// --- A frame

static std::optional<size_t> PlaceOf(const FeedLayout::Entries& entries, const FeedLayout::Entry* entry) {
    for (size_t i = entries.size(); i-- > 0;)
        if (entries[i] == entry) return i;
    return {};
}

void FeedLayout::Step(const Entries& entries, float seconds) {
    const float way = Accelerate(seconds), top = m_window / 2;
    if (way < 0 && m_isAtNewest && !m_elements.empty() && m_elements.front().Top() >= top)
        m_isAtNewest = false;
    // Those that are listed no more may still be shown for a moment.
    std::optional<size_t> first, last;
    for (size_t i = 0; i < m_elements.size() && !first; ++i)
        first = PlaceOf(entries, m_elements[i].entry);
    for (size_t i = m_elements.size(); i-- > 0 && !last;)
        last = PlaceOf(entries, m_elements[i].entry);
    constexpr size_t kManyAtOnce = 10;
    if (!last || (m_isAtNewest && entries.size() - *last > kManyAtOnce)) {
        Clear();
        if (entries.empty()) return CountRequests(entries);
        m_roomBelow = kRoomBelow * m_screen;
        first = last = entries.size() - 1;
        Add(entries, *last, false);
    }
    m_isAtNewest ? FollowNewest(entries, *first, *last, way) : Scroll(entries, *first, *last, way);
    DropFarOnes();
    CountRequests(entries);
}

void FeedLayout::FollowNewest(const Entries& entries, size_t& first, size_t& last, float way) {
    const float room = kRoomBelow * m_screen;
    m_roomBelow = std::clamp(m_roomBelow + way, 0.0f, room);
    for (; last + 1 < entries.size(); m_roomBelow = room)
        Add(entries, ++last, false);
    StackFromBottom(m_elements.size(), m_roomBelow - m_window / 2);
    while (first > 0 && m_elements.front().Top() <= m_window / 2)
        Add(entries, --first, true);
    m_speed = 0;
    if (m_goal != Goal::PreviousRequest) m_goal = Goal::None;
}

void FeedLayout::Scroll(const Entries& entries, size_t& first, size_t& last, float way) {
    const float top = m_window / 2, bottom = -top;
    for (Element& element : m_elements)
        element.middle += way;
    while (m_elements.front().Top() <= top) {
        if (first > 0) {
            Add(entries, --first, true);
            continue;
        }
        StackFromTop(top);
        m_speed = 0;
        if (m_goal == Goal::PreviousRequest) m_goal = Goal::None;
        break;
    }
    while (m_elements.back().Bottom() > bottom) {
        if (last + 1 < entries.size()) {
            Add(entries, ++last, false);
            continue;
        }
        m_isAtNewest = true;
        m_roomBelow = std::min(m_elements.back().Bottom() - bottom, kRoomBelow * m_screen);
        StackFromBottom(m_elements.size(), bottom + m_roomBelow);
        m_speed = 0;
        m_goal = Goal::None;
        break;
    }
}

void FeedLayout::Add(const Entries& entries, size_t index, bool onTop) {
    Element added{entries[index]};
    added.size = m_show(*added.entry, index > 0 ? entries[index - 1].Get() : nullptr);
    if (onTop) {
        const Element& below = m_elements.front();
        added.middle = below.Top() + below.size.gap + added.size.height / 2;
        m_elements.insert(m_elements.begin(), added);
        return;
    }
    if (!m_elements.empty())
        added.middle = m_elements.back().Bottom() - added.size.gap - added.size.height / 2;
    m_elements.push_back(added);
}

/// Those before the index, from the last one up.
void FeedLayout::StackFromBottom(size_t from, float bottom) {
    for (size_t i = from; i-- > 0;) {
        Element& element = m_elements[i];
        element.middle = bottom + element.size.height / 2;
        bottom += element.size.height + element.size.gap;
    }
}

void FeedLayout::StackFromTop(float top) {
    for (Element& element : m_elements) {
        element.middle = top - element.size.gap - element.size.height / 2;
        top = element.Bottom();
    }
}

/// An element stays for as long as it is within a window's height beyond the edges.
void FeedLayout::DropFarOnes() {
    while (m_elements.size() > 1 && m_elements.front().Bottom() >= 1.5f * m_window) {
        m_drop(*m_elements.front().entry);
        m_elements.erase(m_elements.begin());
    }
    while (m_elements.size() > 1 && m_elements.back().Top() <= -1.5f * m_window) {
        m_drop(*m_elements.back().entry);
        m_elements.pop_back();
    }
}

void FeedLayout::CountRequests(const Entries& entries) {
    m_requestsAbove = m_requestsBelow = 0;
    const auto isSeen = [this](const Element& element) { return IsInView(element); };
    const auto highest = std::ranges::find_if(m_elements, isSeen);
    if (highest == m_elements.end()) return;
    const auto lowest = std::find_if(m_elements.rbegin(), m_elements.rend(), isSeen);
    int* count = &m_requestsAbove;
    for (const Ref<Entry>& entry : entries) {
        if (entry == highest->entry) count = nullptr;
        if (count && IsOpenRequest(*entry)) ++*count;
        if (entry == lowest->entry) count = &m_requestsBelow;
    }
}

// --- Changes

void FeedLayout::RemoveWhatIsGone(const Entries& entries, const std::function<bool(const Entry&)>& hasLeft) {
    // Mostly all are there, one after the other.
    size_t next = m_elements.empty() ? 0 : PlaceOf(entries, m_elements.back().entry).value_or(0) + 1;
    const bool isComplete = std::all_of(m_elements.rbegin(), m_elements.rend(), [&](const Element& element) {
        return next > 0 && next <= entries.size() && entries[--next] == element.entry;
    });
    if (isComplete) return;
    const std::vector<Element> elements = m_elements;
    for (const Element& element : elements)
        if (!PlaceOf(entries, element.entry) && (!hasLeft || hasLeft(*element.entry))) Remove(*element.entry);
    DropBelowGap(entries);
}

/// What was missed, or has come back, may belong between those that are shown. The next step goes on from
/// there.
void FeedLayout::DropBelowGap(const Entries& entries) {
    std::optional<size_t> above;
    for (size_t i = 0; i < m_elements.size(); ++i) {
        const std::optional<size_t> place = PlaceOf(entries, m_elements[i].entry);
        if (!place) continue;
        if (above && *place != *above + 1) {
            for (; m_elements.size() > i; m_elements.pop_back())
                m_drop(*m_elements.back().entry);
            return;
        }
        above = place;
    }
}

void FeedLayout::Remove(const Entry& entry) {
    const auto found = std::ranges::find(m_elements, &entry, [](const Element& e) { return e.entry.Get(); });
    if (found == m_elements.end()) return;
    const auto index = static_cast<size_t>(found - m_elements.begin());
    StackFromBottom(index, found->Bottom());
    m_drop(entry);
    m_elements.erase(m_elements.begin() + static_cast<ptrdiff_t>(index));
}

void FeedLayout::Resize(const Entry& entry, float height) {
    const auto found = std::ranges::find(m_elements, &entry, [](const Element& e) { return e.entry.Get(); });
    if (found == m_elements.end()) return;
    const float bottom = found->Bottom();
    found->size.height = height;
    StackFromBottom(static_cast<size_t>(found - m_elements.begin()) + 1, bottom);
}

void FeedLayout::Renew(const Entries& entries) {
    if (m_elements.empty()) return;
    const float bottom = m_elements.back().Bottom();
    for (Element& element : m_elements) {
        m_drop(*element.entry);
        const size_t index = PlaceOf(entries, element.entry).value_or(0);
        element.size = m_show(*element.entry, index > 0 ? entries[index - 1].Get() : nullptr);
    }
    StackFromBottom(m_elements.size(), bottom);
}

void FeedLayout::Clear() {
    for (const Element& element : m_elements)
        m_drop(*element.entry);
    m_elements.clear();
    m_isAtNewest = true;
    m_speed = 0;
    m_goal = Goal::None;
}

}  // namespace Brindlemark
