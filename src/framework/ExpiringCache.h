#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/Object.h"
#include "framework/Main.h"

/// A cache that the CacheManager steps.
class ICache : public Object {
  public:
    virtual const std::string& GetName() const = 0;
    virtual void Update() = 0;
};

/// The caches by name, each stepped once per frame so that it can drop what is old.
class CacheManager {
  public:
    static void Initialize();
    static void Shutdown();

    /// Takes the place of a cache that has the name.
    static void AddCache(const std::string& key, ICache* cache);
    /// Answers whether there was one.
    static bool RemoveCache(std::string_view key);
    static ICache* GetCache(std::string_view name);

    static void Update();
};

/// A moment of game time that moves on with each Refresh(). For 0 minutes or less it never comes.
class Expiry {
  public:
    explicit Expiry(float minutes) : m_minutes(minutes) { Refresh(); }
    void Refresh() { m_time = Main::m_gameTimeSinceAppStarted + m_minutes * 60; }
    bool IsOver() const { return m_minutes > 0 && Main::m_gameTimeSinceAppStarted > m_time; }

  private:
    double m_minutes, m_time;
};

/// A value with its key. It expires when nobody reads it for long enough, which only its holder asks for.
template <class T>
class CacheItem final : public Object {
  public:
    TYPE_NAME(CacheItem)
    CacheItem(std::string key, T content, float expireDurationMins)
        : m_key(std::move(key)), m_content(std::move(content)), m_expiry(expireDurationMins) {}

    const std::string m_key;
    /// As it is; reading it here doesn't count.
    T m_content;

    T GetContent() {
        Refresh();
        return m_content;
    }
    void SetContent(T content) {
        Refresh();
        m_content = std::move(content);
    }
    bool IsExpired() const { return m_expiry.IsOver(); }
    void Refresh() { m_expiry.Refresh(); }

  private:
    Expiry m_expiry;
};

/// What both caches share: items in order, which all go when the cache's own time is over.
template <class T>
class ExpiringCache : public ICache {
  public:
    using Item = CacheItem<T>;

    const std::string& GetName() const override { return m_name; }
    int GetItemCount() const { return static_cast<int>(m_items.size()); }

    /// Only the first one of that key.
    void RemoveItem(std::string_view key) { RemoveItem(Find(key)); }
    void RemoveItem(const Item* item) {
        const auto found = std::find(m_items.begin(), m_items.end(), item);
        if (found != m_items.end()) m_items.erase(found);
    }
    void Clear() { m_items.clear(); }

    /// Begins the cache's time anew.
    void Refresh() { m_expiry.Refresh(); }
    void Update() override {
        if (!m_expiry.IsOver()) return;
        Clear();
        Refresh();
    }

  protected:
    ExpiringCache(std::string name, float cacheExpireTimeMins)
        : m_name(std::move(name)), m_expiry(cacheExpireTimeMins) {
        CacheManager::AddCache(m_name, this);
    }
    Item* Find(std::string_view key) const {
        for (const Ref<Item>& item : m_items) {
            if (item->m_key == key) return item;
        }
        return nullptr;
    }
    static Item* Wrap(const std::string& key, T content) {
        constexpr float kNever = -1;
        return New<Item>(key, std::move(content), kNever);
    }

    std::vector<Ref<Item>> m_items;

  private:
    std::string m_name;
    Expiry m_expiry;
};

/// Keeps up to `maxItems` items; a further one takes the place of the one that wasn't used for the longest.
template <class T>
class ItemCache final : public ExpiringCache<T> {
  public:
    TYPE_NAME(ItemCache)
    using Item = CacheItem<T>;

    ItemCache(std::string name, int maxItems, float cacheExpireTimeMins)
        : ExpiringCache<T>(std::move(name), cacheExpireTimeMins), m_maxItems(maxItems) {}

    Item* AddItem(const std::string& key, T content) {
        Item* item = this->Wrap(key, std::move(content));
        AddItem(key, item);
        return item;
    }
    void AddItem(std::string_view key, Item* item) {
        const Ref<Item> kept = item;
        this->RemoveItem(key);
        if (this->GetItemCount() >= m_maxItems) m_items.erase(m_items.begin());
        m_items.push_back(item);
    }

    /// The item, which counts as used now; or none.
    Item* GetItem(std::string_view key) {
        Item* item = this->Find(key);
        if (!item) return nullptr;
        const auto place = std::find(m_items.begin(), m_items.end(), item);
        std::rotate(place, place + 1, m_items.end());
        item->Refresh();
        return item;
    }
    /// An empty value when there is no such item.
    T GetContent(std::string_view key) {
        Item* item = GetItem(key);
        return item ? item->GetContent() : T{};
    }

  private:
    using ExpiringCache<T>::m_items;
    int m_maxItems;
};

/// Keeps any number of items in the order in which they were added; each added one begins the cache's time
/// anew.
template <class T>
class ListCache final : public ExpiringCache<T> {
  public:
    TYPE_NAME(ListCache)
    using Item = CacheItem<T>;
    using ExpiringCache<T>::RemoveItem;

    ListCache(std::string name, float cacheExpireTimeMins)
        : ExpiringCache<T>(std::move(name), cacheExpireTimeMins) {}

    /// The new item, which is not the one kept when the key was there already.
    Item* AddItem(const std::string& key, T content) {
        Item* item = this->Wrap(key, std::move(content));
        AddItem(key, item);
        return item;
    }
    void AddItem(std::string_view key, Item* item) {
        Upsert(key, item);
        this->Refresh();
    }
    void AddItems(const std::vector<std::string>& keys, const std::vector<T>& items) {
        for (size_t i = 0; i < items.size(); ++i)
            AddItem(keys.at(i), items[i]);
    }
    /// An item that has the key stays, and only takes over the content.
    void Upsert(std::string_view key, Item* item) {
        if (!UpdateItemIfFound(key, item->m_content)) m_items.push_back(item);
    }
    bool UpdateItemIfFound(std::string_view key, T content) {
        Item* item = this->Find(key);
        if (item) item->m_content = std::move(content);
        return item != nullptr;
    }

    Item* GetItem(std::string_view key) const { return this->Find(key); }
    T GetContent(int index) const { return m_items.at(static_cast<size_t>(index))->m_content; }
    /// An empty value when there is no such item.
    T GetContent(std::string_view key) const {
        Item* item = GetItem(key);
        return item ? item->GetContent() : T{};
    }
    std::vector<T> GetContents() const {
        std::vector<T> contents;
        for (const Ref<Item>& item : m_items)
            contents.push_back(item->m_content);
        return contents;
    }
    void RemoveItem(int index) { RemoveItem(m_items.at(static_cast<size_t>(index)).Get()); }

  private:
    using ExpiringCache<T>::m_items;
};
