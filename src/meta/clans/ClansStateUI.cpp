#include "meta/clans/ClansStateUI.h"

#include <algorithm>
#include <array>

#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "content/LocalizedFontManager.h"
#include "content/ResourceManager.h"
#include "data/Definitions.h"
#include "engine/RichText.h"
#include "framework/Entity.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using namespace Data;
using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICTextbox,
    Corbeline::UICTextFitted;
using Engine::RichText;
using enum RelativeTo;

// --- Plates

namespace {

enum class Form { Cut, Tab, CutBelow };
enum class Surface { Plain, Wood, Paper };

/// From a face's upper left edge on, clockwise. None when the edge is lit as that face is.
using Edges = std::array<const char*, 8>;
constexpr Edges kPaperEdges{"f3e6c8", "fff9ed", "f3e6c8", "a38975", "a38975", "a38975", "a38975", "a38975"},
    kClosedTabEdges{"d2c4a3", "f3e6c8", "d2c4a3", "896d4d", "896d4d", "896d4d", "896d4d", "896d4d"},
    kBoardEdges{"6e4630", "b08a62", "a57150", "a57150", "6e4630", "4a2b1a", "4a2b1a", "4a2b1a"},
    kSunkEdges{"b89a6c", "8f7147", "a5875b", "d9c294", "fff6dc", "fffaec", "fff6dc", "d9c294"},
    kListEdges{"e9d4a6", "f6e9c8", "f6e9c8", "f6e9c8", "e9d4a6", "d5bb90", "d5bb90", "d5bb90"},
    kBlueEdges{"dcf2f3", "ffffff", "dcf2f3", "67838a", "67838a", "67838a", "67838a", "67838a"},
    kBrownEdges{"f2e3c4", "ffffff", "f2e3c4", "8f8066", "8f8066", "8f8066", "8f8066", "8f8066"},
    kOnEdges{"8fc330", "5f7e1a", "5f7e1a", "5f7e1a", "8fc330", "a5d044", "a5d044", "a5d044"},
    kOffEdges{"3d2d1f", "39291c", "39291c", "39291c", "3d2d1f", "51432c", "51432c", "51432c"},
    kOnKnobEdges{"f1e0b1", "f6eccf", "f6eccf", "f6eccf", "f1e0b1", "d6bf9a", "d6bf9a", "d6bf9a"},
    kOffKnobEdges{"888271", "b6b68c", "b6b68c", "b6b68c", "888271", "4b4036", "4b4036", "4b4036"};

/// Lengths are shares of the screen's shorter side.
struct PlateLook {
    ClanPlate plate;
    const char *top, *bottom;  ///< the second one is none for a plain face
    double corner, edge = 0;
    Surface surface = Surface::Plain;
    Edges edges{};
    Form form = Form::Cut;
};
constexpr PlateLook kPlates[] = {
    {ClanPlate::Boards, "744822", nullptr, 0.02, 0.0075, Surface::Wood, kBoardEdges},
    {ClanPlate::Dark, "00000099", nullptr, 0.007},
    {ClanPlate::SearchInput, "dfd3bf", nullptr, 0.01, 0.005, Surface::Paper, kPaperEdges},
    {ClanPlate::ActiveSearchTab, "dfd3bf", nullptr, 0.012, 0.005, Surface::Paper, kPaperEdges, Form::Tab},
    {ClanPlate::InactiveSearchTab, "b2a381", nullptr, 0.012, 0.005, Surface::Plain, kClosedTabEdges,
     Form::Tab},
    {ClanPlate::WhiteTextField, "f8ecd0", nullptr, 0.005, 0.003, Surface::Paper, kSunkEdges},
    {ClanPlate::ToggleInputField, "20191599", nullptr, 0.006, 0.004},
    {ClanPlate::CountryListEntry, "efdbac", nullptr, 0.005, 0.003, Surface::Plain, kListEdges},
    {ClanPlate::RatingBox, "f8ecd0", nullptr, 0.005, 0.003, Surface::Paper, kSunkEdges},
    {ClanPlate::RaidAnnouncement, "443a4e", nullptr, 0.009, 0.003},
    {ClanPlate::GreenAnnouncement, "6d9f1c", nullptr, 0.009, 0.003},
    {ClanPlate::RedAnnouncement, "be3f48", nullptr, 0.009, 0.003},
    {ClanPlate::YellowAnnouncement, "dd8823", nullptr, 0.009, 0.003},
    {ClanPlate::OrangeCard, "dd8823", nullptr, 0.012, 0.005, Surface::Paper},
    {ClanPlate::BlueCard, "a4dae9", nullptr, 0.012, 0.005, Surface::Paper, kBlueEdges},
    {ClanPlate::BrownCard, "d2b480", nullptr, 0.012, 0.005, Surface::Paper, kBrownEdges},
    {ClanPlate::OwnedFragments, "c9b085", "d2c09f", 0.006},
    {ClanPlate::RaidDamage, "00000099", nullptr, 0.009},
    {ClanPlate::OverlayMessage, "fcfcfca8", nullptr, 0.01, 0, Surface::Plain, {}, Form::CutBelow},
    {ClanPlate::ChatToggleOn, "89c02a", nullptr, 0.006, 0.005, Surface::Plain, kOnEdges},
    {ClanPlate::ChatToggleOff, "413021", nullptr, 0.006, 0.005, Surface::Plain, kOffEdges},
    {ClanPlate::ChatToggleKnobOn, "efe0b8", nullptr, 0.006, 0.005, Surface::Plain, kOnKnobEdges},
    {ClanPlate::ChatToggleKnobOff, "787068", nullptr, 0.006, 0.005, Surface::Plain, kOffKnobEdges},
};

UILook LookOf(Surface surface, UIComponent* c) {
    switch (surface) {
        case Surface::Wood:
            return {.material = UIConfig::WoodMaterial()->m_textureMaterial, .uv = c->GetUVRect()};
        case Surface::Paper:
            return {.material = ResourceManager::GetMaterial(BM_RESOURCE::PaperMaterial_Material),
                    .uv = c->GetUVRect(3, 2)};
        case Surface::Plain:
            break;
    }
    return {};
}

ColorsByDirection EdgesOf(const PlateLook& look) {
    if (look.edges[0]) return ColorsByDirection(std::vector<UIColor>(look.edges.begin(), look.edges.end()));
    const UIColor face = look.top;
    const Color light = Lerp(face, kWhite, 0.35f), dark = Lerp(face, kBlack, 0.4f);
    return {light, Lerp(face, kWhite, 0.6f), light, face, dark, dark, dark, face};
}

void DrawPlateOf(UIComponent* c, const PlateLook& look) {
    const auto size = static_cast<float>(UIManager::ScreenShortestSize());
    const float corner = static_cast<float>(look.corner) * size;
    UIPainter painter(c);
    const Points outline = look.form == Form::Cut   ? painter.CutRect(corner)
                           : look.form == Form::Tab ? painter.FlatBottomRect(corner)
                                                    : painter.FlatTopRect(corner, true);
    const UIPaint face =
        look.bottom ? UIPaint(VerticalGradient{look.bottom, look.top}) : UIPaint(UIColor(look.top));
    painter.Fill(outline, face, LookOf(look.surface, c));
    if (look.edge > 0)
        painter.Stroke(outline, EdgesOf(look), static_cast<float>(look.edge) * size, {.depth = -0.1f});
}

/// Between the sides of a wooden frame, which throws its shadow on it.
void DrawPaper(UIComponent* c) {
    const UIMaterialWood* wood = UIConfig::WoodMaterial();
    const float width = c->m_actualWidth - 2 * wood->m_defaultBevelWidth, height = c->m_actualHeight;
    UIPainter painter(c);
    painter.Fill(painter.Rect(), "efe1ca", LookOf(Surface::Paper, c));
    painter.Fill(DebugDraw::GetRect(width, 0.1f * height, {0, 0.45f * height}),
                 VerticalGradient{"00000000", "0000001f"}, {.depth = -0.1f});
    painter.Fill(DebugDraw::GetRect(width, 0.05f * height, {0, -0.475f * height}),
                 VerticalGradient{"0000001f", "00000000"}, {.depth = -0.1f});
    UIMaterial::DrawSideBevels(c, wood->m_popupBevelColors, wood->m_defaultBevelWidth, 1);
}

void DrawBubble(UIComponent* c, SpeechBubbleTail tail, UIColor color) {
    const auto size = static_cast<float>(UIManager::ScreenShortestSize());
    const float radius = 0.012f * size, side = tail == SpeechBubbleTail::Left ? -1.0f : 1.0f;
    // Out of the edge, near the top.
    const float x = side * (c->m_actualWidth / 2 - 1), y = c->m_actualHeight / 2 - 1.8f * radius,
                height = std::min(0.03f * size, c->m_actualHeight - 3 * radius);
    Points point{{x, y - height}, {x, y}, {x + side * 0.035f * size, y - height / 2}};
    if (side < 0) std::reverse(point.begin(), point.end());
    UIPainter painter(c);
    const auto draw = [&](UIColor paint, const UILook& look) {
        painter.Fill(painter.RoundedRect(radius, 4), paint, look);
        if (tail != SpeechBubbleTail::None && height > 0) painter.Fill(point, paint, look);
    };
    draw("aa9e84", {.offset = {0, -0.003f * size}});
    draw(color, {.depth = -0.5f});
}

}  // namespace

UIDrawDelegate DrawPlate(ClanPlate plate) {
    if (plate == ClanPlate::Paper) return {nullptr, &DrawPaper};
    const PlateLook& look = *std::ranges::find(kPlates, plate, &PlateLook::plate);
    return {nullptr, [&look](UIComponent* c) { DrawPlateOf(c, look); }};
}

UIDrawDelegate DrawSpeechBubble(SpeechBubbleTail tail, bool isOwn) {
    return {nullptr, [tail, isOwn](UIComponent* c) { DrawBubble(c, tail, isOwn ? "c8edef" : "f9f7e8"); }};
}

// --- Text styles

static FontColors Plain(const char* color) {
    return {.color = color};
}
static FontColors Shadowed(const char* color) {
    return {.color = color, .shadow = "241a14"};
}
static FontColors Outlined(const char* color) {
    return {.color = color, .shadow = "241a14", .outline = "241a14"};
}

#define STYLE(name, size, colors)                                                                 \
    FontData ClansStateUI::name() {                                                               \
        return {Corbeline::LocalizedFontManager::HeaderFont(), static_cast<float>(size), colors}; \
    }
#define BODY_STYLE(name, size, colors)                                                          \
    FontData ClansStateUI::name() {                                                             \
        return {Corbeline::LocalizedFontManager::BodyFont(), static_cast<float>(size), colors}; \
    }
#include "meta/clans/ClanTextStyles.inc"
#undef STYLE
#undef BODY_STYLE

// --- Names

static constexpr const char* kTagColor = "#89C7C4";

std::string ClansStateUI::ColorTag(std::string_view colorHexCode, const std::string& content) {
    return "<color=" + std::string(colorHexCode) + ">" + content + "</color>";
}

std::string ClansStateUI::GetClanNameAndTagFormatted(const std::string& clanName,
                                                     const std::string& clanTag) {
    return RichText::Escape(clanName) + " " + ColorTag(kTagColor, "[" + RichText::Escape(clanTag) + "]");
}

std::string ClansStateUI::GetClanTagAndPlayerNameFormatted(const std::string& playerName,
                                                           const std::string& clanTag) {
    const std::string name = RichText::Escape(playerName);
    return clanTag.empty() ? name : ColorTag(kTagColor, "[" + RichText::Escape(clanTag) + "]") + " " + name;
}

void ClansStateUI::SetColoredText(UITextBase* text, const std::string& content) {
    std::string plain = ReplaceAll(content, "</color>", "");
    constexpr std::string_view kOpening = "<color=";
    for (size_t at = plain.find(kOpening); at != std::string::npos; at = plain.find(kOpening, at))
        plain.erase(at, plain.find('>', at) + 1 - at);
    text->SetText(content, plain);
}

// --- Words

std::string ClansStateUI::GetFormattedStringFromTeamRole(TeamRole role) {
    const std::string_view name = EnumText(role);
    return I18n::Translate(name.empty() ? "clan_not_in_a_clan" : name);
}

namespace {

/// By join type.
struct JoinTypeLook {
    const char *text, *color;
};
constexpr JoinTypeLook kJoinTypeLooks[] = {
    {"clan_jointype_any", "f2d069"},    {"clan_jointype_open", "9cec00"},
    {"clan_jointype_apply", "ff9c00"},  {"clan_jointype_invitation", "ff7a68"},
    {"clan_jointype_closed", "c9c6c1"},
};

template <class Row, size_t count, class Value>
const Row* RowOf(const Row (&rows)[count], Value value) {
    const auto index = static_cast<size_t>(value);
    return index < count ? &rows[index] : nullptr;
}

}  // namespace

std::string ClansStateUI::GetFormattedStringFromClanJointype(TeamDataObject::JoinType joinType) {
    const JoinTypeLook* look = RowOf(kJoinTypeLooks, joinType);
    return look ? I18n::Translate(look->text) : "";
}

FontColors ClansStateUI::GetApplyTypeFontColors(TeamDataObject::JoinType joinType) {
    const JoinTypeLook* look = RowOf(kJoinTypeLooks, joinType);
    return Shadowed(look ? look->color : kJoinTypeLooks[0].color);
}

std::string ClansStateUI::GetFormattedStringFromTeamMemberAmountBucket(
    TeamSearchDataObject::MemberCountBucket bucket) {
    static constexpr const char* kTexts[] = {
        "clan_member_count_any", "clan_member_count_not_full", "1-6", "7-12", "13-18",
        "clan_member_count_full"};
    const char* const* text = RowOf(kTexts, bucket);
    return text ? I18n::Translate(*text) : "";
}

std::string ClansStateUI::GetFormattedStringFromPlayerClanStatus(
    PlayerSearchDataObject::ClanMemberShipStatus status) {
    static constexpr const char* kTexts[] = {"clan_player_search_clan_status_toggle_irrelevant",
                                             "clan_player_search_clan_status_toggle_not_in_clan",
                                             "clan_player_search_clan_status_toggle_in_clan"};
    const char* const* text = RowOf(kTexts, static_cast<int>(status) + 1);
    return text ? I18n::Translate(*text) : "";
}

std::string ClansStateUI::GetFormattedStringFromPlayerRatingBucket(RatingBucket rating) {
    if (rating == RatingBucket::any) return I18n::Translate("clan_player_search_rating_toggle_any");
    constexpr int kStep = 500;
    const int from = (static_cast<int>(rating) - 1) * kStep;
    const std::string to = rating == RatingBucket::mmr4500plus ? "+" : "-" + IntText(from + kStep);
    return InlineSprite("deb_trophy_small") + " " + ColorTag("#ffdd77", IntText(from) + to);
}

// --- Numbers

std::string ClansStateUI::InlineSprite(std::string_view name) {
    return "<voffset=-0.14em><sprite name=\"" + std::string(name) + "\"></voffset>";
}

std::string ClansStateUI::FormatJoinRequirement(int requirement) {
    return InlineSprite("deb_trophy_small") + " " + IntText(requirement);
}

std::string ClansStateUI::FormatRaidScore(int64_t score) {
    return InlineSprite("resource_raidtrophy_icon") + " " + GroupDigits(score);
}

std::string ClansStateUI::SortingKey(std::string_view name) {
    static constexpr std::pair<char32_t, std::u32string_view> kMarked[] = {
        {U'a', U"àáâãäåāăą"},  {U'c', U"çćĉċč"},     {U'd', U"ďđ"},  {U'e', U"èéêëēĕėęě"}, {U'g', U"ĝğġģ"},
        {U'h', U"ĥħ"},         {U'i', U"ìíîïĩīĭįı"}, {U'j', U"ĵ"},   {U'k', U"ķ"},         {U'l', U"ĺļľŀł"},
        {U'n', U"ñńņň"},       {U'o', U"òóôõöøōŏő"}, {U'r', U"ŕŗř"}, {U's', U"śŝşš"},      {U't', U"ţťŧ"},
        {U'u', U"ùúûüũūŭůűų"}, {U'w', U"ŵ"},         {U'y', U"ýÿŷ"}, {U'z', U"źżž"},       {U'е', U"ё"}};
    const std::string lower = ToLower(name);
    std::string key;
    for (size_t i = 0; i < lower.size();) {
        const char32_t letter = NextCharacter(lower, i);
        const auto* found = std::ranges::find_if(kMarked, [letter](const auto& letters) {
            return letters.second.find(letter) != std::u32string_view::npos;
        });
        AppendCharacter(key, found == std::end(kMarked) ? letter : found->first);
    }
    return key;
}

std::string ClansStateUI::GroupDigits(int64_t number) {
    std::string digits = IntText(number);
    const size_t first = digits.starts_with('-') ? 1 : 0;
    for (size_t at = digits.size(); at > first + 3;)
        digits.insert(at -= 3, " ");
    return digits;
}

// --- Parts of screens

UICButton* ClansStateUI::AddButton(UIComponent* parent, const UIPlace& place, const std::string& label,
                                   Delegate<void()> action, ButtonColorScheme scheme) {
    auto* button = Add<UICButton>(parent, place, std::move(action));
    UIButtonDrawer::DrawButton(button, scheme);
    button->SetMargins({0.25, 0.16, OwnHeight});
    Add<UICTextFitted>(button, {.depth = -2}, label, ClanButtonLabelFont());
    return button;
}

void ClansStateUI::Offer(UICButton* button, std::string_view whyNot, Delegate<void()> action) {
    if (whyNot.empty()) return button->SetHitAction(std::move(action));
    UIButtonDrawer::DrawButton(button, ButtonColorScheme::GrayScale);
    button->SetHitAction({button, [button, reason = std::string(whyNot)] {
                              UIForegroundText::AddDefaultFloatingTextToUIElement(button, reason);
                          }});
}

void ClansStateUI::ClearMessage() {
    if (UIForegroundText* text = UIForegroundText::m_foregroundTextCamera) text->ClearMessage();
}

UICTextbox* ClansStateUI::AddViewHeader(UIComponent* list, const std::string& text) {
    auto* strip = Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = 0.09 * ScreenShortest});
    return Add<UICTextbox>(strip, {.height = 0.75 * ParentHeight}, text, ClanStateUIViewHeaderTextFont(),
                           Align::Center);
}

void ClansStateUI::AddWheel(UIComponent* list) {
    auto* place = Add<UICanvas>(list, {.width = 1 * ParentWidth, .height = 0.25 * ScreenShortest});
    Add<UILoadingCircle>(place, {.width = 0.1 * ScreenShortest, .height = 0.1 * ScreenShortest});
}

UICTextbox* ClansStateUI::CreateSpeechBubble(UIComponent* area, const std::string& text,
                                             const std::string& portraitId) {
    auto* bubble = New<UICanvas>(area);
    LetSpeak(bubble, portraitId);
    auto* textbox = Add<UICTextbox>(bubble, {.depth = -2}, text, ChatMessageBodyFont(), Align::Center);
    textbox->SetMinMaxFontSize(kReadable, ChatMessageBodyFont().size, ScreenShortest);
    return textbox;
}

void ClansStateUI::LetSpeak(UIComponent* bubble, const std::string& portraitId) {
    bubble->Place({.width = 0.72 * ParentWidth, .margins = 0.02, .align = {.x = 0}});
    bubble->SetDrawHandler(DrawSpeechBubble(SpeechBubbleTail::Right, false));
    Add<UICBundledFittedTexture>(bubble->m_parent.Get(),
                                 {.width = 0.22 * ParentWidth, .height = 0.9 * ParentHeight, .align = {1, 1}},
                                 Definitions::GetPortraitAssetName(portraitId))
        ->flipX = true;
}

void ClansStateUI::AddClanNameBanner(UIComponent* panel, const TeamDataObject& clan) {
    auto* place = Add<UICanvas>(panel, {.width = 0.62 * ParentWidth,
                                        .height = 0.095 * ScreenShortest,
                                        .align = {.y = 1},
                                        .offset = {0, 0.6, OwnHeight},
                                        .depth = -10,
                                        .ignoreParentMargins = true});
    New<ThreePieceHorizontalSprite>(
        place,
        StripPictures{"clans_header_banner_middle", "clans_header_banner_left", "clans_header_banner_right"});
    auto* name =
        Add<UICTextFitted>(place, {.width = 0.86 * ParentWidth, .height = 0.62 * ParentHeight, .depth = -3},
                           "", ClanNameBannerFont());
    SetColoredText(name, GetClanNameAndTagFormatted(clan.name, clan.clanTag));
}

}  // namespace Brindlemark
