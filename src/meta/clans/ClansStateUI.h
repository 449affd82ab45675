#pragma once

#include "data/Clan.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// What stands behind things on clans' screens. Their looks are rows in ClansStateUI.cpp.
enum class ClanPlate {
    Paper,   ///< a whole screen
    Boards,  ///< a form, or all about a clan
    Dark,    ///< a number
    SearchInput,
    ActiveSearchTab,    ///< open below, where it lies on the panel that it belongs to
    InactiveSearchTab,  ///< the same for one that is closed
    WhiteTextField,
    ToggleInputField,
    CountryListEntry,
    RatingBox,
    // Announcements in the chat.
    RaidAnnouncement,
    GreenAnnouncement,
    RedAnnouncement,
    YellowAnnouncement,
    // Cards in the chat.
    OrangeCard,  ///< an application
    BlueCard,    ///< the player's own request
    BrownCard,   ///< that of another one
    OwnedFragments,
    // Over the game.
    RaidDamage,
    OverlayMessage,
    // A switch: what it slides in, and what slides.
    ChatToggleOn,
    ChatToggleOff,
    ChatToggleKnobOn,
    ChatToggleKnobOff,
};
/// For SetDrawHandler().
UIDrawDelegate DrawPlate(ClanPlate plate);

/// The side on which the speaker is.
enum class SpeechBubbleTail { None, Left, Right };
UIDrawDelegate DrawSpeechBubble(SpeechBubbleTail tail, bool isOwn);

/// What clans' screens have in common: the styles of their texts, and the words for what they show. Names are
/// shown as they were typed, whatever that was.
struct ClansStateUI {
    // Each call asks for the language's font as it is now.
#define STYLE(name, ...) static FontData name();
#define BODY_STYLE(name, ...) static FontData name();
#include "meta/clans/ClanTextStyles.inc"
#undef STYLE
#undef BODY_STYLE
    /// The smallest size for what players write, so that words longer than a line are cut: a share of the
    /// screen's shorter side.
    static constexpr float kReadable = 0.02f;

    // --- Names.

    /// "Night Owls [OWL]"
    static std::string GetClanNameAndTagFormatted(const std::string& clanName, const std::string& clanTag);
    /// "[OWL] Annabel"; the name alone for a player without a clan.
    static std::string GetClanTagAndPlayerNameFormatted(const std::string& playerName,
                                                        const std::string& clanTag);
    static std::string ColorTag(std::string_view colorHexCode, const std::string& content);
    /// Gives a text such as these. Its shadow has no colours of its own.
    static void SetColoredText(UITextBase* text, const std::string& content);

    // --- Words.

    static std::string GetFormattedStringFromTeamRole(Data::TeamRole role);
    static std::string GetFormattedStringFromClanJointype(Data::TeamDataObject::JoinType joinType);
    static FontColors GetApplyTypeFontColors(Data::TeamDataObject::JoinType joinType);
    static std::string GetFormattedStringFromTeamMemberAmountBucket(
        Data::TeamSearchDataObject::MemberCountBucket bucket);
    static std::string GetFormattedStringFromPlayerClanStatus(
        Data::PlayerSearchDataObject::ClanMemberShipStatus status);
    static std::string GetFormattedStringFromPlayerRatingBucket(Data::RatingBucket rating);

    // --- Numbers behind a picture.

    /// Behind a trophy.
    static std::string FormatJoinRequirement(int requirement);
    static std::string FormatRaidScore(int64_t score);
    /// A picture of the inline atlas, as high as the letters beside it.
    static std::string InlineSprite(std::string_view name);
    /// By which names are listed: letters with marks stand beside those without.
    static std::string SortingKey(std::string_view name);
    /// "1 234 567"
    static std::string GroupDigits(int64_t number);

    // --- Parts of screens.

    /// Orange unless it is for something else.
    static Corbeline::UICButton* AddButton(UIComponent* parent, const UIPlace& place,
                                           const std::string& label, Delegate<void()> action,
                                           ButtonColorScheme scheme = ButtonColorScheme::Orange);
    /// Turns a button grey when there is a reason against what it does: a tap shows the reason then. It is
    /// the key of a text, or "" when the player may.
    static void Offer(Corbeline::UICButton* button, std::string_view whyNot, Delegate<void()> action);
    /// What was told about the screen that goes now.
    static void ClearMessage();
    /// A title over a part of a list.
    static Corbeline::UICTextbox* AddViewHeader(UIComponent* list, const std::string& text);
    /// In a list that is still to come.
    static void AddWheel(UIComponent* list);
    /// What somebody says, with their portrait beside it. The answer is the text.
    static Corbeline::UICTextbox* CreateSpeechBubble(UIComponent* area, const std::string& text,
                                                     const std::string& portraitId);
    /// Makes such a bubble of what fills an area, and puts the portrait beside it.
    static void LetSpeak(UIComponent* bubble, const std::string& portraitId);
    /// The clan's name on a ribbon, on the upper edge of a panel.
    static void AddClanNameBanner(UIComponent* panel, const Data::TeamDataObject& clan);
};

}  // namespace Brindlemark
