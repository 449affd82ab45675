/*
 * Drives the chat feed's layout frame by frame without drawing anything. The tests change a list
 * of entries, hold, let go or roll the layout, and then compare where its elements stand. Heights
 * are counted from the middle of the window, so its edges are at 300 and -300, and entries run
 * from the oldest at the top to the newest at the bottom. The layout asks the fixture for sizes
 * and tells it what it hides, which gives a count of the elements in use.
 */
#include <gtest/gtest.h>

#include "meta/chat/FeedLayout.h"

namespace Brindlemark {
namespace {

using Entry = FeedLayout::Entry;
using Goal = FeedLayout::Goal;
// In seconds, so Step(60) is one second of rolling or coasting.
constexpr float kFrame = 1 / 60.0f;

/// On a screen 1,000 pixels high, whose feed is 600. Messages are 100 high with 10 between them.
class Feed : public testing::Test {
  protected:
    Feed() { m_layout.SetWindow(600, 1000); }
    void TearDown() override {
        m_entries.clear();
        m_layout.Clear();
        EndFrame();
    }

    void Say(int count = 1) {
        for (int i = 0; i < count; ++i)
            m_entries.emplace_back(New<Data::Message>());
    }
    Data::FragmentRequest* Ask() {
        auto* request = New<Data::FragmentRequest>();
        request->donationsLeft = 5;
        m_entries.emplace_back(request);
        return request;
    }
    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            m_layout.Step(m_entries, kFrame);
            m_most = std::max(m_most, m_shown);
        }
    }
    // A negative way moves the entries down and brings older ones into view; a way of 0 holds them
    // where they are.
    void Drag(float way, int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            m_layout.Hold(way);
            Step();
        }
    }
    /// Of the entry with that number; none when it isn't there.
    const FeedLayout::Element* Find(size_t index) const {
        for (const FeedLayout::Element& element : m_layout.Elements())
            if (element.entry == m_entries.at(index)) return &element;
        return nullptr;
    }
    /// Each stands below the one before, with a gap.
    void ExpectOrder() const {
        const auto& elements = m_layout.Elements();
        for (size_t i = 1; i < elements.size(); ++i)
            EXPECT_NEAR(elements[i - 1].Bottom() - elements[i].Top(), 10, 0.01) << i;
    }

    FeedLayout::Entries m_entries;
    // m_shown rises when the layout asks for a size and falls when it hides an entry; m_most is
    // the highest count seen at the end of a step. Both come before m_layout because its callbacks
    // use them.
    int m_shown = 0, m_most = 0;
    FeedLayout m_layout{[this](Entry&, const Entry*) {
                            ++m_shown;
                            return FeedLayout::Size{100, 10};
                        },
                        [this](const Entry&) { --m_shown; }};
};

TEST_F(Feed, BeginsWithTheNewestAboveTheEdge) {
    Step();
    EXPECT_TRUE(m_layout.Elements().empty());
    Say();
    Step();
    EXPECT_FLOAT_EQ(Find(0)->Bottom(), -300 + 25);
    // It can't be dragged up; down it goes to the edge.
    Drag(50);
    EXPECT_FLOAT_EQ(Find(0)->Bottom(), -300 + 25);
    // From -275 the full way would lead to -325, but the entry stops at the edge, and that still
    // counts as being at the newest.
    Drag(-50);
    EXPECT_FLOAT_EQ(Find(0)->Bottom(), -300);
    EXPECT_TRUE(m_layout.IsAtNewest());
    Say(2);
    Step();
    EXPECT_FLOAT_EQ(Find(2)->Bottom(), -300 + 25) << "new entries push the others up";
    ExpectOrder();
}

TEST_F(Feed, FollowsTheNewestUntilItIsDraggedAway) {
    Say(200);
    Step();
    Drag(-80, 5);
    EXPECT_FALSE(m_layout.IsAtNewest());
    const float place = Find(195)->middle;
    Say();
    // Held still, so the only thing that could move entry 195 is the message that has just come.
    Drag(0);
    EXPECT_FLOAT_EQ(Find(195)->middle, place);
    m_layout.RollTo(Goal::Newest);
    Step(60);
    EXPECT_TRUE(m_layout.IsAtNewest());
    EXPECT_GE(Find(200)->Bottom(), -300);
    ExpectOrder();
}

TEST_F(Feed, CoastsToTheOldestAndNeverShowsMoreThanThreeWindows) {
    for (int i = 0; i < 30; ++i) {
        Say(6);
        Ask();
    }
    Say(20);
    Step();
    // There are 230 entries, 30 times 7 and 20 more. Each round drags, lets go at the same speed
    // and coasts for 20 frames, until the oldest entry has an element.
    for (int i = 0; i < 300 && !Find(0); ++i) {
        Drag(-80, 5);
        m_layout.LetGo(-80);
        Step(20);
        ExpectOrder();
    }
    // Pulls on long after the end is reached; the oldest entry stays 10 below the upper edge.
    Drag(-80, 60);
    EXPECT_FLOAT_EQ(Find(0)->Top(), 300 - 10);
    // An entry takes 110 with its gap, so three windows of 600 hold 16, and 3 more may be cut at
    // the ends: 19.
    EXPECT_LE(m_most, 3 * 600 / 110 + 3);
    EXPECT_EQ(static_cast<size_t>(m_shown), m_layout.Elements().size());
}

TEST_F(Feed, LeadsToRequestsThatAreOutOfSight) {
    Say(10);
    Ask();
    Say(20);
    Ask();
    Say(20);
    Step();
    // The requests are entries 10 and 31 of 52. The window holds about five, so at the newest end
    // both are above it.
    EXPECT_EQ(m_layout.m_requestsAbove, 2);
    EXPECT_EQ(m_layout.m_requestsBelow, 0);
    m_layout.RollTo(Goal::PreviousRequest);
    Step(120);
    EXPECT_LT(Find(31)->Top(), 300) << "the nearest one, all of it";
    EXPECT_EQ(m_layout.m_requestsAbove, 1);
    m_layout.RollTo(Goal::PreviousRequest);
    Step(120);
    EXPECT_LT(Find(10)->Top(), 300);
    EXPECT_EQ(m_layout.m_requestsAbove, 0);
    EXPECT_EQ(m_layout.m_requestsBelow, 1);
    m_layout.RollTo(Goal::NextRequest);
    Step(120);
    EXPECT_GT(Find(31)->Bottom(), -300);
    m_layout.RollTo(Goal::NextRequest);
    // With no request left below, the roll goes to the newest entry instead, which is farther and
    // gets more frames.
    Step(300);
    EXPECT_TRUE(m_layout.IsAtNewest()) << "there is none";
    Ask();
    Step();
    EXPECT_EQ(m_layout.m_requestsBelow, 0);
    Drag(-80, 5);
    EXPECT_EQ(m_layout.m_requestsBelow, 1) << "just out of sight";
}

TEST_F(Feed, ClosesGaps) {
    Say(20);
    Step();
    const float bottom = Find(17)->Bottom();
    m_entries.erase(m_entries.begin() + 17);
    m_layout.RemoveWhatIsGone(m_entries);
    Step();
    EXPECT_FLOAT_EQ(Find(16)->Bottom(), bottom);
    // Entry 16 shrinks from 100 to 40 and keeps its bottom, so entry 15 comes down to 40 plus the
    // gap of 10 above it. This holds at once, without a step.
    m_layout.Resize(*m_entries[16], 40);
    EXPECT_FLOAT_EQ(Find(16)->Bottom(), bottom);
    EXPECT_FLOAT_EQ(Find(15)->Bottom(), bottom + 50);
    ExpectOrder();
}

TEST_F(Feed, KeepsThePlaceOfWhatStillLeaves) {
    Say(20);
    Step();
    const float bottom = Find(17)->Bottom();
    m_entries.erase(m_entries.begin() + 17);
    for (const bool hasLeft : {false, true}) {
        // While the callback says that the removed entry hasn't left, its 100 and the gap of 10
        // stay open; once it has, entry 16 comes down into its place.
        m_layout.RemoveWhatIsGone(m_entries, [=](const Entry&) { return hasLeft; });
        Step();
        EXPECT_FLOAT_EQ(Find(16)->Bottom(), bottom + (hasLeft ? 0 : 110));
    }
}

TEST_F(Feed, ShowsWhatComesBetween) {
    for (const bool isAtNewest : {true, false}) {
        Say(20);
        Step();
        if (!isAtNewest) {
            Drag(-200);
            Drag(0);
        }
        // Four entries stay below the new one. At the newest end those above it go up by 110; when
        // the feed is dragged away they stand still and those below have to give way.
        const size_t place = m_entries.size() - 4;
        const float top = Find(place - 1)->Top();
        m_entries.insert(m_entries.begin() + static_cast<ptrdiff_t>(place), New<Data::Message>());
        m_layout.RemoveWhatIsGone(m_entries);
        Step();
        EXPECT_TRUE(Find(place));
        EXPECT_EQ(m_layout.IsAtNewest(), isAtNewest);
        EXPECT_FLOAT_EQ(Find(place - 1)->Top(), top + (isAtNewest ? 110 : 0));
        ExpectOrder();
    }
}

TEST_F(Feed, GoesOnWhenAllThatItShowedIsGone) {
    Say(30);
    Step();
    m_entries.clear();
    Step();
    EXPECT_EQ(m_shown, 0);
    Say(30);
    Drag(-80, 10);
    // Leaves the first five, which are far above the view after at most 800 pixels of dragging, so
    // no element in view survives to measure from.
    m_entries.erase(m_entries.begin() + 5, m_entries.end());
    Step();
    EXPECT_TRUE(Find(4));
}

}  // namespace
}  // namespace Brindlemark
