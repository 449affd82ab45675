#pragma once

#include <set>
#include <vector>

#include "base/Memory.h"
#include "base/Object.h"
#include "framework/TouchAreaS.h"
#include "meta/lessons/Lesson.h"

class State;

namespace Corbeline {
class UIRootContainer;
}

namespace Brindlemark {

class BmState;
class LessonPointer;

/// Plays the lesson of the pending step. It looks at the game anew in each frame, so nobody has to tell it
/// what the player does meanwhile; and whatever ends a lesson takes all of it along.
class LessonPlayer final : public Object {
  public:
    TYPE_NAME(LessonPlayer)
    LessonPlayer();
    /// Once in each frame, after the screens.
    void Update();
    void Destroy();

    /// None while none is played.
    const Lesson* Current() const { return m_lesson; }
    /// The one that points at something now; none while it can't.
    const LessonRow* PointingRow() const { return m_pointing; }
    /// Whether players may touch what they like.
    bool IsFree() const;

    Dropped<std::vector<std::span<const Lesson>>> m_tables{Self()};

  private:
    using Rows = std::span<const LessonRow>;
    /// Of a lesson's rows, from one index to another.
    struct Section {
        size_t begin, end;
    };

    // --- Which lesson.
    const Lesson* Choose() const;
    bool IsPending(const Lesson& lesson) const;
    bool MayBegin(const Lesson& lesson) const;
    bool IsFinished() const;
    void Begin(const Lesson* lesson);
    void End();
    void Finish();
    void LetGo();
    bool IsElsewhere() const;

    // --- Which row.
    void Play();
    Section OpenSection();
    std::optional<size_t> FindRow(Section section);
    static bool CanShow(const LessonRow& row);
    std::optional<size_t> NextAct(Section section, size_t shown);
    bool IsOver(Section section) const;
    void Act(const LessonRow& row);
    void Say(const LessonRow& row);
    void Give();
    void Point(const LessonRow& row);
    void PointAtNothing();

    // --- What may be touched.
    bool LetsThrough(const TouchAreaC* area, Vector2 pixel) const;
    bool IsPlayersOwn() const;
    bool IsWaiting() const;
    bool NoteTouch(const TouchAreaC* area);

    /// Bubbles, as long as the step is pending.
    static inline PlayerMemory::Value<std::set<const LessonRow*>> s_heard;
    /// These begin once players come to what they point at.
    static inline PlayerMemory::Value<std::set<const Lesson*>> s_elsewhere;

    const Lesson* m_lesson = nullptr;
    const LessonRow* m_pointing = nullptr;
    /// The battle, or the lobby's screen between battles. Another one is a new beginning.
    Handle<State> m_place;
    std::set<const LessonRow*> m_done;     ///< what the lesson has done itself
    std::set<const LessonRow*> m_touched;  ///< what the player has used
    const LessonRow* m_tried = nullptr;    ///< what was touched last, and how often in a row
    int m_tries = 0;
    std::set<const Lesson*> m_givenUp;  ///< as long as the place stays
    bool m_isFinished = false;          ///< it only leads out
    bool m_isFree = false;              ///< all can be touched, while the player reads or is to flick
    double m_idleSince = 0, m_waitsUntil = 0, m_pointingSince = 0, m_triedAt = 0, m_finishedAt = 0;

    /// Keeps the back key from leading anywhere else.
    Handle<Corbeline::UIRootContainer> m_keys;
    /// While it is there nothing else is shown: the skull, or a popup.
    Handle<Corbeline::UIRootContainer> m_speaker;
    Handle<LessonPointer> m_pointer;
    std::vector<Handle<TouchAreaC>> m_areas;  ///< that may be touched
    LessonTarget m_target;
    Vector2 m_lastPlace{0};
};

}  // namespace Brindlemark
