#include "framework/Collections.h"

#include <gtest/gtest.h>

#include "framework/ExpiringCache.h"

namespace {

using Brindlemark::Collections::IntegerHashTable;

struct Entry final : Object {
    explicit Entry(char letter) : m_letter(letter) {}
    char m_letter;
};
using EntryList = Brindlemark::LinkedListTwoHeaded<Entry>;

/// The letters forth and back.
std::string Letters(const EntryList* list) {
    std::string letters;
    for (EntryList::Node* node = list->FirstNode(); node; node = node->next)
        letters += node->data->m_letter;
    letters += '|';
    for (EntryList::Node* node = list->LastNode(); node; node = node->previous)
        letters += node->data->m_letter;
    return letters;
}

TEST(LinkedListTwoHeaded, TakesNodesOutAnywhere) {
    const Ref<EntryList> list = New<EntryList>();
    list->RemoveFirst();
    EntryList::Node* b = list->Add(New<Entry>('b'));
    list->InsertFirst(New<Entry>('a'));
    EntryList::Node* c = list->Add(New<Entry>('c'));
    list->Add(New<Entry>('d'));
    EXPECT_EQ(Letters(list), "abcd|dcba");

    list->Remove(b);
    EXPECT_EQ(Letters(list), "acd|dca");
    EXPECT_EQ(b->next, c) << "a removed node still names its neighbours";
    list->RemoveLast();
    EXPECT_EQ(Letters(list), "ac|ca");
    list->RemoveFirst();
    list->Remove(c);
    EXPECT_EQ(Letters(list), "|");
    EXPECT_EQ(list->Count(), 0);
}

TEST(LinkedListTwoHeaded, FindsTheNodeNearestToTheTail) {
    const Ref<EntryList> list = New<EntryList>();
    Entry* twice = New<Entry>('x');
    list->Add(twice);
    EntryList::Node* last = list->Add(twice);
    list->Add(New<Entry>('y'));
    EXPECT_EQ(list->Find(twice), last);
    EXPECT_EQ(list->Find([](EntryList::Node* node) { return node->data->m_letter < 'y'; }), last);
    EXPECT_EQ(list->Find(New<Entry>('x')), nullptr) << "objects are told apart, not their values";
}

TEST(IntegerHashTable, GoesOnToTheNextEmptySlot) {
    IntegerHashTable table(16);
    for (const uint16_t key : {4, 68, 4, 4})
        table.AddValue(key, key + 1u);
    EXPECT_EQ(table.tableContent[13].key, 4);
    EXPECT_EQ(table.tableContent[14].value, 69u);
    EXPECT_EQ(table.tableContent[0].key, 4) << "behind the last slot comes the first";
    table.RemoveKey(68);
    EXPECT_EQ(table.tableContent[14].key, -1);
    table.RemoveKey(68);

    IntegerHashTable full(1);
    full.AddValue(1, 1);
    EXPECT_THROW(full.AddValue(2, 2), std::length_error);
}

class CachesTest : public testing::Test {
  protected:
    void SetUp() override {
        Main::ResetClock();
        CacheManager::Initialize();
    }
    void TearDown() override {
        CacheManager::Shutdown();
        Main::ResetClock();
    }
    static void UpdateAt(double seconds) {
        Main::m_gameTimeSinceAppStarted = seconds;
        CacheManager::Update();
    }
};

TEST_F(CachesTest, TheItemUnusedForLongestMakesRoom) {
    auto* cache = New<ItemCache<int>>("items", 3, 0.0f);
    for (const char* key : {"a", "b", "c"})
        cache->AddItem(key, key[0]);
    EXPECT_EQ(cache->GetContent("a"), 'a');
    cache->AddItem("d", 'd');
    EXPECT_EQ(cache->GetItem("b"), nullptr);
    EXPECT_EQ(cache->GetContent("b"), 0);
    cache->AddItem("a", 'A');
    EXPECT_EQ(cache->GetItemCount(), 3) << "replacing an item drops no other";
    EXPECT_EQ(cache->GetContent("c"), 'c');
    UpdateAt(1e9);
    EXPECT_EQ(cache->GetItemCount(), 3) << "without a duration it keeps its items";
}

TEST_F(CachesTest, AllItemsGoWhenTheTimeIsOver) {
    Main::m_gameTimeSinceAppStarted = 10;
    auto* items = New<ItemCache<int>>("items", 3, 1.0f);
    auto* list = New<ListCache<int>>("list", 1.0f);
    Main::m_gameTimeSinceAppStarted = 50;
    items->AddItem("a", 1);
    list->AddItem("a", 1);
    UpdateAt(70);
    EXPECT_EQ(items->GetItemCount(), 1);
    UpdateAt(70.1);
    EXPECT_EQ(items->GetItemCount(), 0);
    EXPECT_EQ(list->GetItemCount(), 1) << "adding begins a list's time anew";
    UpdateAt(110.1);
    EXPECT_EQ(list->GetItemCount(), 0);

    EXPECT_EQ(CacheManager::GetCache("list"), list);
    EXPECT_TRUE(CacheManager::RemoveCache("list"));
    EXPECT_FALSE(CacheManager::RemoveCache("list"));
}

TEST_F(CachesTest, AListKeepsTheItemAndChangesItsContent) {
    auto* list = New<ListCache<std::string>>("list", 0.0f);
    list->AddItems({"a", "b", "c"}, {"1", "2", "3"});
    const auto* first = list->GetItem("a");
    list->AddItem("a", "one");
    EXPECT_EQ(list->GetItem("a"), first);
    EXPECT_EQ(list->GetContents(), (std::vector<std::string>{"one", "2", "3"}));
    list->RemoveItem(1);
    list->RemoveItem("a");
    EXPECT_EQ(list->GetContent(0), "3");
    EXPECT_EQ(list->GetContent("a"), "");
}

TEST_F(CachesTest, ReadingAnItemKeepsItFresh) {
    const Ref<CacheItem<int>> item = New<CacheItem<int>>("key", 7, 2.0f);
    Main::m_gameTimeSinceAppStarted = 120;
    EXPECT_FALSE(item->IsExpired());
    Main::m_gameTimeSinceAppStarted = 120.1;
    EXPECT_TRUE(item->IsExpired());
    EXPECT_EQ(item->GetContent(), 7);
    EXPECT_FALSE(item->IsExpired());
}

}  // namespace
