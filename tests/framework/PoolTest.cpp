/*
 * Checks the containers that hand out slots and the easing curves. DynamicArray lends pooled items
 * and grows when it is full, GenericArray has a fixed size, and KeyedPackedArray keeps its
 * elements without gaps. For pooled items the order of calls matters: taking one resets it, giving
 * it back destroys it at once, and the end of the frame unlinks it unless it was taken again.
 */
#include "framework/Pool.h"

#include <gtest/gtest.h>

#include "framework/Easing.h"
#include "framework/KeyedPackedArray.h"

namespace {

// Records which hook ran last, and counts Destroy so that a repeated call shows.
struct Item final : IPoolable {
    void Reset() override { m_text = "reset"; }
    void Destroy() override { ++m_destroyed; }
    void Unlink() override { m_text = "unlinked"; }
    std::string m_text;
    int m_destroyed = 0;
};

// Gives the slot numbers in the pool's own order of live items, unsorted, because that order is
// what the tests are about.
template <class T>
std::vector<int> Slots(const DynamicArray<T>& pool) {
    std::vector<int> slots;
    for (T* item : pool.ToArray())
        slots.push_back(item->m_index);
    return slots;
}

TEST(DynamicArray, HandsOutTheLastSlotFirstAndAReturnedOneNext) {
    DynamicArray<Item> pool(100);
    Item* first = pool.AddItem();
    Item* second = pool.AddItem();
    pool.AddItem();
    EXPECT_EQ(Slots(pool), (std::vector{99, 98, 97}));
    pool.RemoveItem(second);
    EXPECT_EQ(Slots(pool), (std::vector{99, 97}));
    EXPECT_EQ(pool.AddItem(), second);
    // The returned slot 98 is handed out again at once, but its item now stands last among the
    // live ones.
    EXPECT_EQ(Slots(pool), (std::vector{99, 97, 98}));
    EXPECT_EQ(first->m_text, "reset");
}

// The live order isn't read between the changes, so ten rounds of going and coming have to add up
// correctly. Slots 3, 2, 1 are taken first; slot 3 ends up behind the others.
TEST(DynamicArray, KeepsTheOrderWhenManyGoAndComeBeforeSomebodyLooks) {
    DynamicArray<Item> pool(4);
    Item* const items[] = {pool.AddItem(), pool.AddItem(), pool.AddItem()};
    for (int i = 0; i < 10; ++i) {
        pool.RemoveItem(items[0]);
        EXPECT_EQ(pool.AddItem(), items[0]);
    }
    EXPECT_EQ(Slots(pool), (std::vector{2, 1, 3}));
    pool.RemoveItem(items[2]);
    pool.RemoveItem(items[1]);
    EXPECT_EQ(Slots(pool), std::vector{3});
}

// A full pool grows by its length times the factor, or by its first size if that is more: 200
// gains 100, 300 gains 150. Halves round to the even number: 675 gains 338 for 337.5, and 1013
// gains 506 for 506.5.
TEST(DynamicArray, GrowsByHalfButAtLeastByItsFirstSize) {
    const struct {
        int size;
        float factor;
        std::vector<int> lengths;
    } cases[] = {{100, 0.5f, {100, 200, 300, 450, 675, 1013, 1519}},
                 {16, 0, {16, 32, 48}},
                 {10, 0.5f, {10, 20, 30, 45, 67, 101}},
                 {50, 0.5f, {50, 100, 150, 225, 337, 505}}};
    for (const auto& [size, factor, lengths] : cases) {
        DynamicArray<Item> pool(size, factor);
        for (int length : lengths) {
            EXPECT_EQ(pool.Length(), length);
            while (pool.Count() < length)
                pool.AddItem();
            if (length != lengths.back()) {
                // The item that makes the pool grow comes from the new part, above the old last
                // slot.
                EXPECT_GT(pool.AddItem()->m_index, length - 1);
            }
        }
    }
}

TEST(DynamicArray, ItemsGivenBackReadAsNoneAndDropWhatTheyHold) {
    DynamicArray<Item> pool(4);
    Handle<Item> item = pool.AddItem();
    Item* plain = item;
    pool.RemoveItem(plain);
    pool.RemoveItem(plain);
    // A handle notices that its item was given back; the plain pointer still reaches the pooled
    // object.
    EXPECT_EQ(item.Get(), nullptr);
    EXPECT_EQ(plain->m_destroyed, 2) << "Destroy runs also for an item that isn't live";
    // The second removal doesn't count the item down again.
    EXPECT_EQ(pool.Count(), 0);
    EXPECT_EQ(pool.AddItem(), plain);
    EndFrame();
    EXPECT_EQ(plain->m_text, "reset") << "an item taken again in the same frame keeps its new links";
    pool.RemoveItem(plain);
    EndFrame();
    EXPECT_EQ(plain->m_text, "unlinked");
}

TEST(DynamicArray, MakesRoomExactly) {
    DynamicArray<Item> pool(100);
    while (pool.Count() < 95)
        pool.AddItem();
    pool.AddSafetyThreshold(5);
    // With 95 of 100 taken, five slots are free already, so nothing grows.
    EXPECT_EQ(pool.Length(), 100);
    while (pool.Count() < 97)
        pool.AddItem();
    pool.AddSafetyThreshold(5);
    // With 97 taken three are free; two are added, not the 100 of ordinary growth.
    EXPECT_EQ(pool.Length(), 102);
}

TEST(GenericArray, HasAFixedNumberOfSlots) {
    GenericArray<int> array(2);
    EXPECT_EQ(array.AddItem(7), 1);
    EXPECT_EQ(array.AddItem(8), 0);
    // A full array answers -1 instead of growing.
    EXPECT_EQ(array.AddItem(9), -1);
    array.RemoveItem(1);
    EXPECT_EQ(array.At(0), 8);
    array.Clear();
    EXPECT_EQ(array.AddItem(1), 1);
}

// B leaves slot 1, and D moves there from slot 3, so an index is no lasting name for an element
// after a removal.
TEST(KeyedPackedArray, MovesTheLastElementIntoTheHole) {
    KeyedPackedArray<std::string, int> array(4);
    for (const char* key : {"A", "B", "C", "D"})
        array.Add(key, *key);
    array.RemoveByKey("B");
    EXPECT_EQ(array.KeyAt(1), "D");
    EXPECT_EQ(array.GetItemByKey("D"), 'D');
    EXPECT_EQ(array.Count(), 3);
    EXPECT_THROW(array.RemoveByKey("B"), std::out_of_range);
    EXPECT_FALSE(array.RemoveIfExists("B"));
    // Replacing keeps the slot of the key.
    array.AddOrReplace("D", 1);
    EXPECT_EQ(array.At(1), 1);
    int visited = 0;
    // Counting down visits each element once, since the one moved into a hole is the last and
    // already past.
    for (int i = array.Count() - 1; i >= 0; --i, ++visited)
        array.RemoveByIndex(i);
    EXPECT_EQ(visited, 3);
    EXPECT_FALSE(array.Contains("A"));
}

TEST(Easing, BeginsAndEndsWhereItShould) {
    for (int style = 0; style < 18; ++style) {
        const TweenStyle tween = static_cast<TweenStyle>(style);
        EXPECT_NEAR(Easing::tween(tween, 0, 2, 5, 10), 5, 1e-4) << style;
        // ExpoIn stops a thousandth short of its end: 5 + 10 * 0.999 = 14.99.
        EXPECT_NEAR(Easing::tween(tween, 2, 2, 5, 10), tween == TweenStyle::ExpoIn ? 14.99 : 15, 1e-4)
            << style;
        EXPECT_EQ(Easing::tween(tween, 0, 0, 5, 10), 15) << style << " that takes no time";
    }
    // A style beyond the known ones gives 0, not the start value 5.
    EXPECT_EQ(Easing::tween(static_cast<TweenStyle>(18), 1, 2, 5, 10), 0);
}

TEST(Easing, FollowsItsCurves) {
    // At a quarter, at the middle and at three quarters of the way from 0 to 1.
    const struct {
        // ExpoIn at a quarter is 2^-7.5 - 0.001 = 0.004524. The Back and Elastic curves leave the
        // range from 0 to 1 on their way.
        TweenStyle style;
        float quarter, middle, threeQuarters;
    } cases[] = {
        {TweenStyle::Linear, 0.25f, 0.5f, 0.75f},
        {TweenStyle::QuadIn, 0.0625f, 0.25f, 0.5625f},
        {TweenStyle::QuadOut, 0.4375f, 0.75f, 0.9375f},
        {TweenStyle::QuadInOut, 0.125f, 0.5f, 0.875f},
        {TweenStyle::CubicIn, 0.015625f, 0.125f, 0.421875f},
        {TweenStyle::CubicOut, 0.578125f, 0.875f, 0.984375f},
        {TweenStyle::CubicInOut, 0.0625f, 0.5f, 0.9375f},
        {TweenStyle::ExpoIn, 0.004524f, 0.03025f, 0.175777f},
        {TweenStyle::ExpoOut, 0.824046f, 0.969719f, 0.99547f},
        {TweenStyle::BackIn, -0.064137f, -0.087698f, 0.182590f},
        {TweenStyle::BackOut, 0.817410f, 1.087698f, 1.064137f},
        {TweenStyle::BackInOut, -0.099682f, 0.5f, 1.099150f},
        {TweenStyle::BounceOut, 0.472656f, 0.765625f, 0.972656f},
        {TweenStyle::ElasticOut, 0.911612f, 1.015625f, 1.005524f},
        {TweenStyle::QuintIn, 0.000977f, 0.03125f, 0.237305f},
        {TweenStyle::QuintOut, 0.762695f, 0.96875f, 0.999023f},
        {TweenStyle::QuintInOut, 0.484375f, 0.5f, 0.515625f},
    };
    for (const auto& [style, quarter, middle, threeQuarters] : cases) {
        const int name = static_cast<int>(style);
        EXPECT_NEAR(Easing::tween(style, 0.25f, 1, 0, 1), quarter, 2e-4) << name;
        EXPECT_NEAR(Easing::tween(style, 0.5f, 1, 0, 1), middle, 2e-4) << name;
        EXPECT_NEAR(Easing::tween(style, 0.75f, 1, 0, 1), threeQuarters, 2e-4) << name;
    }
}

}  // namespace
