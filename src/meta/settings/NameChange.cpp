#include "meta/settings/NameChange.h"

#include "app/GameManager.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "engine/RichText.h"
#include "engine/TextEdit.h"
#include "framework/TouchAreaS.h"
#include "meta/player/PlayerInventoryData.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UIForegroundText.h"
#include "ui/widgets/UITextCursor.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

namespace {

constexpr int kShortest = GameManager::PLAYER_MIN_NAME_LENGTH,
              kLongest = GameManager::PLAYER_MAX_NAME_LENGTH - 1;

std::string Gems(int amount) {
    return IntText(amount) + R"(<space=0.3em><voffset=-0.125em><sprite name="resource_diamond"></voffset>)";
}

void DrawField(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.CutRect(0.01f * static_cast<float>(UIManager::ScreenShortestSize())), "00000066");
}

}  // namespace

// --- The popup

void UIChangeAccountNameAfterAccountCreation::Construct(State* state, const std::string& currentName,
                                                        int price, bool canAfford) {
    UIRootContainer::Construct(state, false, true, false, false, "ChangeNamePopup");
    m_originalName = m_nameStr = currentName;
    CreateUniqueCamera();
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    SetTouchable();
    SetHitStateActionCall(ACTION_CANCEL);

    auto* popup = Add<UIPopupScaleToContentHeight>(this, {.align = {.y = 0.8f}}, UIConfig::WoodMaterial());
    popup->SetTouchable();
    auto* header =
        New<UIHeaderTitle>(popup, I18n::Translate("change_name_after_account_creation_popup_header"), true);
    header->m_exitButton->SetHitStateActionCall(ACTION_CANCEL);
    popup->m_header = header;
    CreateNameField(popup);
    CreateOffer(popup, price, canAfford);
    popup->m_footer = New<UIFooter>(popup);
    Update();
    TweenIn();
    OpenKeyboard();
    Engine::Input::EditText(Engine::TextCommand::SelectAll);
}

void UIChangeAccountNameAfterAccountCreation::CreateNameField(UIPopupScaleToContentHeight* popup) {
    auto* content = New<UIContainerScaleToContentHeight>(popup);
    popup->m_content = content;
    auto* block = New<UIBlockScaleToContentHeight>(content, UIConfig::MilkGlassMaterial());
    auto* field =
        Add<UICanvas>(block, {.width = 1 * ParentWidth, .height = 0.09 * ScreenShortest}, true, "NameInput");
    field->SetDrawHandler(&DrawField);
    field->SetHitAction({this, &UIChangeAccountNameAfterAccountCreation::OpenKeyboard});
    m_name = New<UICTextFitted>(field, Engine::RichText::Escape(m_nameStr),
                                BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    FontData lengthFont = BMUIConfig::GetQuestNameFontData();
    lengthFont.size = 0.028f;
    New<UITextCursor>(m_name, lengthFont, kLongest);
}

void UIChangeAccountNameAfterAccountCreation::CreateOffer(UIPopupScaleToContentHeight* popup, int price,
                                                          bool canAfford) {
    auto* row =
        Add<UICanvas>(popup->m_content->m_uiAnchor, {.width = 1 * ParentWidth, .height = 0.18 * OwnWidth});
    auto* left = Add<UICanvas>(row, {.width = 0.7 * ParentWidth,
                                     .margins = {0.0175, 0.00875, 0.02, 0.02, ParentWidth},
                                     .align = {.x = 0}});
    auto* box = Add<UICanvas>(left, {.margins = {0.075, 0.075, 0.05, 0.025, OwnHeight}});
    box->SetDrawHandler(&DrawField);
    const int laterPrice = GameManager::m_inventoryConfigData->nameChangeGemPrice;
    Add<UICTextbox>(box, {.width = 0.92 * ParentWidth, .height = 0.85 * ParentHeight},
                    I18n::Translate("setting_change_name_popup_pricing_explanation", {Gems(laterPrice)}),
                    BMUIConfig::GetQuestNameFontData(), Align::Center);

    auto* right = Add<UICanvas>(row, {.width = 0.3 * ParentWidth,
                                      .margins = {0.00875, 0.0175, 0.02, 0.02, ParentWidth},
                                      .align = {.x = 1}});
    m_continueButton =
        New<UICButton>(right, Delegate<void()>(this, &UIChangeAccountNameAfterAccountCreation::Proceed));
    m_continueButton->SetMargins(0);
    const auto addLabel = [this](double height, float align, const std::string& text) {
        auto* line = Add<UICanvas>(
            m_continueButton,
            {.width = 0.85 * ParentWidth, .height = height * ParentHeight, .align = {.y = align}});
        return New<UICTextFitted>(line, text, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    };
    addLabel(0.38, 1, I18n::Translate("settings_edit_name_button_label"));
    auto* label = addLabel(0.6, 0, price ? Gems(price) : I18n::Translate("FREE"));
    if (!canAfford) label->SetFontColors(BMUIConfig::NegativeFontColors);
    DrawContinueButton();
}

void UIChangeAccountNameAfterAccountCreation::DrawContinueButton() {
    UIButtonDrawer::DrawButton(m_continueButton,
                               m_nameIsValid ? ButtonColorScheme::Green : ButtonColorScheme::Gray);
}

bool UIChangeAccountNameAfterAccountCreation::IsNameValid(std::string_view name) const {
    const int length = Utf16Length(name);
    return length >= kShortest && length <= kLongest && !Trim(name).empty() && name != m_originalName;
}

void UIChangeAccountNameAfterAccountCreation::OpenKeyboard() {
    if (m_keyboard) return;
    m_keyboard = New<Keyboard>(New<TextModel>(m_nameStr));
    m_keyboard->SetMaxCharacterCount(kLongest);
    m_keyboard->SetMinCharacterCount(kShortest);
    m_keyboard->OpenKeyboard();
}

void UIChangeAccountNameAfterAccountCreation::CloseKeyboard() {
    if (!m_keyboard) return;
    m_keyboard->CloseKeyboard();
    m_keyboard = nullptr;
    TouchAreaS::CancelAllTouches();
}

void UIChangeAccountNameAfterAccountCreation::Step() {
    UIRootContainer::Step();
    if (!m_keyboard) return;
    m_keyboard->UpdateKeyboard();
    const TextModel& typed = *m_keyboard->m_textModel;
    if (typed.m_text != m_nameStr) {
        m_nameStr = typed.m_text;
        m_name->SetText(Engine::RichText::Escape(m_nameStr));
        m_name->Update();
        const bool isValid = IsNameValid(m_nameStr);
        if (std::exchange(m_nameIsValid, isValid) != isValid) {
            DrawContinueButton();
            m_continueButton->Update();
        }
    }
    if (typed.m_done) return Proceed();
    if (!typed.m_cancelled) return;
    CloseKeyboard();
    m_state->CallAction(ACTION_CANCEL);
}

void UIChangeAccountNameAfterAccountCreation::Proceed() {
    CloseKeyboard();
    m_state->CallAction(ACTION_OK, m_nameStr);
}

void UIChangeAccountNameAfterAccountCreation::Destroy() {
    CloseKeyboard();
    UIRootContainer::Destroy();
}

void UIChangeAccountNameAfterAccountCreation::Unlink() {
    UIRootContainer::Unlink();
    m_name = nullptr;
    m_continueButton = nullptr;
    m_keyboard = nullptr;
}

// --- The state

void ChangeAccountNameAfterAccountCreationState::Construct(const IBmState& shared,
                                                           NewNameAction newNameSelectedAction) {
    BmState::Construct(shared);
    m_newNameSelectedAction = std::move(newNameSelectedAction);
    const Delegate<void()> cancel(this, [this] { m_stateMachine->ClearState(); });
    SetAction("Back", cancel);
    SetAction(UIChangeAccountNameAfterAccountCreation::ACTION_CANCEL, cancel);
    SetAction(UIChangeAccountNameAfterAccountCreation::ACTION_OK,
              {this, [this](const Any& name) { ChangeNameOk(name.Get<std::string>()); }});
}

int ChangeAccountNameAfterAccountCreationState::Price(const Data::PlayerData& player) {
    return player.nameChanged ? GameManager::m_inventoryConfigData->nameChangeGemPrice : 0;
}

static bool CanAfford(const IBmState& shared) {
    const int price = ChangeAccountNameAfterAccountCreationState::Price(*shared.m_playerData);
    return !price || shared.m_inventory->CanAffordPurchase(price, GameManager::RESOURCE_GEM);
}

void ChangeAccountNameAfterAccountCreationState::Enter() {
    BmState::Enter();
    m_changeNamePopup = New<UIChangeAccountNameAfterAccountCreation>(this, m_playerData->name,
                                                                     Price(*m_playerData), CanAfford(*this));
}

void ChangeAccountNameAfterAccountCreationState::Exit() {
    BmState::Exit();
    m_changeNamePopup->Destroy();
}

void ChangeAccountNameAfterAccountCreationState::Unlink() {
    BmState::Unlink();
    m_newNameSelectedAction = nullptr;
    m_changeNamePopup = nullptr;
}

void ChangeAccountNameAfterAccountCreationState::ChangeNameOk(const std::string& name) {
    const char* problem = !CanAfford(*this)            ? "name_change_error_not_enough_gems"
                          : name == m_playerData->name ? "name_change_error_name_name_not_changed"
                          : !m_changeNamePopup->IsNameValid(name)
                              ? "name_change_error_name_not_correct_length"
                              : nullptr;
    if (problem) return UIForegroundText::AddDefaultFloatingTextToUIElement(m_changeNamePopup, problem, 0.6f);
    m_newNameSelectedAction(name);
}

}  // namespace Brindlemark
