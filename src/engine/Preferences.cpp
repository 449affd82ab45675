/*
 * Keeps a small JSON document in memory and writes the whole of it back whenever a value changes.
 * Each call goes through Current(), which compares the path first, so a change of the persistent
 * folder switches to that folder's values.
 */
#include "engine/Preferences.h"

#include "base/Document.h"
#include "base/Log.h"
#include "engine/Files.h"

namespace Engine::Preferences {

namespace {

struct Store {
    std::string path;
    Document values;
};

/// The values of the current persistent folder, read on first use.
Store& Current() {
    static Store store;
    std::string path = Files::PersistentFolder() + "/preferences.json";
    if (store.path == path) return store;
    // The path is stored before reading, so a missing or damaged file leaves an empty store and
    // isn't read again on each call.
    store = {std::move(path), {}};
    if (!Files::Exists(store.path)) return store;
    const std::optional<Bytes> bytes = Files::Read(store.path);
    std::optional<Document> values = bytes ? ReadJson(AsText(*bytes)) : std::nullopt;
    if (bytes && !values) LogWarning("Preferences are damaged and begin anew: " + store.path);
    if (values) store.values = std::move(*values);
    return store;
}

void Set(std::string_view key, Document value) {
    Store& store = Current();
    // An equal value ends here, which spares the disk a write.
    if (store.values[key] == value) return;
    store.values.Set(key, std::move(value));
    Files::Write(store.path, WriteJson(store.values, true));
}

}  // namespace

int32_t GetInt(std::string_view key, int32_t fallback) {
    return Current().values[key].AsInt32(fallback);
}

std::string GetText(std::string_view key, std::string_view fallback) {
    const Document& value = Current().values[key];
    // A value of another kind, such as a number, gives the fallback and isn't converted.
    return value.Kind() == ValueKind::Text ? value.AsText() : std::string(fallback);
}

bool Contains(std::string_view key) {
    return !Current().values[key].IsNull();
}

void SetInt(std::string_view key, int32_t value) {
    Set(key, value);
}

void SetText(std::string_view key, std::string_view value) {
    Set(key, value);
}

void Remove(std::string_view key) {
    Store& store = Current();
    if (store.values.Remove(key)) Files::Write(store.path, WriteJson(store.values, true));
}

}  // namespace Engine::Preferences
