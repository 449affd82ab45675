#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class PlayerInventoryData;
class UIPaperScrollInfo;
class UISkillFrame;
class UITomePicture;
class UnitGroupData;

/// Takes the skill out of a slot. For later screens it can also be grey, or not there.
class UISkillRemoveButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UISkillRemoveButton)
    enum class Mode { Enabled, Disabled, Hidden };
    void Construct(UIComponent* parent, const char* stateAction);
    void SetMode(Mode mode);

  private:
    Handle<UISpriteBase> m_sprite;
};

/// For later screens: leads to what a unit can learn, or says why that is nothing.
class UISkillsButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UISkillsButton)
    enum class Mode { Enabled, NotOnMaxRank, NoSkills, NoSuitableTomesAvailable };
    static Mode ModeFor(const UnitGroupData& group, const PlayerInventoryData& inventory);
    void Construct(UIComponent* parent, const UnitGroupData& group, const PlayerInventoryData& inventory);
};

/// For later screens: the button that trains a tome has to be held, while a ring fills on the tome.
void TrainByHolding(Corbeline::UICButton* button, UIComponent* tome, const Delegate<void()>& train);

/// A unit's skill slot: the tome that is set into it, what fits into it, and a button that destroys the
/// skill.
class UISkillSlot final : public UICanvas {
  public:
    TYPE_NAME(UISkillSlot)
    static constexpr const char *SKILL_SLOT_BUTTON_PRESSED = "SKILL_SLOT_BUTTON_PRESSED",
                                *ACTION_OPEN_REMOVE_SKILL_MENU = "ACTION_OPEN_REMOVE_SKILL_MENU";
    /// Without a tome the slot is empty.
    void Construct(UIComponent* parent, const UnitGroupData& group, int slotIndex, const std::string& tomeId);

    /// A tome that could take the place of the one in it. None takes it away.
    void ShowOffered(const std::string& tomeId);
    /// Something was set into it.
    void Flash();
    /// The skill is gone.
    void Crack();

  private:
    Handle<UISkillFrame> m_frame;
    Handle<UISpriteBase> m_stone;
    Handle<UIComponent> m_offered;
};

/// What a tome does, on a scroll. Those that a unit can't have twice are marked.
class UITomeDescriptionBlock final : public UICanvas {
  public:
    TYPE_NAME(UITomeDescriptionBlock)
    void Construct(UIComponent* parent);
    /// The text is that for the unit that would learn it.
    void ShowTome(const std::string& tomeId, const std::string& text);
    /// Asks to choose one.
    void ShowPrompt(const char* text = "select_tome");

  private:
    void Write(const std::string& header, const std::string& text);
    Handle<UIPaperScrollInfo> m_scroll;
    Handle<UIComponent> m_sign;
};

}  // namespace Brindlemark
