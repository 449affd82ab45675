/*
 * Searches for clans and players through the search tab, by part of a name and by tag. The test
 * opens a result, goes back and switches between the two forms, which empties them. The tag for
 * the second clan search is read from the page that the first one led to.
 */
#include "main/ClanScreens.h"
#include "meta/clans/ClansStateUI.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

class Searches : public ClanScreens {
  protected:
    void Search() { m_player.Tap(ClansStateUI::InlineSprite("magnifying_glass") + " Search"); }
    /// What stands behind the sign on a clan's page.
    std::string TagOnScreen() {
        // The first text with the sign is taken, so the clan's page has to be in front.
        for (const std::string& text : m_player.Texts())
            if (text.starts_with('#')) return text;
        return "";
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, Searches, kAllScreens);

TEST_P(Searches, FindClansAndPlayers) {
    // Made before the search, so that there is somebody for "belaph" to find.
    const SecondPlayer bela("Belaphonte");
    Open();
    m_player.Tap("Search tab");
    m_player.Wait(1);
    TakePicture("search_1_clans");
    Search();
    m_player.WaitFor("Type a name or choose something to search by.");
    Write(0, "of the");
    Search();
    m_player.WaitFor("Clans found");
    TakePicture("search_2_found");
    TapClan("Brothers of the Ford");
    m_player.WaitFor("Join");
    const std::string tag = TagOnScreen();
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    m_player.Tap("Players");
    m_player.Tap("Clans");
    EXPECT_FALSE(m_player.Sees("Clans found")) << "each form begins empty";
    Write(0, tag);
    Search();
    m_player.WaitFor("Clans found");
    TapClan("Brothers of the Ford");
    m_player.WaitFor("Join");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);

    m_player.Tap("Players");
    m_player.Wait(0.5);
    TakePicture("search_3_players");
    Write(0, "Nobody at all");
    Search();
    m_player.WaitFor("No player was found.");
    m_player.Tap("Clans");
    m_player.Tap("Players");
    // Part of the name in small letters must do.
    Write(0, "belaph");
    Search();
    TapPlayer("Belaphonte");
    m_player.WaitFor("Gift points");
    m_player.Press(Engine::Key::Escape);
    TakePicture("search_4_found");

    m_player.Tap("Clans");
    m_player.Tap("Players");
    // A player can also be found by tag, here the player's own, whose name is Ada.
    Write(0, "@" + Self().tag);  // as the settings show it
    Search();
    TapPlayer("Ada");
    m_player.WaitFor("Gift points");
}

}  // namespace
}  // namespace Brindlemark
