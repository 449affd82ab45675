#include "common/Settings.h"

#include <algorithm>
#include <memory>

#include "base/Document.h"
#include "base/Log.h"
#include "base/Random.h"
#include "data/Members.h"
#include "data/SettingsRecords.h"
#include "engine/Files.h"
#include "engine/Preferences.h"

using Brindlemark::Data::AdProbabilityDictinary;
using Brindlemark::Data::ProbabilityObject;

namespace Corbeline {

namespace {

class SettingsData : public DataObject {
  public:
    RECORD(SettingsData)
    Document settingsData = Document::Fields();
};

RECORD_MEMBERS(SettingsData, DataObject, settingsData)

struct Store {
    Ref<SettingsData> data;
    // None until they are asked for
    Ref<AdProbabilityDictinary> adProbability;
    std::string adProbabilityKey;
};
std::unique_ptr<Store> g_store;

constexpr char kFile[] = "Settings/settings";
constexpr char kCopy[] = "Settings/copy";

Store& Loaded() {
    if (!g_store) Settings::Initialize();
    return *g_store;
}

/// The key of the current player's table.
std::string AdProbabilityKey() {
    return Settings::playerId.Get() + "_AdProbability";
}

AdProbabilityDictinary& AdTable() {
    Store& store = Loaded();
    const std::string key = AdProbabilityKey();
    if (!store.adProbability || store.adProbabilityKey != key) {
        store.adProbability = DataObject::FromJSON<AdProbabilityDictinary>(Settings::GetValue(key).AsText());
        store.adProbabilityKey = key;
    }
    if (!store.adProbability) store.adProbability = New<AdProbabilityDictinary>();
    return *store.adProbability;
}

bool RollAd() {
    SharedRandom().Seed(DateTime::Now().Millisecond());
    return SharedRandom().Range(0, 100) < Settings::adProbability;
}

}  // namespace

void Settings::Initialize() {
    g_store = std::make_unique<Store>();
    g_store->data = DataObject::LoadFromDisk<SettingsData>(kFile, true);
    if (g_store->data) return;

    g_store->data = DataObject::LoadFromDisk<SettingsData>(kCopy, true);
    const std::string next = g_store->data ? "go on as at the last login" : "begin anew";
    if (!g_store->data) g_store->data = New<SettingsData>();
    const std::string path = DataFilePath(kFile);
    if (!Engine::Files::Exists(path)) return;
    LogWarning("The settings can't be read and " + next + "; the old ones are kept as " + path +
               ".unreadable");
    Engine::Files::Move(path, path + ".unreadable");
}

void Settings::KeepCopy() {
    Loaded().data->SaveToDisk(kCopy, true);
}

void Settings::Shutdown() {
    g_store.reset();
    server.clear();
}

const Document& Settings::GetValue(std::string_view key) {
    return Loaded().data->settingsData[key];
}

void Settings::SetValue(std::string_view key, Document value) {
    Document& settings = Loaded().data->settingsData;
    if (settings[key] == value) return;  // a write holds up the frame, and each login sets a dozen
    settings.Set(key, std::move(value));
    g_store->data->SaveToDisk(kFile, true);
}

// One value

static Document Read(const Document& value, std::nullptr_t) {
    return value;
}

static std::string Read(const Document& value, std::string_view absent) {
    return value.IsNull() ? std::string(absent) : value.AsText();
}

static bool Read(const Document& value, bool absent) {
    return value.AsBool(absent);
}

static int Read(const Document& value, int absent) {
    return value.AsInt32(absent);
}

static int16_t Read(const Document& value, int16_t absent) {
    return static_cast<int16_t>(std::clamp<int>(value.AsInt32(absent), INT16_MIN, INT16_MAX));
}

static DateTime Read(const Document& value, const DateTime& absent) {
    return value.AsTime(absent);
}

template <class T>
std::string Setting<T>::Key() const {
    return (m_owner == SettingOf::Player ? Settings::playerId.Get() : std::string()).append(m_key);
}

template <class T>
T Setting<T>::Get() const {
    return Read(Settings::GetValue(Key()), m_absent);
}

template <class T>
const Setting<T>& Setting<T>::operator=(const T& value) const {
    if (Get() != value) Settings::SetValue(Key(), value);
    if constexpr (std::is_same_v<T, bool>) {
        if (m_key == "muteSound") Engine::Preferences::SetInt(m_key, value);
    }
    return *this;
}

std::string PlayerIdSetting::Get() const {
    // Older games had one for all servers. Whose that was isn't known, so it stays for those yet to come.
    for (const std::string& key : {"playerId" + Settings::server, std::string("playerId")}) {
        const Document& id = Settings::GetValue(key);
        if (!id.IsNull()) return id.AsText();
    }
    return Settings::lastPlayerId;
}

const PlayerIdSetting& PlayerIdSetting::operator=(const std::string& id) const {
    Settings::lastPlayerId = id;
    Settings::SetValue("playerId" + Settings::server, id);
    return *this;
}

bool Settings::MayBeHere(const std::string& player) {
    // Older servers don't tell who they are, so their players have an empty one.
    const std::string& place = GetValue(player + "server").AsText();
    return place.empty() || place == server;
}

bool Settings::HasSession(const std::string& player) {
    return !SessionOf(player).empty();
}

std::string Settings::SessionOf(const std::string& player) {
    return MayBeHere(player) ? GetValue(player + "sessionId").AsText() : std::string();
}

void Settings::SetSessionOf(const std::string& player, const std::string& session) {
    SetValue(player + "sessionId", session);
}

template class Setting<std::string>;
template class Setting<bool>;
template class Setting<int>;
template class Setting<int16_t>;
template class Setting<DateTime>;
template class Setting<Document>;

// Ads

void Settings::SetShowAdStatistics(const std::string& id, std::optional<int64_t> resetTime,
                                   int64_t serverTime) {
    Ref<ProbabilityObject>& item = AdTable().values[id];
    const bool isNewPeriod = item && resetTime > serverTime && item->nextResetTimerDate < serverTime;
    if (item && !isNewPeriod) return;
    if (!item) item = New<ProbabilityObject>();
    item->shouldShowAd = RollAd();
    item->nextResetTimerDate = resetTime.value_or(0);
}

void Settings::SaveAdProbability() {
    if (g_store && g_store->adProbability)
        SetValue(g_store->adProbabilityKey, g_store->adProbability->ToJSON());
}

bool Settings::FindAdProbability(std::string_view id) {
    const Ref<ProbabilityObject>* item = AdTable().values.Find(id);
    return !item || !*item || (*item)->shouldShowAd;
}

void Settings::ResetAdProbabilityTimer() {
    SetValue(AdProbabilityKey(), "");
    g_store->adProbability = nullptr;
}

}  // namespace Corbeline

namespace Brindlemark {

constexpr Settings::Setting<std::string> kSeenBosses{"seenRaidBosses", {}, Corbeline::SettingOf::Player};
constexpr Settings::Setting<Document> kTierUps{"artifactTierUp", {}, Corbeline::SettingOf::Player};

void Settings::ResetAllNotifications() {
    for (const Setting<std::string>& notifications :
         {unitFragmentNotifications, skinNotifications, oldUnitNotifications, tomeNotifications,
          slideNotifications, portraitNotifications, titleNotifications, bannerNotifications, seenShopItems,
          eventNotifications, huntNotifications, artifactNotifications, elixirNotifications})
        notifications = "";
    playedMatchesWithAbilities = 0;
}

std::set<std::string> Settings::GetSeenRaidBosses() {
    std::set<std::string> bosses;
    const Document stored = ReadJson(kSeenBosses.Get()).value_or(Document());
    for (const Document& boss : stored.AsArray())
        bosses.insert(boss.AsText());
    return bosses;
}

void Settings::SetSeenRaidBosses(const std::set<std::string>& bosses) {
    kSeenBosses = WriteJson(Document::Array(bosses.begin(), bosses.end()));
}

int Settings::HasUnseenArtifactTierUp(std::string_view artifactId) {
    return kTierUps.Get()[artifactId].AsInt32(-1);
}

void Settings::AddUnseenArtifactTierUp(std::string_view artifactId, int tier) {
    Document tierUps = kTierUps;
    if (!tierUps[artifactId].IsNull()) return;
    tierUps.Set(artifactId, tier);
    kTierUps = tierUps;
}

void Settings::RemoveUnseenArtifactTierUp(std::string_view artifactId) {
    Document tierUps = kTierUps;
    if (tierUps.Remove(artifactId)) kTierUps = tierUps;
}

}  // namespace Brindlemark
