#pragma once

#include <string>
#include <vector>

#include "meta/lessons/Lesson.h"
#include "ui/widgets/Popups.h"

class PrefabC;

namespace Brindlemark {

class UICUnit;
class UIPointingHand;
class UnitGroup;

/// Darkens the screen but for some places, given in pixels from its lower left corner.
class LessonShade final : public UICanvas {
  public:
    TYPE_NAME(LessonShade)
    void Construct(UIComponent* parent);
    void LeaveBright(const std::vector<Rect>& places);

  private:
    void Draw(UIComponent* c);
    std::vector<Rect> m_places;
};

/// The skull jumps up, says one bubble after the other, and goes. The player taps to hear more; nothing else
/// can be touched meanwhile.
class LessonTalk final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(LessonTalk)
    struct Speech {
        std::vector<std::string> texts;  ///< keys
        /// What they speak of stays bright.
        std::vector<Handle<UIComponent>> lit = {};
        /// A ring flashes around it, that many times as high; 0 for none.
        float pulse = 0;
    };
    void Construct(State* screen, std::vector<Speech> speeches);
    void Step() override;
    const Speech& Current() const { return m_speeches[m_speech]; }

  private:
    void Next();
    void LightUp();
    void AddSkull();
    void AddBand();
    void AddBubble(const std::string& text);
    void DrawBubble(UIComponent* c);
    void Play(const char* animation, const char* sound);
    bool HasPlayed() const;
    float SkullHeight() const;

    enum class Phase { Coming, Talking, Leaving } m_phase = Phase::Coming;
    std::vector<Speech> m_speeches;
    size_t m_speech = 0, m_next = 0;  ///< and which text of it comes next
    /// Takes all touches.
    Handle<UIComponent> m_ground;
    Handle<UIComponent> m_skullPlace, m_bubble, m_band;
    Handle<LessonShade> m_shade;
    Handle<PrefabC> m_skull;
};

/// Shows what to do: the hand points at it, and nothing else is bright. It takes no touches itself.
class LessonPointer final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(LessonPointer)
    void Construct(const LessonRow& row);
    /// In each frame, since things move.
    void Follow(const LessonTarget& from, const LessonTarget& to, const TouchAreaC* touched);
    /// It fades, but does nothing any more.
    void Destroy() override;
    void DestroyNow(bool removeFromManager = true) override;

    /// Pixels from the lower left corner of the screen.
    static Rect PlaceOf(const LessonTarget& target);

  private:
    const char* GestureFor(const LessonTarget& from, const LessonTarget& to) const;
    void ShowAsOnly(UIComponent* control, const Rect& place);
    void Pulse(UIComponent* control);
    void Tint(UIComponent* control);
    void SetApart(const LessonTarget& target);
    void LetGo();
    void AddHints(const LessonTarget& place);
    void AddHint(const char* picture, Vector2 middle, float size, bool isMeant);

    LessonRow::Kind m_kind{};
    bool m_isTinted = false;
    Handle<UICUnit> m_tinted;
    Handle<LessonShade> m_shade;
    Handle<UIPointingHand> m_hand;
    Handle<UIComponent> m_swelling;
    Rect m_place, m_seen;  ///< of what a Tap is for
    float m_time = 0;
    std::vector<Ref<UnitGroup>> m_paled;
    Ref<UnitGroup> m_meant;  ///< stays selected
};

}  // namespace Brindlemark
