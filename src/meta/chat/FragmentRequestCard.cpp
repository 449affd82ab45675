#include "meta/chat/FragmentRequestCard.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/Donations.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Units.h"
#include "engine/RichText.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"
#include "framework/TouchAreaS.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/chat/ClanDonations.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/UnitCard.h"
#include "meta/widgets/ProgressBars.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICSprite, Corbeline::UICTextbox,
    Corbeline::UICTextFitted;
using enum RelativeTo;

std::string RarityWord(std::string_view unitGroup) {
    const Data::UnitGroupDataObject* group = Definitions::GetUnitGroup(unitGroup);
    const int value = group ? ItemKinds::GetRarityValue(group->rarity) : 1;
    return value == 3 ? "mythic" : value == 2 ? "rare" : "common";
}

void ChatFragmentRequestUI::Construct(UIComponent* feed, ClanChatStateSubMenu* tab,
                                      Data::FragmentRequest* request) {
    UIVerticalList::Construct(feed, "ChatFragmentRequestUI");
    Place({.width = 1 * ParentWidth});
    m_tab = tab;
    m_request = request;
    m_isOwn = request->playerId == tab->Chat().Player().playerId;
    if (request->donationsLeft < 1) return ShowFilled();
    m_shown = CurrentNumbers();
    AddBody();
    EventS::SubscribeToEvent(m_entity, ClanDonations::EVENT_SOURCE, ClanDonations::REFUSED,
                             {this, [this] { m_holdGoesOn = false; }});
}

// --- The card

void ChatFragmentRequestUI::AddBody() {
    auto* body = Add<UICanvas>(this, {.width = 0.97 * ParentWidth, .height = 0.18 * ScreenHeight});
    m_body = body;
    body->SetMargins({0, 0.01});
    const double side = m_isOwn ? 1 : 0;
    auto* card = Add<UICanvas>(body, {.width = 0.85 * ParentWidth, .align = {.x = side}});
    card->SetDrawHandler(DrawPlate(m_isOwn ? ClanPlate::BlueCard : ClanPlate::BrownCard));

    const Data::PlayerProfileData* profile = m_tab->Chat().GetProfile(m_request->playerId);
    auto* portrait = Add<UICButton>(
        card, {.width = 0.17 * ParentWidth, .margins = 0.01, .align = {.x = side}, .depth = -2},
        Delegate<void()>(m_tab, [tab = m_tab, id = m_request->playerId] { tab->ShowPlayerProfile(id); }));
    portrait->RemoveDrawHandler();
    New<UICBundledFittedTexture>(portrait,
                                 Definitions::GetPortraitAssetName(profile ? profile->portraitId : ""))
        ->flipX = m_isOwn;

    auto* content = Add<UICanvas>(card, {.width = 0.83 * ParentWidth, .align = {.x = 1 - side}, .depth = -2});
    Add<UIUnitCard>(
        content,
        {.width = 0.75 * OwnHeight, .height = 0.92 * ParentHeight, .align = {0.99, 0.5}, .depth = -2},
        m_request->unitGroup);
    auto* area = Add<UICanvas>(content, {.width = 0.83 * ParentWidth, .align = {.x = 0}});
    AddHeader(area);
    auto* lower = Add<UICanvas>(area, {.height = 0.66 * ParentHeight,
                                       .margins = {0.025, 0.025, 0.005, 0.015},
                                       .align = {.y = 0},
                                       .depth = -2});
    Add<UICTextFitted>(lower, {.height = 0.46 * ParentHeight, .align = {.y = 1}},
                       I18n::Translate(m_request->unitGroup + "_shards"),
                       ClansStateUI::ChatRequestUnitNameFont());
    m_bar = Add<UICSpriteProgressBar>(lower, {.height = 0.46 * ParentHeight, .align = {.y = 0}},
                                      m_shown.given, m_request->maxDonations, "clan_request_bar_background",
                                      "clan_request_bar_" + RarityWord(m_request->unitGroup));
    m_bar->CreateText(ClansStateUI::ClanButtonLabelFont(), 0.9f);
    if (m_isOwn) return;
    m_column = Add<UICanvas>(body, {.width = 0.14 * ParentWidth, .align = {.x = 1}});
    AddDonateColumn();
}

void ChatFragmentRequestUI::AddHeader(UIComponent* area) {
    // Within the card's edge and its cut corner.
    auto* header = Add<UICanvas>(area, {.height = 0.33 * ParentHeight,
                                        .margins = {0.012, 0, 0.005, 0, ScreenShortest},
                                        .align = {.y = 1},
                                        .depth = -1});
    New<UICSprite>(header, SpriteS::GetFrame("clan_request_header_gradient"));
    auto* texts = Add<UICanvas>(header, {.margins = {0.5, 0.12, OwnHeight}, .depth = -2});
    Add<UICTextFitted>(texts, {.width = 0.68 * ParentWidth, .align = {.x = 0}},
                       Engine::RichText::Escape(m_request->playerName) + " " +
                           ClansStateUI::ColorTag("#665b56", I18n::Translate("clan_chat_is_requesting")),
                       ClansStateUI::ChatMessageSenderNameFont())
        ->SetTextAlign(Align::Left);
    auto* time = Add<UICTextFitted>(texts, {.width = 0.3 * ParentWidth, .align = {.x = 1}}, TimeLeft(),
                                    ClansStateUI::ChatMessageTimeStampFont());
    time->SetTextAlign(Align::Right);
    m_timeText = time;
}

/// The same for the button, or for the time until there is one.
void ChatFragmentRequestUI::AddDonateColumn() {
    m_column->DestroyChildren();
    auto* upper = Add<UICanvas>(m_column, {.height = 0.5 * ParentHeight, .align = {.y = 1}});
    Add<UICTextFitted>(
        upper, {.height = 0.36 * ParentHeight, .align = {.y = 1}},
        I18n::Translate(m_shown.isWaiting ? "clan_chat_donation_cooldown" : "clan_chat_fragments_owned"),
        ClansStateUI::ChatMessageTimeStampFont());
    auto* box = Add<UICanvas>(upper, {.height = 0.58 * ParentHeight, .align = {.y = 0.05}});
    box->SetDrawHandler(DrawPlate(ClanPlate::OwnedFragments));
    if (m_shown.isWaiting) {
        Add<UIAnimatedClock>(
            box, {.width = 1 * OwnHeight, .height = 0.8 * ParentHeight, .align = {.x = 0.05}, .depth = -2});
        const Ref<Data::PlayerData> player = &m_tab->Chat().Player();
        const auto left = [player] {
            return TruncToInt32(std::ceil(GameConfig::m_donationConfig->DonationCooldownLeft(player)));
        };
        FontData style = ClansStateUI::ClanButtonLabelFont();
        style.colors.color = "ff8a8a";
        Add<UICTimerText>(
            box,
            {.width = 0.66 * ParentWidth, .height = 0.75 * ParentHeight, .align = {.x = 0.9}, .depth = -2},
            left(), style)
            ->SetTimerDelegates({this, left});
        return;
    }
    m_ownText = Add<UICTextFitted>(
        box, {.width = 0.66 * ParentWidth, .height = 0.85 * ParentHeight, .align = {.x = 0.1}, .depth = -2},
        IntText(m_shown.own), ClansStateUI::ClanButtonLabelFont());
    auto* info = Add<UICButton>(box, {.width = 1 * OwnHeight,
                                      .height = 0.85 * ParentHeight,
                                      .margins = 0,
                                      .align = {.x = 0.97},
                                      .depth = -2});
    info->SetHitAction({m_tab, [tab = m_tab, info] { tab->ExplainLimits(info); }});
    UIButtonDrawer::DrawButton(info, ButtonColorScheme::Toffee, ButtonBevelSize::Small, ButtonEdgeSize::Small,
                               false);
    Add<UICTextFitted>(info, {.height = 0.8 * ParentHeight, .depth = -2}, "i",
                       ClansStateUI::ClanButtonLabelFont());

    m_button = ClansStateUI::AddButton(
        m_column, {.height = 0.44 * ParentHeight, .align = {.y = 0}}, I18n::Translate("clan_chat_donate"), {},
        m_shown.mayGive ? ButtonColorScheme::Green : ButtonColorScheme::GrayScale);
    m_button->SetHitAction({this, &ChatFragmentRequestUI::Give});
    m_button->SetNeedsPause(NeedsPause::AfterEnds);
}

std::string ChatFragmentRequestUI::TimeLeft() const {
    const DateTime end =
        m_request->dt + TimeSpan::FromSeconds(60.0 * GameConfig::m_donationConfig->requestDurationMinutes);
    const int seconds = TruncToInt32((end - Corbeline::ServerTime::UtcNow()).TotalSeconds());
    if (seconds < 1) return "";
    const TimeValues values = TimeValues::FromSeconds(seconds);
    return I18n::Translate("expires_in") + " " +
           UICTimerText::GetTimeString(values, TimeValueFlags(values, 2));
}

UIComponent* ChatFragmentRequestUI::GoldSource() {
    return m_bar ? static_cast<UIComponent*>(m_bar) : this;
}

// --- What changes

ChatFragmentRequestUI::Numbers ChatFragmentRequestUI::CurrentNumbers() const {
    const ClanChat& chat = m_tab->Chat();
    const ClanDonations& donations = *chat.m_donations;
    Numbers now;
    now.given = m_request->maxDonations - donations.LeftOf(*m_request);
    if (m_isOwn) return now;
    now.own = donations.OwnFragments(m_request->unitGroup);
    now.mayGive = donations.RoomFor(*m_request).amount > 0;
    now.isWaiting = GameConfig::m_donationConfig->DonationCooldownLeft(&chat.Player()) > 0;
    return now;
}

void ChatFragmentRequestUI::Step() {
    UIVerticalList::Step();
    if (m_isFilled || m_isLeaving || !m_tab) return;
    StepHold();
    const Numbers now = CurrentNumbers();
    if (now != m_shown) ShowNumbers(now);
    if (m_timeText) {
        const std::string time = TimeLeft();
        if (time != m_timeText->Text()) m_timeText->SetText(time);
    }
    if (m_request->donationsLeft < 1) Fill();
}

void ChatFragmentRequestUI::ShowNumbers(const Numbers& numbers) {
    const Numbers before = std::exchange(m_shown, numbers);
    m_bar->IncreaseTo(numbers.given);
    if (m_isOwn) return;
    if (numbers.isWaiting != before.isWaiting) {
        AddDonateColumn();
        m_column->Update();
        return;
    }
    if (numbers.isWaiting) return;
    m_ownText->SetText(IntText(numbers.own));
    if (numbers.mayGive == before.mayGive) return;
    UIButtonDrawer::DrawButton(m_button,
                               numbers.mayGive ? ButtonColorScheme::Green : ButtonColorScheme::GrayScale);
    m_button->Update();
}

// --- Giving

/// A button that is held gives again and again, until a limit ends it.
void ChatFragmentRequestUI::StepHold() {
    constexpr float kFirst = 0.25f, kEach = 0.1f;
    const bool isHeld = m_button && m_button->IsHeldDown();
    if (isHeld && !m_wasHeld) {
        m_heldFor = 0;
        m_givenInHold = 0;
        m_holdGoesOn = true;
    }
    m_wasHeld = isHeld;
    if (!isHeld || !m_holdGoesOn) return;
    m_heldFor += Main::GetDeltaTime();
    if (m_heldFor < kFirst) return;
    m_holdGoesOn = m_tab->Chat().m_donations->Give(*m_request);
    if (!m_holdGoesOn) return;
    m_heldFor -= kEach;
    ++m_givenInHold;
    SoundManager::PlayUISound("/UIPurchaseSuccessful");
}

/// A button that was held has given already, and only tells what has ended that.
void ChatFragmentRequestUI::Give() {
    ClanDonations& donations = *m_tab->Chat().m_donations;
    const bool wasHeld = std::exchange(m_givenInHold, 0) > 0;
    if (!wasHeld && donations.Give(*m_request)) return SoundManager::PlayUISound("/UIPurchaseSuccessful");
    const Data::DonationRoom room = donations.RoomFor(*m_request);
    if (room.amount < 1) UIForegroundText::AddDefaultFloatingTextToUIElement(this, std::string(room.reason));
}

// --- The end

void ChatFragmentRequestUI::Shrink(const Delegate<void()>& then) {
    m_body->ScaleTo({.to = 0, .seconds = 0.2f, .after = 0.3f, .style = TweenStyle::CubicInOut, .then = then});
}

bool ChatFragmentRequestUI::HasLeft() {
    if (m_isFilled || !m_body) return true;
    if (!std::exchange(m_isLeaving, true))
        Shrink({this, [this] {
                    if (m_body) m_body->DestroyNow();
                }});
    return false;
}

void ChatFragmentRequestUI::Fill() {
    m_isFilled = true;
    Shrink({this, [this] {
                if (IsRetired()) return;
                DestroyChildren();
                ShowFilled();
                Update();
            }});
}

void ChatFragmentRequestUI::ShowFilled() {
    m_isFilled = true;
    SetMargins({0.008, OwnWidth});
    Add<UICTextbox>(
        this, {.width = 1 * ParentWidth, .height = 1 * ScreenHeight, .depth = -2},
        I18n::Translate("fragment_request_fulfilled",
                        {ClansStateUI::ColorTag("#336466", Engine::RichText::Escape(m_request->playerName))}),
        ClansStateUI::ChatAnnouncementFont(), Align::Center)
        ->AdjustHeightToTextHeight(true);
}

}  // namespace Brindlemark
