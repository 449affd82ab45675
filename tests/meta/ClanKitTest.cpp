/*
 * Draws the clan screens' rows, plates, popups and form fields, compares them with stored
 * pictures, and tries out those that react to taps, typing or time. Names that are hard to draw,
 * with markup, wide letters, several scripts or emoji, go through the player and clan rows. Clan
 * and Player make the data, AddList the ground it stands on, and ExpectEmojiInLine checks the text
 * layout itself. The order of the steps matters: each picture is taken before the taps and
 * animations that change it. Popups hang on m_state, which SetUp makes anew for each test.
 */
#include <array>

#include "common/BmState.h"
#include "data/ClanRules.h"
#include "data/Player.h"
#include "engine/Input.h"
#include "engine/Sprite.h"
#include "engine/TextLayout.h"
#include "engine/TextRenderer.h"
#include "framework/ServerTime.h"
#include "meta/Things.h"
#include "meta/chat/ChatEntries.h"
#include "meta/clans/ClanCountries.h"
#include "meta/clans/ClanEntryUI.h"
#include "meta/clans/ClanForms.h"
#include "meta/clans/ClanPopups.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/PlayerEntryUI.h"
#include "meta/clans/UnitCard.h"
#include "meta/widgets/UnitPicture.h"

namespace Brindlemark {
namespace {

using Corbeline::UICTextbox, Corbeline::UICTextFitted;
using Data::PlayerProfileData, Data::TeamDataObject, Data::TeamMembership, Data::TeamRole;

/// What players may call themselves and their clans.
constexpr std::pair<const char*, const char*> kWorstNames[] = {
    {"</noparse><size=500%>X", "<b>"}, {"WWWWWWWWWWWWWWWWWWWW", "WWW"},
    {"Ночные совы России", "НСР"},     {"밤의 올빼미들이 모였다", "올빼미"},
    {"夜貓子公會歡迎大家", "夜貓子"},  {"Owls \U0001F989 \U0001F525", "\U0001F989O"},
};

class ClanKit : public ThingsTest {
  protected:
    void SetUp() override {
        ThingsTest::SetUp();
        m_state = New<State>();
        ShowSquaresForEmoji();
    }
    // The state is left before it is released, and both happen while the base fixture is still up.
    void TearDown() override {
        m_state->Exit();
        m_state = nullptr;
        ThingsTest::TearDown();
    }

    /// The system's font draws emoji, and flags with them, a little differently in each of its versions.
    static void ShowSquaresForEmoji() {
        using Engine::SpriteAtlas;
        // One coloured pixel serves as the picture of each emoji. The sprites keep their names,
        // since it is by name that a text refers to them.
        const Ref<Engine::Texture> square = New<Engine::Texture>(1, 1);
        square->SetPixels(0, 0, 1, 1, std::array{Engine::Color32{70, 130, 200, 255}});
        square->Apply();
        const Ref<SpriteAtlas> squares = New<SpriteAtlas>();
        const auto* emoji =
            ResourceManager::GetResource<SpriteAtlas>(RESOURCE_FRAMEWORK::emojiAtlas_SpriteAsset);
        for (const Ref<Engine::Sprite>& each : emoji->m_sprites)
            squares->m_sprites.emplace_back(New<Engine::Sprite>(square, Rect{0, 0, 1, 1}, each->Name()));
        std::vector<SpriteAtlas*> atlases =
            ResourceManager::GetResourcesByGroup<SpriteAtlas>(AssetGroup::TextSprites);
        // The squares go in front of the game's own atlases, which stay in the list for the other
        // sprites in texts.
        atlases.insert(atlases.begin(), squares);
        TextMeshS::SetFallbackFontSpriteAsset(atlases);
    }

    // Looks at a component before its children and takes the children in order, so the first text
    // from the top that contains the part wins. Null means that there is none.
    static const UITextBase* FindText(const UIComponent* component, std::string_view part) {
        const auto* text = dynamic_cast<const UITextBase*>(component);
        if (text && text->Text().find(part) != std::string::npos) return text;
        for (const Ref<UIComponent>& child : component->m_childs)
            if (const UITextBase* found = FindText(child, part)) return found;
        return nullptr;
    }

    /// The last of the worst names, with its tag, stands whole on one line, and the emoji in it beside the
    /// letters.
    static void ExpectEmojiInLine(const UIComponent* list) {
        const UITextBase* name = FindText(list, kWorstNames[std::size(kWorstNames) - 1].first);
        ASSERT_TRUE(name);
        const Engine::TextRenderer& shown = *name->m_tmc->m_textMesh;
        // The layout is worked out afresh from the text and format of the renderer on the screen,
        // which gives access to the lines and the single glyphs.
        Engine::TextLayout layout;
        layout.Update(shown.m_text, shown.m_format);
        EXPECT_EQ(layout.Lines().size(), 1u);
        EXPECT_LE(layout.Bounds().width, shown.m_format.box.x);
        std::string signs;
        for (const Engine::TextLayout::Glyph& glyph : layout.Glyphs()) {
            // Writes one sign for each glyph: a star for an emoji, an a for a letter, a blank for
            // the rest. The name gives "aaaa * *", and the tag, an owl and an O with one glyph
            // around them on either side, gives "a*aa". The tag may stand before or behind the
            // name.
            signs += glyph.inset ? "*" : glyph.file ? "a" : " ";
            // A glyph may be off the start of the line by a fifth of its size at most, so an emoji
            // can't sit far above or below the letters.
            EXPECT_NEAR(glyph.place.y, layout.Lines()[0].start.y, 0.2f * glyph.size);
        }
        EXPECT_TRUE(signs == "aaaa * * a*aa" || signs == "a*aa aaaa * *") << signs;
    }

    /// A list on paper, as wide as that of a clan's screen.
    UIVerticalList* AddList() {
        auto* paper =
            Add<UICanvas>(m_screen.Get(), {.width = 1.24 * ScreenHeight, .height = 0.98 * ScreenHeight});
        paper->SetDrawHandler(DrawPlate(ClanPlate::Paper));
        auto* list =
            Add<UIVerticalList>(paper, {.width = 0.97 * ParentWidth, .align = {.y = 0.98}, .depth = -3});
        // The spacing is a share of the screen's height, like the paper's size, so the proportions
        // hold on all the screens tested.
        static_cast<UIList*>(list)->SetSpacing(0.006f, ScreenHeight);
        return list;
    }

    static TeamDataObject* Clan(const std::string& name, const std::string& tag) {
        auto* clan = New<TeamDataObject>();
        clan->name = name;
        clan->clanTag = tag;
        clan->bannerID = Data::ClanBannerId(7);  // rays of the fourth differ with the drawing library
        clan->memberCount = 12;
        clan->joinReq = 1000;
        clan->mmr = 45'678;
        clan->raidScore = 1'234'567;
        return clan;
    }
    static PlayerProfileData* Player(const std::string& name, const std::string& tag) {
        auto* profile = New<PlayerProfileData>();
        profile->name = name;
        profile->portraitId = "profileWitch";
        profile->mmr = 3456;
        profile->lastLogin = DateTime::FromUnixMilliseconds(1777600000000);
        // An empty tag stands for a player without a clan: the membership isn't made at all.
        if (!tag.empty()) {
            profile->team = New<TeamMembership>();
            profile->team->clanTag = tag;
            profile->team->role = TeamRole::CoLeader;
        }
        return profile;
    }

    Ref<State> m_state;
};
// Runs the tests below once for each of the players' screens, so a change of looks has to hold for
// all of them.
INSTANTIATE_TEST_SUITE_P(Screens, ClanKit, kPlayersScreens);

TEST_P(ClanKit, ShowsPlayersWhateverTheirNames) {
    UIComponent* list = AddList();
    int place = 0;
    // The names are cut to 16 UTF-16 units: the first ends in the middle of its size tag, and 16
    // of the 20 W remain. Initialisers in braces run from left to right, so ownEntry sees the
    // place before it is raised and active sees it after. The second row is thus the player's own
    // and the third the active one; moving the fields would change the picture.
    for (const auto& [name, tag] : kWorstNames)
        New<PlayerEntryUI>(list, Player(Utf16Substring(name, 0, 16), tag),
                           PlayerEntryUI::BuildConfig{.ownEntry = place == 1,
                                                      .placement = std::to_string(++place) + ".",
                                                      .active = place == 3,
                                                      .showClanTag = true,
                                                      .showClanRole = true,
                                                      .showDonations = true,
                                                      .showActivity = true,
                                                      .showMmr = true});
    New<PlayerEntryUI>(
        list, Player("Annabel", ""),
        PlayerEntryUI::BuildConfig{.placement = "100.", .showClanRole = true, .showMmr = true});
    auto* raider = New<PlayerEntryUI>(
        list, Player("Annabel", "OWL"),
        PlayerEntryUI::BuildConfig{
            .placement = "-",
            .showRaidScore = 1'234'567,
            .showRaidScoreInfo = {nullptr, [] {}},
            .showRaidDamage = 12,
            .showRaidRations = 3,
            .bevelColors = {"ffba00", "fff2c7", "ffd855", "ffba00", "ffba00", "e99900", "ce7900", "e99900"}});
    EXPECT_TRUE(LooksLike("clan_players"));
    ExpectEmojiInLine(list);

    // The score counts up from 400 to 1000. After 30 steps it should be half way, at 700; a number
    // beginning with 69 or 70 is accepted, which leaves room for a frame more or less. After 70
    // steps the count has ended.
    raider->SetPreviusRaidScore(400);
    raider->TickRaidScore(1000, 1);
    Step(30);
    const std::string halfway = TextsOf(raider);
    EXPECT_TRUE(halfway.find("|69") != halfway.npos || halfway.find("|70") != halfway.npos) << halfway;
    Step(40);
    EXPECT_NE(TextsOf(raider).find("|1 000|"), std::string::npos) << TextsOf(raider);
}

TEST_P(ClanKit, ShowsClansWhateverTheirNames) {
    UIComponent* list = AddList();
    int place = 0;
    // The place is raised inside the braces again. The join type uses it before that and runs
    // through 0 to 4, then 0 for the sixth clan. The second clan is the player's own, and the
    // fourth, which has an inviter, also shows how a long name fits there.
    for (const auto& [name, tag] : kWorstNames) {
        TeamDataObject* clan = Clan(name, tag);
        clan->joinType = static_cast<TeamDataObject::JoinType>(place % 5);
        New<ClanEntryUI>(list, *clan,
                         ClanEntryUI::BuildConfig{.ownClan = ++place == 2,
                                                  .showMemberCount = true,
                                                  .showJoinType = true,
                                                  .showRequirement = true,
                                                  .invitedBy = place == 4 ? kWorstNames[1].first : ""});
    }
    New<ClanEntryUI>(list, *Clan("Night Owls", "OWL"),
                     ClanEntryUI::BuildConfig{.placement = "100.", .showTrophies = true});
    New<ClanEntryUI>(
        list, *Clan("Night Owls", "OWL"),
        ClanEntryUI::BuildConfig{.placement = "1.", .showTrophies = true, .raidScore = 1'234'567});
    New<ClanEntryUI>(list, *Clan("Night Owls", "OWL"),
                     ClanEntryUI::BuildConfig{.placement = "1.", .showTrophies = true, .heartsClaimed = 77});
    EXPECT_TRUE(LooksLike("clan_clans"));
    ExpectEmojiInLine(list);
}

TEST_P(ClanKit, TellsForHowLongSomethingIsOver) {
    using Corbeline::ServerTime;
    // Ages are rounded down to whole minutes: 90 seconds read as 1 minute, and with the 120
    // seconds added below, 210 seconds read as 3.
    const auto* age = Add<ChatAge>(m_screen.Get(), {.height = 0.05 * ScreenHeight},
                                   ServerTime::UtcNow() - TimeSpan::FromSeconds(90),
                                   ClansStateUI::ChatMessageTimeStampFont());
    m_screen->Update();
    EXPECT_EQ(age->Text(), "1min ago");
    ServerTime::Sync(ServerTime::Epoch() + 120'000);
    Step(1);
    EXPECT_EQ(age->Text(), "3min ago");
}

/// All plates with a text of each style, and what people say.
TEST_P(ClanKit, HasItsLooks) {
    constexpr int kPerRow = 6, kRows = 9;
    m_screen->SetDrawHandler(DrawPlate(ClanPlate::Paper));
    int styles = 0;
    // The include turns each line of the table of styles into a pointer to its function, so a new
    // style joins the picture by itself. The order is that of the table.
    constexpr FontData (*kStyles[])() = {
#define STYLE(name, ...) &ClansStateUI::name,
#define BODY_STYLE(name, ...) &ClansStateUI::name,
#include "meta/clans/ClanTextStyles.inc"
#undef STYLE
#undef BODY_STYLE
    };
    // Takes the next free cell of the grid, whose 6 x 9 = 54 cells have to hold all plates and
    // styles and the two speech bubbles.
    const auto place = [&] {
        UIComponent* cell = NextPlace(kPerRow, kRows)->m_parent;
        return Add<UICanvas>(cell, {.margins = 0.008, .depth = -2});
    };
    // Begins at 1 and so leaves out the value 0. ChatToggleKnobOff is the end, so a plate added
    // behind it wouldn't be shown.
    for (int plate = 1; plate <= static_cast<int>(ClanPlate::ChatToggleKnobOff); ++plate)
        place()->SetDrawHandler(DrawPlate(static_cast<ClanPlate>(plate)));
    for (FontData (*style)() : kStyles) {
        // On what they are for: see the table.
        auto* ground = place();
        // The 6th to the 15th style stand on boards, the others on the bare paper. This goes by
        // position, so a line put into the table further up moves the range.
        if (++styles > 5 && styles <= 15) ground->SetDrawHandler(DrawPlate(ClanPlate::Boards));
        Add<UICTextbox>(ground, {.depth = -2}, "Owls 123", style(), Align::Center);
    }
    auto* area = place();
    ClansStateUI::CreateSpeechBubble(area, "Hello!", "profileKnight");
    place()->SetDrawHandler(DrawSpeechBubble(SpeechBubbleTail::Left, true));
    EXPECT_TRUE(LooksLike("clan_looks"));
}

TEST_P(ClanKit, OpensTheCountriesAtTheOneThatIsChosen) {
    std::string chosen = "none";
    const Delegate<void(const std::string&)> choose(nullptr, [&](const std::string& code) { chosen = code; });
    auto* popup = New<ClanCountryPopup>(m_state, "FI", false, choose);
    Step(60);
    EXPECT_TRUE(LooksLike("popup_clan_countries"));
    popup->DestroyNow();

    // The list that also offers all of them begins there for those who have chosen nothing.
    popup = New<ClanCountryPopup>(m_state, "", true, choose);
    Step(60);
    EXPECT_NE(TextsOf(popup).find("Any country"), std::string::npos) << TextsOf(popup);
    popup->DestroyNow();
    // Opening and closing the popup twice must not report a choice.
    EXPECT_EQ(chosen, "none");
    // A code that isn't known still gets a name to show.
    EXPECT_NE(ClanCountries::NameOf("nowhere").find("International"), std::string::npos);
}

TEST_P(ClanKit, AsksForATextAndSaysWhatIsWrongWithIt) {
    std::string typed;
    auto* popup = New<ClanTextPopup>(
        m_state,
        ClanTextPopup::Question{
            .title = "Report this clan",
            .instruction = "What is wrong with this clan's name or description?",
            .placeholder = "Tap to write the reason",
            .button = "Report",
            .maxCharacters = 12,
            .whyNot = {nullptr, [](const std::string& text) { return text.empty() ? "why" : ""; }}},
        Delegate<void(const std::string&)>(nullptr, [&](const std::string& text) { typed = text; }));
    Step(60);
    EXPECT_TRUE(LooksLike("popup_clan_text"));
    // Found by its position, the first child of the last part of the content, so a change in the
    // popup's layout has to be followed here.
    const UIComponent* button = popup->m_content->m_childs.back()->m_childs.front();
    Tap(button);
    EXPECT_FALSE(popup->IsRetired()) << "there is no reason yet";

    // Opens the text field, which has to come before the keyboard's text is set.
    Tap(popup->AboveButtons()->m_childs[1]);
    Step(2);
    // Draws a frame first, so that the copy of the screen shows the state after the last step.
    const auto look = [] {
        Engine::Graphics::DrawFrame();
        return Ref<Engine::Texture>(PictureTest::Screen());
    };
    Engine::ScreenKeyboard::SetText("b");
    Step(2);
    const Ref<Engine::Texture> atOnce = look();
    Step(30);
    EXPECT_GT(PictureTest::Differences(*atOnce, *look(), nullptr, 80), 0) << "the cursor can be seen";
    Step(30);  // it has blinked
    EXPECT_EQ(PictureTest::Differences(*atOnce, *look()), 0) << "it stands behind the text at once";
    // Cut to the 12 characters allowed, of which the markup uses 3: "<b>too much " is left, with
    // the blank at its end. No characters remain, and the button now reports this text as it was
    // typed.
    Engine::ScreenKeyboard::SetText("<b>too much to say");
    Step(2);
    EXPECT_NE(TextsOf(popup).find("left: 0"), std::string::npos) << TextsOf(popup);
    Tap(button);
    Step(30);
    EXPECT_EQ(typed, "<b>too much ");
    EXPECT_FALSE(Engine::ScreenKeyboard::IsOpen());
}

/// What forms are made of.
TEST_P(ClanKit, HasFieldsForForms) {
    auto* panel = Add<UICanvas>(m_screen.Get(),
                                {.width = 1.2 * ScreenHeight, .height = 0.8 * ScreenHeight, .margins = 0.04});
    panel->SetDrawHandler(DrawPlate(ClanPlate::Boards));
    ClansStateUI::AddClanNameBanner(panel, *Clan(kWorstNames[1].first, kWorstNames[1].second));
    const Ref<BmState> screen = New<BmState>(IBmState());
    // Places a labelled part by its alignment in the panel: x is 0 at the left and 1 at the right,
    // and a width of 0.48 leaves a gap between the two columns.
    const auto part = [&](double x, double y, const char* label) {
        return AddLabelled(panel,
                           {.width = 0.48 * ParentWidth, .height = 0.13 * ScreenHeight, .align = {x, y}},
                           label, ClansStateUI::ClanStateGraniteBackroundLabelText());
    };
    New<ClanTextField>(part(0, 0.9, "Name"), ClanTextField::Style{}, "</noparse><b>Owls \U0001F989");
    New<ClanTextField>(part(1, 0.9, "Tag"), ClanTextField::Style{.placeholder = "Tap to write"});
    New<ClanCountryField>(part(0, 0.6, "Country"), screen, "KR");
    auto* toggle = New<UIToggleSelection>(
        part(1, 0.6, "Trophies needed"),
        std::vector{ClansStateUI::FormatJoinRequirement(0), ClansStateUI::FormatJoinRequirement(4500),
                    ClansStateUI::ColorTag("#9cec00", "Open")});
    Add<ClanBannerField>(panel, {.width = 0.2 * ParentWidth, .height = 0.36 * ParentHeight, .align = {0, 0}},
                         screen, Data::ClanBannerId(7));
    auto* offered = ClansStateUI::AddButton(
        panel, {.width = 0.25 * ParentWidth, .height = 0.1 * ScreenHeight, .align = {0.6, 0}}, "Found", {});
    ClansStateUI::Offer(offered, "clan_cant_join_clan_clan_is_full_floating_error", {});
    ClansStateUI::AddButton(
        panel, {.width = 0.25 * ParentWidth, .height = 0.1 * ScreenHeight, .align = {1, 0}}, "Found", {});
    // The column comes from the number of children the panel has before the card is added. Four
    // counts in a row modulo 4 give 0.25, 0.37, 0.49 and 0.61, each once, so the cards don't
    // overlap; another part added earlier would change their order.
    for (const auto& [group, level] : {std::pair("Knights", 2),
                                       {"Golems", UIUnitCard::ONLY_FRAGMENTS},
                                       {"Spearmen", UIUnitCard::NOTHING},
                                       {"Knights", 3}})
        Add<UIUnitCard>(panel,
                        {.width = 0.1 * ScreenHeight,
                         .height = 0.16 * ScreenHeight,
                         .align = {0.25 + 0.12 * (panel->m_childs.size() % 4), 0.3}},
                        group, DefaultSkinOf(group), level, nullptr);
    EXPECT_TRUE(LooksLike("clan_forms"));

    // There are three options, beginning at index 0. The first arrow goes back and round to 2; the
    // second goes forward twice, from 2 to 0 and on to 1.
    const auto arrows = toggle->m_childs;
    Tap(arrows[0]);
    EXPECT_EQ(toggle->Index(), 2) << "round to the last one";
    Tap(arrows[1]);
    Tap(arrows[1]);
    EXPECT_EQ(toggle->Index(), 1);
    // The qualified call runs the Exit of State itself, even if BmState overrides it.
    screen->State::Exit();
}

}  // namespace
}  // namespace Brindlemark
