/*
 * Keeps one shared list of achievements and moves their values towards their targets. The
 * percentage is derived: Refresh works it out from value and target, and the dictionaries neither
 * bring nor carry it. Completed means exactly 100 percent, so a percentage above that counts as
 * locked until Complete pins it. Changes by identifier run through the whole list, so entries that
 * share an identifier change together.
 */
#include "meta/quests/AchievementStore.h"

#include <cmath>

#include "base/Numbers.h"

Achievement::Achievement(std::string identifier, std::string name, std::string description, int target,
                         int baseValue)
    : m_identifier(std::move(identifier)),
      m_name(std::move(name)),
      m_description(std::move(description)),
      m_value(baseValue),
      m_target(target) {}

static void Read(const Document& value, std::string& text) {
    if (value.Kind() == ValueKind::Text) text = value.AsText();
}
static void Read(const Document& value, int& number) {
    if (!value.IsNull()) number = RoundToInt32(value.AsDouble());
}

void Achievement::FromDictionary(const Document& dictionary) {
    Read(dictionary["id"], m_identifier);
    Read(dictionary["name"], m_name);
    Read(dictionary["description"], m_description);
    Read(dictionary["value"], m_value);
    Read(dictionary["target"], m_target);
}

Document Achievement::ToDict() const {
    return {{"id", m_identifier},
            {"name", m_name},
            {"description", m_description},
            {"value", m_value},
            {"target", m_target}};
}

void Achievement::Refresh() {
    // A target of 0 can't be divided by, so it gives 0 percent whatever the value is.
    const float share = m_target == 0 ? 0 : static_cast<float>(m_value) / static_cast<float>(m_target);
    // Rounding down keeps 999 of 1000 at 99, short of completion. It also takes -1 of 200 to -1,
    // which hides the achievement, where cutting off the fraction would give 0.
    m_percentCompleted = static_cast<int>(std::floor(share * 100.0f));
}

void Achievement::IncrementProgress(int value) {
    if (IsCompleted()) return Complete();
    m_value += value;
    Refresh();
    // From 8 of 10, a step of 5 gives 13 and 130 percent; Complete then brings them back to 10 and
    // 100.
    if (m_percentCompleted > 99) Complete();
}

void Achievement::Complete() {
    m_value = m_target;
    m_percentCompleted = 100;
}

void Achievement::UpdateProgress(int value) {
    m_value = value;
    Refresh();
}

void AchievementManager::Initialize(Achievements achievements) {
    s_achievements = std::move(achievements);
}

void AchievementManager::Shutdown() {
    s_achievements->clear();
}

AchievementManager::Achievements AchievementManager::Those(bool areCompleted) {
    Achievements those;
    // Whatever isn't at exactly 100 falls on the locked side, hidden achievements included.
    for (const Ref<Achievement>& each : *s_achievements)
        if (each->IsCompleted() == areCompleted) those.push_back(each);
    return those;
}

std::string AchievementManager::ListToJson(const Achievements& achievements) {
    Document::Array list;
    for (const Ref<Achievement>& each : achievements)
        list.push_back(each->ToDict());
    return WriteJson(list);
}

// Answers the first match. The list's reference owns it, so don't keep the pointer for longer than
// the list holds the achievement.
Achievement* AchievementManager::GetByIdentifier(std::string_view identifier) {
    for (const Ref<Achievement>& each : *s_achievements)
        if (each->Id() == identifier) return each;
    return nullptr;
}

bool AchievementManager::IsCompleted(std::string_view identifier) {
    const Achievement* achievement = GetByIdentifier(identifier);
    return achievement && achievement->IsCompleted();
}

std::vector<std::string> AchievementManager::IncrementProgress(std::string_view identifier, int value) {
    std::vector<std::string> changed;
    for (const Ref<Achievement>& each : *s_achievements) {
        if (each->Id() != identifier) continue;
        if (each->PercentCompleted() < 100) {
            each->IncrementProgress(value);
            changed.push_back(each->Id());
        } else {
            // Reports no change, but pins a percentage that UpdateProgress has left above 100, say
            // 150.
            each->Complete();
        }
    }
    return changed;
}

std::vector<std::string> AchievementManager::Complete(std::string_view identifier) {
    std::vector<std::string> changed;
    for (const Ref<Achievement>& each : *s_achievements) {
        if (each->Id() != identifier) continue;
        // Asked before completing, as afterwards the achievement would no longer count as changed.
        if (!each->IsCompleted()) changed.push_back(each->Id());
        each->Complete();
    }
    return changed;
}

void AchievementManager::UpdateProgress(std::string_view identifier, int value) {
    for (const Ref<Achievement>& each : *s_achievements)
        if (each->Id() == identifier) each->UpdateProgress(value);
}

void AchievementManager::UpdateFromJson(std::string_view json) {
    const std::optional<Document> list = ReadJson(json);
    if (!list) return;
    // An entry with a null value leaves the stored progress alone instead of overwriting it.
    for (const Document& each : list->AsArray())
        if (!each["value"].IsNull())
            UpdateProgress(each["id"].AsText(), RoundToInt32(each["value"].AsDouble()));
}
