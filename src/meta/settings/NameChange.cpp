#include "meta/settings/NameChange.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Actions.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "engine/TextEdit.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TouchAreaS.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/TermsLinks.h"
#include "meta/widgets/TextField.h"
#include "net/Requests.h"
#include "net/SupportManager.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

namespace {

constexpr int kShortest = ItemKinds::PLAYER_MIN_NAME_LENGTH, kLongest = ItemKinds::PLAYER_MAX_NAME_LENGTH - 1;

std::string Gems(int amount) {
    return IntText(amount) + R"(<space=0.3em><voffset=-0.125em><sprite name="resource_diamond"></voffset>)";
}

void DrawField(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.CutRect(0.01f * static_cast<float>(UIManager::ScreenShortestSize())), "00000066");
}

}  // namespace

// --- The popup

void UIChangePlayerNamePopup::Construct(State* state, const std::string& currentName, bool canCancel,
                                        const char* title) {
    UIRootContainer::Construct(state, false, true, false, false, "ChangeNamePopup");
    m_nameIsValid = IsNameValid(currentName);
    m_canCancel = canCancel;
    CreateUniqueCamera();
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    SetTouchable();

    auto* popup = Add<UIPopupScaleToContentHeight>(this, {.align = {.y = 0.8f}}, UIConfig::WoodMaterial());
    popup->SetTouchable();
    auto* header = New<UIHeaderTitle>(popup, I18n::Translate(title), canCancel);
    popup->m_header = header;
    if (canCancel) {
        SetHitStateActionCall(ACTION_CANCEL);
        header->m_exitButton->SetHitStateActionCall(ACTION_CANCEL);
    }
    CreateNameField(popup, currentName);
    CreateOffer(popup);
    popup->m_footer = New<UIFooter>(popup);
    Update();
    TweenIn();
    m_name->BeginTyping();
    Engine::Input::EditText(Engine::TextCommand::SelectAll);
}

void UIChangePlayerNamePopup::CreateNameField(UIPopupScaleToContentHeight* popup, const std::string& name) {
    auto* content = New<UIContainerScaleToContentHeight>(popup);
    popup->m_content = content;
    auto* block = New<UIBlockScaleToContentHeight>(content, UIConfig::MilkGlassMaterial());
    FontData lengthFont = BMUIConfig::GetQuestNameFontData();
    lengthFont.size = 0.028f;
    m_name = Add<TextField>(block, {.width = 1 * ParentWidth, .height = 0.09 * ScreenShortest},
                            TextField::Style{.maxCharacters = kLongest,
                                             .outlivesTouches = true,
                                             .align = Align::Center,
                                             .font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(),
                                             .lengthFont = lengthFont,
                                             .ground = &DrawField},
                            name);
    EntityManager::AddTagForEntity(m_name->m_entity, "NameInput");
    m_name->SetChangedAction({this, &UIChangePlayerNamePopup::NameChanged});
    m_name->SetDoneAction({this, [this](bool isEnter) {
                               if (isEnter && TakesEnter()) Proceed();
                           }});
    if (m_canCancel) m_name->SetBackAction({this, [this] { m_state->CallAction(ACTION_CANCEL); }});
}

void UIChangePlayerNamePopup::CreateOffer(UIPopupScaleToContentHeight* popup) {
    auto* row =
        Add<UICanvas>(popup->m_content->m_uiAnchor, {.width = 1 * ParentWidth, .height = 0.18 * OwnWidth});
    auto* left = Add<UICanvas>(row, {.width = 0.7 * ParentWidth,
                                     .margins = {0.0175, 0.00875, 0.02, 0.02, ParentWidth},
                                     .align = {.x = 0}});
    auto* box = Add<UICanvas>(left, {.margins = {0.075, 0.075, 0.05, 0.025, OwnHeight}});
    box->SetDrawHandler(&DrawField);
    AddExplanation(box);

    auto* right = Add<UICanvas>(row, {.width = 0.3 * ParentWidth,
                                      .margins = {0.00875, 0.0175, 0.02, 0.02, ParentWidth},
                                      .align = {.x = 1}});
    m_continueButton = New<UICButton>(right, Delegate<void()>(this, &UIChangePlayerNamePopup::Proceed));
    m_continueButton->SetMargins(0);
    AddLabels(m_continueButton);
    DrawContinueButton();
}

void UIChangePlayerNamePopup::AddExplanation(UIComponent* box) {
    Add<UICTextFitted>(box,
                       {.width = 0.92 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.y = 0.9f}},
                       I18n::Translate("tos_and_privacy_text"), BMUIConfig::GetQuestNameFontData());
    AddTermsLinks(box, {.width = 0.92 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.y = 0.1f}});
}

static UICTextFitted* AddLabel(UICButton* button, double height, float align, const std::string& text) {
    auto* line = Add<UICanvas>(
        button, {.width = 0.85 * ParentWidth, .height = height * ParentHeight, .align = {.y = align}});
    return New<UICTextFitted>(line, text, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

void UIChangePlayerNamePopup::AddLabels(UICButton* button) {
    AddLabel(button, 0.5, 0.5f, I18n::Translate("Continue"));
}

void UIChangePlayerNamePopup::DrawContinueButton() {
    UIButtonDrawer::DrawButton(m_continueButton,
                               m_nameIsValid ? ButtonColorScheme::Green : ButtonColorScheme::Gray);
}

bool UIChangePlayerNamePopup::IsNameValid(std::string_view name) const {
    const int length = Utf16Length(name);
    return length >= kShortest && length <= kLongest && !Trim(name).empty();
}

void UIChangePlayerNamePopup::NameChanged() {
    const bool isValid = IsNameValid(m_name->Text());
    if (std::exchange(m_nameIsValid, isValid) == isValid) return;
    DrawContinueButton();
    m_continueButton->Update();
}

void UIChangePlayerNamePopup::Proceed() {
    m_name->EndTyping();
    m_state->CallAction(ACTION_OK, m_name->Text());
}

void UIChangePlayerNamePopup::Refuse(const std::string& reason) {
    // The terms and the button below it stay in sight.
    UIForegroundText::AddDefaultFloatingTextToUIElementCenter(m_name, reason);
    m_name->GoOnTyping();
}

void UIChangePlayerNamePopup::Destroy() {
    SoundManager::PlayUISound("/UIButtonClose");
    m_name->SetDoneAction({});
    m_name->EndTyping();
    TouchAreaS::CancelAllTouches();
    UIRootContainer::Destroy();
}

UIFramedPopup* ExplainRefusedName(State* screen) {
    auto* popup = New<UIFramedPopup>(screen, PopupSize::NOTICE, I18n::Translate("naughty_name_popup_header"));
    popup->AddText(I18n::Translate("naughty_name_popup_content"));
    popup->AddButton(I18n::Translate("contact_support"),
                     {popup,
                      [popup] {
                          popup->Close();
                          SupportManager::Open();
                      }},
                     ButtonColorScheme::Orange);
    popup->AddButton(I18n::Translate("Ok"), {popup, &UIFramedPopup::Close});
    popup->Open();
    return popup;
}

// --- The first name

void ChangePlayerNameState::Construct(const IBmState& shared, Delegate<void()> done, bool canCancel) {
    BmState::Construct(shared);
    m_done = std::move(done);
    m_canCancel = canCancel;
    SetAction(UIChangePlayerNamePopup::ACTION_OK,
              {this, [this](const Any& name) { ChangeNameOk(name.Get<std::string>()); }});
    if (!canCancel) return;
    for (const char* action : {UIChangePlayerNamePopup::ACTION_CANCEL, Actions::BACK})
        SetAction(action, {this, &ChangePlayerNameState::Leave});
}

void ChangePlayerNameState::Enter() {
    BmState::Enter();
    Ask();
}

void ChangePlayerNameState::Ask() {
    m_changeNamePopup = New<UIChangePlayerNamePopup>(this, m_playerData->name, m_canCancel);
}

void ChangePlayerNameState::Exit() {
    BmState::Exit();
    if (m_changeNamePopup) m_changeNamePopup->Destroy();
}

void ChangePlayerNameState::ChangeNameOk(const std::string& name) {
    if (!m_changeNamePopup) return;
    if (!m_changeNamePopup->IsNameValid(name)) return m_changeNamePopup->Refuse("name_min_size_text");
    const std::string before = m_playerData->name;
    TakeName(name);
    if (!m_playerData->dataGatheringAccepted) {
        ++m_openRequests;
        Data::PlayerData::SendDataGathering({{this, [this] {
                                                  m_playerData->dataGatheringAccepted = true;
                                                  RequestEnded();
                                              }}});
    }
    const auto answered = [this, before](HttpC* c) {
        const auto* answer = Corbeline::AnswerOf<Data::ChangeAccountNameRequestResponse>(c);
        if (!answer || !answer->naughtyName.value_or(false)) return RequestEnded();
        TakeName(before);
        if (!IsRetired()) ExplainRefusedName(this)->SetCloseAction({this, &ChangePlayerNameState::Ask});
    };
    Data::PlayerData::ChangeName(name, {{this, answered}});
    std::exchange(m_changeNamePopup, nullptr)->Destroy();
    if (m_newNameSelectedAction) m_newNameSelectedAction(name);
}

void ChangePlayerNameState::TakeName(const std::string& name) {
    Settings::playerName = name;
    m_playerData->name = name;
    EventS::SendEvent(UICLocalPlayerBanner::EVENT_SOURCE, UICLocalPlayerBanner::EVENT_UPDATE_PLAYER_NAME);
}

void ChangePlayerNameState::RequestEnded() {
    if (--m_openRequests == 0 && !IsRetired()) Leave();
}

void ChangePlayerNameState::Leave() {
    const Delegate<void()> done = m_done;
    m_stateMachine->ClearState();
    if (done) done();
}

// --- Another name

void UIChangeAccountNameAfterAccountCreation::Construct(State* state, const std::string& currentName,
                                                        int price, bool canAfford) {
    m_originalName = currentName;
    m_price = price;
    m_canAfford = canAfford;
    UIChangePlayerNamePopup::Construct(state, currentName, true,
                                       "change_name_after_account_creation_popup_header");
}

bool UIChangeAccountNameAfterAccountCreation::IsNameValid(std::string_view name) const {
    return UIChangePlayerNamePopup::IsNameValid(name) && name != m_originalName;
}

void UIChangeAccountNameAfterAccountCreation::AddExplanation(UIComponent* box) {
    const int laterPrice = GameConfig::m_inventoryConfigData->nameChangeGemPrice;
    Add<UICTextbox>(box, {.width = 0.92 * ParentWidth, .height = 0.85 * ParentHeight},
                    I18n::Translate("setting_change_name_popup_pricing_explanation", {Gems(laterPrice)}),
                    BMUIConfig::GetQuestNameFontData(), Align::Center);
}

void UIChangeAccountNameAfterAccountCreation::AddLabels(UICButton* button) {
    AddLabel(button, 0.38, 1, I18n::Translate("settings_edit_name_button_label"));
    auto* label = AddLabel(button, 0.6, 0, m_price ? Gems(m_price) : I18n::Translate("FREE"));
    if (!m_canAfford) label->SetFontColors(BMUIConfig::NegativeFontColors);
}

void ChangeAccountNameAfterAccountCreationState::Construct(const IBmState& shared,
                                                           NewNameAction newNameSelectedAction) {
    BmState::Construct(shared);
    m_newNameSelectedAction = std::move(newNameSelectedAction);
    const Delegate<void()> cancel(this, [this] { m_stateMachine->ClearState(); });
    SetAction(Actions::BACK, cancel);
    SetAction(UIChangeAccountNameAfterAccountCreation::ACTION_CANCEL, cancel);
    SetAction(UIChangeAccountNameAfterAccountCreation::ACTION_OK,
              {this, [this](const Any& name) { ChangeNameOk(name.Get<std::string>()); }});
}

int ChangeAccountNameAfterAccountCreationState::Price(const Data::PlayerData& player) {
    return player.nameChanged ? GameConfig::m_inventoryConfigData->nameChangeGemPrice : 0;
}

static bool CanAfford(const IBmState& shared) {
    const int price = ChangeAccountNameAfterAccountCreationState::Price(*shared.m_playerData);
    return !price || shared.m_inventory->CanAffordPurchase(price, ItemKinds::RESOURCE_GEM);
}

void ChangeAccountNameAfterAccountCreationState::Enter() {
    BmState::Enter();
    New<StateMachine>(this);  // for the way to the shop
    m_changeNamePopup = New<UIChangeAccountNameAfterAccountCreation>(this, m_playerData->name,
                                                                     Price(*m_playerData), CanAfford(*this));
}

void ChangeAccountNameAfterAccountCreationState::Exit() {
    BmState::Exit();
    m_changeNamePopup->Destroy();
}

void ChangeAccountNameAfterAccountCreationState::ChangeNameOk(const std::string& name) {
    if (!CanPay(this, Price(*m_playerData), ItemKinds::RESOURCE_GEM, true)) return;
    if (m_changeNamePopup->IsNameValid(name)) return m_newNameSelectedAction(name);
    const char* problem = name == m_playerData->name ? "name_change_error_name_name_not_changed"
                                                     : "name_change_error_name_not_correct_length";
    m_changeNamePopup->Refuse(I18n::Translate(problem, {kShortest, kLongest + 1}));
}

}  // namespace Brindlemark
