#pragma once

#include "meta/gacha/RewardLooks.h"
#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"

class UICRarityGlow;
class UIRig;

namespace Brindlemark {

class PlayerInventoryData;

/// Shows a reward once it has come out of its chest. It flies there darkened, blooms as it lands, and tells
/// what it is.
class UICGachaRewardBase : public UICanvas {
  public:
    TYPE_NAME(UICGachaRewardBase)
    void Construct(UIComponent* parent, GenericItemData* item, bool isNew, const RewardLook& look);

    void FlyIn();
    /// It has landed. Called once.
    virtual void Reveal();
    /// Ends what still runs; answers false when nothing did.
    virtual bool Finish() { return false; }

    Link<GenericItemData> m_item{Self()};

  protected:
    /// What comes with the texts.
    virtual void AddExtras() {}
    virtual void StartExtras() {}

    /// Above the picture, where it pops up and pulses.
    virtual UITextBase* AddBadge();
    UITextBase* AddText(UIComponent* area, const UIPlace& place, const std::string& text,
                        const FontData& font);
    void Shine(UISpriteBase* picture, const RewardShine& shine);
    float BloomSize() const { return UIManager::ScaleValueByAspectRatio(1.35f, 1.55f); }

    RewardLook m_look;
    bool m_isNew = false;
    Handle<UICanvas> m_header, m_reward, m_footer, m_description;
    RewardPicture m_picture;
    Handle<UISpriteBase> m_podium;

  private:
    /// What the picture stands in.
    UIComponent* AddPictureArea();
    /// What grows as it lands.
    virtual UIComponent* Blooming() const { return m_picture.whole; }
    void AddTexts();
    void AddRarity();
    void AddDescription();
    void Bloom();
    void ShowTexts();

    Handle<UITextBase> m_badge;
    Handle<UICRarityGlow> m_glow;
    std::vector<Handle<UITextBase>> m_texts;
};

/// How far something is that players gather.
struct RewardProgress {
    /// With the reward.
    int owned = 0;
    /// For the next step; 0 when there is none to count for.
    int needed = 0;
    /// Of the unit; 0 shows none.
    int level = 0;
    /// Of an artifact; below 0 it shows none.
    int tier = -1, artifactLevel = 0;
    bool isMaxed = false;
};

/// Units and artifacts: the gain is counted up, and a bar with it.
class UICGachaRewardCounted final : public UICGachaRewardBase {
  public:
    TYPE_NAME(UICGachaRewardCounted)
    void Construct(UIComponent* parent, GenericItemData* item, bool isNew, const RewardLook& look,
                   const RewardProgress& progress);
    bool Finish() override;

    /// Seconds for counting up to an amount.
    static float CountingTime(int amount);

  protected:
    UITextBase* AddBadge() override;
    void AddExtras() override;
    void StartExtras() override;

  private:
    UIComponent* Blooming() const override;
    bool IsArtifact() const { return !m_podium; }
    /// What the texts of the count stand on.
    UIComponent* Stand() const;
    bool IsFull(int owned) const { return m_progress.needed > 0 && owned >= m_progress.needed; }
    void ShowCount(int count);
    void Tick();
    void PopArrow();
    void AddLevel();
    void AddBar();

    RewardProgress m_progress;
    Handle<UICanvas> m_level, m_arrow, m_barHolder, m_counter;
    Handle<Corbeline::UICTextFitted> m_counterText;
    /// How much the player has, as it is counted.
    Link<ObservableValue> m_owned{Self()};
    Handle<UIRig> m_light;
    Handle<TweenC> m_counting;
    int m_count = 0, m_sinceTick = 0, m_tickInterval = 1;
    double m_lastTick = 0;
};

/// Something that the player had already: it becomes money.
class UICGachaRewardDuplicate final : public UICGachaRewardBase {
  public:
    TYPE_NAME(UICGachaRewardDuplicate)
    void Construct(UIComponent* parent, ItemConversionInfo* info, const IBmState& player);
    bool Finish() override;

  protected:
    void StartExtras() override;

  private:
    void AddLabel();
    void FadeItem();
    void SendItemOff();
    void ShowMoney(bool atOnce);

    Link<ItemConversionInfo> m_info{Self()};
    Handle<UICanvas> m_label;
    Handle<UISpriteBase> m_money;
    Handle<UIComponent> m_amount;
    std::vector<Handle<UICTweeningColorEffect>> m_fades;
    bool m_isConverting = false;
    /// The money still pops up.
    bool m_isPoppingUp = false;
};

/// The label "Duplicate" on its plate.
class UICDublicateText final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(UICDublicateText)
    void Construct(UIComponent* parent);

  private:
    void DublicateTextDrawHandler(UIComponent* c);
};

/// The card for an item. `owned` is how much of it the player has with this one, for fragments.
UICGachaRewardBase* MakeRewardCard(UIComponent* parent, GenericItemData* item, bool isNew,
                                   const RewardLook& look, PlayerInventoryData& inventory, int owned);

}  // namespace Brindlemark
