#pragma once

#include <functional>
#include <set>
#include <string>

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "main/MainRoad.h"
#include "meta/lessons/LessonPlayer.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/widgets/PointingHand.h"

namespace Brindlemark {

/// Somebody who doesn't know some lessons, and does what they show: taps bubbles and whatever the hand points
/// at, drags where it drags, and flicks where it flicks.
class Learner : public MainRoad {
  protected:
    void SetUp() override {}
    /// Who knows all but these.
    void Begin(std::initializer_list<FtueSteps> steps,
               const std::function<void(Data::PlayerData&)>& change = {}) {
        PreparePlayer([&](Data::PlayerData& player) {
            if (GetParam().isSecondLobby) player.uiState = "new";
            for (const FtueSteps step : steps)
                std::erase(player.ftueList, static_cast<int>(step));
            if (change) change(player);
        });
        PlayedScreens::SetUp();
        WaitForHome();
    }
    static bool Knows(FtueSteps step) { return GameManager::m_ftueManager->FtueStepIsFinished(step); }
    void LearnUntil(const std::function<bool()>& isSo, const char* what) {
        m_player.WaitUntil(
            [&] {
                if (isSo()) return true;
                DoWhatIsShown();
                m_player.Wait(0.3);
                return isSo();
            },
            what);
    }
    void Learn(FtueSteps step) {
        LearnUntil([step] { return Knows(step) && !TheGame().m_lessons->Current(); },
                   ("step " + std::to_string(static_cast<int>(step))).c_str());
    }

    UIPointingHand* Hand() {
        return m_player.Sees("Lesson points") ? FindHand(m_player.WaitFor("Lesson points")) : nullptr;
    }
    void DoWhatIsShown() {
        for (const char* button : {"Bubble", "All right", "To the raid!", "Reward screen"}) {
            if (!m_player.CanTouch(button)) continue;
            // What a battle has brought is looked at before it is tapped away.
            if (TheGame().GetActiveStateOfType<BattleState>() && std::exchange(m_looks, !m_looks))
                return m_player.Wait(4);
            Note(button);
            return m_player.Tap(button);
        }
        if (m_player.CanTouch("Enter your name")) {
            Note("Name");
            m_player.Type("Wilma");
            return m_player.Tap("Continue");
        }
        if (TheGame().GetActiveStateOfType<ConfirmPurchaseState>()) return m_player.Tap("Free");
        const UIPointingHand* hand = Hand();
        if (!hand) return (void)LookAtRewards();
        const std::string gesture = hand->m_gesture;
        const Vector2 start = Vector2(m_screenWidth, m_screenHeight) / 2.0f + hand->Start();
        const Vector2 way = (hand->End() - hand->Start()) / static_cast<float>(m_screenHeight);
        Note(gesture);
        if (gesture == "Flick") return m_player.FlickAt(start, {0, 0.5f});
        if (gesture == "Drag") return m_player.DragAt(start, way);
        m_player.TapAt(start);
    }
    /// A picture of whatever is new.
    virtual void Note(const std::string& what) {
        const Lesson* lesson = TheGame().m_lessons->Current();
        std::string name = "learn_" + (lesson ? std::to_string(static_cast<int>(lesson->step)) : "") + "_";
        name += what == "Bubble" ? m_player.TextOf("Bubble").substr(0, 12) : what;
        if (const LessonRow* row = TheGame().m_lessons->PointingRow())
            name += "_" + std::to_string(row - lesson->rows.data());
        std::ranges::replace(name, ' ', '_');
        if (m_seen.insert(name).second) TakePictureNow(name);
    }

    std::set<std::string> m_seen;

  private:
    static UIPointingHand* FindHand(UIComponent* component) {
        if (component->m_hidden || component->IsRetired()) return nullptr;
        if (auto* hand = dynamic_cast<UIPointingHand*>(component)) return hand;
        for (const Ref<UIComponent>& child : component->m_childs)
            if (UIPointingHand* hand = FindHand(child)) return hand;
        return nullptr;
    }
    bool m_looks = true;
};

}  // namespace Brindlemark
