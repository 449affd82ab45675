#pragma once

#include "common/BmState.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class TextField;
class UIFramedPopup;

/// Lets new players type a name, and shows them the terms that they agree to with it. Its button calls the
/// state's "OK" with the name, whatever it is; all ways out call "CANCEL". Names for other occasions derive
/// from it.
class UIChangePlayerNamePopup : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIChangePlayerNamePopup)
    static constexpr const char *ACTION_OK = "OK", *ACTION_CANCEL = "CANCEL";

    void Construct(State* state, const std::string& currentName, bool canCancel,
                   const char* title = "Enter your name");
    /// From 3 to 16 characters that aren't all blanks.
    virtual bool IsNameValid(std::string_view name) const;
    /// Tells why the name won't do, and lets the player type on.
    void Refuse(const std::string& reason);
    void Destroy() override;

  protected:
    /// Beside the button.
    virtual void AddExplanation(UIComponent* box);
    virtual void AddLabels(Corbeline::UICButton* button);
    /// Whether Enter does what the button does. Otherwise it only ends the typing.
    virtual bool TakesEnter() const { return true; }

  private:
    void CreateNameField(Corbeline::UIPopupScaleToContentHeight* popup, const std::string& name);
    void CreateOffer(Corbeline::UIPopupScaleToContentHeight* popup);
    void DrawContinueButton();
    void NameChanged();
    void Proceed();

    Link<TextField> m_name{Self()};
    Link<Corbeline::UICButton> m_continueButton{Self()};
    bool m_nameIsValid = false, m_canCancel = false;
};

/// Tells that the server refuses a name, for one of its words could offend others.
UIFramedPopup* ExplainRefusedName(State* screen);

using NewNameAction = Delegate<void(const std::string& name)>;

/// Asks a new player for a name, and whether data may be gathered. It ends once the server knows both, and
/// asks again when that refuses the name.
class ChangePlayerNameState final : public BmState {
  public:
    TYPE_NAME(ChangePlayerNameState)
    void Construct(const IBmState& shared, Delegate<void()> done, bool canCancel = false);
    /// Called as soon as the player has chosen the name.
    void SetNewNameDelegate(NewNameAction chosen) { m_newNameSelectedAction = std::move(chosen); }
    void Enter() override;
    void Exit() override;

  private:
    void Ask();
    void ChangeNameOk(const std::string& name);
    void TakeName(const std::string& name);
    void RequestEnded();
    void Leave();

    Dropped<Delegate<void()>> m_done{Self()};
    Dropped<NewNameAction> m_newNameSelectedAction{Self()};
    Link<UIChangePlayerNamePopup> m_changeNamePopup{Self()};
    int m_openRequests = 1;  ///< the one for the name counts until the server has taken it
    bool m_canCancel = false;
};

/// The same for players who have one, with what it costs.
class UIChangeAccountNameAfterAccountCreation final : public UIChangePlayerNamePopup {
  public:
    TYPE_NAME(UIChangeAccountNameAfterAccountCreation)
    /// The price is in gems; 0 is free.
    void Construct(State* state, const std::string& currentName, int price, bool canAfford);
    /// It has to be another one.
    bool IsNameValid(std::string_view name) const override;

  private:
    void AddExplanation(UIComponent* box) override;
    void AddLabels(Corbeline::UICButton* button) override;
    /// Gems are spent by the button that names the price.
    bool TakesEnter() const override { return m_price == 0; }

    std::string m_originalName;
    int m_price = 0;
    bool m_canAfford = false;
};

/// Runs in the settings until the player has chosen a name that will do, or gives up.
class ChangeAccountNameAfterAccountCreationState final : public BmState {
  public:
    TYPE_NAME(ChangeAccountNameAfterAccountCreationState)
    void Construct(const IBmState& shared, NewNameAction newNameSelectedAction);
    void Enter() override;
    void Exit() override;

    /// In gems, for this player now.
    static int Price(const Data::PlayerData& player);

  private:
    void ChangeNameOk(const std::string& name);

    Dropped<NewNameAction> m_newNameSelectedAction{Self()};
    Link<UIChangeAccountNameAfterAccountCreation> m_changeNamePopup{Self()};
};

}  // namespace Brindlemark
