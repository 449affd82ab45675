#pragma once

#include "base/OrderedMap.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class SettingsState;

namespace Data {
class TranslationConfig;
}

/// A language by its own name. A touch calls the state's action with its locale.
class LanguageButton final : public UICanvas {
  public:
    TYPE_NAME(LanguageButton)
    /// One with a title above it also has an icon.
    void Construct(UIComponent* parent, const Data::TranslationConfig& language, const char* action,
                   const std::string& title = {});

    /// Ticks it.
    void SetSelectionState(bool selected);
    const std::string& Locale() const { return m_locale; }

  private:
    std::string m_locale;
    Link<Corbeline::UICButton> m_languageButton{Self()};
    Link<Corbeline::UICTextFitted> m_languageNameText{Self()};
    Link<UISpriteBase> m_selectionIcon{Self()};
};

/// What the settings look like: rows of switches and buttons, in whose place the languages can stand. All of
/// them call actions of the state.
class UISettingsContainer final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UISettingsContainer)
    void Construct(SettingsState* state);

    void CreateNormalContent();
    void CreateLanguageContent(const std::string& currentLocale);
    void SetLanguageActive(const std::string& locale);
    void SetPlayerName(const std::string& name);
    /// Whether the account is linked.
    void ShowFacebook();

    /// "KEY=VALUE&" for each.
    static std::string ParseSupportData(const OrderedMap<std::string, std::string>& data);

  private:
    void CreatePopup();
    /// Empties the popup for another page. A touch beside it, or on its cross, calls the action.
    void BeginPage(const char* title, const char* closeAction);
    UIComponent* AddRow(const UIPlace& place, float spacing);
    UIComponent* AddSettingsRow();
    void AddSwitch(UIComponent* row, const char* title, const char* onAction, const char* offAction,
                   bool isOn);
    /// One that is outside of the game. Without an action it only tells whether it is connected.
    Corbeline::UICButton* AddAccount(UIComponent* row, const char* logo, const char* title,
                                     const char* action = "");
    static void SetConnected(Corbeline::UICButton* account, bool isConnected);
    void AddLanguage(UIComponent* row);
    void AddPlayerName(UIComponent* row);
    void AddPlayerTag(UIComponent* row);
    Corbeline::UICButton* AddPageButton(UIComponent* row, const char* label, Delegate<void()> open);
    void AddVersion();

    SettingsState& Owner() const;

    Link<UICanvas> m_cont{Self()};
    Link<Corbeline::UIPopup> m_popup{Self()};
    Link<Corbeline::UIHeaderTitle> m_title{Self()};
    Link<Corbeline::UIContainerScrollableVertical> m_scrollableContainer{Self()};
    Link<UIVerticalList> m_settingsArea{Self()};
    /// On the page with the settings.
    Handle<Corbeline::UICTextFitted> m_playerNameButtonHeader;
    Handle<Corbeline::UICButton> m_fbButton;
    Dropped<std::vector<Ref<LanguageButton>>> languageButtons{Self()};
};

}  // namespace Brindlemark
