#pragma once

#include <string>
#include <vector>

#include "meta/lessons/Lesson.h"
#include "ui/widgets/Popups.h"

class PrefabC;

namespace Brindlemark {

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
    /// What it speaks of stays bright. Texts are keys.
    void Construct(State* screen, std::vector<std::string> texts, const std::vector<UIComponent*>& lit);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void Next();
    void AddSkull();
    void AddBand();
    void AddBubble(const std::string& text);
    void DrawBubble(UIComponent* c);
    void Play(const char* animation, const char* sound);
    bool HasPlayed() const;
    float BubbleHeight() const;

    enum class Phase { Coming, Talking, Leaving } m_phase = Phase::Coming;
    std::vector<std::string> m_texts;
    size_t m_next = 0;
    float m_up = 0;  ///< so that it stands clear of what it speaks of, in pixels
    std::vector<Handle<UIComponent>> m_lit;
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
    void Pulse(const UIComponent* control);
    void PaleOthers(const LessonTarget& target);
    void LetGo();
    void AddHints(const LessonTarget& place);
    void AddHint(const char* picture, Vector2 middle, float size, bool isMeant);

    LessonRow::Kind m_kind{};
    Handle<LessonShade> m_shade;
    Handle<UIPointingHand> m_hand;
    Handle<UIComponent> m_icon;  ///< that swells
    float m_time = 0;
    std::vector<Ref<UnitGroup>> m_paled;
};

}  // namespace Brindlemark
