#include "engine/TextRenderer.h"
#include "framework/TextMeshS.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Containers.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIHoldToConfirmButton.h"
#include "ui/widgets/UITextInput.h"

using Engine::Key;
using Engine::ScreenKeyboard;
using Engine::Input::Type;

namespace {

class Typed : public UITest {
  protected:
    void TearDown() override {
        ScreenKeyboard::Close();
        m_notes = nullptr;
        UITest::TearDown();
    }
    Keyboard::TextCallback Noting(const std::string& before) {
        return {m_notes, [this, before](const std::string& text) { m_notes->Add(before + text); }};
    }
    Delegate<void()> NotingThat(const std::string& what) {
        return {m_notes, [this, what] { m_notes->Add(what); }};
    }
    UITextInput* Open(int maxCharacterCount = 128) {
        auto* input = New<UITextInput>("Name", Noting("done "), NotingThat("cancelled"), Noting("typed "),
                                       Keyboard::Kind::AsciiCapable, true, maxCharacterCount);
        input->Update();
        return input;
    }
    /// A frame in which a key goes down.
    void Press(Key key) {
        Engine::Input::KeyDown(key);
        Step();
    }

    Ref<Notes> m_notes = New<Notes>();
};

TEST_F(Typed, TextsHideAllElseMeanwhile) {
    auto* screen = New<UICanvas>(nullptr);
    auto* shown = New<UICanvas>(screen);
    auto* hidden = New<UICanvas>(screen);
    hidden->Hide();
    screen->Update();

    const Handle<UITextInput> input = Open();
    EXPECT_FALSE(shown->m_entity->m_visible);
    Type("Ann\U0001F600");
    Step();
    EXPECT_EQ(m_notes->Take(), "typed Ann") << "fonts lack some characters";
    Press(Key::Enter);
    EXPECT_EQ(m_notes->Take(), "done Ann");
    EXPECT_FALSE(input || ScreenKeyboard::IsOpen());
    EXPECT_TRUE(shown->m_entity->m_visible);
    EXPECT_FALSE(hidden->m_entity->m_visible) << "it was hidden before";
}

TEST_F(Typed, TextsKeepTheirLimits) {
    Handle<UITextInput> input = Open(5);
    Type("abcdefgh");
    Press(Key::Enter);
    EXPECT_EQ(m_notes->Take(), "typed abcde, done abcde");

    input = Open(-1);
    input->SetMinCharacterCount(3);
    Type("ab");
    Press(Key::Enter);
    EXPECT_EQ(m_notes->Take(), "typed ab");
    UIComponent* notice = UIManager::m_uiComponents.back();
    ASSERT_NE(notice, input.Get()) << "says that the text is too short";
    Tap(notice->m_childs[0]->m_childs[1]);
    EXPECT_TRUE(ScreenKeyboard::IsOpen());
    Type("c");
    Press(Key::Enter);
    EXPECT_EQ(m_notes->Take(), "typed abc, done abc");

    input = Open();
    input->SetMinCharacterCount(3);
    Press(Key::Escape);
    EXPECT_EQ(m_notes->Take(), "cancelled") << "also when it is too short";
    EXPECT_FALSE(input);
}

TEST_F(Typed, TextsGoIntoModels) {
    const Ref<TextModel> model = New<TextModel>("old");
    auto* input = New<UITextInput>("Name", model.Get(), "m_text");
    input->SetText("old");
    input->Update();
    Type("er");
    Press(Key::Enter);
    EXPECT_EQ(model->m_text, "older");

    for (const char* text : {"maybe", "true", "7"}) {
        const Handle<UITextInput> flag = New<UITextInput>("Done", model.Get(), "m_done");
        flag->Update();
        Type(text);
        Press(Key::Enter);
        EXPECT_EQ(model->m_done, text != std::string("maybe")) << text;
        EXPECT_FALSE(flag) << "ends also when the text is no value";
    }
}

TEST_F(Typed, FieldsTakeOverWhatIsConfirmed) {
    auto* screen = New<UICanvas>(nullptr);
    auto* listener = New<UICanvas>(screen);
    const UIInputStyle style{.font = UIConfig::GetBodyFontData(),
                             .placeholder = "Your name",
                             .title = "Name",
                             .maxCharacters = 6,
                             .ignoreCharacters = "<>"};
    auto* field = New<UIInputField>(screen, style);
    field->AddListener(listener);
    screen->Update();
    for (const bool isConfirmed : {false, true}) {
        Tap(field);
        ASSERT_TRUE(field->m_input);
        Type("  <A>nnabel");
        Press(Key::Enter);
        EXPECT_EQ(field->Text(), "") << "the buttons decide";
        EXPECT_EQ(ScreenKeyboard::Text(), "  Anna");
        EXPECT_EQ(field->m_input->m_input->Text(), " Anna");
        Tap(isConfirmed ? field->m_input->m_doneButton : field->m_input->m_backButton);
        Step(60);
        EXPECT_FALSE(field->m_input);
    }
    EXPECT_EQ(field->Text(), " Anna");
    EXPECT_EQ(listener->m_objectData.Get<std::string>(), " Anna");
}

TEST_F(Typed, ClicksPlaceTheCursor) {
    UITextInput* input = Open();
    Type("abcdefgh");
    Step(2);
    const auto* text = static_cast<const UITextBase*>(input->m_childs[0]->m_childs[0]->m_childs[1].Get());
    const auto* shown = text->m_tmc->m_textMesh.Get();
    const Rect box = shown->TextBounds();
    const Vector2 begin = PixelOf(text) + Vector2(box.x + 1, box.y + box.height / 2);
    Engine::Input::FingerDown(0, begin);
    Step();
    Type("1");
    Step();
    EXPECT_EQ(ScreenKeyboard::Text(), "1abcdefgh");
    Engine::Input::FingerMove(0, begin + Vector2(2 * box.width, 0));  // selects all behind
    Step();
    Engine::Input::FingerUp(0, begin + Vector2(2 * box.width, 0));
    Type("2");
    Step(2);
    EXPECT_EQ(ScreenKeyboard::Text(), "12");
}

TEST_F(Typed, BlocksShowWhatWasTyped) {
    auto* block = New<Corbeline::UIBlockStringInput>(New<Corbeline::UIContainer>(nullptr), Noting("changed "),
                                                     "Ann", "Name");
    block->GetRoot()->Update();
    Tap(block->m_textField);
    Type("Bo");
    Press(Key::Enter);
    EXPECT_EQ(m_notes->Take(), "changed Bo");
    EXPECT_EQ(block->m_textField->m_text->Text(), "Bo");
}

TEST_F(Typed, HeldButtonsConfirm) {
    const Ref<State> state = New<State>();
    state->SetAction("CLEAR",
                     State::Action(m_notes, [this](const std::string&) { m_notes->Add("cleared"); }));
    auto* screen = New<UICanvas>(nullptr);
    screen->m_state = state;
    auto* button = New<Brindlemark::UIHoldToConfirmButton>(screen, "CLEAR");
    button->SetHeight(0.2f, RelativeTo::ParentHeight);
    button->CreateClearArmyButton();
    screen->Update();
    const auto hold = [&](float seconds) {
        Engine::Input::FingerDown(0, PixelOf(button->m_clearButton));
        Step(static_cast<int>(seconds / Main::m_dt));
        Engine::Input::FingerUp(0, PixelOf(button->m_clearButton));
        Step(2);
        return m_notes->Take();
    };
    EXPECT_EQ(hold(0.2f), "");
    Step(120);
    EXPECT_EQ(hold(0.6f), "cleared");
    state->Exit();
}

/// A screen to look at.
struct TypedLooks : Typed {
    TypedLooks() {
        m_screenWidth = 640;
        m_screenHeight = 360;
    }
};
TEST_F(TypedLooks, InputsAreReadable) {
    UITextInput* input = Open();
    Type("Annabel");
    Step();
    EXPECT_TRUE(PictureTest::LooksLike("widgets_text_input"));
    input->CloseKeyboard(true);
    Step();
    auto* field = Add<UIInputField>(
        New<UICanvas>(nullptr), {.height = 0.12 * RelativeTo::ScreenHeight},
        UIInputStyle{
            .font = UIConfig::GetBodyFontData(), .title = "Your name", .subtitle = "Others will see it."});
    field->SetInputFieldDrawhandler(&UIDrawHandlers::ThickOutlineDrawHandler);
    field->OpenInput();
    Type("Annabel");
    Step();
    EXPECT_TRUE(PictureTest::LooksLike("widgets_input_popup"));
}

}  // namespace
