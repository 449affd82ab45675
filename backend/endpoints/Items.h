#pragma once

#include "backend/core/Call.h"

namespace Brindlemark::Artifacts {
class ArtifactAttunementValues;
}

namespace Backend {

// What the player has. Kinds of items are the categories of ItemKinds, and everything that can be counted can
// be a price, too.

/// Takes a price. Refuses when the player has too little, and an amount below 0; 0 can always be paid, also
/// in things that the player has never had.
void Pay(Call& call, std::string_view category, const std::string& name, int amount);
/// The same in one of the currencies.
void Pay(Call& call, std::string_view currency, int amount);
/// Answers whether the player had enough, and refuses only the rest.
bool TryPay(Call& call, std::string_view category, const std::string& name, int amount);

inline constexpr int kGoldForOwned = 300;
/// Adds an item to what the player has, and to what a chest shows. Of kinds of items without a name, chance
/// chooses; what the player has already and can have only once becomes gold.
void Give(Call& call, const GenericItemData& item, ClaimedGachaData& opened,
          int goldForOwned = kGoldForOwned);
/// Whether the player could use all of the item: of some things there is a most, others can be had once.
bool HasRoom(Call& call, const GenericItemData& item);

/// How strong an artifact's secondary effects are; chance decides.
Brindlemark::Artifacts::ArtifactAttunementValues* RollAttunements(int tier, Random& chance);

/// Gives what is in a chest.
ClaimedGachaData* OpenChest(Call& call, const std::string& gacha, int rank);

/// A claim's answer with what the player has afterwards, and the chests that it opened.
template <class T = Brindlemark::Data::ClaimedPlayerGachaData>
T* ClaimAnswer(Call& call, std::vector<Ref<ClaimedGachaData>> opened = {}) {
    T* answer = New<T>();
    answer->player = &call.Player();
    answer->resources = &call.Resources();
    answer->claimedGachas = std::move(opened);
    return answer;
}

}  // namespace Backend
