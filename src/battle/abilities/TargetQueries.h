#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "base/Walk.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/Values.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/UnitQuestions.h"
#include "native/ChipmunkProWrapper.h"

namespace Brindlemark {

/// What a search of the physics space finds, at most so many. The list is the search's own: what looks at it
/// may search again.
///
///     for (const auto& hit : Find<ucpPointQueryInfo>(max, [&](auto results) {
///              return ucpSpacePointQuery(place, range, filter, results);
///          }))
template <class Hit, class Search>
std::vector<Hit> Find(int maxResults, Search search) {
    static std::vector<Hit> buffer;
    if (maxResults <= 0) return {};
    buffer.assign(static_cast<size_t>(maxResults), {});
    const int count = search(std::span<Hit>(buffer));
    return {buffer.begin(), buffer.begin() + count};
}

inline std::vector<ucpPointQueryInfo> FindNear(Vector2 place, float range, const ucpShapeFilter& filter,
                                               int maxResults) {
    return Find<ucpPointQueryInfo>(maxResults, [&](std::span<ucpPointQueryInfo> results) {
        return ChipmunkProWrapper::ucpSpacePointQuery(place, range, filter, results);
    });
}

/// With one result, the nearest.
inline std::vector<ucpPointQueryInfo> NearShapes(Vector2 place, float range, const ucpShapeFilter& filter,
                                                 int maxResults) {
    if (maxResults != 1) return FindNear(place, range, filter, maxResults);
    ucpPointQueryInfo nearest;
    if (!ChipmunkProWrapper::ucpSpacePointQueryNearest(place, range, filter, nearest)) return {};
    return {nearest};
}

/// From the last one to the first; they may leave meanwhile.
template <class Tell>
void ForEachUnit(Tell tell) {
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (int i = units.Count() - 1; i >= 0; --i)
        if (i < units.Count()) tell(units.At(i).Get());
}

/// The battle's boss, if there is one.
inline Unit* FindBoss() {
    const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (Unit* unit : Backwards(units))
        if (unit->m_data->boss) return unit;
    return nullptr;
}

/// The buff tags that a value names.
inline std::vector<int> TagIds(Values& values, std::string_view key) {
    std::vector<std::string> tags;
    values.Read(key, tags);
    std::vector<int> ids;
    for (const std::string& tag : tags)
        ids.push_back(BuffData::GetBuffTagIntID(tag));
    return ids;
}

/// Bits of the factions that a value names.
inline int FactionBits(Values& values, std::string_view key) {
    std::vector<std::string> factions;
    values.Read(key, factions);
    int bits = 0;
    for (const std::string& faction : factions)
        bits |= 1 << static_cast<int>(UnitFactionHelpers::GetUnitFactionID(faction));
    return bits;
}

inline bool HasAnyTag(const Unit* unit, const std::vector<std::string>& tags) {
    return std::ranges::any_of(tags,
                               [&](const std::string& tag) { return unit->m_data->unitTags.contains(tag); });
}

inline bool IsNamedIn(const Unit* unit, const std::vector<std::string>& names) {
    return std::ranges::find(names, unit->m_data->name) != names.end();
}

inline bool HasAnyBuff(const Unit* unit, const std::vector<int>& tags) {
    return std::ranges::any_of(tags, [&](int tag) { return unit->m_buffManager->HasBuffWithTag(tag); });
}

inline float SquaredDistance(Vector2 a, Vector2 b) {
    return glm::dot(a - b, a - b);
}

}  // namespace Brindlemark
