#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UILock;

namespace Artifacts {
class ArtifactAttunementValues;
class ArtifactInventoryItem;
class ArtifactSecondaryEffectMetaData;
}  // namespace Artifacts

/// Whether one of an artifact's lesser effects is open, and works.
class UIArtifactSecondaryEffectSlot final : public UICanvas {
  public:
    TYPE_NAME(UIArtifactSecondaryEffectSlot)
    void Construct(UIComponent* parent, const std::string& artifactId, int index);
    /// One that has just opened breaks its lock.
    void UpdateStatus(const Artifacts::ArtifactInventoryItem& item);

    static const char* GetSlotNumberSpriteName(int index);

  private:
    void Build();

    std::string m_artifactId;
    int m_index = 0;
    Link<Artifacts::ArtifactInventoryItem> m_shown{Self()};
    /// All but splinters, which outlive it.
    Handle<UICanvas> m_body;
    Handle<UILock> m_lock;
};

/// One of an artifact's lesser effects: what it does, how strongly and within which range.
class UIArtifactSecondaryEffectRow final : public UICanvas {
  public:
    TYPE_NAME(UIArtifactSecondaryEffectRow)
    /// Called with the index.
    static constexpr const char* LOCKED_SECONDARY_EFFECT_PRESSED = "PressedLockedSecondaryEffect";
    void Construct(UIComponent* parent, const Artifacts::ArtifactSecondaryEffectMetaData* effect, int index);

    /// As it is. When the tier before isn't -1, the best value counts up from what it was then.
    void ShowAccepted(const Artifacts::ArtifactInventoryItem& item, int tierBefore = -1);
    /// What the pending attunement would make of it.
    void ShowOffer(const Artifacts::ArtifactInventoryItem& item);
    /// Of a new roll.
    void ActivateResultReceivedAnimation(float delay);
    void StopTweens();

  private:
    enum class Corner { Empty, News, Mark };
    void Clear(Corner corner, bool hasFrame);
    void ShowLockedOrUnattuned(const Artifacts::ArtifactInventoryItem& item, bool isLocked);
    /// With the best value to come in place of "[MAX]".
    std::string Describe(const std::string& value, const char* color, const std::string& range) const;
    std::string RangeTo(const std::string& top) const;
    void CountUp(const std::string& value, double from, double to);
    Corbeline::UICSpriteFitted* SetIcon(const char* sprite, double size);

    Ref<const Artifacts::ArtifactSecondaryEffectMetaData> m_effect;
    int m_index = 0;
    /// Where the icon bumps: up for a better roll, down for a worse one.
    int m_attuningResult = 0;
    Handle<Corbeline::UICTextbox> m_text;
    Handle<UICanvas> m_iconPlace, m_corner;
    std::vector<Handle<TweenC>> m_tweens;
    Handle<TweenC> m_countUp;
};

}  // namespace Brindlemark
