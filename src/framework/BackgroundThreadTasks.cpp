/*
 * Limits how many tasks are on the active list and keeps the others waiting. A task starts when it
 * enters that list; the polling pass delivers results, drops what has ended and fills the free
 * places. The code here takes no lock, so calls belong on one thread.
 */
#include "framework/BackgroundThreadTasks.h"

namespace Corbeline {

void BackgroundThreadTaskSystem::AddActiveBackgroundTaskThread(BackgroundThreadTaskInterface* task,
                                                               Object* parentState) {
    if (m_activeBackgroundTaskThreads.size() >= MAX_THREADS_ACTIVE_AT_ONCE) {
        m_dormatBackgroundTasks.push_back({task, parentState});
        return;
    }
    m_activeBackgroundTaskThreads.push_back({task, parentState});
    task->StartWork();
}

void BackgroundThreadTaskSystem::CheckForCompletionOfAllActiveBackgroundTaskThreads() {
    // A callback may add tasks and clear the lists.
    auto& active = m_activeBackgroundTaskThreads;
    for (size_t i = active.size(); i-- > 0;) {
        if (i >= active.size()) continue;
        // The Ref keeps the task alive even if its callback clears the lists.
        const Ref<BackgroundThreadTaskInterface> task = active[i].m_task;
        if (!task->CheckForCompletionAndCallbackToMainThreadIfDid()) continue;
        // Looks for the task itself, as the callback may have changed what is at index i.
        std::erase_if(active, [&](const auto& entry) { return entry.m_task == task; });
    }
    while (active.size() < MAX_THREADS_ACTIVE_AT_ONCE && !m_dormatBackgroundTasks.empty()) {
        active.push_back(std::move(m_dormatBackgroundTasks.back()));
        m_dormatBackgroundTasks.pop_back();
        active.back().m_task->StartWork();
    }
}

void BackgroundThreadTaskSystem::ClearAndRemoveAllTasksRelatedToState(const Object* state) {
    const auto isOfState = [&](const BackgroundThreadTaskAndState& entry) {
        return entry.m_parentState == state;
    };
    // Only started tasks need Clear, which drops the callback but doesn't stop the work. Waiting
    // ones are simply forgotten.
    for (const BackgroundThreadTaskAndState& entry : m_activeBackgroundTaskThreads) {
        if (isOfState(entry)) entry.m_task->Clear();
    }
    std::erase_if(m_activeBackgroundTaskThreads, isOfState);
    std::erase_if(m_dormatBackgroundTasks, isOfState);
}

void BackgroundThreadTaskSystem::ClearAllCallbacksToMainThread() {
    for (const BackgroundThreadTaskAndState& entry : m_activeBackgroundTaskThreads)
        entry.m_task->Clear();
    m_activeBackgroundTaskThreads.clear();
    m_dormatBackgroundTasks.clear();
}

}  // namespace Corbeline
