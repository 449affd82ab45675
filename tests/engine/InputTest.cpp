/*
 * Feeds the input layer reports of fingers, keys, wheel and typed text, and checks what the game
 * sees frame by frame. Reports wait until Frame advances the clock by 0.1 s and calls
 * Input::BeginFrame, so a test reports first, steps a frame and then asks. While the screen
 * keyboard is open, typed text and editing go to it instead of the game, and its tests read the
 * result from ScreenKeyboard::Text().
 */
#include "engine/Input.h"
#include "engine/TextEdit.h"

#include "Scenes.h"

namespace Engine {
namespace {

/// What the game sees in the next frame, as "finger phase x,y" for each touch.
std::string Frame(int framesToPicture = 1) {
    // The phase serves as an index here, so the order must match the enumerators behind
    // touch.phase.
    static constexpr const char* kPhases[] = {"Began", "Moved", "Stationary", "Ended", "Canceled"};
    Time::Advance(0.1f);
    Input::BeginFrame(framesToPicture);
    std::string text;
    for (const Touch& touch : Input::Touches()) {
        if (!text.empty()) text += "; ";
        text += std::to_string(touch.finger) + " " + kPhases[static_cast<int>(touch.phase)] + " " +
                std::to_string(static_cast<int>(touch.position.x)) + "," +
                std::to_string(static_cast<int>(touch.position.y));
    }
    return text;
}

using InputTest = SceneTest;

TEST_F(InputTest, EachFingerShowsOnePhaseAFrame) {
    Input::FingerDown(0, {10, 20});
    Input::FingerDown(4, {50, 50});
    EXPECT_EQ(Frame(), "0 Began 10,20; 4 Began 50,50");
    Input::FingerMove(0, {11, 20});
    // Two moves before one frame show as one, at the last place. The delta counts from the frame
    // before: 14 - 10 and 25 - 20.
    Input::FingerMove(0, {14, 25});
    EXPECT_EQ(Frame(), "0 Moved 14,25; 4 Stationary 50,50");
    EXPECT_EQ(Input::Touches()[0].delta, Vector2(4, 5));
    Input::FingerLost(4);
    Input::FingerMove(0, {15, 25});
    Input::FingerUp(0, {16, 25});
    EXPECT_EQ(Frame(), "0 Ended 16,25; 4 Canceled 50,50");
    EXPECT_EQ(Frame(), "");
}

TEST_F(InputTest, FingersMoveEvenlyThroughFramesWithoutAPicture) {
    Input::FingerDown(0, {0, 0});
    Frame();
    Input::FingerMove(0, {0, 10});
    Input::FingerMove(0, {0, 40});
    // The way left is divided by the frames up to the next picture, this one included: 40 / 4 =
    // 10, then 30 / 3 = 10. The move to 60 then leaves 40 for two frames, so 20 each.
    EXPECT_EQ(Frame(4), "0 Moved 0,10");
    EXPECT_EQ(Frame(3), "0 Moved 0,20");
    Input::FingerMove(0, {0, 60});
    EXPECT_EQ(Frame(2), "0 Moved 0,40");
    EXPECT_EQ(Frame(1), "0 Moved 0,60");
}

TEST_F(InputTest, FingersKeepTheirSpeedUntilTheyLift) {
    // The finger goes 10 in the frame before its last move. The 3 more to 23 are less than such a
    // step and join the end; the 15 more to 35 get a frame of their own first. With four frames to
    // the picture, the 25 to 45 take two steps, not four slower ones.
    const struct {
        float end;
        int framesToPicture;
        const char* frames;
    } cases[] = {
        {23, 1, "0 Ended 0,23, "},  // no slow frame at the end
        {35, 1, "0 Moved 0,35, 0 Ended 0,35, "},
        {23, 4, "0 Ended 0,23, "},
        {45, 4, "0 Moved 0,32, 0 Moved 0,45, 0 Ended 0,45, "},
    };
    for (const auto& [end, framesToPicture, frames] : cases) {
        Input::FingerDown(0, {0, 10});
        Frame();
        Input::FingerMove(0, {0, 20});
        Frame();
        Input::FingerMove(0, {0, end});
        Input::FingerUp(0, {0, end});
        std::string seen;
        for (std::string frame = Frame(framesToPicture); !frame.empty(); frame = Frame(framesToPicture))
            seen += frame + ", ";
        EXPECT_EQ(seen, frames);
    }
}

TEST_F(InputTest, QuickTapsBetweenTwoFramesAreAllSeen) {
    // Both taps are reported before a frame. As a finger shows one phase a frame, they take four
    // frames, and the second still counts as tap 2.
    for (int i = 0; i < 2; ++i) {
        Input::FingerDown(0, {10, 20});
        Input::FingerUp(0, {10, 20});
    }
    EXPECT_EQ(Frame(), "0 Began 10,20");
    EXPECT_EQ(Frame(), "0 Ended 10,20");
    EXPECT_EQ(Frame(), "0 Began 10,20");
    EXPECT_EQ(Input::Touches()[0].tapCount, 2);
    EXPECT_EQ(Frame(), "0 Ended 10,20");
    EXPECT_EQ(Frame(), "");
}

TEST_F(InputTest, CountsTapsThatFollowInTimeAndPlace) {
    const auto tap = [](Vector2 place) {
        Input::FingerDown(0, place);
        Frame();
        const int count = Input::Touches()[0].tapCount;
        Input::FingerUp(0, place);
        Frame();
        return count;
    };
    EXPECT_EQ(tap({10, 10}), 1);
    EXPECT_EQ(tap({12, 10}), 2);
    EXPECT_EQ(tap({200, 10}), 1);
    // Taps in a row begin 0.2 s apart; these five frames make it 0.7 s, which is too long even at
    // the same place.
    for (int i = 0; i < 5; ++i)
        Frame();
    EXPECT_EQ(tap({200, 10}), 1);
}

TEST_F(InputTest, StrayReportsDoNothing) {
    Input::FingerMove(0, {1, 1});
    Input::FingerUp(0, {1, 1});
    EXPECT_EQ(Frame(), "");
    Input::FingerDown(0, {1, 1});
    Frame();
    // The finger is already down, so its old touch has to end first. That takes a frame of its
    // own: Canceled at the old place, then Began at the new one.
    Input::FingerDown(0, {2, 2});
    EXPECT_EQ(Frame(), "0 Canceled 1,1");
    EXPECT_EQ(Frame(), "0 Began 2,2");
}

TEST_F(InputTest, KeysGoDownInOneFrame) {
    Input::KeyDown(Key::Left);
    Frame();
    EXPECT_TRUE(Input::WentDown(Key::Left) && Input::IsDown(Key::Left));
    Input::KeyDown(Key::Left);  // repeats
    Input::KeyDown(Key::Escape);
    // Pressed and released before the frame, the key still counts as down for this one frame, so a
    // short press is not missed.
    Input::KeyUp(Key::Escape);
    Input::Type("ä");
    Frame();
    EXPECT_TRUE(!Input::WentDown(Key::Left) && Input::IsDown(Key::Left));
    EXPECT_TRUE(Input::WentDown(Key::Escape) && Input::IsDown(Key::Escape));
    EXPECT_EQ(Input::TypedText(), "ä");
    Frame();
    EXPECT_FALSE(Input::IsDown(Key::Escape));
    EXPECT_EQ(Input::TypedText(), "");

    Input::KeyUp(Key::Left);
    Input::KeyUp(Key::Right);
    Frame();
    EXPECT_TRUE(Input::WentUp(Key::Left) && !Input::WentUp(Key::Right));
    Frame();
    EXPECT_FALSE(Input::WentUp(Key::Left));
}

TEST_F(InputTest, TheWheelsTurnsAddUpInAFrame) {
    Input::TurnWheel(1);
    Input::TurnWheel(-3, 2);
    Frame();
    EXPECT_EQ(Input::Wheel(), -2);
    Frame();
    EXPECT_EQ(Input::Wheel(), 0);
}

TEST_F(InputTest, TheScreenKeyboardTakesWhatIsTyped) {
    ScreenKeyboard::Options options;
    options.characterLimit = 5;
    ScreenKeyboard::Open("Jö", options);
    // Reports keep their order: "Jö" becomes "Jörg", without the line end, and three backspaces
    // leave "J".
    Input::Type("rg\r");
    Input::KeyDown(Key::Backspace);
    Input::KeyDown(Key::Backspace);
    Input::KeyDown(Key::Backspace);
    // "Jan " takes four of the five. The face would make six, and the "!" behind it is dropped as
    // well, although it alone would fit.
    Input::Type("an 😀!");  // the face counts two
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "Jan ");
    EXPECT_TRUE(ScreenKeyboard::IsOpen() && !ScreenKeyboard::IsDone());
    EXPECT_EQ(Input::TypedText(), "");

    Input::KeyDown(Key::Escape);
    Frame();
    EXPECT_FALSE(Input::WentDown(Key::Escape)) << "it only closes the keyboard";
    EXPECT_TRUE(!ScreenKeyboard::IsOpen() && ScreenKeyboard::IsDone() && ScreenKeyboard::IsCancelled());

    ScreenKeyboard::Reopen();
    EXPECT_TRUE(ScreenKeyboard::IsOpen() && !ScreenKeyboard::IsDone());
    Input::KeyDown(Key::Enter);
    // Enter has closed the keyboard before this text, so it already goes to the game within the
    // same frame.
    Input::Type("later");
    Frame();
    EXPECT_TRUE(ScreenKeyboard::IsDone() && !ScreenKeyboard::IsCancelled());
    EXPECT_EQ(ScreenKeyboard::Text(), "Jan ");
    EXPECT_EQ(Input::TypedText(), "later");
}

TEST_F(InputTest, TextsAreEditedAsOnEveryDesktop) {
    using enum TextCommand;
    struct Step {
        // Both constructors convert implicitly, so a case can list texts and commands side by
        // side. A step with a text types it; otherwise its command counts.
        Step(const char* text) : text(text) {}
        Step(TextCommand command, bool selects = false) : command(command), selects(selects) {}
        const char* text = nullptr;
        TextCommand command = On;
        bool selects = false;
    };
    const Step selectBack(Back, true);
    // The cursor starts at the end of "Jörgen", and typing replaces a selection. Under the limit
    // of 10, four characters of "12345" fit beside the six letters, but ten digits fit once all is
    // selected. EraseWordOn takes the space behind the word too, so "Jörgen a b" becomes "a b".
    const struct {
        std::vector<Step> steps;
        const char *text, *selected;
    } cases[] = {
        {{Back, Back, "1"}, "Jörg1en", ""},
        {{ToBegin, "1", ToEnd, "2"}, "1Jörgen2", ""},
        {{ToBegin, On, EraseOn}, "Jrgen", ""},
        {{Step(ToBegin, true)}, "Jörgen", "Jörgen"},
        {{selectBack, selectBack, EraseOn}, "Jörg", ""},
        {{SelectAll, "1"}, "1", ""},
        {{SelectAll, Back, "1"}, "1Jörgen", ""},
        {{selectBack, selectBack, Copy, ToBegin, Paste}, "enJörgen", ""},
        {{selectBack, selectBack, Cut, ToBegin, Paste}, "enJörg", ""},
        {{" ab", WordBack, "1"}, "Jörgen 1ab", ""},
        {{" a b", EraseWordBack}, "Jörgen a ", ""},
        {{" a b", ToBegin, EraseWordOn}, "a b", ""},
        {{ToBegin, "12345"}, "1234Jörgen", ""},
        {{SelectAll, "1234567890123"}, "1234567890", ""},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.text);
        ScreenKeyboard::Options options;
        options.characterLimit = 10;
        ScreenKeyboard::Open("Jörgen", options);
        for (const Step& step : expected.steps)
            step.text ? Input::Type(step.text) : Input::EditText(step.command, step.selects);
        Frame();
        EXPECT_EQ(ScreenKeyboard::Text(), expected.text);
        EXPECT_EQ(KeyboardText().Selected(), expected.selected);
    }
}

TEST_F(InputTest, AnEmojiIsOneSignHoweverManyCharactersItHas) {
    const auto edit = [](const std::string& text, std::initializer_list<TextCommand> commands) {
        ScreenKeyboard::Open(text, {});
        for (const TextCommand command : commands)
            Input::EditText(command);
        Input::Type("|");
        Frame();
        return ScreenKeyboard::Text();
    };
    const auto eraseBack = [](const std::string& text) {
        ScreenKeyboard::Open(text, {});
        Input::KeyDown(Key::Backspace);
        Frame();
        return ScreenKeyboard::Text();
    };
    using enum TextCommand;
    // The neighbour is a flag because flags are pairs of characters of one sort: behind two flags,
    // erasing must take one pair, not a single character or all four. The "a" shows that plain
    // letters act alike.
    for (const std::string sign : {"🇰🇷", "👍🏽", "👩\u200D👩\u200D👧", "❤\uFE0F", "1\uFE0F\u20E3",
                                   "🏴\U000E0067\U000E0062\U000E007F", "한", "a"}) {
        EXPECT_EQ(eraseBack("Go" + sign), "Go");
        EXPECT_EQ(eraseBack("🇩🇪" + sign), "🇩🇪");
        EXPECT_EQ(edit(sign + "🇩🇪", {ToBegin, EraseOn}), "|🇩🇪");
        EXPECT_EQ(edit(sign + "🇩🇪", {Back}), sign + "|🇩🇪");
        EXPECT_EQ(edit("🇩🇪" + sign, {ToBegin, On}), "🇩🇪|" + sign);
    }
    EXPECT_EQ(eraseBack("क्\u200Dष"), "क्\u200D") << "letters are taken back one by one";
    EXPECT_EQ(eraseBack("a🏽"), "a");
    EXPECT_EQ(eraseBack("🇩🇪🇰"), "🇩🇪");

    ScreenKeyboard::Options options;
    options.characterLimit = 5;
    ScreenKeyboard::Open("Go", options);
    // With "Go" that would be six of five. Half of the flag would fit, but a sign goes in whole or
    // not at all.
    Input::Type("🇰🇷");  // it counts four
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "Go");
}

TEST_F(InputTest, SeveralPastedLinesStayApart) {
    ScreenKeyboard::Open("", {});
    Clipboard::SetText("Ada\r\nBo");
    Input::EditText(TextCommand::Paste);
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "Ada Bo");
}

TEST_F(InputTest, SyllablesShowWhileTheyAreComposed) {
    ScreenKeyboard::Open("가나", {});
    Input::Compose("");  // as at any time
    Input::EditText(TextCommand::SelectAll);
    Input::Compose("");
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "가나");
    Input::EditText(TextCommand::ToEnd);
    for (const char* text : {"ㅎ", "하", "한"}) {
        Input::Compose(text);
        Frame();
        EXPECT_EQ(ScreenKeyboard::Text(), "가나" + std::string(text));
    }
    // The typed syllable takes the place of the composed one instead of following it. After that,
    // a composition that is given up leaves no trace.
    Input::Type("한");
    Input::Compose("");
    Input::Compose("ㄱ");
    Input::Compose("");
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "가나한");
}

}  // namespace
}  // namespace Engine
