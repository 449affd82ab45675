#pragma once

#include "app/BmState.h"
#include "ui/core/Keyboard.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// Lets players type another name, and tells them what it costs. Its button calls the state's "OK" with the
/// name, whatever it is; all ways out call "CANCEL".
class UIChangeAccountNameAfterAccountCreation final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIChangeAccountNameAfterAccountCreation)
    static constexpr const char *ACTION_OK = "OK", *ACTION_CANCEL = "CANCEL";

    /// The price is in gems; 0 is free.
    void Construct(State* state, const std::string& currentName, int price, bool canAfford);
    /// From 3 to 16 characters that aren't all blanks, and another name than before.
    bool IsNameValid(std::string_view name) const;
    void Step() override;
    void Destroy() override;

  private:
    void CreateNameField(Corbeline::UIPopupScaleToContentHeight* popup);
    void CreateOffer(Corbeline::UIPopupScaleToContentHeight* popup, int price, bool canAfford);
    void DrawContinueButton();
    void OpenKeyboard();
    void CloseKeyboard();
    void Proceed();
    void Unlink() override;

    std::string m_originalName, m_nameStr;
    Ref<Corbeline::UICTextFitted> m_name;
    Ref<Corbeline::UICButton> m_continueButton;
    Ref<Keyboard> m_keyboard;
    bool m_nameIsValid = false;
};

/// Runs in the settings until the player has chosen a name that will do, or gives up.
class ChangeAccountNameAfterAccountCreationState final : public BmState {
  public:
    TYPE_NAME(ChangeAccountNameAfterAccountCreationState)
    using NewNameAction = Delegate<void(const std::string& name)>;

    void Construct(const IBmState& shared, NewNameAction newNameSelectedAction);
    void Enter() override;
    void Exit() override;

    /// In gems, for this player now.
    static int Price(const Data::PlayerData& player);

  private:
    void ChangeNameOk(const std::string& name);
    void Unlink() override;

    NewNameAction m_newNameSelectedAction;
    Ref<UIChangeAccountNameAfterAccountCreation> m_changeNamePopup;
};

}  // namespace Brindlemark
