#include "base/ThreadPool.h"

#include <algorithm>
#include <atomic>

ThreadPool::ThreadPool(int workers, int maximumWaiting)
    : m_maximumWaiting(static_cast<size_t>(std::max(0, maximumWaiting))) {
    for (int i = 0; i < workers; ++i)
        m_workers.emplace_back([this] {
            Work();
            EndThread();
        });
}

void ThreadPool::RunAll(size_t count, const std::function<void(size_t)>& task) {
    struct Progress {
        std::atomic<size_t> begun = 0, done = 0;
    };
    const auto progress = std::make_shared<Progress>();
    // A worker may come to it late, when all is done and the task has gone.
    const auto work = [progress, count, &task](bool onWorker) {
        for (size_t i = progress->begun++; i < count; i = progress->begun++) {
            Guarded("ThreadPool::RunAll", [&] { task(i); });
            if (onWorker) EndFrame();
            if (++progress->done == count) progress->done.notify_one();
        }
    };
    for (size_t i = 1; i < std::min(count, m_workers.size() + 1); ++i)
        if (!Queue([work] { work(true); })) break;
    work(false);
    for (size_t done = progress->done; done < count; done = progress->done)
        progress->done.wait(done);
}

void ThreadPool::Stop() {
    {
        std::scoped_lock guard(m_lock);
        m_stopped = true;
    }
    m_changed.notify_all();
    for (std::thread& worker : m_workers)
        worker.join();
    m_workers.clear();
}

bool ThreadPool::Queue(std::function<void()> task) {
    LetGoOfHeldObjects();
    {
        std::scoped_lock guard(m_lock);
        if (m_stopped || m_waiting.size() >= m_maximumWaiting) return false;
        m_waiting.push_back(std::move(task));
    }
    m_changed.notify_one();
    return true;
}

void ThreadPool::Work() {
    std::unique_lock guard(m_lock);
    while (true) {
        m_changed.wait(guard, [this] { return m_stopped || !m_waiting.empty(); });
        if (m_waiting.empty()) return;
        std::function<void()> task = std::move(m_waiting.front());
        m_waiting.pop_front();
        guard.unlock();
        task();
        task = nullptr;  // with the result, when nobody waits for it
        EndFrame();
        guard.lock();
    }
}

ThreadPool& SharedThreadPool() {
    static ThreadPool pool(std::clamp(static_cast<int>(std::thread::hardware_concurrency()) - 1, 1, 4), 256);
    return pool;
}
