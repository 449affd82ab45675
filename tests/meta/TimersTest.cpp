/*
 * Checks how spans of time are put into words and when countdowns and clocks act. Plain inputs go
 * through the formatting functions first. A live timer is then stepped while the test changes the
 * seconds it reads, so its text and its one call at the end can be followed through restarts and
 * jumps.
 */
#include "meta/Widgets.h"
#include "meta/widgets/Timers.h"

using namespace Brindlemark;

namespace {

using TimersTest = WidgetsTest;

}  // namespace

TEST_F(TimersTest, TimesShowTheirLargestUnits) {
    // The units are counted from the largest one that isn't zero, and an empty one inside still
    // uses up a place: 3605 seconds with two units cover hours and minutes and give "1h ", while
    // three reach the "5s ".
    const struct {
        int seconds, units;
        const char* text;
    } cases[] = {{90061, 1, "1d "},   {90061, 2, "1d 1h "}, {90061, 3, "1d 1h 1m "}, {86400, 3, "1d "},
                 {3605, 3, "1h 5s "}, {3605, 2, "1h "},     {3660, 2, "1h 1m "},     {119, 2, "1m 59s "},
                 {120, 2, "2m 0s "},  {120, 1, "2m "},      {59, 9, "59s "},         {0, 2, "0s "},
                 {-5, 2, "over"}};
    for (const auto& [seconds, units, text] : cases) {
        const TimeValues values = TimeValues::FromSeconds(seconds);
        EXPECT_EQ(UICTimerText::GetTimeString(values, {values, units}, "", "", "over"), text)
            << seconds << " " << units;
    }
    const FontData style = BMUIConfig::GetDefaultWhiteFontData();
    // Whole units are rounded down, so 7199 seconds are still 1 hour. The no-break space keeps
    // number and unit on one line.
    for (const auto& [seconds, text] : {std::pair{59, "0\u00a0minutes"},
                                        {60, "1\u00a0minute"},
                                        {3599, "59\u00a0minutes"},
                                        {7199, "1\u00a0hour"},
                                        {7200, "2\u00a0hours"}})
        EXPECT_EQ(New<UICTimeText>(nullptr, seconds, style)->Text(), text);
}

TEST_F(TimersTest, CountdownsTellOnceThatTheyAreOver) {
    const Ref<Notes> notes = New<Notes>();
    int left = 3;
    auto* timer = New<UICTimerText>(nullptr, left, BMUIConfig::GetDefaultWhiteFontData(), "in ", "!", "now");
    EXPECT_EQ(timer->Text(), "in 3s !");
    // The timer reads left through the first delegate, so assigning to the variable is enough to
    // move its time.
    timer->SetTimerDelegates({notes, [&left] { return left; }},
                             {notes, [notes = notes.Get()] { notes->Add("over"); }});
    // Steps with 2, 1, 0, -1 and -2 left: three of them are at or past the end, yet "over" may be
    // noted once.
    for (left = 2; left > -3; --left)
        Step();
    EXPECT_EQ(timer->Text(), "now");
    EXPECT_EQ(notes->Take(), "over");
    // More time starts the countdown again, and its end is then told a second time.
    left = 100;
    Step();
    EXPECT_EQ(timer->Text(), "in 1m 40s !");
    left = 0;
    Step(2);
    EXPECT_EQ(notes->Take(), "over");
    left = 12 * TimeValues::SECONDS_IN_DAY;  // without hours, minutes or seconds to show
    Step();
    EXPECT_EQ(timer->Text(), "in 12d !");
    left = -1;  // the device has slept
    Step();
    EXPECT_EQ(timer->Text(), "now");
}

TEST_F(TimersTest, ClocksTickWithTheServersSeconds) {
    // The tick starts 0.05 seconds before a whole second: at 7.4 that is 0.6 - 0.05 = 0.55 away.
    // At 7.97 this moment has passed, so the wait is for the next one, 1.03 - 0.05 = 0.98.
    for (const auto& [now, delay] : {std::pair{7.4, 0.55f}, {7.97, 0.98f}, {8.0, 0.95f}})
        EXPECT_NEAR(UIAnimatedClock::GetTickDelay(now), delay, 0.001) << now;
}
