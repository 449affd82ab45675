#include "framework/BackgroundThreadTasks.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

namespace {

using Corbeline::BackgroundThreadTaskInterface;
using Corbeline::BackgroundThreadTaskSystem;
using Corbeline::TaskThreadContainer;

/// Ends when the test says so.
struct Task final : BackgroundThreadTaskInterface {
    Task(char name, std::string& log) : m_name(name), m_log(log) {}
    void StartWork() override { m_log += m_name; }
    void Clear() override { m_delivered = nullptr; }
    bool CheckForCompletionAndCallbackToMainThreadIfDid() override {
        if (m_ended && m_delivered) std::exchange(m_delivered, nullptr)();
        return m_ended;
    }
    char m_name;
    std::string& m_log;
    bool m_ended = false;
    std::function<void()> m_delivered;
};

class BackgroundTasksTest : public testing::Test {
  protected:
    Ref<Task> Add(char name, Object* state = nullptr) {
        Task* task = New<Task>(name, m_started);
        m_system->AddActiveBackgroundTaskThread(task, state);
        return task;
    }
    void Poll() { m_system->CheckForCompletionOfAllActiveBackgroundTaskThreads(); }
    void Finish(Task* task) {
        task->m_ended = true;
        Poll();
    }

    const Ref<BackgroundThreadTaskSystem> m_system = New<BackgroundThreadTaskSystem>();
    std::string m_started;
};

TEST_F(BackgroundTasksTest, OneRunsAndTheNewestIsNext) {
    Poll();
    const Ref<Task> a = Add('a'), b = Add('b'), c = Add('c');
    Poll();
    EXPECT_EQ(m_started, "a");
    Finish(a);
    EXPECT_EQ(m_started, "ac");
    Finish(c);
    Finish(b);
    EXPECT_EQ(m_started, "acb");
}

TEST_F(BackgroundTasksTest, AStateTakesItsTasksWithIt) {
    const Ref<Object> leaving = New<Object>(), staying = New<Object>();
    const Ref<Task> running = Add('a', leaving);
    const Ref<Task> b = Add('b', staying);
    Add('c', leaving);
    Add('d', staying);
    running->m_delivered = [] { ADD_FAILURE() << "the state has gone"; };
    m_system->ClearAndRemoveAllTasksRelatedToState(leaving);
    EXPECT_EQ(m_started, "a");
    Finish(running);
    EXPECT_EQ(m_started, "ad");
}

TEST_F(BackgroundTasksTest, ADeliveryMayClearAndAddTasks) {
    const Ref<Task> a = Add('a');
    Add('b');
    a->m_delivered = [this] {
        m_system->ClearAllCallbacksToMainThread();
        Add('c');
    };
    Finish(a);
    EXPECT_EQ(m_started, "ac");
    Finish(a);
    EXPECT_EQ(m_started, "ac") << "b was cleared, c still runs";
}

struct Screen final : Object {
    void Show(Ref<Object> result) {
        m_thread = std::this_thread::get_id();
        m_result = result;
        ++m_calls;
    }
    std::thread::id m_thread;
    Ref<Object> m_result;
    int m_calls = 0;
};

/// Polls until the work has ended.
void Finish(TaskThreadContainer<Ref<Object>>* task) {
    EXPECT_FALSE(task->CheckForCompletionAndCallbackToMainThreadIfDid()) << "not started yet";
    task->StartWork();
    while (!task->CheckForCompletionAndCallbackToMainThreadIfDid())
        std::this_thread::yield();
}

TEST(BackgroundTask, DeliversWhatItsWorkMadeOnTheMainThread) {
    const Ref<Screen> screen = New<Screen>();
    const Delegate<void(Ref<Object>)> show(screen, &Screen::Show);
    std::thread::id worker;
    const auto work = [&worker]() -> Ref<Object> {
        worker = std::this_thread::get_id();
        return New<Object>();
    };
    const Ref<TaskThreadContainer<Ref<Object>>> task = New<TaskThreadContainer<Ref<Object>>>(work, show);
    Finish(task);
    EXPECT_TRUE(task->CheckForCompletionAndCallbackToMainThreadIfDid());
    EXPECT_EQ(screen->m_calls, 1);
    EXPECT_TRUE(screen->m_result);
    EXPECT_EQ(screen->m_thread, std::this_thread::get_id());
    EXPECT_NE(worker, std::this_thread::get_id());

    const Ref<TaskThreadContainer<Ref<Object>>> cleared = New<TaskThreadContainer<Ref<Object>>>(work, show);
    cleared->Clear();
    Finish(cleared);
    EXPECT_EQ(screen->m_calls, 1);
}

TEST(BackgroundTask, AnErrorInTheWorkDeliversNothingButEndsTheTask) {
    const Ref<Screen> screen = New<Screen>();
    screen->m_result = New<Object>();
    const auto work = []() -> Ref<Object> { throw std::runtime_error("the work of a test fails"); };
    const Ref<TaskThreadContainer<Ref<Object>>> task =
        New<TaskThreadContainer<Ref<Object>>>(work, Delegate<void(Ref<Object>)>(screen, &Screen::Show));
    Finish(task);
    EXPECT_EQ(screen->m_calls, 1);
    EXPECT_FALSE(screen->m_result);
}

}  // namespace
