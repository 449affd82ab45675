#include "meta/settings/SettingsContainer.h"

#include "common/Settings.h"
#include "content/LanguageManager.h"
#include "content/Pages.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "engine/Platform.h"
#include "engine/RichText.h"
#include "engine/Sdk.h"
#include "framework/TouchAreaS.h"
#include "meta/settings/SettingsState.h"
#include "meta/settings/SocialLinks.h"
#include "meta/widgets/Badges.h"
#include "net/FacebookManager.h"
#include "net/GooglePlayManager.h"
#include "net/SupportManager.h"
#include "ui/Screen.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

namespace {

/// In widths of a cell.
constexpr double kButtonHeight = 0.145, kCellHeight = 0.27;
constexpr int kMostLanguages = 9;
/// In heights of the screen.
constexpr float kPopupHeight = 0.95f, kPopupWidth = 1.05f * kPopupHeight;

float ShareOfScreen(float share) {
    return share * static_cast<float>(UIManager::ScreenShortestSize());
}

/// Behind the rows.
void DrawPaper(UIComponent* c) {
    const float x = c->m_actualWidth / 2, y = c->m_actualHeight / 2;
    const UIStroke line{ShareOfScreen(0.004f), GeometryGenerator::Position::Outside};
    UIPainter painter(c);
    painter.Fill(painter.Rect(), VerticalGradient{"b9aa83", "998259"});
    painter.Stroke({{-x, y}, {x, y}}, "CBC198", line, {.depth = -0.1f});
    painter.Stroke({{x, -y}, {-x, -y}}, "998259", line, {.depth = -0.1f});
}

/// Of what is switched on.
void DrawEnabledButton(UIComponent* c) {
    static const ColorsByDirection kBevels{"#7FA52B", "#93B444", "#779A2B", "#55751D",
                                           "#54741E", "#364A14", "#364A14", "#364A14"};
    UIPainter painter(c);
    const Points outline = painter.CutRect(ShareOfScreen(0.006f));
    painter.Fill(outline, "55781A");
    painter.Stroke(outline, kBevels, UIConfig::StoneMaterial()->m_defaultBevelWidth, {.depth = -0.1f});
}

UIDrawDelegate StoneButton() {
    return {UIConfig::StoneMaterial(), &UIMaterial::ButtonDrawHandler};
}

/// Half of a row: a title above the place for a button.
UICanvas* AddCell(UIComponent* row) {
    return Add<UICanvas>(row, {.width = 0.5 * ParentWidth, .height = kCellHeight * OwnWidth});
}
UICTextFitted* AddTitle(UIComponent* cell, const std::string& title) {
    auto* top = Add<UICanvas>(cell, {.height = kButtonHeight * OwnWidth, .align = {.y = 1}});
    return Add<UICTextFitted>(top, {.height = 0.74 * ParentHeight, .align = {.y = 0.85}}, title,
                              BMUIConfig::GetSettingsButtonHeaderFontData());
}

void AddShadow(UIComponent* button) {
    New<UIBackgroundShadow>(button, 1.15f, 0.25f);
}

}  // namespace

// --- A language

void LanguageButton::Construct(UIComponent* parent, const Data::TranslationConfig& language,
                               const char* action, const std::string& title) {
    UICanvas::Construct(parent);
    m_locale = language.localeId;
    const bool hasTitle = !title.empty();
    Place({.width = 0.5 * ParentWidth, .height = (hasTitle ? kCellHeight : kButtonHeight) * OwnWidth});
    if (hasTitle) AddTitle(this, title);
    m_languageButton =
        Add<UICButton>(this, {.height = kButtonHeight * OwnWidth, .margins = 0, .align = {.y = 0}}, action,
                       UIConfig::StoneMaterial(), m_locale);
    // Whoever taps on where the list was opened would find a game that they can't read.
    if (!hasTitle) m_languageButton->SetNeedsPause(NeedsPause::Always);
    AddShadow(m_languageButton);
    const auto addPicture = [this](const char* frame, float align, double height) {
        auto* end = Add<UICanvas>(m_languageButton, {.width = 0.2 * ParentWidth, .align = {.x = align}});
        return Add<UICSpriteFitted>(end, {.height = height * ParentHeight}, SpriteS::GetFrame(frame));
    };
    if (hasTitle) addPicture("language_icon", 0, 0.6);
    m_selectionIcon = addPicture("selected_mark", 1, 0.9);
    m_selectionIcon->SetDepthOffset(-10);
    auto* middle = Add<UICanvas>(m_languageButton, {.width = 0.6 * ParentWidth});
    m_languageNameText = New<UICTextFitted>(middle, I18n::Translate(language.name),
                                            BMUIConfig::GetSettingsButtonOffFontData());
    SetSelectionState(false);
}

void LanguageButton::SetSelectionState(bool selected) {
    m_selectionIcon->SetFilter(selected ? "FFFFFFFF" : "FFFFFF00");
    m_languageNameText->SetFontColors(selected ? BMUIConfig::SettingsButtonOnFontColor
                                               : BMUIConfig::SettingsButtonOffFontColor);
    m_languageButton->SetDrawHandler(selected ? UIDrawDelegate(&DrawEnabledButton) : StoneButton());
    m_languageButton->Update();
}

// --- The popup

void UISettingsContainer::Construct(SettingsState* state) {
    UIRootContainer::Construct(state, false, true, true, false);
    CreateUniqueCamera();
    FadeWhenClosed();
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    m_cont = New<UICanvas>(this, true, "ContainerScaleToParent");
    CreatePopup();
    UIMenuSocialState::AddColumn(this, kPopupWidth * static_cast<float>(UIManager::ScreenHeight));
    CreateNormalContent();
    TweenIn();
    m_scrollableContainer->SetScrollCameraToBeScaledWithTween(m_popup->m_inTween);
}

SettingsState& UISettingsContainer::Owner() const {
    return static_cast<SettingsState&>(*m_state);
}

void UISettingsContainer::CreatePopup() {
    UIMaterialStone* stone = UIConfig::StoneMaterial();
    m_popup = New<Corbeline::UIPopup>(m_cont, stone, "ContainerPopup",
                                      UITweenDelegate(stone, &UIMaterial::DefaultTweenIn));
    m_popup->Place({.width = kPopupWidth * ScreenHeight, .height = kPopupHeight * ScreenHeight});
    m_popup->SetTouchable();
    m_title = New<UIHeaderTitle>(m_popup, "Settings", true, Delegate<void()>(), 0.065f, -0.175f);
    m_title->SetTouchable();
    m_popup->m_header = m_title.Get();
    auto* content = New<UIContainer>(m_popup, nullptr, "ContainerScaleToParent");
    content->SetDrawHandler({stone, &UIMaterial::PopupScrollableContentDrawHandler});
    content->SetMargins(stone->m_defaultBevelWidth / ShareOfScreen(1));
    m_popup->m_content = content;
    auto* footer = Add<UIFooter>(m_popup, {.height = 0.1 * ParentHeight});
    footer->SetTouchable();
    Add<UICSpriteFitted>(footer, {.height = 0.6 * ParentHeight}, SpriteS::GetFrame("panel_ornament"));
    m_popup->m_footer = footer;
}

void UISettingsContainer::BeginPage(const char* title, const char* closeAction) {
    if (m_scrollableContainer) m_scrollableContainer->DestroyNow();
    languageButtons.clear();
    m_title->m_text->SetText(I18n::Translate(title));
    m_title->m_exitButton->SetHitStateActionCall(closeAction);
    m_cont->SetHitStateActionCall(closeAction);

    m_scrollableContainer =
        New<UIContainerScrollableVertical>(m_popup->m_content, nullptr, "ContainerVerticalScroll");
    m_scrollableContainer->SetMargins(UIConfig::StoneMaterial()->m_defaultBevelWidth / ShareOfScreen(1));
    m_settingsArea =
        Add<UIVerticalList>(m_scrollableContainer->m_vertiList,
                            {.width = 1 * ParentWidth, .margins = {0, 0, 0.02, 0.04, OwnHeight}});
    m_settingsArea->SetSpacing(0.015f, OwnWidth);
}

// --- Rows

UIComponent* UISettingsContainer::AddRow(const UIPlace& place, float spacing) {
    auto* row = Add<UIHorizontalList>(m_scrollableContainer->m_vertiList, place);
    row->SetSpacing(spacing, OwnHeight);
    return row;
}

UIComponent* UISettingsContainer::AddSettingsRow() {
    auto* row = Add<UIHorizontalList>(m_settingsArea,
                                      {.height = 0.175 * ParentHeight, .margins = {0.25, 0, OwnHeight}});
    row->SetSpacing(0.175f, OwnHeight);
    return row;
}

void UISettingsContainer::AddSwitch(UIComponent* row, const char* title, const char* onAction,
                                    const char* offAction, bool isOn) {
    using Side = UICOnOffButton::Side;
    const Side on{I18n::Translate("On"), BMUIConfig::GetSettingsButtonOnFontData(), &DrawEnabledButton,
                  onAction};
    const Side off{I18n::Translate("Off"), BMUIConfig::GetSettingsButtonOffFontData(), StoneButton(),
                   offAction};
    UICanvas* cell = AddCell(row);
    AddTitle(cell, I18n::Translate(title));
    AddShadow(
        Add<UICOnOffButton>(cell, {.height = kButtonHeight * OwnWidth, .align = {.y = 0}}, on, off, isOn));
}

UICButton* UISettingsContainer::AddAccount(UIComponent* row, const char* logo, const char* title,
                                           const char* action) {
    UICanvas* cell = AddCell(row);
    AddTitle(cell, I18n::Translate(title));
    auto* button =
        Add<UICButton>(cell, {.height = kButtonHeight * OwnWidth, .margins = 0, .align = {.y = 0}}, action);
    if (!*action) button->SetTouchableOff();
    button->m_contentList->Place({.width = 0.64 * ParentWidth, .height = 0.75 * ParentHeight});
    auto* start = Add<UICanvas>(button, {.width = 0.2 * ParentWidth, .align = {.x = 0}});
    Add<UICSpriteFitted>(start, {.height = 0.615 * ParentHeight}, SpriteS::GetFrame(logo));
    AddShadow(button);
    return button;
}

void UISettingsContainer::SetConnected(UICButton* account, bool isConnected) {
    account->SetText(
        I18n::Translate(isConnected ? "Connected" : "Disconnected"),
        isConnected ? BMUIConfig::GetSettingsButtonOnFontData() : BMUIConfig::GetSettingsButtonOffFontData());
    account->SetDrawHandler(isConnected ? UIDrawDelegate(&DrawEnabledButton) : StoneButton());
    account->Update();
}

std::string UISettingsContainer::ParseSupportData(const OrderedMap<std::string, std::string>& data) {
    std::string text;
    for (const auto& [key, value] : data)
        text += key + "=" + value + "&";
    return text;
}

void UISettingsContainer::ShowFacebook() {
    if (m_fbButton) SetConnected(m_fbButton, FacebookManager::IsLinked());
}

void UISettingsContainer::AddLanguage(UIComponent* row) {
    if (const auto* language =
            LanguageManager::GetTranslationConfigForID(LanguageManager::CurrentlyUsedLocale()))
        New<LanguageButton>(row, *language, SettingsState::ACTION_ENTER_LANGUAGE_SELECTION,
                            I18n::Translate("Language"));
}

void UISettingsContainer::AddPlayerName(UIComponent* row) {
    UICanvas* cell = AddCell(row);
    m_playerNameButtonHeader = AddTitle(cell, Engine::RichText::Escape(Owner().m_playerData->name));
    auto* button = Add<UICButton>(cell, {.height = kButtonHeight * OwnWidth, .margins = 0, .align = {.y = 0}},
                                  SettingsState::ACTION_CHANGE_PLAYER_NAME);
    const bool isGray = Owner().NameChangeObstacle();
    button->SetText(
        I18n::Translate("settings_edit_name_button_label"),
        isGray ? BMUIConfig::GetBannerNameFontData() : BMUIConfig::GetSettingsButtonOffFontData());
    if (isGray)
        UIButtonDrawer::DrawButton(button, ButtonColorScheme::Gray, ButtonBevelSize::Small,
                                   ButtonEdgeSize::Small, false);
    AddShadow(button);
}

void UISettingsContainer::AddPlayerTag(UIComponent* row) {
    UICanvas* cell = AddCell(row);
    AddTitle(cell, I18n::Translate("Player tag") + " @" + Owner().m_playerData->tag);
    if (!Owner().MayChangeAccount()) return;
    auto* button = Add<UICButton>(cell, {.height = kButtonHeight * OwnWidth, .margins = 0, .align = {.y = 0}},
                                  SettingsState::ACTION_ACCOUNT_CHANGE);
    button->SetText(I18n::Translate("Change Account"), BMUIConfig::GetSettingsButtonOffFontData());
    AddShadow(button);
}

void UISettingsContainer::SetPlayerName(const std::string& name) {
    if (!m_playerNameButtonHeader) return;
    m_playerNameButtonHeader->SetText(Engine::RichText::Escape(name));
    m_playerNameButtonHeader->Update();
}

UICButton* UISettingsContainer::AddPageButton(UIComponent* row, const char* label, Delegate<void()> open) {
    auto* button = Add<UICButton>(row, {.width = 0.5 * ParentWidth, .height = kButtonHeight * OwnWidth},
                                  std::move(open), UIConfig::StoneMaterial());
    button->SetText(I18n::Translate(label), BMUIConfig::GetSettingsButtonOffFontData());
    AddShadow(button);
    return button;
}

void UISettingsContainer::AddVersion() {
    const Engine::PlatformInfo& device = Engine::Platform::Info();
    // So close to the others that all of it is in sight where the page just about fits.
    auto* row = AddRow({.height = 0.15 * ParentHeight, .margins = {0.25, 0.25, 0.1, 0, OwnHeight}}, 0.2f);
    auto* box = Add<UICanvas>(row, {.width = 0.5 * ParentWidth, .height = 0.1 * OwnWidth});
    New<UICTextFitted>(box, I18n::Translate("Version: ") + device.platform + " " + device.applicationVersion,
                       BMUIConfig::GetSettingsButtonOffFontData());
}

// --- Pages

void UISettingsContainer::CreateNormalContent() {
    BeginPage("Settings", SettingsState::ACTION_EXIT);
    m_scrollableContainer->CreateTopAndBottomGradients(-4);
    m_settingsArea->SetDrawHandler(&DrawPaper);

    int cells = 0;
    UIComponent* row = nullptr;
    const auto next = [&] {
        if (cells++ % 2 == 0) row = AddSettingsRow();
        return row;
    };
    AddSwitch(next(), "Music", SettingsState::ACTION_MUSIC_ON, SettingsState::ACTION_MUSIC_OFF,
              !Settings::muteMusic);
    AddSwitch(next(), "SFX", SettingsState::ACTION_SFX_ON, SettingsState::ACTION_SFX_OFF,
              !Settings::muteSound);
    if (Engine::Sdk::social->IsSupported() && Owner().MayChangeAccount())
        m_fbButton = AddAccount(next(), "facebook_logo", "Facebook", SettingsState::ACTION_FACEBOOK);
    if (Engine::Sdk::games->IsSupported())
        SetConnected(AddAccount(next(), "google_play_games_logo", "Google Play"),
                     GooglePlayManager::IsAuthenticated());
    AddLanguage(next());
    UIComponent* player = AddSettingsRow();
    AddPlayerName(player);
    AddPlayerTag(player);

    const UILength height = 0.15 * ParentHeight;
    if (Owner().MayChangeLobby()) {
        // Closer, so that the last row of buttons is whole.
        UIComponent* row = AddRow({.height = height, .margins = {0.25, 0.25, 0.1, 0, OwnHeight}}, 0.2f);
        const Delegate<void()> change = {this,
                                         [this] { Owner().CallAction(SettingsState::ACTION_SWITCH_UI); }};
        AddPageButton(row, Settings::isChinaUI ? "Use_Old_UI" : "Use_New_UI", change)
            ->SetAnalyticsParams("click", "settings_screen",
                                 Settings::isChinaUI ? "ui_toggle_new" : "ui_toggle_old", "toggle");
    }
    New<UISupportBadge>(
        AddPageButton(AddRow({.height = height, .margins = {0.25, 0.25, 0.4, 0, OwnHeight}}, 0.2f), "Support",
                      {this, [] {
                           SoundManager::PlayUISound("/UIButtonGeneral");
                           SupportManager::Open();
                       }}));
    UIComponent* terms = AddRow({.height = height, .margins = {0.25, 0.25, 0.2, 0.2, OwnHeight}}, 0.2f);
    AddPageButton(terms, "Terms of Service", {this, [] { OpenPage("terms_of_service_url"); }});
    AddPageButton(terms, "Privacy", {this, [] { OpenPage("privacy_policy_url"); }});
    if (Engine::Sdk::ads->HasPrivacyForm())
        AddPageButton(AddRow({.height = height, .margins = {0.25, 0.25, 0, 0, OwnHeight}}, 0.2f),
                      "Update Ad Privacy", {this, [] { Engine::Sdk::ads->ShowPrivacyForm(); }});
    AddVersion();
    Update();
    ShowFacebook();
}

void UISettingsContainer::CreateLanguageContent(const std::string& currentLocale) {
    BeginPage("Language", SettingsState::ACTION_LANGUAGE_MENU_CLOSED);
    m_scrollableContainer->SetDrawHandler(&DrawPaper);
    m_scrollableContainer->PreventScroll();
    UIComponent* row = nullptr;
    for (const Data::TranslationConfig* language : GameConfig::m_translationConfigs) {
        const size_t count = languageButtons.size();
        if (count == kMostLanguages) break;
        if (count % 2 == 0) row = AddSettingsRow();
        languageButtons.emplace_back(
            New<LanguageButton>(row, *language, SettingsState::ACTION_LANGUAGE_SELECTED));
    }
    Update();
    SetLanguageActive(currentLocale);
}

void UISettingsContainer::SetLanguageActive(const std::string& locale) {
    for (LanguageButton* button : languageButtons)
        button->SetSelectionState(button->Locale() == locale);
}

}  // namespace Brindlemark
