#pragma once

#include <optional>

#include "backend/core/Call.h"

namespace Backend {

/// How long the slot's chest takes to open.
int64_t OpeningTime(const Context& context, const Brindlemark::Data::GachaSlotDataObject& slot);
/// When the last chest got ready that waits to be opened; none when none does.
std::optional<int64_t> ReadyChest(const Context& context, const Account& account);

/// Gives the chest slot that is next in line keys from a battle.
void AddKeys(Call& call, int keys);
Ref<Brindlemark::Data::GachaSlotDataObject> NewChestSlot(Call& call, int number);

}  // namespace Backend
