#include "meta/player/EventNotifications.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Settings.h"
#include "data/Events.h"
#include "meta/player/EventConfigDataLoader.h"

namespace Brindlemark {

using Data::EventTypeBl;
using Setting = Corbeline::Setting<std::string>;

namespace {

constexpr char kAfterEvent = ':', kBetweenContracts = ',';

/// What is stored behind the event's number; absent when another event was seen last.
std::optional<std::string> SeenOf(const Setting& setting, const Data::EventDataObject& event) {
    const std::vector<std::string> parts = Split(setting.Get(), kAfterEvent);
    if (parts.size() != 2 || parts[0] != IntText(event.identifier)) return {};
    return parts[1];
}

void Save(const Setting& setting, const Data::EventDataObject& event, const std::string& seen) {
    const std::string stored = IntText(event.identifier) + kAfterEvent + seen;
    if (setting.Get() != stored) setting = stored;  // each change is written to the disk
}

bool IsDayNew() {
    const Data::SkirmishEventDataObject* skirmish = EventConfigDataLoader::Skirmish();
    if (!skirmish || !skirmish->IsRunning()) return false;
    const std::optional<std::string> seen = SeenOf(Settings::eventNotifications, *skirmish);
    const int today = skirmish->CurrentDay();
    // The clock may have been ahead when the player looked last.
    return !seen || (today < std::ssize(skirmish->rewards) && ParseInt32(*seen) != today);
}

}  // namespace

bool EventNotifications::HuntIsThisContractNew(std::string_view contractId) {
    const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
    if (!hunt || !hunt->IsRunning()) return false;
    const std::optional<std::string> seen = SeenOf(Settings::huntNotifications, *hunt);
    return !seen || std::ranges::count(Split(*seen, kBetweenContracts), contractId) == 0;
}

bool EventNotifications::IsAnythingNew(EventTypeBl kind) {
    if (kind == EventTypeBl::skirmish) return IsDayNew();
    const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
    if (kind != EventTypeBl::hunt || !hunt || !hunt->huntProgress) return false;
    if (hunt->IsRunning() && !SeenOf(Settings::huntNotifications, *hunt)) return true;
    return std::ranges::any_of(hunt->huntProgress->contracts, [](const auto& contract) {
        return HuntIsThisContractNew(contract->contractId);
    });
}

void EventNotifications::EventSeen(EventTypeBl kind) {
    const Data::SkirmishEventDataObject* skirmish = EventConfigDataLoader::Skirmish();
    if (kind == EventTypeBl::skirmish && skirmish)
        Save(Settings::eventNotifications, *skirmish, IntText(skirmish->CurrentDay()));
    const Data::HuntEventDataObject* hunt = EventConfigDataLoader::Hunt();
    if (kind != EventTypeBl::hunt || !hunt || !hunt->huntProgress) return;
    // One that is changed for another may come back.
    std::vector<std::string> contracts;
    if (const auto seen = SeenOf(Settings::huntNotifications, *hunt); seen && !seen->empty())
        contracts = Split(*seen, kBetweenContracts);
    for (const Ref<Data::HuntContractDataObject>& contract : hunt->huntProgress->contracts) {
        if (std::ranges::count(contracts, contract->contractId) == 0)
            contracts.push_back(contract->contractId);
    }
    Save(Settings::huntNotifications, *hunt, Join(contracts, std::string(1, kBetweenContracts)));
}

}  // namespace Brindlemark
