#include "base/ThreadPool.h"

#include <gtest/gtest.h>

#include <atomic>

#include "support/LogReader.h"

namespace {

struct Leaf : Object {
    int m_value = 1;
};
struct Tree : Object {
    Ref<Leaf> m_leaf = New<Leaf>();
    Ref<Leaf> m_dropped = New<Leaf>();
};

TEST(ThreadPool, ObjectsMadeInThisFrameGoToAWorkerAndComeBack) {
    ThreadPool pool(2, 1000);
    std::vector<std::future<Ref<Tree>>> results;
    for (int i = 0; i < 500; ++i) {
        results.push_back(pool.Run([tree = Ref<Tree>(New<Tree>())]() mutable {
            tree->m_leaf->m_value += New<Leaf>()->m_value;
            tree->m_dropped = nullptr;
            return std::move(tree);
        }));
        if (i % 10 == 0) EndFrame();
    }
    for (auto& result : results) {
        Ref<Tree> tree = result.get();
        EXPECT_EQ(tree->m_leaf->m_value, 2);
    }
}

TEST(ThreadPool, RefusedWorkRunsOnTheCallerAtOnce) {
    ThreadPool pool(1, 1);
    std::promise<void> open;
    std::atomic<bool> begun = false;
    std::future<void> blocker = pool.Run([&begun, gate = open.get_future()]() mutable {
        begun = true;
        gate.wait();
    });
    while (!begun)
        std::this_thread::yield();
    Leaf* mine = New<Leaf>();
    std::future<std::thread::id> waiting = pool.Run([] { return std::this_thread::get_id(); });
    std::future<std::thread::id> refused = pool.Run([] { return std::this_thread::get_id(); });
    EXPECT_EQ(refused.get(), std::this_thread::get_id());
    EXPECT_EQ(mine->m_value, 1) << "the caller's frame goes on";
    open.set_value();
    EXPECT_NE(waiting.get(), std::this_thread::get_id());
}

/// All of a screen's pictures, for example: the frame waits for them, but not for what keeps the workers
/// busy.
TEST(ThreadPool, WorkThatIsWaitedForIsSharedWithFreeWorkers) {
    ThreadPool pool(2, 1000);
    std::atomic<int> begun = 0;
    std::vector<int> done(3);
    // Each waits until two others have begun as well.
    pool.RunAll(done.size(), [&](size_t i) {
        for (++begun; begun < 3;)
            std::this_thread::yield();
        ++done[i];
    });
    EXPECT_EQ(done, std::vector<int>({1, 1, 1}));

    std::promise<void> open;
    const std::shared_future<void> gate = open.get_future().share();
    for (int i = 0; i < 2; ++i)
        pool.Run([gate] { gate.wait(); });
    pool.RunAll(done.size(), [&](size_t i) { ++done[i]; });
    EXPECT_EQ(done, std::vector<int>({2, 2, 2}));
    open.set_value();
}

/// The caller may change or drop at once what they made.
TEST(ThreadPool, WorkersHaveLetGoOfAllWhenTheCallerGoesOn) {
    struct Slow : Object, LiveCount<Slow> {
        ~Slow() override { std::this_thread::sleep_for(std::chrono::milliseconds(20)); }
    };
    ThreadPool pool(2, 1000);
    std::atomic<int> begun = 0;
    std::vector<Ref<Leaf>> made(3);
    pool.RunAll(made.size(), [&](size_t i) {
        for (++begun; begun < 3;)
            std::this_thread::yield();
        New<Slow>();
        made[i] = New<Leaf>();
    });
    EXPECT_EQ(Slow::Living(), 1) << "the caller's frame goes on";
}

TEST(ThreadPool, StoppingFinishesWhatWasTakenOn) {
    std::atomic<int> done = 0;
    ThreadPool pool(2, 1000);
    for (int i = 0; i < 100; ++i)
        pool.Run([&done, leaf = Ref<Leaf>(New<Leaf>())] {
            done += leaf->m_value;
            return leaf;  // nobody takes it
        });
    pool.Stop();
    EXPECT_EQ(done, 100);
    pool.Run([&done] { ++done; });
    EXPECT_EQ(done, 101) << "late work still runs";
}

TEST(ThreadPool, AnErrorIsLoggedAndReachesWhoeverTakesTheResult) {
    const LogReader log;
    ThreadPool pool(1, 10);
    std::future<int> result = pool.Run([]() -> int { throw std::runtime_error("no such unit"); });
    EXPECT_THROW(result.get(), std::runtime_error);
    EXPECT_EQ(pool.Run([] { return 7; }).get(), 7);
    EXPECT_EQ(log.Lines().size(), 1u);
}

}  // namespace
