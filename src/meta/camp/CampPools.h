#pragma once

#include "meta/camp/CampButton.h"
#include "ui/core/ObservableValue.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

class Lobby;
class UICUnitProgressBar;
class UITextGround;

/// What fills in the camp while time passes: gold, bonus points or automatic battles. A tap sends all of it
/// to the player's resources; when there is nothing, it tells what this is.
class UICampResourcePool final : public UICampButton {
  public:
    TYPE_NAME(UICampResourcePool)
    enum class Kind { Gold, BonusPoints, AutoRolls };
    void Construct(UIComponent* parent, Kind kind, Lobby* lobby);

    /// After an ad, which multiplies the gold.
    void ClaimAdGold(double goldMultiplier);
    void Step() override;

  private:
    struct Look;
    static const Look kLooks[];
    void Pressed();
    void Claim(int amount, bool withAd);
    /// How much there is now.
    int CurrentValue() const;
    /// How much of it the player can still hold.
    int Claimable() const;
    bool IsWaitingForServer() const;
    void Refresh();
    void ShowStatus();
    void Say(const std::string& text);
    void SendParticles(int amount);
    bool IsNew() const;
    void Explain();

    const Look* m_look = nullptr;
    Link<Lobby> m_lobby{Self()};
    int m_maxCapacity = 1;
    Link<ObservableValue> m_value{Self()};
    Handle<UISkeleton> m_rig;
    std::string m_animation;
    Handle<Corbeline::UICTextFitted> m_statusText;
    Handle<UITextGround> m_statusGround;
    /// Seconds for which what was there is still on its way, and for which the bar still runs down.
    float m_emptiesFor = 0, m_runsDownFor = 0;
    /// How much the bar loses in a second.
    float m_runsDownBy = 0;
    /// Seconds for which a message stands in place of the status.
    float m_messageFor = 0;
};

}  // namespace Brindlemark
