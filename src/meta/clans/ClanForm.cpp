#include "meta/clans/ClanForm.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Actions.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ClanRules.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "meta/clans/ClanCountries.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClanState.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/Leaderboards.h"
#include "meta/clans/OwnClan.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/PayQuestion.h"
#include "meta/shop/Prices.h"
#include "net/Requests.h"
#include "ui/widgets/Containers.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::AnswerOf;
using Data::BasicResource, Data::ClanLimits, Data::TeamDataObject;
using enum RelativeTo;
using JoinType = TeamDataObject::JoinType;

// --- The form

static constexpr JoinType kJoinTypes[] = {JoinType::Open, JoinType::Apply, JoinType::Invitation,
                                          JoinType::Closed};
static constexpr int kHighestRequirement = 4500, kRequirementStep = 100;

void ClanForm::Construct(UIComponent* parent, BmState* screen, const TeamDataObject& clan,
                         const Style& style) {
    UICanvas::Construct(parent, false, "ClanForm");
    constexpr double kGap = 0.02;
    SetMargins({kGap, kGap, style.isFounded ? 0.04 : kGap, 0.125});
    SetDrawHandler(DrawPlate(ClanPlate::Boards));
    if (style.isFounded) ClansStateUI::AddClanNameBanner(this, clan);
    const auto part = [](UIList* row, double width, const std::string& label) {
        return AddLabelled(row, {.width = width * Siblings}, label,
                           ClansStateUI::ClanStateGraniteBackroundLabelText());
    };
    auto* columns = New<UIFixedWidthHList>(this);
    static_cast<UIList*>(columns)->SetSpacing(0.03f, ScreenShortest);
    m_banner = Add<ClanBannerField>(columns, {.width = 0.3 * Siblings, .height = 0.6 * ParentHeight}, screen,
                                    clan.bannerID);
    // What the fields leave lies between them.
    auto* rows = Add<UIFixedHeightVList>(columns, {.width = 1 * Siblings, .margins = {0, 1, Siblings}});
    static_cast<UIList*>(rows)->SetSpacing(1, Siblings);
    constexpr UILength kField = 0.09 * ScreenHeight, kToggle = 0.115 * ScreenHeight;
    const auto addRow = [rows](UILength height) {
        auto* row = Add<UIFixedWidthHList>(rows, {.height = height});
        static_cast<UIList*>(row)->SetSpacing(kGap, ScreenShortest);
        return row;
    };

    auto* names = addRow(kField);
    m_name = New<ClanTextField>(part(names, 2, style.nameLabel),
                                ClanTextField::Style{.maxCharacters = ClanLimits::kLongestName}, clan.name);
    m_tag = New<ClanTextField>(part(names, 1, style.tagLabel),
                               ClanTextField::Style{.maxCharacters = ClanLimits::kLongestTag}, clan.clanTag);
    m_country = New<ClanCountryField>(part(addRow(kField), 1, I18n::Translate("clan_location_toggle_header")),
                                      screen, clan.location);
    if (style.isFounded)
        m_description = New<ClanTextField>(
            part(addRow(10 * Siblings), 1, I18n::Translate("clan_clan_description_inputfield_label")),
            ClanTextField::Style{.maxCharacters = ClanLimits::kLongestDescription,
                                 .hasSeveralLines = true,
                                 .align = Align::TopLeft},
            clan.desc);

    auto* toggles = addRow(kToggle);
    std::vector<std::string> joinTypes, requirements;
    for (const JoinType type : kJoinTypes)
        joinTypes.push_back(ClansStateUI::ColorTag("#" + ClansStateUI::GetApplyTypeFontColors(type).color,
                                                   ClansStateUI::GetFormattedStringFromClanJointype(type)));
    for (int requirement = 0; requirement <= kHighestRequirement; requirement += kRequirementStep)
        requirements.push_back(ClansStateUI::FormatJoinRequirement(requirement));
    const auto type = std::ranges::find(kJoinTypes, clan.joinType);
    m_joinType =
        New<UIToggleSelection>(part(toggles, 1, I18n::Translate("clan_join_type_toggle_header")), joinTypes,
                               type == std::end(kJoinTypes) ? 0 : static_cast<int>(type - kJoinTypes));
    const bool isStep =
        clan.joinReq >= 0 && clan.joinReq <= kHighestRequirement && clan.joinReq % kRequirementStep == 0;
    m_requirement =
        New<UIToggleSelection>(part(toggles, 1, I18n::Translate("clan_join_requirement_toggle_header")),
                               requirements, isStep ? clan.joinReq / kRequirementStep : 0);
}

Corbeline::UICButton* ClanForm::AddButton(const std::string& label, Delegate<void()> action,
                                          ButtonColorScheme scheme) {
    auto* place = Add<UICanvas>(
        this, {.height = 0.115 * ScreenShortest, .align = {.y = 0}, .ignoreParentMargins = true});
    return ClansStateUI::AddButton(place, {.width = 0.4 * ParentWidth, .height = 0.085 * ScreenShortest},
                                   label, std::move(action), scheme);
}

Ref<TeamDataObject> ClanForm::Clan() const {
    const Ref<TeamDataObject> clan = New<TeamDataObject>();
    clan->name = Trim(m_name->Text());
    clan->clanTag = m_tag->Text();
    clan->bannerID = m_banner->BannerId();
    clan->location = m_country->Code();
    clan->joinType = kJoinTypes[m_joinType->Index()];
    clan->joinReq = m_requirement->Index() * kRequirementStep;
    if (m_description) clan->desc = m_description->Text();
    return clan;
}

/// As players read it. A clan may keep the name and the tag that it had `before`, whatever they are.
static std::string WhyNot(const TeamDataObject& clan, const TeamDataObject* before = nullptr) {
    const std::string_view name = before && clan.name == before->name ? "" : Data::WhyNotName(clan.name);
    if (!name.empty()) return I18n::Translate(name, {ClanLimits::kShortestName, ClanLimits::kLongestName});
    const std::string_view tag =
        before && clan.clanTag == before->clanTag ? "" : Data::WhyNotTag(clan.clanTag);
    return tag.empty() ? "" : I18n::Translate(tag, {ClanLimits::kShortestTag, ClanLimits::kLongestTag});
}

static std::string PriceText(const char* text, int amount, std::string_view currency) {
    return I18n::Translate(text, {amount, PriceTextUtil::SpriteOf(currency)});
}

// --- Founding

void CreateClanState::Construct(const IBmState& shared, UIComponent* content) {
    BmState::Construct(shared);
    m_content = content;
    PassAction(Actions::BACK);
}

/// With what the player has typed before.
static Ref<TeamDataObject> NewClan(const Data::PlayerData& player) {
    const Ref<TeamDataObject> clan = New<TeamDataObject>();
    const std::vector<TranslatedLocale>& countries = ClanCountries::All();
    clan->bannerID = Data::ClanBannerId(1);
    clan->joinType = JoinType::Open;
    clan->location = countries[1].countryCode;  // the first one is any
    if (const Ref<TeamDataObject> draft = ClanNotes::Current().m_draft) {
        clan->name = draft->name;
        clan->clanTag = draft->clanTag;
        clan->location = draft->location;
    }
    const auto own = std::ranges::find(countries, player.countryCode, &TranslatedLocale::countryCode);
    if (own != countries.end() && !own->countryCode.empty()) clan->location = player.countryCode;
    return clan;
}

void CreateClanState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    const Data::TeamConfigDataObject& rules = *GameManager::GetTeamConfig();
    if (m_playerData->rank < rules.requiredCreationRank) {
        Add<Corbeline::UICTextbox>(
            m_content, {.width = 0.7 * ParentWidth, .depth = -2},
            I18n::Translate("clan_cant_create_clan_view_body_text", {rules.requiredCreationRank}),
            ClansStateUI::ClanStateBaseText(), Align::Center);
    } else {
        auto* page = Add<UICanvas>(m_content, {.margins = {0.02, 0.02, 0.015, 0.02}});
        auto* title = Add<Corbeline::UICTextFitted>(
            page, {.height = 0.055 * ScreenShortest, .align = {.y = 1}},
            I18n::Translate("clan_create_new_clan"), ClansStateUI::ClanStateUIViewHeaderTextFont());
        title->SetDepthOffset(-2);
        auto* area = Add<UICanvas>(page, {.margins = {0, 0, 0.06, 0}});
        m_form = New<ClanForm>(area, this, *NewClan(*m_playerData),
                               ClanForm::Style{I18n::Translate("clan_name"), I18n::Translate("clan_tag")});
        const BasicResource& price = *rules.creationCost;
        const std::string label = PriceText("clan_creation_button_label", price.amount, price.name);
        const bool canAfford = m_inventory->CanAffordPurchase(price.amount, price.name);
        m_form
            ->AddButton(label, {this, &CreateClanState::Found},
                        canAfford ? ButtonColorScheme::Orange : ButtonColorScheme::GrayScale)
            ->SetNeedsPause(PriceTextUtil::PauseFor(label));
    }
    m_content->Update();
}

void CreateClanState::Exit() {
    BmState::Exit();
    if (m_form) ClanNotes::Current().m_draft = m_form->Clan();
}

void CreateClanState::Found() {
    const Ref<TeamDataObject> clan = m_form->Clan();
    if (const std::string reason = WhyNot(*clan); !reason.empty())
        return UIForegroundText::AddDefaultFloatingTextToUIElement(m_form, reason);
    const BasicResource& price = *GameManager::GetTeamConfig()->creationCost;
    if (!CanPay(this, price.amount, price.name, true)) return;
    SoundManager::PlayUISound("/UIButtonGeneral");
    const auto founded = [this](HttpC* answer) {
        const Ref<Data::TeamCreationDataObject> news = AnswerOf<Data::TeamCreationDataObject>(answer);
        if (!news || !news->team) return;
        SoundManager::PlayUISound("/UIPurchaseSuccessful");
        m_form = nullptr;
        ClanNotes::Current().m_draft = nullptr;
        ClanState::Joined(this, news->team, news->raidData, ClanTab::Info);
        m_playerData->team->role = Data::TeamRole::Leader;
    };
    clan->CreateTeam(Errand(this, {this, founded}));
}

// --- Changing

void ClanSettingsPopup::Construct(BmState* screen) {
    UIFramedPopup::Construct(screen, PopupSize::PAPER, I18n::Translate("clan_settings_popup_header"));
    m_before = screen->m_playerData->teamData;
    const Data::TeamConfigDataObject& rules = *GameManager::GetTeamConfig();
    const auto label = [](const char* text, const BasicResource& price) {
        return I18n::Translate(text, {IntText(price.amount) + PriceTextUtil::SpriteOf(price.name)});
    };
    auto* page = Add<UICanvas>(m_content, {.margins = {0.015, 0.015, 0.05, 0.015}});
    m_form = New<ClanForm>(
        page, screen, *m_before,
        ClanForm::Style{label("clan_name_inputfield_label_settings", *rules.nameChangeCost),
                        label("clan_tag_inputfield_label_settings", *rules.tagChangeCost), true});
    const Ref<Data::TeamMembership> self = screen->m_playerData->team;
    m_form->m_name->SetWhyNot(Data::WhyNotEditName(self));
    m_form->m_tag->SetWhyNot(Data::WhyNotEditTag(self));
    for (const Handle<ClanTextField>& field : {m_form->m_name, m_form->m_tag})
        field->SetChangedAction({this, &ClanSettingsPopup::ShowPrice});
    m_button = m_form->AddButton("", {this, &ClanSettingsPopup::Save});
    ShowPrice();
    Open();
}

int ClanSettingsPopup::Price() const {
    const Data::TeamConfigDataObject& rules = *GameManager::GetTeamConfig();
    const TeamDataObject& before = *m_before;
    const Ref<TeamDataObject> now = m_form->Clan();
    return (now->name == before.name ? 0 : rules.nameChangeCost->amount) +
           (now->clanTag == before.clanTag ? 0 : rules.tagChangeCost->amount);
}

void ClanSettingsPopup::ShowPrice() {
    const int price = Price();
    static_cast<UITextBase*>(m_button->m_childs.back().Get())
        ->SetText(price < 1 ? I18n::Translate("clan_settins_save_button_label")
                            : PriceText("clan_settins_save_button_label_price", price,
                                        GameManager::GetTeamConfig()->nameChangeCost->name));
}

void ClanSettingsPopup::Save() {
    const TeamDataObject& before = *m_before;
    const Ref<TeamDataObject> now = m_form->Clan();
    const auto values = [](const TeamDataObject& clan) {
        return std::tie(clan.name, clan.clanTag, clan.desc, clan.location, clan.bannerID, clan.joinType,
                        clan.joinReq);
    };
    if (values(*now) == values(before)) {
        Close();
        return UIForegroundText::AddDefaultFloatingTextToUIElement(
            this, "clan_change_settings_no_changes_detected");
    }
    if (const std::string reason = WhyNot(*now, &before); !reason.empty())
        return UIForegroundText::AddDefaultFloatingTextToUIElement(this, reason);
    const int price = Price();
    // What stays the same isn't sent.
    if (now->name == before.name) now->name = nullptr;
    if (now->clanTag == before.clanTag) now->clanTag = nullptr;
    const Corbeline::HttpCallback saved{this, &ClanSettingsPopup::Saved};
    if (price < 1) {
        SoundManager::PlayUISound("/UIButtonGeneral");
        Data::TeamSettingsDataObject::UpdateTeamSettings(*now, Errand(m_screen, saved));
        return;
    }
    const auto pay = [screen = m_screen, now](int, const Corbeline::RequestCallbacks& callbacks) {
        Corbeline::RequestCallbacks told = callbacks;
        told.error = {screen, [screen, callbacks](const Any& code) {
                          callbacks.error(code);
                          ShowClanError(screen, code.Get<std::string>());
                      }};
        Data::TeamSettingsDataObject::UpdateTeamSettings(*now, told);
    };
    const auto showBanner = [banner = now->bannerID](UIComponent* area) {
        New<Corbeline::UICBundledFittedTexture>(area, banner);
    };
    PayQuestionState::Open(m_screen, {.title = "clan_change_settings_spending_popup_header",
                                      .text = "clan_change_settings_spending_popup_content",
                                      .price = {this, [price] { return price; }},
                                      .currency = GameManager::GetTeamConfig()->nameChangeCost->name,
                                      .pay = {m_screen, pay},
                                      .done = saved,
                                      .picture = {m_screen, showBanner}});
}

void ClanSettingsPopup::Saved(HttpC* answer) {
    Leaderboards::ForgetRunning();
    const Ref<Data::TeamUpdateDataObject> news = AnswerOf<Data::TeamUpdateDataObject>(answer);
    if (IsRetired() || !news || !news->team) return;
    ViewOwnClanInfoState::TakeClan(*m_screen->m_playerData, news->team);
    Close();
}

}  // namespace Brindlemark
