#include "meta/settings/ProfilePopups.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Actions.h"
#include "common/RankLadders.h"
#include "common/Settings.h"
#include "common/State.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "engine/Input.h"
#include "engine/RichText.h"
#include "meta/widgets/RankBadges.h"
#include "net/FacebookManager.h"
#include "net/PersistentData.h"
#include "net/Requests.h"
#include "net/URL.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;

namespace {

constexpr const char *kSmallButton = "/UIButtonSmall", *kCloseButton = "/UIButtonClose";

/// The action with a button's sound before it.
Delegate<void()> Sounding(const char* sound, Object* owner, Delegate<void()> action) {
    return {owner, [sound, action = std::move(action)] {
                SoundManager::PlayUISound(sound);
                action();
            }};
}

bool IsNew(const BackupProfileData& account) {
    return account.playerId.empty() || account.playerId == LoginData::NEW_PLAYER;
}

void MakeRed(UICButton* button) {
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::Red, ButtonBevelSize::Small, ButtonEdgeSize::Small);
    button->SetTextColors({"ffffff", "5c1420"});
}

/// What all of these popups stand on: the darkened screen, which takes the touches that miss them.
void Darken(UIRootContainer* root) {
    root->CreateUniqueCamera();
    root->SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    root->SetTouchable();
}

FontData Font(float size, const char* color, const char* shadow = "", bool isHeader = true) {
    const UIMaterial* look = UIConfig::WoodMaterial();
    const FontColors colors{color, shadow};
    return isHeader ? look->GetHeaderFontData({.size = size, .colors = colors})
                    : look->GetBodyFontData({.size = size, .colors = colors});
}

}  // namespace

// --- Confirmations

void UIConfirmationPopup::Construct(State* state, Delegate<void()> closeAction,
                                    Delegate<void()> confirmAction, const std::string& header,
                                    const std::string& message, const std::string& tag,
                                    const std::string& confirmLabel, bool deletes,
                                    const std::string& closeLabel) {
    UIRootContainer::Construct(state, true, true, false, false, tag);
    Darken(this);
    auto* popup = New<UIPopupScaleToContentHeight>(this, UIConfig::DefaultMaterial());
    popup->m_header = New<UIHeaderTitle>(popup, I18n::Translate(header));
    auto* content = New<UIContainerScaleToContentHeight>(popup);
    popup->m_content = content;
    New<UIBlockText>(content, I18n::Translate(message));
    auto* footer =
        New<UIFooter>(popup, I18n::Translate(confirmLabel), Sounding(kSmallButton, this, confirmAction),
                      I18n::Translate(closeLabel), Sounding(kCloseButton, this, closeAction));
    popup->m_footer = footer;
    if (deletes) MakeRed(dynamic_cast<UICButton*>(footer->m_buttonList->m_childs.back().Get()));
    Update();
    TweenIn();
}

// --- An account

void UICBackupButton::Construct(UIComponent* parent, Profile* backup, bool confirmation) {
    UIVerticalList::Construct(IBlocksUIElement::AnchorOf(parent), "BackupButton");
    m_backup = backup;
    Place({.width = 1 * ParentWidth, .margins = 0.01});
    SetSpacing(0.005f);
    SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
    if (!confirmation) SetTouchable();
    if (IsNewProfile()) return CreateNewProfile();
    m_header = Add<UICanvas>(
        this, {.width = 1 * ParentWidth, .height = 0.085 * ScreenShortest, .margins = {0.015, 0}}, false,
        "ProfileHeader");
    m_contentCanvas = Add<UICanvas>(
        this, {.width = 1 * ParentWidth, .height = 0.115 * ScreenShortest, .margins = {0.03, 0.01}});
    m_contentCanvas->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ContentBoxDrawHandler});
    SetBackup(backup);
}

void UICBackupButton::SetBackup(Profile* backup) {
    m_backup = backup;
    CreateHeader();
    CreateContent();
}

bool UICBackupButton::IsNewProfile() const {
    return IsNew(*m_backup);
}

void UICBackupButton::CreateNewProfile() {
    auto* box =
        Add<UICanvas>(this, {.width = 1 * ParentWidth, .height = 0.065 * ScreenShortest, .margins = 0.01});
    box->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ContentBoxDrawHandler});
    New<UICTextFitted>(box, I18n::Translate("New Profile"), Font(0.04f, "dcaa5e", "080c10"));
}

static std::string LastLogin(const DateTime& time) {
    if (time.Year() < 2) return "-/-/..";
    const std::string date =
        I18n::Translate("date_format", {IntText(time.Day()), IntText(time.Month()), IntText(time.Year())});
    return I18n::Translate("Last login") + " " + date;
}

/// Each person there has one player here, so who had the current one's before has lost it.
static bool IsOnFacebook(const BackupProfileData& other) {
    const std::string person = other.socialIds ? other.socialIds->facebookId : "";
    return !person.empty() && person != Settings::facebookId.Get();
}

void UICBackupButton::CreateHeader() {
    m_header->DestroyChildren();
    const auto note = [this](const char* text, const FontData& font) {
        Add<UICText>(m_header, {.align = {0, 1}}, I18n::Translate(text), font);
    };
    const bool isCurrent = m_backup->playerId == Settings::playerId.Get(),
               isOnFacebook = isCurrent ? FacebookManager::IsLinked() : IsOnFacebook(*m_backup);
    if (isOnFacebook) {
        note("Connected to Facebook", Font(0.03f, "ffffff", "213359"));
    } else if (isCurrent) {
        FontData font = Font(0.03f, "ffffff", "000000");
        font.colors.shadowDirection = Vector2(0);
        note("Current account", font);
    }
    const FontData font = Font(0.04f, "dcaa5e", "080c10");
    auto* left = Add<UICanvas>(
        m_header, {.width = 0.48 * ParentWidth, .height = 0.05 * ScreenShortest, .align = {0, 0}});
    auto* name =
        Add<UICTextFitted>(left, {.width = (isOnFacebook ? 0.87 : 1) * ParentWidth, .align = {.x = 0}},
                           Engine::RichText::Escape(m_backup->name), font);
    name->SetTextAlign(Align::Left);
    if (isOnFacebook)
        Add<UICSpriteFitted>(left, {.height = 0.75 * ParentHeight, .align = {.x = 1}},
                             SpriteS::GetFrame("facebook_logo", true));
    auto* date = Add<UICTextFitted>(
        m_header, {.width = 0.5 * ParentWidth, .height = 0.05 * ScreenShortest, .align = {1, 0}},
        LastLogin(m_backup->lastLogin), font);
    date->SetTextAlign(Align::Right);
}

namespace {

UIVerticalList* AddColumn(UIComponent* parent, float align, const char* caption) {
    auto* column = Add<UIVerticalList>(parent, {.width = 0 * ParentWidth, .align = {align, 1}});
    if (*caption) New<UICText>(column, I18n::Translate(caption), Font(0.035f, "dab28a", "", false));
    return column;
}

void AddAmount(UIVerticalList* column, int amount, const char* icon) {
    auto* row = Add<UIHorizontalList>(column, {.height = 0.045 * ScreenShortest});
    row->SetSpacing(UIConfig::WoodMaterial()->m_blockMarginLeft / 3);
    New<UICText>(row, IntText(amount), Font(0.045f, "f2dcc0", "", false));
    Add<UICSpriteFitted>(row, {.width = 0.03 * ScreenShortest, .height = 0.03 * ScreenShortest},
                         SpriteS::GetFrame(icon, true));
}

/// That of the player's league, or the rank for those who are in none.
void AddBadge(UIComponent* parent, const UICBackupButton::Profile& backup) {
    const auto* player = dynamic_cast<const Data::BackupProfileData*>(&backup);
    const int league = player ? RankLadders::GetLeagueAtMmr(player->mmr) : -1;
    auto* column = AddColumn(parent, 0, league >= 0 ? "" : "Rank");
    auto* place = Add<UICanvas>(column, {.width = 0.065 * ScreenShortest, .height = 0.065 * ScreenShortest});
    const FontData font = Font(0.03f, "ffffff", "444444");
    if (league >= 0) {
        New<UICText>(New<UICSpriteFitted>(place, RankLadders::GetFrameForMMR(player->mmr)), IntText(league),
                     font);
    } else {
        const int rank = player ? player->rank : 0;
        New<UICText>(New<UICRankShieldIcon>(place, rank)->m_rankTextCanvas, IntText(rank), font);
    }
}

}  // namespace

void UICBackupButton::CreateContent() {
    m_contentCanvas->DestroyChildren();
    if (m_backup->isLoading) {
        New<UILoadingCircle>(m_contentCanvas);
        return;
    }
    AddBadge(m_contentCanvas, *m_backup);
    const PlayerResources* resources = m_backup->resources;
    AddAmount(AddColumn(m_contentCanvas, 0.5f, "Gold"), resources ? resources->coins : 0, "resource_gold");
    AddAmount(AddColumn(m_contentCanvas, 1, "Gems"), resources ? resources->gems : 0, "resource_diamond");
}

// --- The question whether to use it

void UIConfirmBackupPopup::Construct(State* state, Profile* backup, Delegate<void(Profile*)> confirmAction,
                                     Delegate<void(const std::string&)> deleteBackup) {
    UIRootContainer::Construct(state);
    Darken(this);
    m_backup = backup;
    m_confirmAction = std::move(confirmAction);
    m_deleteBackupAction = std::move(deleteBackup);
    auto* popup = New<UIPopupScaleToContentHeight>(this, UIConfig::DefaultMaterial());
    popup->m_header = New<UIHeaderTitle>(popup, I18n::Translate("Use this profile?"));
    auto* content = New<UIContainerScaleToContentHeight>(popup);
    popup->m_content = content;
    New<UICBackupButton>(New<UIBlockScaleToContentHeight>(content), backup, true);
    auto* footer = New<UIFooter>(popup, I18n::Translate("Confirm"),
                                 Sounding(kSmallButton, this, {this, &UIConfirmBackupPopup::Confirm}),
                                 I18n::Translate("Back"),
                                 Sounding(kCloseButton, this, {this, &UIConfirmBackupPopup::Close}));
    popup->m_footer = footer;
    if (CanDelete()) AddDeleteButton(footer);
    state->PauseAction(Actions::BACK);
    Update();
    TweenIn();
}

/// New players have nothing to delete.
bool UIConfirmBackupPopup::CanDelete() const {
    return m_deleteBackupAction && !IsNew(*m_backup);
}

void UIConfirmBackupPopup::AddDeleteButton(UIComponent* footer) {
    const UIMaterial& look = *UIConfig::DefaultMaterial();
    const float beyond = (look.m_buttonHeight - look.m_popupFooterHeight) * -0.5f;
    auto* place = Add<UICanvas>(footer, {.width = look.m_buttonWidth * ScreenShortest,
                                         .height = look.m_popupFooterHeight * ScreenShortest,
                                         .margins = {0, beyond},
                                         .align = {.x = 0},
                                         .offset = {0, 0.018 - beyond, ScreenShortest}});
    auto* button = New<UICButton>(
        place, Sounding(kSmallButton, this, {this, &UIConfirmBackupPopup::AskWhetherToDelete}));
    button->SetText(I18n::Translate("Delete"), look.GetButtonFontData());
    MakeRed(button);
}

void UIConfirmBackupPopup::AskWhetherToDelete() {
    if (m_deletePopup) return;
    m_deletePopup =
        New<UIConfirmationPopup>(m_state, Delegate<void()>(this, &UIConfirmBackupPopup::Close),
                                 Delegate<void()>(this, &UIConfirmBackupPopup::Delete), "backup_delete_title",
                                 "backup_delete_text", "RootContainer", "Delete", true);
}

void UIConfirmBackupPopup::Step() {
    const bool isLeft = m_state->IsRetired();  // such as when the game begins anew
    if (isLeft || Engine::Input::WentDown(Engine::Key::Escape)) Close();
    if (!IsRetired()) UIRootContainer::Step();
}

void UIConfirmBackupPopup::Confirm() {
    m_confirmAction(m_backup);
    Close();
}

void UIConfirmBackupPopup::Delete() {
    Close();
    m_deleteBackupAction(m_backup->playerId);
    Close();
}

void UIConfirmBackupPopup::Close() {
    if (m_deletePopup) {
        m_deletePopup->Destroy();
        m_deletePopup = nullptr;
        return;
    }
    m_state->ResumeAction(Actions::BACK);
    Destroy();
}

// --- The list

void UISelectBackupPopup::Construct(State* state, std::vector<Ref<Profile>> backups,
                                    Delegate<void(Profile*)> selectionDoneAction,
                                    const ProfileChoice& options) {
    UIRootContainer::Construct(state, options.hideOtherLayers, options.hideOtherLayers);
    Darken(this);
    m_selectionDoneAction = std::move(selectionDoneAction);
    m_hasDeleteButtons = options.hasDeleteButtons;
    Delegate<void()> close;
    if (options.hasCloseButton) {
        SetHitStateActionCall(ACTION_CLOSE);
        close = {this, [this] { m_state->CallAction(ACTION_CLOSE); }};
    }
    auto* popup = New<Corbeline::UIPopup>(this, UIConfig::DefaultMaterial());
    popup->Place({.width = 1.05 * OwnHeight, .height = 0.95 * ScreenHeight});
    popup->m_header =
        New<UIHeaderTitle>(popup, I18n::Translate("Select Player Profile"), options.hasCloseButton, close);
    auto* content = New<UIContainer>(popup);
    content->SetDrawHandler({popup->m_material, &UIMaterial::PopupContentDrawHandler});
    popup->m_content = content;
    m_scrollable = New<UIContainerScrollableVertical>(content);
    m_scrollable->SetMarginsAndSpacing();
    popup->m_footer = New<UIFooter>(popup);

    // The newest first, but before them the last one, which is the new player.
    const auto age = [](const Profile* backup) { return std::pair(!IsNew(*backup), backup->lastLogin); };
    std::ranges::stable_sort(backups, std::greater(), age);
    if (!backups.empty()) std::ranges::rotate(backups, backups.end() - 1);
    for (Profile* backup : backups) {
        AddButton(backup);
        if (backup->isLoading && !IsNew(*backup)) Download(backup);
    }
    Update();
    TweenIn();
}

void UISelectBackupPopup::Destroy() {
    for (HttpC* request : std::exchange(m_requests, {}))
        HttpS::RemoveComponent(request);
    UIRootContainer::Destroy();
}

void UISelectBackupPopup::AddButton(Profile* backup) {
    auto* button = New<UICBackupButton>(m_scrollable, backup, false);
    button->SetHitAction({this, [this, button = Handle(button)] {
                              if (!button->IsReady()) return;
                              SoundManager::PlayUISound(kSmallButton);
                              Choose(button->m_backup);
                          }});
    m_buttons.emplace_back(button);
}

void UISelectBackupPopup::Choose(Profile* backup) {
    Delegate<void(const std::string&)> remove;
    if (m_hasDeleteButtons) remove = {this, &UISelectBackupPopup::RemoveBackup};
    New<UIConfirmBackupPopup>(m_state, backup, m_selectionDoneAction, remove);
}

void UISelectBackupPopup::Download(Profile* backup) {
    // Only an account that the server doesn't know is forgotten; after all other errors it is asked again.
    const auto refused = [this, backup = Ref(backup)](const Any& error) {
        if (IsRetired()) return;
        const std::string& id = backup->playerId;
        if (error.Get<std::string>() != "BACKUP_NOT_FOUND") return Download(backup);
        // One who was played here may still be at another server, which this one's folder was copied from.
        // And a host doesn't know whom the game's own server would let in.
        const bool mayBeElsewhere = Settings::HasSession(id) || URL::s_serverKey.empty();
        mayBeElsewhere ? RemoveButton(id) : RemoveBackup(id);
    };
    m_requests.push_back(
        backup->GetFromServer({.ok = {this, &UISelectBackupPopup::Downloaded}, .error = {this, refused}}));
}

void UISelectBackupPopup::Downloaded(HttpC* c) {
    if (IsRetired()) return;
    auto* profile = AnswerOf<Data::BackupProfileData>(c);
    if (!profile) return GenericFailureCallback(c);
    profile->isLoading = false;
    PersistentData::UpdateBackupDatas({profile});
    for (UICBackupButton* button : m_buttons) {
        if (button->m_backup->playerId != profile->playerId) continue;
        button->SetBackup(profile);
        button->Update();
    }
}

void UISelectBackupPopup::RemoveBackup(const std::string& playerId) {
    PersistentData::DeleteBackup(playerId);
    RemoveButton(playerId);
    PersistentData::Init();
}

void UISelectBackupPopup::RemoveButton(const std::string& playerId) {
    const auto button = std::ranges::find_if(
        m_buttons, [&](const UICBackupButton* shown) { return shown->m_backup->playerId == playerId; });
    if (button != m_buttons.end()) {
        (*button)->DestroyNow();
        m_buttons.erase(button);
        m_scrollable->Update();
    }
}

}  // namespace Brindlemark
