#pragma once

#include <chrono>
#include <functional>
#include <vector>

#include "base/Delegate.h"
#include "base/ThreadPool.h"

namespace Corbeline {

/// What a BackgroundThreadTaskSystem runs.
class BackgroundThreadTaskInterface : public Object {
  public:
    /// Answers true once the work has ended; the first time, the result has just been delivered.
    virtual bool CheckForCompletionAndCallbackToMainThreadIfDid() = 0;
    virtual void StartWork() = 0;
    /// The result will be delivered to nobody.
    virtual void Clear() = 0;
};

/// Slow work on a thread of its own, and who gets its result on the main thread.
template <class T>
class TaskThreadContainer final : public BackgroundThreadTaskInterface {
  public:
    TYPE_NAME(TaskThreadContainer)

    /// What the work needs is moved into it: bytes, or objects that nobody else holds. An error in it is
    /// logged and delivers an empty T. The callback may be none.
    TaskThreadContainer(std::function<T()> workFunction, Delegate<void(T)> callback)
        : m_mainWorkFunction(std::move(workFunction)), m_mainThreadValueReturnFunction(std::move(callback)) {}

    void StartWork() override {
        m_backgroundThreadResult = SharedThreadPool().Run(std::exchange(m_mainWorkFunction, nullptr));
    }

    bool CheckForCompletionAndCallbackToMainThreadIfDid() override {
        if (m_wholeTaskEnded) return true;
        if (!m_backgroundThreadResult.valid()) return false;
        if (m_backgroundThreadResult.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return false;
        m_wholeTaskEnded = true;
        T result{};
        try {
            result = m_backgroundThreadResult.get();
        } catch (const std::exception&) {
            // The thread pool has logged it.
        }
        const Delegate<void(T)> callback = std::exchange(m_mainThreadValueReturnFunction, nullptr);
        if (callback) callback(std::move(result));
        return true;
    }

    void Clear() override { m_mainThreadValueReturnFunction = nullptr; }

  private:
    std::function<T()> m_mainWorkFunction;
    Delegate<void(T)> m_mainThreadValueReturnFunction;
    std::future<T> m_backgroundThreadResult;
    bool m_wholeTaskEnded = false;
};

/// Runs the background tasks of a state, one at a time. The state that owns the system polls it every frame,
/// which delivers the results, and clears it when it exits, so that none reaches a state that has gone.
class BackgroundThreadTaskSystem final : public Object {
  public:
    TYPE_NAME(BackgroundThreadTaskSystem)
    static constexpr size_t MAX_THREADS_ACTIVE_AT_ONCE = 1;

    /// Starts the task at once when none runs, else it waits. Of those that wait, the newest starts first.
    void AddActiveBackgroundTaskThread(BackgroundThreadTaskInterface* task, Object* parentState);

    /// Delivers what has ended and starts the next task.
    void CheckForCompletionOfAllActiveBackgroundTaskThreads();

    void ClearAndRemoveAllTasksRelatedToState(const Object* state);
    void ClearAllCallbacksToMainThread();

  private:
    struct BackgroundThreadTaskAndState {
        Ref<BackgroundThreadTaskInterface> m_task;
        Ref<Object> m_parentState;
    };
    std::vector<BackgroundThreadTaskAndState> m_dormatBackgroundTasks, m_activeBackgroundTaskThreads;
};

}  // namespace Corbeline
