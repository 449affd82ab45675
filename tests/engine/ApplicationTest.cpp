/*
 * Checks how the program reads its options, runs its frames, treats its window and takes input,
 * without a real display. Run drives an Application whose callbacks leave letters in a string, and
 * FrameClock gets invented times. The later window tests push SDL events, let HandleEvents read
 * them, and look at what a Witness, Input or ScreenKeyboard has made of them. The event queue and
 * the input are global, so a test has to consume what it pushed and reset the input it leaves
 * behind.
 */
#include "engine/Application.h"

#include <SDL.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "Scenes.h"
#include "engine/Files.h"
#include "engine/FrameClock.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/TextEdit.h"
#include "engine/Window.h"
#include "support/TestServer.h"

namespace Engine {
namespace {

TEST(LaunchOptions, ReadsTheCommandLine) {
    const struct {
        std::vector<const char*> arguments;
        int width, height, frames, shotFrame;
        const char *shot, *error;
    } cases[] = {
        {{}, 1600, 900, 0, 0, "", ""},
        {{"--size", "800x600", "--frames", "20", "--offscreen"}, 800, 600, 20, 0, "", ""},
        {{"--shot", "a.png", "--frames", "5"}, 1600, 900, 5, 0, "a.png", ""},
        {{"--shot", "a@b.png@7"}, 1600, 900, 7, 7, "a@b.png", ""},
        {{"--shot", "me@home.png"}, 1600, 900, 0, 0, "me@home.png", ""},
        {{"--frames", "5", "--shot", "a.png@7"}, 0, 0, 0, 0, "", "--shot wants a frame after the last one"},
        {{"--size", "800"}, 0, 0, 0, 0, "", "--size needs a width and a height, such as 1600x900, not 800"},
        {{"--size", "0x600"},
         0,
         0,
         0,
         0,
         "",
         "--size needs a width and a height, such as 1600x900, not 0x600"},
        {{"--frames", "-1"}, 0, 0, 0, 0, "", "--frames needs a number from 1, not -1"},
        {{"--frames"}, 0, 0, 0, 0, "", "--frames needs a value"},
        {{"--scene", "../game"}, 0, 0, 0, 0, "", "--scene needs the name of a scene, not ../game"},
        {{"--hlep"}, 0, 0, 0, 0, "", "there is no option --hlep; --help lists them"},
        {{"--notch", "wide"}, 0, 0, 0, 0, "", "--notch needs a number of pixels, not wide"},
    };
    for (const auto& expected : cases) {
        std::vector<std::string> texts{"varnhold"};
        texts.insert(texts.end(), expected.arguments.begin(), expected.arguments.end());
        // Pointers into the texts are taken once that vector is complete, because growing it would
        // move the strings.
        std::vector<char*> arguments;
        for (std::string& text : texts)
            arguments.push_back(text.data());
        LaunchOptions options;
        EXPECT_EQ(options.Parse(static_cast<int>(arguments.size()), arguments.data()), expected.error);
        if (*expected.error) continue;
        EXPECT_EQ(options.width, expected.width);
        EXPECT_EQ(options.height, expected.height);
        EXPECT_EQ(options.frames, expected.frames);
        EXPECT_EQ(options.shotFrame, expected.shotFrame);
        EXPECT_EQ(options.shot, expected.shot);
    }
}

class Probe : public Component {
  public:
    COMPONENT(Probe)
    static inline std::string s_steps;

  private:
    void OnUpdate() override { s_steps += "u"; }
    void OnLateUpdate() override { s_steps += "l"; }
    void OnDestroyed() override { s_steps += "x"; }
};

class Root : public Application {
    void OnStart() override { SceneObject::Create()->Add<Probe>(); }
    void OnUpdate() override {
        Probe::s_steps += "U";
        EXPECT_EQ(Input::WentDown(Key::Escape), Time::Frame() == 1);
        // Destroy takes effect after the frame: the probe still gets its u and l in frame 2, and x
        // comes before the U of frame 3.
        if (Time::Frame() == 2) Scene::Roots()[0]->Destroy();
    }
    void OnLateUpdate() override { Probe::s_steps += "L "; }
    void OnQuit() override { Probe::s_steps += "Q"; }
};

TEST(Application, RunsItsFramesInOrder) {
    Time::Reset();
    Probe::s_steps.clear();
    Root root;
    LaunchOptions options;
    options.frames = 3;
    options.offScreen = true;
    LogReader log;
    // Pressed before the run begins, so the first frame has to report it as new, and the later
    // ones must not.
    Input::KeyDown(Key::Escape);
    EXPECT_EQ(Engine::Run(root, options), 0);
    EXPECT_EQ(Probe::s_steps, "UulL UulL xUL Q");
    EXPECT_FLOAT_EQ(Time::Delta(), 1.0f / 60);
}

TEST(FrameClock, LeavesOutPicturesRatherThanTime) {
    using namespace std::chrono;
    // In ten seconds 600 frames of 2 ms take 1.2 s, and the 8.8 s left hold about 293 pictures of
    // 30 ms. With 200 ms for a picture, six frames and their picture take 6 * 2 + 200 = 212 ms,
    // which gives 47 pictures and 283 frames. Those frames must still play 10 seconds, so they get
    // longer.
    const struct {
        int stepMs, pictureMs, frames, pictures;  // in 10 seconds
    } cases[] = {
        {2, 5, 600, 600},  {2, 30, 600, 294},
        {2, 70, 600, 123}, {2, 200, 283, 47},  // too slow for both: six frames for each picture
        {30, 30, 286, 47},
    };
    Time::Reset();
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.pictureMs);
        const FrameClock::Clock::time_point start{}, end = start + seconds(10);
        FrameClock clock(start);
        int frames = 0, pictures = 0;
        float played = 0;
        for (auto now = start; now < end; ++frames) {
            // No real time passes: now jumps to the moment that the clock names, unless that is
            // past, and then on by the cost of the frame.
            now = std::max(now, clock.Next(now)) + milliseconds(expected.stepMs);
            played += clock.Seconds();
            if (clock.FramesToPicture() > 1) continue;
            now += milliseconds(expected.pictureMs);
            ++pictures;
        }
        EXPECT_NEAR(frames, expected.frames, 6);
        EXPECT_NEAR(pictures, expected.pictures, 6);
        EXPECT_NEAR(played, 10, 0.3);
    }
}

TEST(Window, ShowsTheWholePictureBetweenBars) {
    ASSERT_TRUE(Graphics::OpenOffScreen(1600, 900));
    // The picture keeps 16:9. A width of 1920 allows a height of 1080, and the 120 that are left
    // make two bars of 60. At a width of 333 the height is 187, rounded down from 187.3.
    const struct {
        int width, height;
        Rect picture;
    } cases[] = {
        {1600, 900, {0, 0, 1600, 900}},
        {1920, 1200, {0, 60, 1920, 1080}},
        {1000, 450, {100, 0, 800, 450}},
        {333, 1000, {0, 406, 333, 187}},
    };
    for (const auto& expected : cases) {
        const Rect place = Graphics::PlaceInWindow(expected.width, expected.height);
        EXPECT_EQ(
            Vector4(place.x, place.y, place.width, place.height),
            Vector4(expected.picture.x, expected.picture.y, expected.picture.width, expected.picture.height));
    }
}

struct Witness : Application {
    void OnFocusChanged(bool focused) override { m_seen += focused ? "focus " : "no focus "; }
    void OnPauseChanged(bool paused) override {
        m_seen += paused ? "pause " : "resume ";
        EXPECT_EQ(SDL_IsScreenSaverEnabled(), paused ? SDL_TRUE : SDL_FALSE);
    }
    std::string m_seen;
};

TEST(Window, PausesOnlyWhileItCanNotBeSeen) {
    Window window(false);
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    ASSERT_EQ(SDL_VideoInit("dummy"), 0);  // or nobody knows whether the screen may sleep
    // Being shown while it runs changes nothing, and losing the focus does not pause. Hidden after
    // minimized gives no second pause, and one restore ends both.
    for (const int what : {SDL_WINDOWEVENT_SHOWN, SDL_WINDOWEVENT_FOCUS_GAINED, SDL_WINDOWEVENT_FOCUS_LOST,
                           SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_HIDDEN, SDL_WINDOWEVENT_RESTORED}) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = static_cast<uint8_t>(what);
        SDL_PushEvent(&event);
    }
    Witness witness;
    window.HandleEvents(witness);
    EXPECT_EQ(witness.m_seen, "focus no focus pause resume ");
}

TEST(Window, IsShutOutWhereNoDisplayAnswers) {
    constexpr const char* kNames[] = {"DISPLAY", "WAYLAND_DISPLAY", "DBUS_SESSION_BUS_ADDRESS"};
    for (const char* name : kNames)
        setenv(name, ":4999", 1);
    const Window window(true);
    for (const char* name : kNames)
        unsetenv(name);
    // Asked when the variables are gone again: what counts is what the window met while it was
    // made.
    EXPECT_TRUE(window.IsShutOut());
}

/// The desktop's own box is a program, for which one stands in that never ends by itself. Whatever runs holds
/// the pipe.
TEST(Window, EndsWithItsBoxAboutAnError) {
    const std::string folder = Files::PersistentFolder() + "/bin", shown = folder + "/shown";
    const std::string path = folder + ":" + std::getenv("PATH");
    Files::MakeFolder(folder);
    // The newline that echo writes makes the file larger than 0, the sign that the box is open.
    // With exec the sleep takes over the process of the shell, so ending the box leaves no child
    // behind that holds the pipe.
    ASSERT_TRUE(Files::Write(folder + "/zenity", "#!/bin/sh\necho > " + shown + "\nexec sleep 60\n"));
    std::filesystem::permissions(folder + "/zenity", std::filesystem::perms::owner_all);
    for (const bool isToldBefore : {false, true}) {
        Files::Delete(shown);
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t game = fork();
        if (game == 0) {
            setenv("PATH", path.c_str(), 1);
            setenv("WAYLAND_DISPLAY", "none", 1);
            unsetenv("DISPLAY");
            const Window window(false);
            // The child has to survive this signal, and ShowError has to return without a box, so
            // that the normal exit below is reached.
            if (isToldBefore) raise(SIGTERM);
            Window::ShowError("There is no game.");
            // Leaves out the exit handlers and unwritten buffers that the child has copied from
            // the test program.
            _exit(0);
        }
        // Leaves the writing end to the child and its box. Once both are gone, poll reports the
        // hang-up, which needs no flag in events.
        close(ends[1]);
        if (!isToldBefore) {
            EXPECT_TRUE(WaitUntil([&] { return Files::Size(shown) > 0; }));
            kill(game, SIGTERM);
        }
        pollfd running{ends[0], 0, 0};
        EXPECT_EQ(poll(&running, 1, 10'000), 1) << "it or its box is still there";
        EXPECT_EQ(Files::Size(shown) > 0, !isToldBefore);
        close(ends[0]);
        // Makes sure that waitpid returns. A child that has already ended keeps its status, so
        // this doesn't hide a SIGTERM.
        kill(game, SIGKILL);
        int how = 0;
        waitpid(game, &how, 0);
        EXPECT_EQ(WIFSIGNALED(how) && WTERMSIG(how) == SIGTERM, !isToldBefore) << "some boxes wait on";
    }
}

/// On some systems nobody hears of their end.
TEST(Window, ForgetsFingersThatAreDownWhileTheMouseIsClicked) {
    Window window(false);
    Witness witness;
    // Gives each event a frame of its own. The events are zeroed and so share one finger: the
    // motion after the click belongs to the finger that was forgotten, and must not bring it back.
    const auto happens = [&](uint32_t type) {
        SDL_Event event{};
        event.type = type;
        SDL_PushEvent(&event);
        window.HandleEvents(witness);
        Input::BeginFrame();
        return Input::Touches().size();
    };
    EXPECT_EQ(happens(SDL_FINGERDOWN), 1u);
    happens(SDL_MOUSEBUTTONDOWN);
    happens(SDL_MOUSEBUTTONUP);
    EXPECT_EQ(happens(SDL_FINGERMOTION), 0u);
    EXPECT_EQ(happens(SDL_FINGERUP), 0u);
    EXPECT_EQ(happens(SDL_FINGERDOWN), 1u);
    Input::Reset();
}

/// Types into an open text by events of the system.
class Typing : public testing::Test {
  protected:
    void SetUp() override { Open(""); }
    void TearDown() override { Input::Reset(); }

    void Open(const char* text) {
        ScreenKeyboard::Open(text, {});
        Frame();
    }
    void Frame() {
        Witness witness;
        m_window.HandleEvents(witness);
        Input::BeginFrame(1);
    }
    /// What a key writes comes right behind it.
    static void Press(SDL_Keycode key, SDL_Scancode place, const char* written = nullptr, uint16_t held = 0) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym = {.scancode = place, .sym = key, .mod = held, .unused = 0};
        SDL_PushEvent(&event);
        if (written) Write(written);
    }
    static void Write(const char* text) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        // SDL has 32 bytes for this text, its end included, and strcpy doesn't check, so keep it
        // short.
        std::strcpy(event.text.text, text);
        SDL_PushEvent(&event);
    }
    static void Compose(const char* text) {
        SDL_Event event{};
        event.type = SDL_TEXTEDITING;
        std::strcpy(event.edit.text, text);
        SDL_PushEvent(&event);
    }

    Window m_window{false};
};

TEST_F(Typing, ShortcutsAreWhereTheirLettersAre) {
    constexpr SDL_Keycode kRussianA = 0x444, kRussianS = 0x44b;
    // A Latin letter counts by its key, wherever it lies: a on the place of Q selects everything,
    // q on the place of A nothing. The Russian keys count by their place. What a key writes while
    // Ctrl is held is not taken into the text.
    const struct {
        SDL_Keycode key;
        SDL_Scancode place;
        const char *written, *selected;
    } cases[] = {
        {SDLK_a, SDL_SCANCODE_Q, nullptr, "фыв"},  // on French keyboards
        {SDLK_q, SDL_SCANCODE_A, nullptr, ""},    {kRussianA, SDL_SCANCODE_A, "ф", "фыв"},
        {kRussianS, SDL_SCANCODE_S, "ы", ""},     {SDLK_1, SDL_SCANCODE_1, "1", ""},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.key);
        Open("фыв");
        Press(expected.key, expected.place, expected.written, KMOD_LCTRL);
        Frame();
        EXPECT_EQ(ScreenKeyboard::Text(), "фыв");
        EXPECT_EQ(KeyboardText().Selected(), expected.selected);
    }
    // Ctrl is held again, yet this text is taken. Unlike in the table, an empty composition comes
    // before it and the key itself writes nothing.
    Press(SDLK_LCTRL, SDL_SCANCODE_LCTRL, nullptr, KMOD_LCTRL);
    Compose("");
    Write("한");  // by an input method, which the key has ended
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "фыв한");
}

/// The input method hands the syllable over some time after the click.
TEST_F(Typing, SyllablesStayWhereTheyWereWhenAClickEndsThem) {
    Write("가");
    Compose("나");
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "가나");
    SDL_Event click{};
    click.type = SDL_MOUSEBUTTONDOWN;
    click.button.button = SDL_BUTTON_LEFT;
    SDL_PushEvent(&click);
    Frame();
    // The cursor goes to the front before the input method has delivered. The syllable still lands
    // behind 가, where it was composed, while the next composition begins at the cursor, which
    // gives 다 and then 가나.
    MoveKeyboardCursor(0, false);
    Compose("");
    Write("나");
    Compose("다");
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "다가나");
    // Takes the place of the composed 다 and leaves the cursor behind it, where the next syllable
    // follows.
    Write("다");
    Write("나");
    Frame();
    EXPECT_EQ(ScreenKeyboard::Text(), "다나가나");
}

TEST_F(Typing, OnlyAnOpenTextNeedsAnInputMethod) {
    EXPECT_TRUE(SDL_IsTextInputActive());
    ScreenKeyboard::Close();
    Frame();
    EXPECT_FALSE(SDL_IsTextInputActive());
}

}  // namespace
}  // namespace Engine
