/*
 * Builds property rows over a record and works them with taps, drags and typed texts. The fixture
 * makes the record, a model that reaches its members by name, and a list inside a scrollable
 * canvas on a paged one. A test adds rows to that list, sends input, steps frames until it has
 * been handled, and then compares the record's members with the texts on the rows. Rows over the
 * same field share the model, so a change through one must show on the others.
 */
#include "tools/inspector/Inspector.h"

#include "ui/UITest.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UITextbox.h"

using Engine::Key;
using Engine::ScreenKeyboard;
using enum RelativeTo;

namespace {

struct Record final : Object {
    int m_count = 4;
    float m_speed = 0.5f;
    bool m_isOpen = false;
    std::string m_name = "Wall";
    FlagList m_flags{true, false};
    TextList m_texts{"a", ""}, m_chosen{"red"};
    NumberTable m_prices{{"gold", 2}};
    TextListTable m_lists{{"a", {"x", "y", "z"}}, {"b", {"p"}}};
};
// A row finds its field by the string here, so a new member of Record needs an entry before Show
// can make a row over it.
constexpr UIModel::Field kFields[] = {
    UIModel::FieldOf<&Record::m_count>("m_count"),   UIModel::FieldOf<&Record::m_speed>("m_speed"),
    UIModel::FieldOf<&Record::m_isOpen>("m_isOpen"), UIModel::FieldOf<&Record::m_name>("m_name"),
    BoxedFieldOf<&Record::m_flags>("m_flags"),       BoxedFieldOf<&Record::m_texts>("m_texts"),
    BoxedFieldOf<&Record::m_chosen>("m_chosen"),     BoxedFieldOf<&Record::m_prices>("m_prices"),
    BoxedFieldOf<&Record::m_lists>("m_lists"),
};

class Inspector : public UITest {
  protected:
    void SetUp() override {
        UITest::SetUp();
        m_record = New<Record>();
        m_model = New<UIModel>(m_record, kFields);
        m_canvases.paged = New<UIPagedCanvas>(nullptr);
        m_canvases.scrollable = New<UIScrollableCanvas>(m_canvases.paged);
        m_list = Add<UIVerticalList>(m_canvases.scrollable, {.width = 1 * ParentWidth, .align = {.y = 1}});
    }
    void TearDown() override {
        ScreenKeyboard::Close();
        m_model = nullptr;
        m_record = nullptr;
        UITest::TearDown();
    }

    // Makes the row, lays out the page and steps two frames, so that the row can be tapped as soon
    // as it is returned. What follows the field's name goes on to the row's constructor, such as
    // bounds or canvases.
    template <class Row, class... Args>
    Row* Show(const std::string& label, const std::string& field, Args&&... args) {
        Row* row = New<Row>(m_list, "Row", label, FieldOf(m_model, field), std::forward<Args>(args)...);
        m_canvases.paged->Update();
        Step(2);
        return row;
    }
    /// Types a text in place of the one that is there.
    void Type(const std::string& text) {
        // A failed ASSERT leaves just this helper; the test that called it goes on.
        ASSERT_TRUE(ScreenKeyboard::IsOpen());
        ScreenKeyboard::SetText(text);
        Step();
        Engine::Input::KeyDown(Key::Enter);
        Step();
        Engine::Input::KeyUp(Key::Enter);
        Step(3);
    }
    void TapText(const std::string& text) {
        m_player.Tap(text);
        Step(90);  // a page may glide in
    }

    InspectorCanvases m_canvases;
    UIVerticalList* m_list = nullptr;
    Ref<Record> m_record;
    Ref<UIModel> m_model;
    Player m_player{[this] { Step(); }};
};

// A drag over the row's whole width is worth the whole range, so 40 to the right add 0.1 to a
// speed between 0 and 1. With the range of 1000, the same 40 add 4 instead of 100.
TEST_F(Inspector, NumbersFollowTheFinger) {
    auto* speed = Show<UIFloatPropertyButton>("Speed", "m_speed", 0.0f, 1.0f);
    auto* large = Show<UIFloatPropertyButton>("Large", "m_speed", 0.0f, 1000.0f);
    auto* count = Show<UIIntPropertyButton>("Count", "m_count", 0, 10);
    auto* share = Show<UIPercentagePropertyButton>("Share", "m_speed", 0.0f, 2.0f);
    auto* price = New<UIHashtableFloatPropertyButton>(m_list, "Row", "Gold", FieldOf(m_model, "m_prices"),
                                                      "gold", 0.0f, 4.0f);
    m_canvases.paged->Update();
    Step(2);
    // The rows are 400 wide.
    Tap(speed, {40, 0});
    EXPECT_FLOAT_EQ(m_record->m_speed, 0.6f);
    EXPECT_EQ(large->m_value->Text(), "0.600") << "others over the same field follow";
    EXPECT_EQ(share->m_value->Text(), "30%");
    Tap(large, {40, 0});
    EXPECT_FLOAT_EQ(m_record->m_speed, 4.6f);
    // The move is added before the bounds are applied: 4.6 - 0.4 = 4.2, which is cut to 1. The
    // other order would give 0.6.
    Tap(speed, {-160, 0});
    EXPECT_FLOAT_EQ(m_record->m_speed, 1) << "what was beyond the bounds comes back to them";
    Tap(share, {-100, 0});
    EXPECT_FLOAT_EQ(m_record->m_speed, 0.5f);
    Tap(count, {20, 0});
    EXPECT_EQ(m_record->m_count, 4) << "4.5, to the even one";
    // 24 of 400 are worth 0.6 in a range of 10, which makes 4.6 and rounds to 5.
    Tap(count, {24, 0});
    EXPECT_EQ(m_record->m_count, 5);
    Tap(price, {100, 0});
    EXPECT_FLOAT_EQ(*m_record->m_prices.Find("gold"), 3);
    // Mostly upright, so the 10 to the side, which would be worth 0.025, must not count.
    Tap(speed, {10, 60});
    EXPECT_FLOAT_EQ(m_record->m_speed, 0.5f) << "this one scrolls";
}

TEST_F(Inspector, NumbersAreTypedWithinTheirBounds) {
    auto* speed = Show<UIFloatPropertyButton>("Speed", "m_speed", 0.0f, 2.0f);
    auto* none = Show<UIFloatPropertyButton>("None", "m_speed", 1.0f, 1.0f);
    auto* count = Show<UIIntPropertyButton>("Count", "m_count", 0, 10);
    // The cases build on each other: a text that isn't a number leaves what the case before has
    // set, so "nan" still finds the 2 and 10 of "1e99". Numbers are cut to the bounds; the speed
    // keeps three decimals and the count becomes whole, 1.5 turning into 2.
    const struct {
        const char* text;
        float speed;
        int count;
    } cases[] = {{"1.5", 1.5f, 2}, {"abc", 1.5f, 2}, {"", 1.5f, 2},  {"-3", 0, 0},
                 {"1", 1, 1},      {"1e99", 2, 10},  {"nan", 2, 10}, {"0.12345", 0.123f, 0}};
    for (const auto& [text, speedAfter, countAfter] : cases) {
        SCOPED_TRACE(text);
        Tap(speed);
        Type(text);
        Tap(count);
        Type(text);
        EXPECT_FLOAT_EQ(m_record->m_speed, speedAfter);
        EXPECT_EQ(m_record->m_count, countAfter);
    }
    // With both bounds at 1, neither the typed 7 nor the drag changes the value, and 0.123 isn't
    // pulled up to 1 either.
    Tap(none);
    Type("7");
    Tap(none, {50, 0});
    EXPECT_FLOAT_EQ(m_record->m_speed, 0.123f);
}

// A tap flips the value, while a drag sets it by its direction: left means false, however often it
// is repeated.
TEST_F(Inspector, SwitchesTurnByTapsAndShortDrags) {
    auto* open = Show<UIBoolPropertyButton>("Open", "m_isOpen", std::vector<std::string>{"No", "Yes"});
    Tap(open);
    EXPECT_TRUE(m_record->m_isOpen);
    EXPECT_EQ(open->m_value->Text(), "Yes");
    Tap(open, {-60, 0});
    EXPECT_FALSE(m_record->m_isOpen);
    Tap(open, {-60, 0});
    EXPECT_FALSE(m_record->m_isOpen) << "further the same way";

    const Vector2 pixel = PixelOf(open);
    Engine::Input::FingerDown(0, pixel);
    Step();
    for (const float x : {60.0f, 0.0f}) {
        Engine::Input::FingerMove(0, pixel + Vector2(x, 0));
        Step();
        EXPECT_EQ(open->m_value->Text(), x > 0 ? "Yes" : "No");
    }
    // Lifted where it came down, which must not pass for a tap: that would flip the value to true.
    Engine::Input::FingerUp(0, pixel);
    Step(2);
    EXPECT_FALSE(m_record->m_isOpen) << "there and back";
}

class InspectorScreens : public Inspector, public testing::WithParamInterface<int> {
  protected:
    // The constructor runs before SetUp, so the size is in place when the UI is set up.
    InspectorScreens() {
        m_screenWidth = GetParam();
        m_screenHeight = 900;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, InspectorScreens, testing::Values(1200, 1900, 2100));

TEST_P(InspectorScreens, ShowLongTexts) {
    auto* name = Show<UIStringPropertyButton>("Name", "m_name");
    auto* next = Show<UIStringPropertyButton>("Again", "m_name");
    const float height = name->m_actualHeight;
    Tap(name);
    Type(std::string(128, 'W'));
    EXPECT_EQ(m_record->m_name.size(), 128);
    EXPECT_GT(name->m_actualHeight, 1.4f * height) << "grows to several lines";
    // y points up: the upper edge of the second row must not lie above the lower edge of the
    // first, give or take 1.
    EXPECT_LE(next->m_TC->transform->Position().y + next->m_actualHeight / 2,
              name->m_TC->transform->Position().y - name->m_actualHeight / 2 + 1);
    m_player.TakePicture("inspector_text_" + std::to_string(GetParam()));
    m_player.ExpectReadableTexts();
    Tap(next);
    Type("");
    EXPECT_EQ(m_record->m_name, "");
    EXPECT_EQ(name->m_value->Text(), "-");
    EXPECT_NEAR(name->m_actualHeight, height, 1);
}

TEST_F(Inspector, ListsOpenPages) {
    auto* flags = Show<UIBoolArrayEditorPropertyButton>("Flags", "m_flags", m_canvases);
    auto* texts = Show<UIStringArrayEditorPropertyButton>("Texts", "m_texts", m_canvases);
    auto* chosen = Show<UIStringListSelectorPropertyButton>("Colours", "m_chosen", m_canvases,
                                                            std::vector<std::string>{"red", "blue"},
                                                            std::vector<std::string>{"Red", "Blue"});
    EXPECT_EQ(flags->m_value->Text(), "True, False");
    EXPECT_EQ(texts->m_value->Text(), "a, ");
    TapText("Flags");
    m_player.TakePicture("inspector_flags");
    TapText("[1]");
    EXPECT_EQ(m_record->m_flags, FlagList({true, true}));
    // The record shrinks while the page is open, which still shows a second entry. Tapping that
    // must neither write past the end nor bring the entry back.
    m_record->m_flags = {false};
    TapText("[1]");
    EXPECT_EQ(m_record->m_flags, FlagList({false})) << "what is gone can't be changed";
    TapText("Flags");  // the title leads back
    EXPECT_EQ(m_canvases.paged->GetCurrentPage(), 0);

    TapText("Texts");
    m_player.Tap("[1]");
    Type("b");
    EXPECT_EQ(m_record->m_texts, TextList({"a", "b"}));
    TapText("Texts");
    EXPECT_EQ(texts->m_value->Text(), "a, b");

    TapText("Colours");
    // Red is chosen at the start: tapping Blue adds it and tapping Red takes that one away, so
    // blue is left. The row then lists the stored values, not the labels.
    TapText("Blue");
    TapText("Red");
    EXPECT_EQ(m_record->m_chosen, TextList({"blue"}));
    m_player.TakePicture("inspector_chosen");
    TapText("Colours");
    EXPECT_EQ(chosen->m_value->Text(), "blue");
}

TEST_F(Inspector, ChoicesFindTheirWayBack) {
    std::vector<InspectorChoice> choices;
    for (int i = 0; i < 10000; ++i)
        choices.push_back({"Number " + std::to_string(i), i});
    auto* choice = Show<UIArrayPropertyButton>("Choice", "m_count", m_canvases, choices);
    EXPECT_EQ(choice->m_value->Text(), "Number 4");
    // Counted before the page opens; one component for each of the 10000 choices would go far
    // beyond the limit of 2000.
    const int before = UIComponent::Living();
    TapText("Choice");
    EXPECT_LT(UIComponent::Living() - before, 2000) << "only those in view are there";
    TapText("Number 2");
    EXPECT_EQ(m_record->m_count, 2);
    // Picking writes the number, leads back to the first page and removes the page of choices,
    // which leaves one child.
    EXPECT_EQ(choice->m_value->Text(), "Number 2");
    EXPECT_EQ(m_canvases.paged->GetCurrentPage(), 0);
    EXPECT_EQ(m_canvases.paged->m_childs.size(), 1);

    Show<UIArrayPropertyButton>("Nothing", "m_count", m_canvases, std::vector<InspectorChoice>());
    TapText("Nothing");
    EXPECT_EQ(m_canvases.paged->GetCurrentPage(), 1);
}

TEST_F(Inspector, TablesOfListsHaveOneLength) {
    auto* lists = Show<UIHashtableArrayPropertyButton>("Lists", "m_lists", m_canvases, "a");
    EXPECT_EQ(lists->m_value->Text(), "a, b");
    TapText("Lists");
    // The length holds for both lists, which start with three entries and one. "x" changes
    // nothing, the huge number is cut to 20 and -1 to 0. As the final 2 follows empty lists, both
    // entries are new and empty, which is why "p" is gone from b below.
    for (const auto& [text, length] : {std::pair("2", 2u), std::pair("x", 2u), std::pair("1000000000", 20u),
                                       std::pair("-1", 0u), std::pair("2", 2u)}) {
        m_player.Tap("LENGTH");
        Type(text);
        EXPECT_EQ(m_record->m_lists.At("a").size(), length) << text;
        EXPECT_EQ(m_record->m_lists.At("b").size(), length) << text;
    }
    TapText("b");
    m_player.Tap("[1]");
    Type("new");
    EXPECT_EQ(m_record->m_lists.At("b"), TextList({"", "new"}));
    m_player.TakePicture("inspector_list");
}

TEST_F(Inspector, PopupsSetValues) {
    // Filled by the callback when the row is tapped. The row in the popup edits the value it was
    // handed, and after the popup is closed the outer row must show the new text.
    Handle<UIListPropertySelectionPopup> popup;
    auto* name = Show<UIListPropertyButton>("Name", "m_name", [&popup](const EditedValue& value) {
        popup = New<UIListPropertySelectionPopup>(value);
        auto* row = New<UIStringPropertyButton>(popup->m_verticalArea, "Row", "In the popup", value);
        popup->Update();
        (void)row;
    });
    Tap(name);
    ASSERT_TRUE(popup);
    m_player.Tap("In the popup");
    Type("Gate");
    popup->Close();
    EXPECT_EQ(name->m_value->Text(), "Gate");
}

}  // namespace
