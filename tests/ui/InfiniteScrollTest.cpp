/*
 * Checks a scrolling list that keeps cards only near its window and takes them from a pool.
 * Numbers hands out indexes as data, IsNumber routes them to the pool of Card, and a card shows
 * its number at a size held in static fields. The fixture builds pool and provider anew for each
 * test; a test then sets sizes and options before the list's first Update and steps frames.
 * Results are read as text: Cards gives the number and centre of the cards present, WindowOf the
 * scroll offset.
 */
#include "support/Picture.h"
#include "support/Player.h"
#include "ui/UITest.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/InfiniteScroll.h"

using enum RelativeTo;

namespace {

using Direction = UIInfiniteScrollableCanvas::ScrollDirection;

class Card : public IPoolableUI {
  public:
    TYPE_NAME(Card)
    static inline Vector2 s_size;
    static inline int s_made = 0;
    static inline bool s_isSlow = false;

    void Create(const Any& data) override {
        // Only Create counts, so a pooled card that gets new content through UpdateContent leaves
        // s_made as it was.
        ++s_made;
        SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
        m_text = Add<UIFittedText>(this, {.margins = {0.2, OwnHeight}, .depth = -5}, std::string(),
                                   UIConfig::WoodMaterial()->GetHeaderFontData());
        UpdateContent(data);
    }
    void UpdateContent(const Any& data) override {
        m_data = data;
        m_text->SetText(std::to_string(data.Get<int>()));
        // The size is read whenever content is set, so a later change of s_size reaches a card
        // only with its next content.
        Place({.width = s_size.x * World, .height = s_size.y * World});
        Update();
    }
    Any GetDataObject() const override { return m_data; }
    void Release() override {}
    bool LimitAllocating() const override { return s_isSlow; }

  private:
    Any m_data;
    Handle<UITextBase> m_text;
};

struct Numbers : IDataProvider {
    // An index outside 0 to m_count - 1 gives an empty Any: with a count of 3, both -1 and 3 give
    // nothing.
    Any GetData(int index) override { return index >= 0 && index < m_count ? Any(index) : Any(); }
    // The single = assigns: a refresh that is allowed also turns LoadingData on, and it stays on
    // until a test clears m_loads.
    bool Refresh() override { return m_loads = m_canRefresh; }
    bool LoadingData() override { return m_loads; }
    int m_count = 90;
    bool m_canRefresh = true, m_loads = false;
};

bool IsNumber(const Any& data) {
    return data.Is<int>();
}

/// On a screen of 400 x 300, whose middle is the origin.
class LongLists : public UITest {
  protected:
    void SetUp() override {
        UITest::SetUp();
        // Static fields outlive a test, so they are put back before each one.
        Card::s_size = {100, 50};
        Card::s_made = 0;
        Card::s_isSlow = false;
        m_pools = New<UIPoolController>();
        m_pools->AddPoolDefinition<Card>(&IsNumber);
        m_numbers = New<Numbers>();
    }
    void TearDown() override {
        // The lists go first, while the pools and the provider they were built with still exist.
        UIManager::DestroyUI();
        m_pools->Destroy();
        m_pools = nullptr;
        m_numbers = nullptr;
        UITest::TearDown();
    }
    UIInfiniteScrollableCanvas* AddList(Direction direction = Direction::Down, Align align = Align::Left) {
        auto* list = New<UIInfiniteScrollableCanvas>(nullptr, m_pools, m_numbers, direction, align);
        list->SetVerticalSpacing(10, World);
        return list;
    }
    /// The numbers that are there with the places of their middles, from the list's beginning on.
    static std::string Cards(const UIComponent* list, size_t most = 99) {
        std::vector<std::pair<int, std::string>> cards;
        for (const UIComponent* child : list->m_childs) {
            const auto* card = dynamic_cast<const Card*>(child);
            // Other children, such as the header canvas in one of the tests, are passed over.
            if (!card) continue;
            const Vector3 at = card->m_TC->transform->LocalPosition();
            const int number = card->GetDataObject().Get<int>();
            cards.emplace_back(number, std::to_string(number) + ":" + std::to_string(std::lround(at.x)) +
                                           "," + std::to_string(std::lround(at.y)));
        }
        // Pairs compare by number first, so 2 comes before 10, which sorting the texts would
        // reverse. The order of the children need not follow the numbers.
        std::ranges::sort(cards);
        std::string text;
        for (size_t i = 0; i < std::min(most, cards.size()); ++i)
            text += (i == 0 ? "" : " ") + cards[i].second;
        return text;
    }
    static float WindowOf(const UIInfiniteScrollableCanvas* list) {
        return list->WindowTC()->transform->LocalPosition().y;
    }

    Ref<UIPoolController> m_pools;
    Ref<Numbers> m_numbers;
};

TEST_F(LongLists, HaveRowsNearTheWindowOnly) {
    auto* list = AddList();
    list->Update();
    Step();
    // Four cards of 100 fill the width of 400, with centres from -150 to 150. The first row's
    // centre is 150 - 25 = 125 and the next lies 50 + 10 lower, at 65.
    EXPECT_EQ(Cards(list, 6), "0:-150,125 1:-50,125 2:50,125 3:150,125 4:-150,65 5:-50,65");
    const std::string first = Cards(list);
    EXPECT_LT(Card::s_made, 30);

    for (int i = 0; i < 100; ++i) {
        // Each target is reckoned from where the window stands now, so the list moves to its end
        // in stages and rows are exchanged on the way.
        list->ScrollToPosition(0, WindowOf(list) - 200);
        Step(2);
    }
    list->PreventScroll();
    Step(200);
    EXPECT_NE(Cards(list).find("89:"), std::string::npos) << "the end can be reached";
    // The leading space keeps 13: and 23: from matching.
    EXPECT_EQ(Cards(list).find(" 3:"), std::string::npos);
    EXPECT_LT(Card::s_made, 50) << "pieces are used again";
    list->SetScrollPosition(0, 0);
    Step(30);
    // The earlier text holds more than six cards, so it is cut to the length of the new one.
    EXPECT_EQ(Cards(list, 6), first.substr(0, Cards(list, 6).size())) << "the rows come back as they were";
}

TEST_F(LongLists, GoUpFromBelowWithAHeader) {
    auto* list = AddList(Direction::Up, Align::Right);
    Card::s_size = {200, 50};
    m_numbers->m_count = 3;
    Add<UICanvas>(list, {.height = 40 * World});
    list->SetStartMargin(5, World);
    list->Update();
    Step();
    // From the bottom at -150, the header takes 40, the margin 5 and half a card 25, which gives
    // -80; the next row is 60 higher. Card 2 is alone in its row and stands at the right.
    EXPECT_EQ(Cards(list), "0:-100,-80 1:100,-80 2:100,-20");
}

TEST_F(LongLists, BeginWhereTheyAreTold) {
    Card::s_size = {100, 100};
    Card::s_isSlow = true;
    auto* list = AddList();
    // With three cards in a row, index 31 falls in row 31 / 3 = 10, which begins with card 30. Its
    // centre is 100 - 10 * 110 = -1000.
    list->SetStartIndex(31, 3, 100, 90);
    list->Update();
    Step();
    // Ten rows of 110 lie before it, and it stands in the middle of the window.
    EXPECT_NE(Cards(list).find("30:-150,-1000 31:-50,-1000 32:50,-1000 33:-150,-1110"), std::string::npos)
        << Cards(list);
    EXPECT_EQ(WindowOf(list), -1000);
    list->SetScrollPosition(0, 0);
    Step(120);
    EXPECT_EQ(Cards(list, 3), "0:-150,100 1:-50,100 2:50,100");
}

TEST_F(LongLists, AreLoadedAnewByAPull) {
    auto* list = AddList();
    list->SetDragRefreshWithDefaultIndicator(30, World, "");
    list->Update();
    Player player([this] { Step(); });
    Step(5);
    player.Drag(list, {0, -0.1f});
    Step(60);
    EXPECT_FALSE(m_numbers->m_loads) << "too short";
    EXPECT_NEAR(WindowOf(list), 0, 1);

    player.Drag(list, {0, -0.9f});
    EXPECT_TRUE(m_numbers->m_loads);
    m_numbers->m_count = 2;
    Step(60);
    EXPECT_NEAR(WindowOf(list), 30, 1) << "it stays pulled";
    EXPECT_EQ(Cards(list, 1), "0:-150,125");
    // LoadingData now answers false, which is what lets the list spring back.
    m_numbers->m_loads = false;
    Step(60);
    EXPECT_NEAR(WindowOf(list), 0, 1);

    // Refresh now answers false and m_loads stays false, so the list opens by 30 at once but
    // nothing holds it there.
    m_numbers->m_canRefresh = false;
    list->ManualRefresh();
    EXPECT_EQ(WindowOf(list), 30);
    Step(60);
    EXPECT_NEAR(WindowOf(list), 0, 1);
}

TEST_F(LongLists, LeaveTheirPiecesToOthers) {
    auto* list = AddList();
    list->Update();
    Step();
    const int made = Card::s_made;
    list->Destroy();
    Step();
    list = AddList();
    list->Update();
    Step();
    // The second list is filled wholly with cards the first one gave back, so Create did not run
    // again.
    EXPECT_EQ(Card::s_made, made);
    EXPECT_EQ(Cards(list, 1), "0:-150,125");
    EXPECT_FALSE(list->m_childs.back()->m_hidden);
    m_pools->HibernateItems();
    EXPECT_EQ(Cards(list), "");
}

TEST_F(LongLists, LookLikeLists) {
    CameraS::m_mainCamera->m_background = {0.42f, 0.56f, 0.3f, 1};
    Card::s_size = {90, 60};
    auto* list = AddList(Direction::Down, Align::Center);
    list->SetSpacing(8, World);
    // On this screen the list is 360 wide and 255 high.
    list->Place({.width = 0.9 * ParentWidth, .height = 0.85 * ParentHeight});
    list->Update();
    Step(2);
    list->ScrollToPosition(0, -150);
    Step(60);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_long_list"));
}

}  // namespace
