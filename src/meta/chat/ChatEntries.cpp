#include "meta/chat/ChatEntries.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Numbers.h"
#include "content/I18n.h"
#include "content/ServerTexts.h"
#include "data/ClanRules.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/Units.h"
#include "engine/RichText.h"
#include "meta/chat/ClanChat.h"
#include "meta/chat/ClanChatTab.h"
#include "meta/chat/FragmentRequestCard.h"
#include "meta/chat/RaidCards.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/raids/RaidLooks.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICSpriteFitted,
    Corbeline::UICTextbox, Corbeline::UICTextFitted;
using Engine::RichText;
using namespace Data;
using enum RelativeTo;

// --- What is told in one sentence

namespace {

/// Somebody in an entry. They may have another name by now.
struct Named {
    std::string id, name;
};
struct Sentence {
    Named first, second = {};
    std::string third = {};  ///< ready to be shown
};

template <class T>
Sentence Told(const ChatEntryDataObject& entry) {
    const T& told = static_cast<const T&>(entry);
    if constexpr (std::derived_from<T, MemberEvent>) {
        return {{told.playerId, told.name}};
    } else if constexpr (std::derived_from<T, ApplicationAnswer>) {
        return {{told.applierId, told.applierName}, {told.accepterId, told.accepterName}};
    } else if constexpr (std::is_same_v<T, InvitationAccepted>) {
        return {{told.playerId, told.playerName}, {told.inviterId, told.inviterName}};
    } else {
        Sentence sentence{{told.playerId, told.playerName}, {told.operatorId, told.operatorName}};
        if constexpr (requires { told.newRole; })
            sentence.third = ClansStateUI::GetFormattedStringFromTeamRole(told.newRole);
        if constexpr (requires { told.reason; })
            if (!told.reason.empty())
                sentence.third = I18n::Translate("formatted_quotation", {RichText::Escape(told.reason)});
        return sentence;
    }
}

struct SentenceRow {
    std::string_view type;
    Sentence (*told)(const ChatEntryDataObject&);
    const char* text;
    bool isSad;
    const char* overlayText;  ///< none for what isn't told there
    ClanPlate overlayPlate;

    template <class T>
    static constexpr SentenceRow Of(const char* text, bool isSad, const char* overlayText,
                                    ClanPlate overlayPlate) {
        return {T::kTypeName, &Told<T>, text, isSad, overlayText, overlayPlate};
    }
};
using enum ClanPlate;
constexpr SentenceRow kSentences[] = {
    SentenceRow::Of<ClanCreated>("clan_chat_clan_created", false, nullptr, GreenAnnouncement),
    SentenceRow::Of<Join>("join_clan_chat_announcement", false, "join_clan_chat_announcement",
                          GreenAnnouncement),
    SentenceRow::Of<Leave>("leave_clan_chat_announcement", true, "leave_clan_chat_announcement",
                           RedAnnouncement),
    SentenceRow::Of<Kicked>("kick_player_clan_chat_announcement", true,
                            "overlay_kick_player_clan_chat_announcement", RedAnnouncement),
    SentenceRow::Of<Promoted>("promoted_player_clan_chat_announcement", false,
                              "overlay_promoted_player_clan_chat_announcement", GreenAnnouncement),
    SentenceRow::Of<Demoted>("demoted_player_clan_chat_announcement", false,
                             "overlay_demoted_player_clan_chat_announcement", RedAnnouncement),
    SentenceRow::Of<LeadershipChange>("change_leadership_clan_chat_announcement", false,
                                      "overlay_change_leadership_clan_chat_announcement", YellowAnnouncement),
    SentenceRow::Of<ApplicationAccepted>("application_accepted_clan_chat_announcement", false,
                                         "overlay_application_accepted_clan_chat_announcement",
                                         GreenAnnouncement),
    SentenceRow::Of<ApplicationDeclined>("application_rejected_clan_chat_announcement", false,
                                         "overlay_application_rejected_clan_chat_announcement",
                                         RedAnnouncement),
    SentenceRow::Of<InvitationAccepted>("clan_invitation_accepted_chat_announcement", false,
                                        "join_clan_chat_announcement", GreenAnnouncement),
};

const SentenceRow* FindSentence(const ChatEventDataObject& event) {
    const auto row = std::ranges::find(kSentences, event.TypeName(), &SentenceRow::type);
    return row == std::end(kSentences) ? nullptr : row;
}

constexpr char kNameColor[] = "#336466", kReasonColor[] = "#594d34";

std::string SentenceInFeed(const SentenceRow& row, const ClanChat& chat, const ChatEntryDataObject& entry) {
    const Sentence told = row.told(entry);
    const auto nameOf = [&chat](const Named& named) {
        const PlayerProfileData* profile = chat.GetProfile(named.id);
        return ClansStateUI::ColorTag(kNameColor, RichText::Escape(profile ? profile->name : named.name));
    };
    const bool isReason = !told.third.empty() && dynamic_cast<const Kicked*>(&entry);
    return I18n::Translate(row.text,
                           {nameOf(told.first), nameOf(told.second),
                            isReason ? ClansStateUI::ColorTag(kReasonColor, told.third) : told.third});
}

std::string SentenceInOverlay(const SentenceRow& row, const ChatEntryDataObject& entry) {
    const Sentence told = row.told(entry);
    return I18n::Translate(
        row.overlayText, {RichText::Escape(told.first.name), RichText::Escape(told.second.name), told.third});
}

UIVerticalList* AddAnnouncement(UIComponent* feed, const std::string& text, const FontData& font) {
    auto* root = Add<UIVerticalList>(feed, {.width = 0.8 * ParentWidth, .margins = {0.01, OwnWidth}});
    Add<UICTextbox>(root, {.width = 1 * ParentWidth, .height = 1 * ScreenHeight, .depth = -2}, text, font,
                    Align::Center)
        ->AdjustHeightToTextHeight(true);
    return root;
}

std::string TextOf(const Message& message) {
    return message.censored ? I18n::Translate("clan_chat_censored_message_content")
                            : RichText::Escape(message.content);
}

// --- What people say

UIComponent* AddPortrait(UIComponent* parent, const UIPlace& place, const std::string& portraitId,
                         bool isMirrored) {
    auto* portrait =
        Add<UICBundledFittedTexture>(parent, place, Definitions::GetPortraitAssetName(portraitId));
    portrait->flipX = isMirrored;
    return portrait;
}

/// With the sender's name above it when somebody else spoke before.
UIComponent* AddBubble(UIComponent* feed, ClanChatStateSubMenu* tab, Message* message, bool isNamed) {
    const ClanChat& chat = tab->Chat();
    if (message->censored) message->content = TextOf(*message);  // for whoever reports it, too
    const bool isOwn = message->playerId == chat.Player().playerId;
    const double side = isOwn ? 1 : 0;
    // Beside the bubble is room for the portrait.
    constexpr double kPortrait = 0.12;
    auto* root = Add<UIVerticalList>(
        feed, {.width = 1 * ParentWidth,
               .margins = {isOwn ? 0 : kPortrait, isOwn ? kPortrait : 0, 0, 0, ScreenHeight}});
    auto* bubble = New<UIVerticalList>(root);
    bubble->Place({.margins = {0.02, 0.01}, .align = {.x = side}, .depth = -2});
    bubble->SetDrawHandler(DrawSpeechBubble(!isNamed ? SpeechBubbleTail::None
                                            : isOwn  ? SpeechBubbleTail::Right
                                                     : SpeechBubbleTail::Left,
                                            isOwn));
    UICanvas* header =
        isNamed
            ? Add<UICanvas>(bubble, {.width = 0.3 * ScreenHeight, .height = 0.03 * ScreenHeight, .depth = -2})
            : nullptr;
    auto* body =
        Add<UICTextbox>(bubble, {.width = 0.7 * ScreenHeight, .height = 1 * ScreenHeight, .depth = -2},
                        TextOf(*message), ClansStateUI::ChatMessageBodyFont(), Align::Left);
    body->AdjustWidthToTextWidth(true);
    body->AdjustHeightToTextHeight(true);
    body->m_maximumWidth = 0.7f;
    body->m_mininumWidth = isNamed ? 0.36f : 0.02f;
    if (!isOwn) {
        bubble->SetTouchable();
        bubble->SetHitAction({tab, [tab, message = Ref(message)] { tab->MessagePressed(message); }});
    }
    if (!isNamed) return root;

    const PlayerProfileData* profile = chat.GetProfile(message->playerId);
    std::string name = RichText::Escape(profile ? profile->name : message->name);
    if (profile && profile->team && profile->team->role > TeamRole::Member)
        name += " - " + ClansStateUI::GetFormattedStringFromTeamRole(profile->team->role);
    Add<UICTextFitted>(header, {.width = 0.66 * ParentWidth, .align = {.x = 0}, .depth = -2}, name,
                       ClansStateUI::ChatMessageSenderNameFont())
        ->SetTextAlign(Align::Left);
    Add<ChatAge>(header, {.width = 0.32 * ParentWidth, .align = {.x = 1}, .depth = -2}, message->dt,
                 ClansStateUI::ChatMessageTimeStampFont());
    root->Update();
    header->SetWidth(body->GetActualWidth(), World);

    auto* portrait =
        Add<UICButton>(root,
                       {.width = 0.075 * ScreenHeight,
                        .height = 0.075 * ScreenHeight,
                        .margins = 0,
                        .align = {side, 1},
                        .offset = {isOwn ? 0.105 : -0.105, 0, ScreenHeight},
                        .depth = -2},
                       Delegate<void()>(tab, [tab, id = message->playerId] { tab->ShowPlayerProfile(id); }));
    portrait->SetRogue();
    portrait->RemoveDrawHandler();
    AddPortrait(portrait, {}, profile ? profile->portraitId : "", isOwn);
    return root;
}

/// Within so many minutes.
bool IsFollowUp(const Message& message, const ChatEntryDataObject* previous) {
    constexpr double kMinutes = 5;
    const auto* before = dynamic_cast<const Message*>(previous);
    return before && before->playerId == message.playerId &&
           (message.dt - before->dt).TotalMinutes() < kMinutes;
}

// --- Applications

void AddAnswers(UIComponent* row, Data::Apply* apply) {
    auto* answers = Add<UICanvas>(row, {.width = 0.14 * ParentWidth, .align = {.x = 1}});
    const auto add = [&](double side, ButtonColorScheme scheme, const char* icon, const char* action) {
        auto* button = Add<UICButton>(
            answers,
            {.width = 0.47 * ParentWidth, .height = 1 * OwnWidth, .margins = 0, .align = {.x = side}}, action,
            nullptr, apply);
        UIButtonDrawer::DrawButton(button, scheme);
        Add<UICSpriteFitted>(button,
                             {.width = 0.65 * ParentWidth, .height = 0.65 * ParentHeight, .depth = -2},
                             SpriteS::GetFrame(icon));
    };
    add(0, ButtonColorScheme::Green, "icon_confim", "AcceptApplication");
    add(1, ButtonColorScheme::Red, "icon_decline", "DeclineApplication");
}

UIComponent* AddApplication(UIComponent* feed, ClanChatStateSubMenu* tab, Data::Apply* apply) {
    const ClanChat& chat = tab->Chat();
    auto* row = Add<UICanvas>(feed, {.width = 0.97 * ParentWidth, .height = 0.19 * ScreenHeight});
    row->SetMargins({0, 0.01});
    auto* card = Add<UICanvas>(row, {.width = 0.85 * ParentWidth, .align = {.x = 0}});
    card->SetDrawHandler(DrawPlate(ClanPlate::OrangeCard));
    const PlayerProfileData* profile = chat.GetProfile(apply->playerId);
    auto* portrait =
        Add<UICButton>(card, {.width = 0.16 * ParentWidth, .margins = 0.01, .align = {.x = 0}, .depth = -2},
                       Delegate<void()>(tab, [tab, id = apply->playerId] { tab->ShowPlayerProfile(id); }));
    portrait->RemoveDrawHandler();
    AddPortrait(portrait, {}, profile ? profile->portraitId : "", false);

    auto* bubble = Add<UICanvas>(card, {.width = 0.8 * ParentWidth,
                                        .height = 0.82 * ParentHeight,
                                        .margins = {0.02, 0.01},
                                        .align = {.x = 0.95},
                                        .depth = -2});
    bubble->SetDrawHandler(DrawSpeechBubble(SpeechBubbleTail::Left, false));
    bubble->SetTouchable();
    bubble->SetHitAction({tab, [tab, apply = Ref(apply)] { tab->MessagePressed(apply); }});
    auto* header = Add<UICanvas>(bubble, {.height = 0.03 * ScreenHeight, .align = {.y = 1}, .depth = -2});
    Add<UICTextFitted>(header, {.width = 0.7 * ParentWidth, .align = {.x = 0}, .depth = -2},
                       I18n::Translate("player_wants_to_join_clan",
                                       {ClansStateUI::ColorTag("#035759", RichText::Escape(apply->name))}),
                       ClansStateUI::ChatMessageTimeStampFont())
        ->SetTextAlign(Align::Left);
    Add<ChatAge>(header, {.width = 0.28 * ParentWidth, .align = {.x = 1}, .depth = -2}, apply->dt,
                 ClansStateUI::ChatMessageTimeStampFont());
    const FontData font = ClansStateUI::ChatMessageBodyFont();
    Add<UICTextbox>(bubble, {.height = 0.7 * ParentHeight, .align = {.y = 0}, .depth = -2},
                    RichText::Escape(apply->content), font, Align::TopLeft)
        ->SetMinMaxFontSize(ClansStateUI::kReadable, font.size, ScreenShortest);
    const TeamMembership* self = chat.Player().team;
    if (self && self->role >= TeamRole::Elder) AddAnswers(row, apply);
    return row;
}

std::string AdminText(const AdminMessage& message) {
    return ClansStateUI::ColorTag("#5c544e", I18n::Translate("clan_chat_admin_message_header")) +
           "<space=0.25em><voffset=-0.125em><sprite name=\"clans_notification\"></voffset>\n" +
           message.content;
}

}  // namespace

static std::string AgeText(const DateTime& time) {
    const ShortAge age = AgeInShort(AgeOf(time));
    return I18n::Translate("format_x_time_ago", {age.count, age.unit});
}

static int MinutesSince(const DateTime& time) {
    return TruncToInt32(AgeOf(time).TotalMinutes());
}

void ChatAge::Construct(UIComponent* parent, const DateTime& time, const FontData& style) {
    UICTextFitted::Construct(parent, AgeText(time), style);
    SetTextAlign(Align::Right);
    m_time = time;
    m_minutes = MinutesSince(time);
}

void ChatAge::Step() {
    UICTextFitted::Step();
    const int minutes = MinutesSince(m_time);
    if (std::exchange(m_minutes, minutes) != minutes) SetText(AgeText(m_time));
}

ChatElement AddChatEntry(UIComponent* feed, ClanChatStateSubMenu* tab, ChatEntryDataObject* entry,
                         const ChatEntryDataObject* previous) {
    constexpr float kGap = 0.01f, kSmallGap = 0.004f;
    if (const SentenceRow* row = FindSentence(*entry)) {
        const FontData font =
            row->isSad ? ClansStateUI::RedChatAnnouncementFont() : ClansStateUI::ChatAnnouncementFont();
        return {AddAnnouncement(feed, SentenceInFeed(*row, tab->Chat(), *entry), font), kGap};
    }
    if (auto* message = dynamic_cast<Message*>(entry)) {
        const bool isFollowUp = IsFollowUp(*message, previous);
        return {AddBubble(feed, tab, message, !isFollowUp), isFollowUp ? kSmallGap : kGap};
    }
    if (auto* apply = dynamic_cast<Data::Apply*>(entry)) return {AddApplication(feed, tab, apply), kGap};
    if (auto* request = dynamic_cast<FragmentRequest*>(entry))
        return {New<ChatFragmentRequestUI>(feed, tab, request), kGap};
    if (const auto* start = dynamic_cast<const RaidStart*>(entry))
        return {AddRaidStartCard(feed, tab, *start), kGap};
    if (const auto* result = dynamic_cast<const RaidResult*>(entry))
        return {AddRaidResultCard(feed, tab, *result), kGap};
    const auto* admin = dynamic_cast<const AdminMessage*>(entry);
    if (!admin) LogOnce(LogLevel::Error, "The clan's chat can't show a " + std::string(entry->TypeName()));
    return {AddAnnouncement(feed, admin ? AdminText(*admin) : "", ClansStateUI::ChatAnnouncementFont()),
            kGap};
}

// --- For later screens

UIComponent* AddPortraitToMessage(UIComponent* message, const std::string& portraitId, bool isMirrored,
                                  float horizontalAlign) {
    const float side = horizontalAlign - 0.5f;
    UIComponent* portrait = AddPortrait(message,
                                        {.width = 0.12 * ScreenHeight,
                                         .height = 0.8 * ScreenHeight,
                                         .align = {horizontalAlign, 1},
                                         .offset = {2.66f * side, 0, OwnWidth},
                                         .depth = -2},
                                        portraitId, isMirrored);
    Add<Corbeline::UICSpriteFitted>(portrait,
                                    {.width = 1.1 * ParentWidth,
                                     .height = 1.1 * ParentHeight,
                                     .offset = {0.18f * side, -0.06, ParentHeight},
                                     .depth = 1},
                                    SpriteS::GetFrame("clan_profile_dropshadow"));
    return portrait;
}

UIComponent* AddPlayerBannerAndNameToMessage(UIComponent* message, const std::string& portraitId,
                                             const std::string& name) {
    auto* sender = Add<UICanvas>(
        message,
        {.width = 0.25 * ParentWidth, .align = {.x = 0}, .offset = {-1.15, 0, OwnWidth}, .depth = -2});
    AddPortrait(sender, {.height = 0.66 * ParentHeight, .align = {.y = 1}, .depth = -2}, portraitId, false);
    auto* container = New<UICanvas>(sender, false, "NameAndRoleContainer");
    container->Place({.height = 0.33 * ParentHeight, .align = {.y = 0}, .depth = -2});
    if (!name.empty())
        Add<UICTextFitted>(container, {.width = 0.88 * ParentWidth, .depth = -2}, RichText::Escape(name),
                           ClansStateUI::OverlayChatMessageFont())
            ->SetTextAlign(Align::MidlineLeft);
    return sender;
}

UIComponent* AddTimeStampToPlayerMessages(UIComponent* message, const std::string& time) {
    auto* text = Add<UICTextFitted>(
        message, {.width = 0.66 * ParentWidth, .height = 0.2 * ParentHeight, .align = {0.96, 1}, .depth = -2},
        time, ClansStateUI::ChatMessageBodyFont());
    text->SetTextAlign(Align::MidlineRight);
    return text;
}

// --- Over the game

namespace {

/// Sizes are widths of the list.
UICanvas* AddOverlayHeader(UIComponent* root, const std::string& portraitId, const std::string& name) {
    auto* header = Add<UICanvas>(root, {.width = 1 * ParentWidth, .height = 0.05 * ScreenShortest});
    header->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
    AddPortrait(header,
                {.width = 0.13 * ParentWidth, .height = 1.25 * ParentHeight, .align = {0, 0}, .depth = -3},
                portraitId, false);
    auto* text = Add<UICTextFitted>(
        header,
        {.width = 0.83 * ParentWidth, .height = 0.72 * ParentHeight, .align = {.x = 0.95}, .depth = -2}, name,
        ClansStateUI::OverlayChatMessageFont());
    text->SetTextAlign(Align::Left);
    return header;
}

UIVerticalList* AddOverlayPanel(UIComponent* parent, ClanPlate plate, const std::string& text,
                                const FontData& font) {
    auto* panel = Add<UIVerticalList>(parent, {.width = 1 * ParentWidth, .margins = {0.015, 0.01}});
    panel->SetDrawHandler(DrawPlate(plate));
    auto* box = Add<UICTextbox>(panel, {.width = 1 * ParentWidth, .height = 1 * ScreenHeight, .depth = -2},
                                "", font, Align::Left);
    ClansStateUI::SetColoredText(box, text);
    box->AdjustHeightToTextHeight(true);
    return panel;
}

UIComponent* AddOverlayTalk(UIComponent* list, const std::string& portraitId, const std::string& name,
                            const std::string& text) {
    auto* root = Add<UIVerticalList>(list, {.width = 1 * ParentWidth});
    AddOverlayHeader(root, portraitId, RichText::Escape(name));
    AddOverlayPanel(root, ClanPlate::OverlayMessage, text, ClansStateUI::OverlayChatBodyFont());
    return root;
}

UIComponent* AddOverlayRequest(UIComponent* list, const std::string& portraitId,
                               const FragmentRequest& request) {
    auto* root = Add<UIVerticalList>(list, {.width = 1 * ParentWidth});
    AddOverlayHeader(root, portraitId,
                     RichText::Escape(request.playerName) + " " + I18n::Translate("clan_chat_is_requesting"));
    AddOverlayPanel(root, ClanPlate::OverlayMessage,
                    I18n::Translate("clan_chat_request_fragment_name", {I18n::Translate(request.unitGroup)}),
                    ClansStateUI::ChatRequestUnitNameFont());
    Add<UICSpriteFitted>(
        root,
        {.width = 0.07 * ScreenShortest, .height = 0.07 * ScreenShortest, .align = {1, 0.3}, .depth = -4},
        SpriteS::GetFrame("shards_icon_small_" + RarityWord(request.unitGroup)))
        ->SetRogue();
    return root;
}

UIComponent* AddOverlayRaid(UIComponent* list, const std::string& text, int starRating) {
    UIVerticalList* panel =
        AddOverlayPanel(list, ClanPlate::RaidAnnouncement, text, ClansStateUI::OverlayChatMessageFont());
    if (starRating > 0)
        AddStarRating(
            panel,
            {.width = 0.05 * ScreenShortest, .height = 0.05 * ScreenShortest, .align = {1, 0.5}, .depth = -4},
            RaidKind::Of(GameMode::PVE), starRating)
            ->SetRogue();
    return panel;
}

/// Somebody has just taken a heart. That of an earlier boss may have waited for the server.
UIComponent* AddOverlayDamage(UIComponent* list, const ClanChat& chat, const RaidPlayerUpdate& update) {
    const RaidData* raid = chat.Player().raidData;
    if (!raid || !raid->teamRaid || update.playerId == chat.Player().playerId) return nullptr;
    if (raid->teamRaid->_id.Text() != update.id) return nullptr;
    const auto* known = raid->teamRaid->GetParticipationData(update.playerId);
    if ((known ? known->lifeDamage : 0) >= update.lifeDamage) return nullptr;
    const PlayerProfileData* member = chat.GetProfile(update.playerId);
    const std::string boss = raid->raid ? I18n::Translate("raid_boss_realname_" + raid->raid->name) : "";
    return AddOverlayPanel(list, ClanPlate::RaidDamage,
                           RichText::Escape(member ? member->name : "Unknown Player") + " " +
                               ClansStateUI::InlineSprite("raid_heartdamage_icon") + " " +
                               ClansStateUI::ColorTag("#F85F76", boss),
                           ClansStateUI::OverlayChatMessageFont());
}

}  // namespace

UIComponent* AddOverlayMessage(UIComponent* list, const ClanChat& chat, const ChatEventDataObject& event) {
    const auto portraitOf = [&chat](const std::string& player) {
        const PlayerProfileData* profile = chat.GetProfile(player);
        return profile ? profile->portraitId : "";
    };
    const std::string& self = chat.Player().playerId;
    if (const SentenceRow* row = FindSentence(event)) {
        if (!row->overlayText) return nullptr;
        return AddOverlayPanel(list, row->overlayPlate,
                               SentenceInOverlay(*row, static_cast<const ChatEntryDataObject&>(event)),
                               ClansStateUI::OverlayChatMessageFont());
    }
    if (const auto* message = dynamic_cast<const Message*>(&event)) {
        if (message->playerId == self) return nullptr;
        return AddOverlayTalk(list, portraitOf(message->playerId), message->name, TextOf(*message));
    }
    if (const auto* admin = dynamic_cast<const AdminMessage*>(&event))
        return AddOverlayTalk(
            list, "", admin->name.empty() ? I18n::Translate("clan_chat_admin_message_header") : admin->name,
            admin->content);
    if (const auto* request = dynamic_cast<const FragmentRequest*>(&event))
        return AddOverlayRequest(list, portraitOf(request->playerId), *request);
    if (const auto* apply = dynamic_cast<const Data::Apply*>(&event))
        return AddOverlayPanel(
            list, ClanPlate::YellowAnnouncement,
            I18n::Translate("overlay_application_clan_chat_announcement", {RichText::Escape(apply->name)}),
            ClansStateUI::OverlayChatMessageFont());
    if (const auto* start = dynamic_cast<const RaidStart*>(&event))
        return AddOverlayRaid(list, I18n::Translate("raid_overlaychat_new"), start->starRating);
    if (const auto* result = dynamic_cast<const RaidResult*>(&event)) {
        const bool isWon = IsWon(*result);
        return AddOverlayRaid(list,
                              I18n::Translate(isWon ? "raid_overlaychat_victory" : "raid_overlaychat_defeat",
                                              {isWon ? "<color=#FFBF2E>" : "<color=#EA5555>", "</color>"}),
                              result->starRating);
    }
    const auto* damage = dynamic_cast<const RaidPlayerUpdate*>(&event);
    return damage ? AddOverlayDamage(list, chat, *damage) : nullptr;
}

}  // namespace Brindlemark
