#include "engine/Input.h"

#include <algorithm>
#include <deque>

#include "base/Numbers.h"
#include "base/Signs.h"
#include "base/Text.h"
#include "engine/Pointer.h"
#include "engine/TextEdit.h"
#include "engine/Time.h"

namespace Engine {

namespace {

constexpr int kKeyCount = static_cast<int>(Key::LeftAlt) + 1;
constexpr double kTapPause = 0.3;   // seconds between taps that count as one series
constexpr float kTapDistance = 40;  // pixels

struct FingerReport {
    TouchPhase phase;
    Vector2 position;
    float pressure;
};

struct Finger {
    Touch touch;
    bool down = false;   // as reported last
    bool shown = false;  // the game has seen it begin
    std::deque<FingerReport> waiting;
};

struct KeyReport {
    enum { Down, Up, Text, Composition, Edit } what;
    Key key = Key::Space;
    std::string text;
    TextCommand command = TextCommand::On;
    bool selects = false;
};

struct InputState {
    std::vector<Finger> fingers;
    std::vector<Touch> touches;
    Vector2 lastTap{0};
    double lastTapTime = -1;
    int taps = 0;

    std::vector<KeyReport> keyReports;
    std::array<bool, kKeyCount> held{}, wentDown{}, wentUp{};
    Vector2 wheelReport{0}, wheel{0};
    Vector2 pointer{0};
    std::string typed;
} g_input;

struct KeyboardState {
    ScreenKeyboard::Options options;
    TextEdit edit;
    bool open = false, done = false, cancelled = false;
    std::string composed;  // what is selected, while an input method still changes it
    Rect place;
} g_keyboard;

/// Stands in the text already. Within some frames the input method may hand it over again, wherever the
/// cursor is then.
struct {
    std::string text;
    int frames = 0;
} g_settled;

Finger* Find(int id) {
    for (Finger& finger : g_input.fingers) {
        if (finger.touch.finger == id) return &finger;
    }
    return nullptr;
}

void Report(int id, TouchPhase phase, Vector2 position, float pressure) {
    Finger* finger = Find(id);
    if (!finger || !finger->down) return;
    if (phase == TouchPhase::Ended || phase == TouchPhase::Canceled) finger->down = false;
    finger->waiting.push_back({phase, position, pressure});
}

int CountTap(Vector2 position) {
    const bool follows = Time::SinceStart() - g_input.lastTapTime <= kTapPause &&
                         glm::distance(position, g_input.lastTap) <= kTapDistance;
    g_input.taps = follows ? g_input.taps + 1 : 1;
    return g_input.taps;
}

/// Through how many frames a finger goes its way to a place. One that has lifted since goes on as fast as it
/// was: the last piece of its way says nothing about its speed, and none of it is left for a frame of its own
/// when it is a short one.
int FramesOnTheWay(const Finger& finger, Vector2 to, float lastStep, int framesToPicture) {
    const bool hasLifted = !finger.waiting.empty();
    if (!hasLifted || lastStep == 0) return framesToPicture;
    return std::min(framesToPicture, TruncToInt32(glm::distance(finger.touch.position, to) / lastStep));
}

/// Makes the finger's next report current; answers whether there is something to show.
bool Step(Finger& finger, int framesToPicture) {
    Touch& touch = finger.touch;
    touch.deltaTime = Time::UnscaledDelta();
    const float lastStep = glm::length(std::exchange(touch.delta, Vector2(0)));
    if (finger.waiting.empty()) {
        touch.phase = TouchPhase::Stationary;
        return finger.shown;
    }
    FingerReport report = finger.waiting.front();
    finger.waiting.pop_front();
    while (report.phase == TouchPhase::Moved && !finger.waiting.empty() &&
           finger.waiting.front().phase == TouchPhase::Moved) {
        report = finger.waiting.front();
        finger.waiting.pop_front();
    }
    if (report.phase == TouchPhase::Moved) {
        const int frames = FramesOnTheWay(finger, report.position, lastStep, framesToPicture);
        if (frames == 0) {
            report = finger.waiting.front();
            finger.waiting.pop_front();
        } else if (frames > 1) {
            finger.waiting.push_front(report);
            report.position = glm::mix(touch.position, report.position, 1.0f / static_cast<float>(frames));
        }
    }
    if (finger.shown) touch.delta = report.position - touch.position;
    const bool stood = report.phase == TouchPhase::Moved && touch.delta == Vector2(0);
    touch.phase = stood ? TouchPhase::Stationary : report.phase;
    touch.position = report.position;
    touch.pressure = report.pressure;
    if (report.phase == TouchPhase::Began) touch.tapCount = CountTap(report.position);
    if (report.phase == TouchPhase::Ended) {
        g_input.lastTap = report.position;
        g_input.lastTapTime = Time::SinceStart();
    }
    finger.shown = report.phase != TouchPhase::Ended && report.phase != TouchPhase::Canceled;
    return true;
}

void AddToKeyboard(std::string_view text) {
    const ScreenKeyboard::Options& options = g_keyboard.options;
    TextEdit& edit = g_keyboard.edit;
    const int kept = Utf16Length(edit.Text()) - Utf16Length(edit.Selected());
    std::string added;
    for (size_t position = 0; position < text.size();) {
        const std::string_view sign = NextSign(text, position);
        std::string longer = added;
        for (size_t i = 0; i < sign.size();) {
            char32_t character = NextCharacter(sign, i);
            if (character == '\t' || (character == '\n' && !options.multiline)) character = ' ';
            if (character < ' ' && character != '\n') continue;
            const bool isDigit = character >= '0' && character <= '9';
            if (isDigit || options.kind != ScreenKeyboard::Kind::NumberPad)
                AppendCharacter(longer, character);
        }
        if (options.characterLimit > 0 && kept + Utf16Length(longer) > options.characterLimit) break;
        added = std::move(longer);
    }
    if (!added.empty()) edit.Insert(added);
}

/// Shows it selected, so that what comes next takes its place.
void Compose(const std::string& text) {
    TextEdit& edit = g_keyboard.edit;
    if (!g_keyboard.composed.empty()) edit.Insert({});
    g_keyboard.composed = text;
    if (text.empty()) return;
    g_settled.text.clear();
    edit.Insert({});
    const size_t begin = edit.Cursor();
    AddToKeyboard(text);
    const size_t end = edit.Cursor();
    edit.MoveTo(begin, false);
    edit.MoveTo(end, true);
}

void Settle() {
    constexpr int kFrames = 15;
    if (g_keyboard.composed.empty()) return;
    g_settled = {std::exchange(g_keyboard.composed, {}), kFrames};
    g_keyboard.edit.MoveTo(g_keyboard.edit.SelectionEnd(), false);
}

void Obey(TextCommand command, bool selects) {
    using Move = TextEdit::Move;
    TextEdit& edit = g_keyboard.edit;
    switch (command) {
        case TextCommand::Back:
            return edit.MoveBack(Move::Character, selects);
        case TextCommand::On:
            return edit.MoveOn(Move::Character, selects);
        case TextCommand::WordBack:
            return edit.MoveBack(Move::Word, selects);
        case TextCommand::WordOn:
            return edit.MoveOn(Move::Word, selects);
        case TextCommand::ToBegin:
            return edit.MoveBack(Move::All, selects);
        case TextCommand::ToEnd:
            return edit.MoveOn(Move::All, selects);
        case TextCommand::SelectAll:
            return edit.SelectAll();
        case TextCommand::EraseOn:
            return edit.EraseOn(Move::Character);
        case TextCommand::EraseWordBack:
            return edit.EraseBack(Move::Word);
        case TextCommand::EraseWordOn:
            return edit.EraseOn(Move::Word);
        case TextCommand::Paste:
            return AddToKeyboard(Clipboard::Text());
        case TextCommand::Settle:
            return Settle();
        case TextCommand::Copy:
        case TextCommand::Cut:
            const std::string selected = edit.Selected();
            if (selected.empty() || g_keyboard.options.secure) return;
            Clipboard::SetText(selected);
            if (command == TextCommand::Cut) edit.Insert({});
    }
}

/// Answers whether the open keyboard takes the report.
bool GiveToKeyboard(const KeyReport& report) {
    if (report.what == KeyReport::Text && report.text == g_settled.text) {
        g_settled.text.clear();
        return true;
    }
    if (report.what == KeyReport::Edit) {
        if (g_keyboard.open) Obey(report.command, report.selects);
        return true;
    }
    if (!g_keyboard.open || report.what == KeyReport::Up) return false;
    if (report.what == KeyReport::Composition) {
        Compose(report.text);
    } else if (report.what == KeyReport::Text) {
        AddToKeyboard(report.text);
        g_keyboard.composed.clear();
    } else if (report.key == Key::Backspace) {
        g_keyboard.edit.EraseBack(TextEdit::Move::Character);
    } else if (report.key == Key::Enter || report.key == Key::Escape) {
        g_keyboard.open = false;
        g_keyboard.done = true;
        g_keyboard.cancelled = report.key == Key::Escape;
    } else {
        constexpr Key kLetters[] = {Key::Space, Key::A, Key::D, Key::F, Key::P, Key::Z};
        return std::ranges::find(kLetters, report.key) != std::end(kLetters);
    }
    return true;
}

void StepKeys() {
    g_input.wentDown.fill(false);
    g_input.wentUp.fill(false);
    g_input.wheel = std::exchange(g_input.wheelReport, Vector2(0));
    g_input.typed.clear();
    for (const KeyReport& report : g_input.keyReports) {
        if (GiveToKeyboard(report)) continue;
        const size_t key = static_cast<size_t>(report.key);
        if (report.what == KeyReport::Composition) continue;
        if (report.what == KeyReport::Text) {
            g_input.typed += report.text;
        } else if (report.what == KeyReport::Up) {
            g_input.wentUp[key] = g_input.held[key];
            g_input.held[key] = false;
        } else if (!g_input.held[key]) {
            g_input.held[key] = g_input.wentDown[key] = true;
        }
    }
    g_input.keyReports.clear();
    if (g_settled.frames > 0 && --g_settled.frames == 0) g_settled.text.clear();
}

}  // namespace

namespace Input {

const std::vector<Touch>& Touches() {
    return g_input.touches;
}
bool WentDown(Key key) {
    return g_input.wentDown[static_cast<size_t>(key)];
}
bool WentUp(Key key) {
    return g_input.wentUp[static_cast<size_t>(key)];
}
bool IsDown(Key key) {
    return g_input.held[static_cast<size_t>(key)] || WentDown(key);
}
float Wheel() {
    return g_input.wheel.y;
}
float WheelSideways() {
    return g_input.wheel.x;
}
const std::string& TypedText() {
    return g_input.typed;
}

void FingerDown(int id, Vector2 position, float pressure) {
    FingerLost(id);  // when the device forgot to say so
    Finger* finger = Find(id);
    if (!finger) {
        finger = &g_input.fingers.emplace_back();
        finger->touch.finger = id;
    }
    finger->down = true;
    finger->waiting.push_back({TouchPhase::Began, position, pressure});
}

void FingerMove(int finger, Vector2 position, float pressure) {
    Report(finger, TouchPhase::Moved, position, pressure);
}

void FingerUp(int finger, Vector2 position) {
    Report(finger, TouchPhase::Ended, position, 0);
}

void FingerLost(int finger) {
    if (const Finger* lost = Find(finger)) {
        const Vector2 last = lost->waiting.empty() ? lost->touch.position : lost->waiting.back().position;
        Report(finger, TouchPhase::Canceled, last, 0);
    }
}

void KeyDown(Key key) {
    g_input.keyReports.push_back({KeyReport::Down, key, {}});
}

void KeyUp(Key key) {
    g_input.keyReports.push_back({KeyReport::Up, key, {}});
}

void Type(std::string_view text) {
    g_input.keyReports.push_back({KeyReport::Text, Key::Space, std::string(text)});
}

void Compose(std::string_view text) {
    g_input.keyReports.push_back({KeyReport::Composition, Key::Space, std::string(text)});
}

void EditText(TextCommand command, bool selects) {
    g_input.keyReports.push_back({.what = KeyReport::Edit, .command = command, .selects = selects});
}

void TurnWheel(float steps, float sideways) {
    g_input.wheelReport += Vector2(sideways, steps);
}

void BeginFrame(int framesToPicture) {
    g_input.touches.clear();
    for (Finger& finger : g_input.fingers) {
        if (Step(finger, framesToPicture)) g_input.touches.push_back(finger.touch);
    }
    std::erase_if(g_input.fingers,
                  [](const Finger& finger) { return !finger.shown && finger.waiting.empty(); });
    StepKeys();
}

Vector2 Pointer() {
    return g_input.pointer;
}

void PointTo(Vector2 position) {
    g_input.pointer = position;
}

void Reset() {
    g_input = {};
    g_keyboard = {};
    g_settled = {};
}

}  // namespace Input

const TextEdit& KeyboardText() {
    return g_keyboard.edit;
}
void MoveKeyboardCursor(size_t place, bool selects) {
    g_keyboard.edit.MoveTo(place, selects);
}
void SetKeyboardPlace(const Rect& place) {
    g_keyboard.place = place;
}
const Rect& KeyboardPlace() {
    return g_keyboard.place;
}

bool ScreenKeyboard::s_hideInput = false;

void ScreenKeyboard::Open(std::string text, const Options& options) {
    g_keyboard = {options, TextEdit(std::move(text)), true};
    g_keyboard.edit.MoveOn(TextEdit::Move::All, false);
}
void ScreenKeyboard::Reopen() {
    g_keyboard.open = true;
    g_keyboard.done = g_keyboard.cancelled = false;
}
void ScreenKeyboard::Close() {
    g_keyboard.open = false;
}
bool ScreenKeyboard::IsOpen() {
    return g_keyboard.open;
}
const std::string& ScreenKeyboard::Text() {
    return g_keyboard.edit.Text();
}
void ScreenKeyboard::SetText(std::string text) {
    g_keyboard.edit.SetText(std::move(text));
}
bool ScreenKeyboard::IsDone() {
    return g_keyboard.done;
}
bool ScreenKeyboard::IsCancelled() {
    return g_keyboard.cancelled;
}

}  // namespace Engine
