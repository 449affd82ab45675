#include <set>

#include "Long.h"
#include "common/State.h"
#include "framework/Entity.h"
#include "main/MainRoad.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/settings/SettingsState.h"
#include "ui/core/UIManager.h"
#include "ui/widgets/UITextbox.h"

namespace Brindlemark {
namespace {

/// Looks at all that opens with a tap, and at what opens there, goes away for a while, and leaves it by the
/// back key alone. So its pictures show all of the game's screens.
class WaysBack : public MainRoad {
  protected:
    /// The screens, from the innermost out, and what lies over them.
    static std::vector<std::string> OpenThings() {
        std::vector<std::string> open;
        for (const State* state = Main::m_currentGame->GetCurrentState(); state; state = state->m_parentState)
            open.emplace_back(state->TypeName());
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents)
            if (!root->m_hidden) open.emplace_back(root->TypeName());
        return open;
    }
    /// The same thing has the same name when its screen was made anew.
    static std::string NameOf(const UIComponent* thing) {
        std::string text = TextBelow(thing);
        const std::string type(thing->TypeName());
        std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });  // amounts grow and time runs out
        if (!thing->m_hitStateActionCall.empty() || !text.empty())
            return type + " " + thing->m_hitStateActionCall + " \"" + text + "\"";
        const Rect place = thing->GetRectInScreenSpace();
        return std::string(Main::m_currentGame->GetCurrentState()->TypeName()) + ": " + type + " at " +
               std::to_string(std::lround(10 * place.x)) + " " + std::to_string(std::lround(10 * place.y));
    }
    static std::string TextBelow(const UIComponent* thing) {
        if (const auto* text = dynamic_cast<const UITextBase*>(thing)) return text->Text();
        for (const Ref<UIComponent>& child : thing->m_childs)
            if (const std::string text = TextBelow(child); !text.empty()) return text;
        return {};
    }
    /// What leaves the game, begins it anew, or begins a fight, from which only its end leads back.
    static bool IsWayOut(const UIComponent* thing) {
        return thing->m_hitStateActionCall == "ExitGame" ||
               thing->m_hitStateActionCall == SettingsState::ACTION_LANGUAGE_SELECTED ||
               TextBelow(thing) == "Exit" || TextBelow(thing) == "Duel" ||
               EntityManager::EntityHasTag(thing->m_entity, "Start battle");
    }
    /// None in the lobby without tabs. Whoever comes back from a battle finds another one.
    static UIComponent* Tabs() {
        const auto* menu = TheGame().GetActiveStateOfType<MenuState>();
        return menu ? menu->m_menu->m_tabbedContainer->m_tabs.Get() : nullptr;
    }
    static bool IsTab(const UIComponent* thing) { return thing->m_parent && thing->m_parent == Tabs(); }
    UIComponent* Find(const std::function<bool(const std::string&)>& isWanted) {
        for (UIComponent* thing : m_player.TouchableThings())
            if (!IsWayOut(thing) && !IsTab(thing) && isWanted(NameOf(thing))) return thing;
        return nullptr;
    }
    bool IsFurtherOut(const std::vector<std::string>& open) const {
        return std::ranges::find(m_outer, open) != m_outer.end();
    }

    /// Some things lead to another tab, as links to the shop do.
    bool IsAtATab() const {
        return Tabs() ? m_player.CanTouch(Tabs()->m_childs.front()) : Lobby()->Overlay() != nullptr;
    }

    /// Answers whether all was seen before something led elsewhere.
    bool Explore(int depth, const std::string& way) {
        const std::vector<std::string> here = OpenThings();
        const auto isNew = [this](const std::string& name) { return m_seen.insert(name).second; };
        while (const UIComponent* unseen = Find(isNew)) {
            const std::string name = NameOf(unseen);
            for (bool isSeen = false; !isSeen;) {
                UIComponent* thing = Find([&](const std::string& other) { return other == name; });
                if (!thing) break;
                m_player.Tap(thing);
                m_player.Wait(1);
                if (OpenThings() == here) break;
                if (IsFurtherOut(OpenThings())) return false;
                TakePictureNow("way_" + std::to_string(m_seen.size()));
                LeaveForAWhile();
                m_outer.push_back(here);
                isSeen = depth == 0 || Explore(depth - 1, way + " > " + name);
                m_outer.pop_back();
                for (int i = 0; i < 10 && OpenThings() != here; ++i) {
                    if (IsFurtherOut(OpenThings())) return false;
                    m_player.Press(Engine::Key::Escape);
                    m_player.Wait(1);
                }
                if (OpenThings() == here) continue;
                EXPECT_TRUE(IsAtATab()) << "no way back from" << way << " > " << name << "\n"
                                        << Player::DescribeScreen();
                if (!isSeen) m_seen.erase(name);  // there is more
                return false;
            }
        }
        return true;
    }

    std::set<std::string> m_seen;
    std::vector<std::vector<std::string>> m_outer;
};

INSTANTIATE_TEST_SUITE_P(WideScreen, WaysBack, kBothLobbies);

TEST_P(WaysBack, LeadFromEverywhere) {
    WaitForHome();
    m_player.Wait(2);
    if (GetParam().isSecondLobby) {
        do {
            GoToStart();
            m_player.Wait(2);
        } while (!Explore(WholeOrShort(5, 0), "home") && !HasFailure());
        return;
    }
    const size_t tabs = WholeOrShort(Tabs()->m_childs.size(), size_t(1));
    for (size_t tab = 0; tab < tabs; ++tab) {
        do {
            m_player.WaitForState<MenuState>();
            m_player.Tap(Tabs()->m_childs[tab]);
            m_player.Wait(2);
        } while (!Explore(WholeOrShort(5, 0), "tab " + std::to_string(tab)) && !HasFailure());
    }
}

}  // namespace
}  // namespace Brindlemark
