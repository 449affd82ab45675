#pragma once

#include <functional>

#include "data/ClanChat.h"

namespace Brindlemark {

/// Where the entries of a chat stand in their window: the oldest on top. It follows the newest entry until
/// the player scrolls back, and asks for entries only as they come near the window. Heights are in pixels and
/// count upwards from the window's middle.
class FeedLayout {
  public:
    using Entry = Data::ChatEntryDataObject;
    using Entries = std::vector<Ref<Entry>>;
    struct Size {
        float height = 0;
        float gap = 0;  ///< left free above it
    };
    struct Element {
        Ref<Entry> entry;
        Size size;
        float middle = 0;

        float Top() const { return middle + size.height / 2; }
        float Bottom() const { return middle - size.height / 2; }
    };
    /// Where it rolls by itself. A touch ends that.
    enum class Goal { None, Newest, NextRequest, PreviousRequest };

    /// `show` is told which entry stands before it, or none, and `drop` which isn't near any more.
    explicit FeedLayout(std::function<Size(Entry& entry, const Entry* previous)> show = {},
                        std::function<void(const Entry& entry)> drop = {})
        : m_show(std::move(show)), m_drop(std::move(drop)) {}

    /// The window's height, and that of the screen, by which speeds and gaps are measured.
    void SetWindow(float height, float screen);
    /// Once per frame.
    void Step(const Entries& entries, float seconds);

    /// A finger is on it in this frame, and has moved it so far.
    void Hold(float way);
    /// The finger has left it.
    void LetGo(float way) { m_way = way; }
    /// By so many pixels in this frame, with a wheel or keys.
    void Push(float way);
    void RollTo(Goal goal);

    /// What stands above them closes the gap. Those that `hasLeft` denies stay for now.
    void RemoveWhatIsGone(const Entries& entries, const std::function<bool(const Entry&)>& hasLeft = {});
    /// It keeps its lower edge.
    void Resize(const Entry& entry, float height);
    /// Asks for all that is there once more, in its place.
    void Renew(const Entries& entries);
    /// The next step begins with the newest entry.
    void Clear();

    bool IsAtNewest() const { return m_isAtNewest; }
    const std::vector<Element>& Elements() const { return m_elements; }

    /// Open requests that are out of sight.
    int m_requestsAbove = 0, m_requestsBelow = 0;

  private:
    void Remove(const Entry& entry);
    void DropBelowGap(const Entries& entries);
    float Accelerate(float seconds);
    bool HasFoundRequest() const;
    bool IsInView(const Element& element) const;
    void FollowNewest(const Entries& entries, size_t& first, size_t& last, float way);
    void Scroll(const Entries& entries, size_t& first, size_t& last, float way);
    void Add(const Entries& entries, size_t index, bool onTop);
    void StackFromBottom(size_t from, float bottom);
    void StackFromTop(float top);
    void DropFarOnes();
    void CountRequests(const Entries& entries);

    std::function<Size(Entry&, const Entry*)> m_show;
    std::function<void(const Entry&)> m_drop;
    std::vector<Element> m_elements;  // from the oldest
    float m_window = 0, m_screen = 0;
    float m_speed = 0;  // upwards, to newer ones
    float m_way = 0, m_push = 0;
    bool m_isHeld = false;
    Goal m_goal = Goal::None;
    std::vector<Ref<Entry>> m_passed;  // requests that were in view when it began to roll to another one
    bool m_isAtNewest = true;
    float m_roomBelow = 0;  // the newest one
};

}  // namespace Brindlemark
