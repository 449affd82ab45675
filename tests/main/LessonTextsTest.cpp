#include <algorithm>

#include "Long.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "main/Learner.h"
#include "meta/lessons/LessonStage.h"
#include "meta/lessons/Lessons.h"
#include "meta/widgets/LessonPopup.h"

namespace Brindlemark {
namespace {

class LessonTexts : public MainRoad {
  protected:
    using Texts = std::vector<std::string>;
    /// What all lessons say, the longest first, in the language that is set.
    static Texts All(LessonRow::Kind kind, size_t place) {
        Texts keys;
        for (const std::span<const Lesson> table : AllLessons())
            for (const Lesson& lesson : table)
                for (const LessonRow& row : lesson.rows)
                    for (size_t i = 0; i < row.texts.size(); ++i)
                        if (row.kind == kind && row.texts[i] && (kind == LessonRow::Kind::Say || i == place))
                            keys.emplace_back(row.texts[i]);
        std::ranges::sort(keys, std::greater(),
                          [](const std::string& key) { return Utf16Length(I18n::Translate(key)); });
        keys.erase(std::ranges::unique(keys).begin(), keys.end());
        return keys;
    }
    std::string Named(const std::string& what, const char* locale) const {
        const bool isWidest = 9 * m_screenWidth > 20 * m_screenHeight;
        return "popup_lesson_" + what + "_" + locale + (isWidest ? "_widest" : "");
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, LessonTexts,
                         testing::Values(PlayedOn{1200, 900}, PlayedOn{1900, 900}, PlayedOn{2100, 900}));

TEST_P(LessonTexts, CanBeReadInEachLanguage) {
    using enum LessonRow::Kind;
    BmState* screen = m_player.WaitForState<MenuBattleState>();
    m_player.Wait(3);
    for (const char* locale : {"ru-RU", "ko-KR", "zh-TW", "en-US"}) {
        SCOPED_TRACE(locale);
        Corbeline::LanguageManager::SetLocale(locale);
        Texts speeches = All(Say, 0);
        speeches.resize(std::min<size_t>(speeches.size(), WholeOrShort(1000, 4)));
        New<LessonTalk>(screen, std::vector<LessonTalk::Speech>{{speeches}});
        m_player.WaitFor("Bubble");
        TakePicture(Named("says", locale));
        for (size_t i = 0; i < speeches.size(); ++i) {
            m_player.WaitFor("Bubble");
            m_player.ExpectReadableTexts();  // long ones are written smaller
            m_player.Tap("Bubble");
            m_player.Wait(0.3);
        }
        m_player.WaitUntilGone("Bubble");

        auto* popup = New<UILessonPopup>(screen,
                                         UILessonPopup::Words{All(Popup, 0).front(), All(Popup, 1).front(),
                                                              "tutorial_brp", All(Popup, 3).front()},
                                         Delegate<void()>());
        TakePicture(Named("explains", locale));
        popup->Close();
        m_player.Wait(0.5);
    }
}

TEST_P(LessonTexts, StayWhenTheyComeUnderATap) {
    BmState* screen = m_player.WaitForState<MenuBattleState>();
    m_player.Wait(3);
    New<LessonTalk>(screen, std::vector<LessonTalk::Speech>{{{"ftue_ask_name_1"}}});
    m_player.WaitFor("Bubble");
    m_player.TapAt({m_screenWidth / 2, m_screenHeight / 2});
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("Bubble"));
    m_player.Tap("Bubble");
    m_player.WaitUntilGone("Bubble");
}

}  // namespace
}  // namespace Brindlemark
