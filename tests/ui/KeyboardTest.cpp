/*
 * Drives a keyboard by simulated key presses and checks what it reports, either to delegates or to
 * a text model. Input is queued first, then Frame lets the keyboard look at it, and the outcome is
 * read from Notes, where Take also empties the record. The last test leaves the keyboard out and
 * checks the model itself: Row components bind to one of its fields and note each change they are
 * told of.
 */
#include "ui/core/Keyboard.h"

#include "ui/UITest.h"

using Engine::Key;
using Engine::Input::Type;

namespace {

/// Shows a field, and notes what it is told.
struct Row : UIComponent {
    void Construct(UIModel* model, std::string field, Notes* notes) {
        UIComponent::Construct(nullptr);
        // The field name must be there before GetValue, which finds the field through the row.
        // That call also binds the row to the model, as nothing else here links the two.
        m_fieldName = std::move(field);
        m_notes = notes;
        model->GetValue(this);
    }
    void OnValueChange(const Any& newValue, const Any& oldValue) override {
        m_notes->Add(m_identifier + " " + oldValue.Get<std::string>() + ">" + newValue.Get<std::string>());
    }
    void Unlink() override {
        UIComponent::Unlink();
        m_notes = nullptr;
    }
    Ref<Notes> m_notes;
};

class Typing : public UITest {
  protected:
    void TearDown() override {
        // Without this the notes would live until the fixture's destructor, after the base class
        // has torn down.
        m_notes = nullptr;
        UITest::TearDown();
    }

    Delegate<void(const std::string&)> Noting(const std::string& before) {
        return {m_notes, [this, before](const std::string& text) { m_notes->Add(before + text); }};
    }
    Delegate<void()> NotingThat(const std::string& what) {
        return {m_notes, [this, what] { m_notes->Add(what); }};
    }

    /// A frame in which the keyboard's owner looks at it.
    static void Frame(Keyboard* keyboard) {
        // What was typed before this call is what the update sees, so tests call Type and KeyDown
        // first and Frame after them.
        Engine::Input::BeginFrame();
        keyboard->UpdateKeyboard();
    }

    Ref<Notes> m_notes = New<Notes>();
};

TEST_F(Typing, TellsOfEachChangeAndOfTheEnd) {
    const Ref<Keyboard> keyboard =
        New<Keyboard>(Noting("done "), NotingThat("cancelled"), NotingThat("too short"), Noting("typed "));
    keyboard->SetMinCharacterCount(3);
    keyboard->SetMaxCharacterCount(5);
    keyboard->OpenKeyboard();
    Type("ab");
    Frame(keyboard);
    // Nothing new was typed, so the second frame adds no note.
    Frame(keyboard);
    EXPECT_EQ(m_notes->Take(), "typed ab");
    Engine::Input::KeyDown(Key::Enter);
    Frame(keyboard);
    EXPECT_EQ(m_notes->Take(), "too short");

    keyboard->OpenKeyboard();
    // The refused "ab" is still in the field. Up to the limit of 5 only "cde" fits behind it, and
    // "fgh" is dropped. Typing and Enter share one frame, so the change must be told before the
    // end.
    Type("cdefgh");
    Engine::Input::KeyDown(Key::Enter);
    Frame(keyboard);
    EXPECT_EQ(m_notes->Take(), "typed abcde, done abcde") << "nothing typed last is lost";
    EXPECT_EQ(Engine::ScreenKeyboard::Text(), "abcde");
    EXPECT_FALSE(Keyboard::m_active || Engine::ScreenKeyboard::IsOpen());

    keyboard->OpenKeyboard();
    Engine::Input::KeyDown(Key::Escape);
    Frame(keyboard);
    EXPECT_EQ(m_notes->Take(), "cancelled");
}

TEST_F(Typing, WritesToAModel) {
    using Kind = Keyboard::Kind;
    // Each model starts with "0" and the typed text goes behind it. The numeric kinds tidy a valid
    // number, so "012" ends as "12" and "01.50" as "1.5", while "01.2.3" is no number and stays.
    // Cancelling sets its flag but does not take back the text, hence "07".
    const struct {
        Kind kind;
        const char* typed;
        bool isCancelled;
        const char* text;
    } cases[] = {
        {Kind::Default, " 7a", false, "0 7a"},
        {Kind::Default, "7", true, "07"},
        {Kind::NumberPad, "12", false, "12"},
        {Kind::NumbersAndPunctuation, "1.50", false, "1.5"},
        {Kind::NumbersAndPunctuation, "1.2.3", false, "01.2.3"},
    };
    for (const auto& [kind, typed, isCancelled, text] : cases) {
        const Ref<TextModel> model = New<TextModel>("0");
        const Ref<Keyboard> keyboard = New<Keyboard>(model, Delegate<void()>(), kind);
        keyboard->OpenKeyboard();
        Type(typed);
        Frame(keyboard);
        Engine::Input::KeyDown(isCancelled ? Key::Escape : Key::Enter);
        Frame(keyboard);
        EXPECT_EQ(model->m_text, text);
        EXPECT_EQ(model->m_done, !isCancelled) << typed;
        EXPECT_EQ(model->m_cancelled, isCancelled) << typed;
    }
}

TEST_F(Typing, ReplacesWhatFontsMayLack) {
    // The emoji lies beyond U+FFFF and needs a surrogate pair in UTF-16, while U+00E9 does not and
    // is kept. Without a second argument the emoji is dropped with nothing in its place.
    EXPECT_EQ(Keyboard::RemoveSurrogatePairs("a\U0001F600b\u00e9", "?"), "a?b\u00e9");
    EXPECT_EQ(Keyboard::RemoveSurrogatePairs("\U0001F600\U0001F600"), "");
}

TEST_F(Typing, ModelsTellAllWhoShowAField) {
    const Ref<TextModel> model = New<TextModel>(
        "a", UIModel::ValueChangeDelegate(
                 m_notes, [this](const std::string& field, const Any&, const Any&) { m_notes->Add(field); }));
    Row* rows[3];
    for (int i = 0; i < 3; ++i) {
        // Rows 0 and 1 share m_text; row 2 shows m_done and so stays silent when the text changes.
        rows[i] = New<Row>(model, i < 2 ? "m_text" : "m_done", m_notes);
        rows[i]->m_identifier = std::to_string(i);
    }
    model->SetValue("b", rows[0]);
    // The model's delegate runs once for each row bound to the field, after that row's turn. Row 0
    // made the change, so it is skipped but its delegate call remains.
    EXPECT_EQ(m_notes->Take(), "m_text, 1 a>b, m_text") << "the one that changed it knows";
    model->SetValue("c", "m_text");
    EXPECT_EQ(m_notes->Take(), "0 b>c, m_text, 1 b>c, m_text");
    rows[0]->Destroy();
    model->RemoveBinding(rows[1]);
    model->SetValue("d", "m_text");
    // With no row bound to the field, even the delegate is silent, yet the value is stored.
    EXPECT_EQ(m_notes->Take(), "");
    EXPECT_EQ(model->GetValue("m_text"), Any("d"));

    // A field the model lacks is ignored on writing and gives an empty value on reading. A value
    // of the wrong type throws and leaves the old text.
    rows[2]->m_fieldName = "unknown";
    model->SetValue(true, rows[2]);
    EXPECT_TRUE(model->GetValue(rows[2]).IsNone() && !model->GetFieldInfo("unknown"));
    EXPECT_THROW(model->SetValue(7, "m_text"), std::invalid_argument);
    EXPECT_EQ(model->m_text, "d");
}

}  // namespace
