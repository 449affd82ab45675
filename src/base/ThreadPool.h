#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <type_traits>
#include <vector>

#include "base/Guard.h"
#include "base/Object.h"

/// Worker threads for slow work beside the game's frame.
///
/// A task gets bytes or objects that nobody else holds (move them into it), and its result is handed over
/// whole: by then the worker has let go of everything.
class ThreadPool {
  public:
    /// Refuses tasks while `maximumWaiting` others wait for a worker.
    ThreadPool(int workers, int maximumWaiting);
    ~ThreadPool() { Stop(); }

    /// Runs the task on a worker; when the pool refuses it, right here before returning. An error in it is
    /// logged and thrown again to whoever takes the result.
    template <class Task>
    auto Run(Task task) -> std::future<std::invoke_result_t<Task&>>;

    /// Does the task for 0 to `count` - 1, on workers that are free and here, and returns when all are done
    /// and the workers have let go of what they made.
    void RunAll(size_t count, const std::function<void(size_t)>& task);

    /// Finishes all tasks taken on and refuses new ones from then on.
    void Stop();

  private:
    bool Queue(std::function<void()> task);
    void Work();

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<std::function<void()>> m_waiting;
    size_t m_maximumWaiting;
    bool m_stopped = false;
    std::vector<std::thread> m_workers;
};

/// The pool that the whole program shares. The program stops it before it ends.
ThreadPool& SharedThreadPool();

template <class Task>
auto ThreadPool::Run(Task task) -> std::future<std::invoke_result_t<Task&>> {
    using Result = std::invoke_result_t<Task&>;
    struct Job {
        std::optional<Task> task;

        Result operator()(bool onWorker) {
            // Ends after the result was made and before anybody can take it.
            struct End {
                std::optional<Task>& task;
                bool onWorker;
                ~End() {
                    task.reset();
                    if (onWorker) EndFrame();
                }
            } end{task, onWorker};
            try {
                return (*task)();
            } catch (const std::exception& error) {
                ReportCaught("background task", error);
                throw;
            }
        }
    };
    auto job = std::make_shared<std::packaged_task<Result(bool)>>(Job{std::move(task)});
    std::future<Result> result = job->get_future();
    if (!Queue([job] { (*job)(true); })) (*job)(false);
    return result;
}
