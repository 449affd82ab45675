#pragma once

#include "meta/raids/RaidKind.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class Unit;

/// A raid boss's nameplate: name, portrait, star rating, modifiers, power stones and hearts, which follow the
/// player's record. Its info button calls the state's action ACTION_INFO.
class UIRaidBossBanner final : public UICanvas {
  public:
    TYPE_NAME(UIRaidBossBanner)
    static constexpr const char* ACTION_INFO = "OpenBossInformation";
    /// The height is 0.259 of the width. Power stones glow up to the phase that the boss is in.
    void Construct(UIComponent* parent, const RaidKind& kind, Data::PlayerData* player,
                   bool showsPhase = false);

    /// Shows how far the score is from the next star, under the parent; a tap explains it. That of a clan
    /// belongs below the star rating, which is the answer of Rating().
    void AddScoreBar(UIComponent* parent);
    UIComponent* Rating() const { return m_rating; }

    /// Before the server has answered. The heart cracks, and one falls off.
    void BreakHeart(int heartsLeft);
    void WiggleInfoButton();
    void PointAtInfoButton();
    void Step() override;

    // For lessons.
    Handle<Corbeline::UICButton> m_infoButton;
    Handle<UIComponent> m_modifiers, m_heart;

  private:
    void AddName(UIComponent* holder, const Data::RaidState& raid);
    void AddHeart(UIComponent* holder);
    void ShowHearts(int hearts);

    const RaidKind* m_kind = nullptr;
    Link<Data::PlayerData> m_player{Self()};
    std::string m_run;  ///< the raid that it is about
    int m_knownHearts = -1;
    Handle<Corbeline::UICSpriteFitted> m_heartPicture;
    Handle<UITextBase> m_heartsText;
    Handle<UIComponent> m_rating;
};

/// How much is left of a boss's armour, over its head. What was lost last fades away.
class UIBossHealthBar final : public UICanvas {
  public:
    TYPE_NAME(UIBossHealthBar)
    /// From 0 to 1.
    void Construct(UIComponent* parent, const RaidKind& kind, float share);

    void SetShare(float share);
    void SetImmune(bool isImmune);
    /// From now on it shows that a heart broke.
    void BreakHeart();
    /// Stays over the unit's head, wherever the camera is; none lets it stand where it is.
    void Follow(const Unit* boss);
    void Step() override;

  private:
    void Draw(UIComponent* c);
    void Color();
    void ShowIcon();
    void StandOverBoss();

    const RaidKind* m_kind = nullptr;
    float m_share = 1, m_before = 1;  ///< what was there before the last blows
    bool m_isImmune = false, m_isCracked = false;
    Handle<UITextBase> m_percent;
    Handle<Corbeline::UICSpriteFitted> m_icon;
    Link<Engine::Mesh> m_mesh{Self()};
    Link<const Unit> m_boss{Self()};
};

}  // namespace Brindlemark
