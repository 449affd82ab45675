#pragma once

#include <functional>
#include <set>
#include <string>

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "main/MainRoad.h"
#include "meta/lessons/LessonPlayer.h"
#include "meta/lessons/LessonStage.h"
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
        ExpectNothingHidden();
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
        // After the tap the answer may take its time.
        if (TheGame().GetActiveStateOfType<ConfirmPurchaseState>())
            return m_player.CanTouch("Free") ? m_player.Tap("Free") : m_player.Wait(0.3);
        const UIPointingHand* hand = Hand();
        if (!hand) return (void)LookAtRewards();
        const std::string gesture = hand->m_gesture;
        const Vector2 start = Vector2(m_screenWidth, m_screenHeight) / 2.0f + hand->Start();
        const Vector2 way = (hand->End() - hand->Start()) / static_cast<float>(m_screenHeight);
        Note(gesture);
        if (gesture == "Flick") return m_player.FlickAt(start, {0, 0.5f});
        if (gesture.starts_with("Drag")) return m_player.DragAt(start, way);
        m_player.TapAt(start);
    }
    /// A picture of whatever is new.
    virtual void Note(const std::string& what) {
        const std::string name = NameOfMoment(what);
        if (m_seen.insert(name).second) TakePictureNow(name);
    }
    std::string NameOfMoment(const std::string& what) {
        const Lesson* lesson = TheGame().m_lessons->Current();
        std::string name = "learn_" + (lesson ? std::to_string(static_cast<int>(lesson->step)) : "") + "_";
        name += what == "Bubble" ? m_player.TextOf("Bubble").substr(0, 12) : what;
        if (const LessonRow* row = TheGame().m_lessons->PointingRow())
            name += "_" + std::to_string(row - lesson->rows.data());
        std::ranges::replace(name, ' ', '_');
        return name;
    }

    static UIPointingHand* FindHand(UIComponent* component) {
        if (component->m_hidden || component->IsRetired()) return nullptr;
        if (auto* hand = dynamic_cast<UIPointingHand*>(component)) return hand;
        for (const Ref<UIComponent>& child : component->m_childs)
            if (UIPointingHand* hand = FindHand(child)) return hand;
        return nullptr;
    }

    std::set<std::string> m_seen;

  private:
    /// The hand leaves most of what it points at to be seen, and the bubble all that it speaks of.
    void ExpectNothingHidden() {
        const auto shareCovered = [](const Rect& thing, const Rect& cover) {
            const float width = std::min(thing.x + thing.width, cover.x + cover.width) -
                                std::max(thing.x, cover.x),
                        height = std::min(thing.y + thing.height, cover.y + cover.height) -
                                 std::max(thing.y, cover.y);
            return std::max(width, 0.0f) * std::max(height, 0.0f) / (thing.width * thing.height);
        };
        const LessonRow* row = TheGame().m_lessons->PointingRow();
        const UIPointingHand* hand = row && row->controls[0] ? Hand() : nullptr;
        if (const LessonTarget target = hand ? row->controls[0]() : LessonTarget()) {
            Rect cover = hand->Covered();
            cover.x += static_cast<float>(m_screenWidth) / 2;
            cover.y += static_cast<float>(m_screenHeight) / 2;
            EXPECT_LT(shareCovered(LessonPointer::PlaceOf(target), cover), 0.3f) << NameOfMoment("hand");
            const Rect screen{0, 0, static_cast<float>(m_screenWidth), static_cast<float>(m_screenHeight)};
            // A drag can begin in the corner, where only the finger is seen.
            EXPECT_GT(shareCovered(cover, screen), 0.4f) << NameOfMoment("hand") << " is out of sight";
        }
        if (!m_player.CanTouch("Bubble")) return;
        const UIComponent* bubble = m_player.WaitFor("Bubble");
        for (const Ref<UIComponent>& root : UIManager::m_uiComponents) {
            const auto* talk = dynamic_cast<const LessonTalk*>(root.Get());
            if (!talk || talk->IsRetired()) continue;
            for (const Handle<UIComponent>& lit : talk->Current().lit) {
                if (!lit) continue;
                EXPECT_EQ(shareCovered(lit->GetRectInScreenSpace(), bubble->GetRectInScreenSpace()), 0)
                    << NameOfMoment("Bubble");
            }
        }
    }
    bool m_looks = true;
};

}  // namespace Brindlemark
