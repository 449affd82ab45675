#include "meta/player/GachaSlots.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "framework/EventS.h"
#include "framework/ServerTime.h"

namespace Brindlemark {

namespace Phase = Data::GachaSlotObjectState;
using Data::GachaSlotDataObject;

// --- One

GachaSlot::GachaSlot(GachaSlotDataObject* data) {
    SetUpdatedGachaData(data);
    SynchUIData();
}

void GachaSlot::SetUpdatedGachaData(GachaSlotDataObject* data) {
    m_slotData = data;
    m_gachaConfig = Definitions::GetGacha(data->gacha);
}

void GachaSlot::SynchUIData() {
    m_state = State();
    m_progress = m_slotData->keys;
    m_isProgressActiveUI = m_isProgressActive;
}

int GachaSlot::GetTimerDuration() const {
    return m_slotData->customTimer.value_or(m_gachaConfig ? m_gachaConfig->timerDuration : 0);
}

int GachaSlot::TimeLeftInSeconds() const {
    return State() == Phase::Running ? Corbeline::ServerTime::SecondsLeft(m_slotData->endTime)
                                     : GetTimerDuration();
}

int GachaSlot::GetSkipPrice() const {
    constexpr float kHour = 3600;
    const double perHour = GameConfig::m_wagonSkipPrices;
    const int whole = TruncToInt32(perHour * (static_cast<float>(GetTimerDuration()) / kHour));
    if (State() != Phase::Running) return std::max(whole, 1);
    const float price = static_cast<float>(perHour * (static_cast<float>(TimeLeftInSeconds()) / kHour));
    return std::max(std::min(TruncToInt32(std::ceil(price)), whole), 1);
}

// --- All

GachaSlotManager::GachaSlotManager(const Records& slots) {
    SetUpdatedGachaSlotDatas(slots);
    SyncUIToData();
}

void GachaSlotManager::SetUpdatedGachaSlotDatas(const Records& slots) {
    for (const Ref<GachaSlotDataObject>& record : slots) {
        if (!record) continue;
        const auto own = std::ranges::find_if(m_gachaSlots, [&](const auto& slot) {
            return slot->m_slotData->slotNumber == record->slotNumber;
        });
        if (own == m_gachaSlots.end())
            m_gachaSlots.emplace_back(New<GachaSlot>(record.Get()));
        else
            (*own)->SetUpdatedGachaData(record);
    }
    std::ranges::stable_sort(m_gachaSlots, {}, [](const auto& slot) { return slot->m_slotData->slotNumber; });
    const GachaSlot* active = GetActiveProgressSlot();
    for (const Ref<GachaSlot>& slot : m_gachaSlots)
        slot->m_isProgressActive = slot == active;
}

GachaSlot* GachaSlotManager::GetActiveProgressSlot() const {
    GachaSlot* active = nullptr;
    for (const Ref<GachaSlot>& slot : m_gachaSlots)
        if (slot->State() == Phase::Progress &&
            (!active || slot->m_slotData->lastOpened < active->m_slotData->lastOpened))
            active = slot;
    return active;
}

bool GachaSlotManager::IsAnyOpening() const {
    return std::ranges::any_of(m_gachaSlots,
                               [](const auto& slot) { return slot->State() == Phase::Running; });
}

void GachaSlotManager::SyncUIToData() {
    for (const Ref<GachaSlot>& slot : m_gachaSlots)
        slot->SynchUIData();
}

void GachaSlotManager::Update() {
    const auto count =
        std::ranges::count_if(m_gachaSlots, [](const auto& slot) { return slot->State() == Phase::Ready; });
    if (std::exchange(m_claimableGachasCount, static_cast<int>(count)) != count)
        EventS::SendEventImmidiately(std::string(GachaSlotDataObject::EVENT_SOURCE),
                                     std::string(GachaSlotDataObject::CLAIMABLE_COUNT_CHANGED));
}

bool GachaSlotManager::HasAnyGachaProgressedToNextState() const {
    return std::ranges::any_of(m_gachaSlots, [](const auto& slot) {
        return slot->m_state == Phase::Progress && slot->State() != Phase::Progress;
    });
}

}  // namespace Brindlemark
