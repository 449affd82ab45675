#pragma once

#include <array>
#include <concepts>
#include <span>
#include <string_view>

#include "native/Vectors.h"

class TouchAreaC;
class UIComponent;

namespace Brindlemark {

enum class FtueSteps;

/// What a lesson points at, as it is in this frame: a component, or something on the field. Empty while it
/// isn't there.
struct LessonTarget {
    LessonTarget() = default;
    LessonTarget(UIComponent* component) : component(component) {}
    /// A circle on the field, in units of the world, and what takes touches there. With radius 0 it is no
    /// place for a group.
    LessonTarget(const TouchAreaC* field, Vector2 place, float radius)
        : field(field), place(place), radius(radius) {}
    explicit operator bool() const { return component || field; }

    UIComponent* component = nullptr;
    const TouchAreaC* field = nullptr;
    Vector2 place{0};
    float radius = 0;
    /// Set where another group is as good: then touches may begin anywhere on the field.
    const TouchAreaC* wholeField = nullptr;
};

/// A function that a row asks, with the name that it gives along, if there is one. It is asked in each frame,
/// so it looks things up and changes nothing.
template <class Answer>
struct LessonQuestion {
    Answer (*plain)() = nullptr;
    Answer (*named)(std::string_view) = nullptr;
    std::string_view name = {};

    constexpr LessonQuestion() = default;
    template <std::convertible_to<Answer (*)()> T>
    constexpr LessonQuestion(T question) : plain(question) {}
    constexpr LessonQuestion(Answer (*question)(std::string_view), std::string_view name)
        : named(question), name(name) {}
    constexpr explicit operator bool() const { return plain || named; }
    Answer operator()() const { return named ? named(name) : plain(); }
};

using LessonControl = LessonQuestion<LessonTarget>;
using LessonCondition = LessonQuestion<bool>;

/// A line of a lesson. Lessons are constants and look at the game, not at their own progress: of the rows
/// between one Until and the next, the last one shows whose control can be touched now. So a lesson begins in
/// the lobby as well as in an open editor, and goes on sensibly when the player closed something.
struct LessonRow {
    enum class Kind { Say, Light, Do, Tap, Drag, Flick, Popup, Gift, Until };
    Kind kind;
    /// What Say says; header, text, picture and button of a Popup.
    std::array<const char*, 4> texts = {};
    /// What is pointed at, and where a Drag leads; what a Light leaves bright.
    std::array<LessonControl, 3> controls = {};
    LessonCondition isSo = {};
    void (*action)() = nullptr;
    float seconds = 0;
    float pulse = 0;
    float after = 0;
    const char* metric = nullptr;
    bool isRepeated = false;
    bool isHeldBack = false;
    bool isTinted = false;

    /// Reports the step of the funnel: for a Tap and a Popup when it was touched, for others when it shows.
    constexpr LessonRow Tells(const char* name) const {
        LessonRow row = *this;
        row.metric = name;
        return row;
    }
    /// It does a part of the work each time, and can be touched again at once.
    constexpr LessonRow Repeatedly() const {
        LessonRow row = *this;
        row.isRepeated = true;
        return row;
    }
    /// The control itself does nothing: the touch only goes on with the lesson.
    constexpr LessonRow WithoutEffect() const {
        LessonRow row = *this;
        row.isHeldBack = true;
        return row;
    }
    /// The card of a unit that can be recruited has a colour of its own meanwhile.
    constexpr LessonRow Tinted() const {
        LessonRow row = *this;
        row.isTinted = true;
        return row;
    }
    /// For what leads out: before that players have so many seconds to read, and can touch everything.
    constexpr LessonRow After(float time) const {
        LessonRow row = *this;
        row.after = time;
        return row;
    }
    /// A ring flashes around what a Light leaves bright, that many times as high.
    constexpr LessonRow Pulses(float size) const {
        LessonRow row = *this;
        row.pulse = size;
        return row;
    }
};

/// The skull says the texts, one bubble after the other, once: before the first row below is shown, even if
/// that isn't the next one. Of several only the nearest speaks. The last ones speak at the end.
constexpr LessonRow Say(const char* text, const char* second = nullptr, const char* third = nullptr,
                        const char* fourth = nullptr) {
    return {.kind = LessonRow::Kind::Say, .texts = {text, second, third, fourth}};
}

/// What the next bubbles speak of stays bright above the dark. That is said before anything below is done,
/// and several of them in a row without a break.
constexpr LessonRow Light(LessonControl control, LessonControl second = {}, LessonControl third = {}) {
    return {.kind = LessonRow::Kind::Light, .controls = {control, second, third}};
}

/// What the lesson itself does, once, when it gets there. It goes on after that many seconds.
constexpr LessonRow Do(void (*action)(), float seconds = 0) {
    return {.kind = LessonRow::Kind::Do, .action = action, .seconds = seconds};
}

/// Only this can be touched, and does what it always does.
constexpr LessonRow Tap(LessonControl control) {
    return {.kind = LessonRow::Kind::Tap, .controls = {control}};
}
constexpr LessonRow Tap(LessonTarget (*control)(std::string_view), std::string_view name) {
    return Tap({control, name});
}

/// From one thing to the other. With a number the hand shows it that many seconds at most.
constexpr LessonRow Drag(LessonControl from, LessonControl to, float seconds = 0) {
    return {.kind = LessonRow::Kind::Drag, .controls = {from, to}, .seconds = seconds};
}
constexpr LessonRow Drag(LessonTarget (*from)(std::string_view), std::string_view name, LessonControl to,
                         float seconds = 0) {
    return Drag({from, name}, to, seconds);
}

/// Into battle, which then finishes the step. Everything can be touched meanwhile.
constexpr LessonRow Flick() {
    return {.kind = LessonRow::Kind::Flick};
}

/// All but the picture are keys of texts. The action is that of the button, which also closes the popup.
constexpr LessonRow Popup(const char* header, const char* text, const char* picture,
                          const char* button = "ftue_popup_button_ok", void (*action)() = nullptr) {
    return {.kind = LessonRow::Kind::Popup, .texts = {header, text, picture, button}, .action = action};
}

/// Reveals what the answer to the step's request holds. When there is none, as after a restart, the lesson
/// asks the server for it.
constexpr LessonRow Gift() {
    return {.kind = LessonRow::Kind::Gift};
}

/// Ends all rows above as soon as it is so. The last one finishes the step, and what follows only leads out;
/// a lesson without one is finished with its last row.
constexpr LessonRow Until(LessonCondition isSo) {
    return {.kind = LessonRow::Kind::Until, .isSo = isSo};
}
constexpr LessonRow Until(bool (*isSo)(std::string_view), std::string_view name) {
    return Until({isSo, name});
}
/// As soon as the server has answered the request that carries the step.
constexpr LessonRow Until() {
    return {.kind = LessonRow::Kind::Until};
}

/// A row of the tables that lead from the pending step to its lesson.
struct Lesson {
    /// Where it can be shown.
    enum class Where { Lobby, Battle, Anywhere };
    /// Where a step has a lesson of its own in each lobby: in the one with tabs, or in the newer one.
    enum class Layout { Any, Tabs, Newer };

    FtueSteps step;
    std::span<const LessonRow> rows;
    Where where = Where::Lobby;
    /// For steps that FtueManager never makes pending: when the lesson begins.
    bool (*isDue)() = nullptr;
    Layout layout = Layout::Any;
    /// Once in each battle or visit to the lobby in which it is due. Nothing is finished by it.
    bool comesAgain = false;
    /// The battle stands still until the lesson is over.
    bool stopsFight = false;
};
using Where = Lesson::Where;

}  // namespace Brindlemark
