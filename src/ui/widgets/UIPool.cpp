#include "ui/widgets/UIPool.h"

#include <algorithm>

void UIPoolController::AddPool(Suitable isSuitable, Maker make) {
    if (std::ranges::find(m_pools, isSuitable, &Pool::isSuitable) != m_pools.end()) return;
    m_pools.push_back({std::move(isSuitable), make, {}, {}});
}

UIPoolController::Pool* UIPoolController::PoolOf(const Any& data) {
    if (data.IsNone()) return nullptr;
    const auto pool = std::ranges::find_if(m_pools, [&](const Pool& one) { return one.isSuitable(data); });
    return pool == m_pools.end() ? nullptr : &*pool;
}

IPoolableUI* UIPoolController::GetContent(const Any& data, UIComponent* parent) {
    Pool* pool = PoolOf(data);
    if (!pool) return nullptr;
    std::erase_if(pool->free, [](const IPoolableUI* item) { return item->IsRetired(); });
    if (pool->free.empty()) {
        IPoolableUI* made = pool->make();
        pool->used.emplace_back(made);
        made->Parent(parent);
        made->Create(data);
        return made;
    }
    IPoolableUI* item = pool->free.front();
    pool->used.emplace_back(item);
    pool->free.erase(pool->free.begin());
    if (item->m_parent == m_hibernateParent) item->Show();
    if (item->m_parent != parent) item->Parent(parent);
    item->UpdateContent(data);
    return item;
}

void UIPoolController::ReleaseContent(IPoolableUI* item) {
    Pool* pool = PoolOf(item->GetDataObject());
    if (!pool || std::erase(pool->used, item) == 0) return;
    pool->free.emplace_back(item);
    item->Release();
}

void UIPoolController::Park(IPoolableUI* item) {
    if (item->IsRetired()) return;
    if (!m_hibernateParent) m_hibernateParent = New<UIComponent>(nullptr, false, "hibernateParent");
    if (item->m_parent == m_hibernateParent) return;
    item->Parent(m_hibernateParent);
    item->Hide();
}

void UIPoolController::ParkItems(const UIComponent* parent) {
    for (const Pool& pool : m_pools)
        for (IPoolableUI* item : pool.free)
            if (item->m_parent == parent) Park(item);
}

void UIPoolController::HibernateItems() {
    for (Pool& pool : m_pools) {
        for (const Ref<IPoolableUI>& item : std::exchange(pool.used, {})) {
            pool.free.emplace_back(item);
            item->Release();
        }
        for (IPoolableUI* item : pool.free)
            Park(item);
    }
}

void UIPoolController::Destroy() {
    if (UIComponent* parked = std::exchange(m_hibernateParent, nullptr)) parked->DestroyNow();
    m_pools.clear();
    Retire();
}
