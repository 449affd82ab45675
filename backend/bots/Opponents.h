#pragma once

#include <optional>

#include "backend/core/Call.h"

namespace Backend {

/// A new army for somebody of that rank: their favourites among others, fighters in front of those who shoot
/// and heal. It costs all of the power, or as much as fits.
ArmyRows ComposeArmy(const MetaDataObject& definitions, const std::vector<std::string>& favourites, int rank,
                     int power, Random& chance);
/// How many fight in it.
int UnitsIn(const MetaDataObject& definitions, const Brindlemark::Data::LevelMeta& army);
/// The same order for groups that were chosen already.
ArmyRows LineUp(const MetaDataObject& definitions, const std::vector<std::string>& groups);

// Bots always have the same face, country, rating and favourite units.

/// Somebody near that rating, and not the one of that name again.
const Opponent& ChooseOpponent(const SampleGame& game, int mmr, std::string_view last, Random& chance);
/// For the player's next battle: never the last one again.
const Opponent& NextOpponent(Call& call, Random& chance);
/// None when nobody has that name.
const Opponent* FindOpponent(const SampleGame& game, std::string_view name);

/// An army that is about as strong as the player's, or as a part of it. It has at least one of the favourites
/// when `needsFavourite`. In ranked battles, the more experience the player has, from 0 to 1, the stronger it
/// is and the more its levels follow what is usual at that rating. There it is also a whole army, unless the
/// player is new or keeps losing, and in the leagues it carries more the higher the rating is.
Brindlemark::Data::LevelMeta* OpponentArmy(const Call& call, const Opponent& opponent, Random& chance,
                                           double strengthShare = 1, bool needsFavourite = false,
                                           std::optional<double> experience = {});
/// The army that waits at an encounter of the saga.
Brindlemark::Data::LevelMeta* BuildSagaArmy(const MetaDataObject& definitions, const SagaArmy& waiting);
/// In purple, so that friend and foe are told apart: also the skins that a player has chosen.
void DressAsRivals(const MetaDataObject& definitions, Brindlemark::Data::LevelMeta& army);
/// How strong ranked opponents are beside the player after so many victories: beginners shall win.
double ShareForWins(int wins);
/// From 0 to 1 after so many ranked battles. Newcomers' armies are still behind what is usual, so their first
/// days would be a row of defeats.
double ExperienceAfter(int battles);
/// What others see of a player or a bot, by id; none for an unknown one.
Brindlemark::Data::PlayerProfileData* FindProfile(const Context& context, const std::string& id);
/// The same at that rating and without their place in a clan.
Brindlemark::Data::PlayerProfileData* ProfileWithoutClan(const Context& context, const std::string& id,
                                                         int mmr);

/// One of the armies that a player has stored, as it would go into a battle now: with all that its units,
/// artifacts and commander have got since. None if that version isn't there.
Brindlemark::Data::LevelMeta* ArmyNow(const Context& context, const Account& account,
                                      const std::vector<Ref<Brindlemark::Data::LevelMeta>>& armies,
                                      std::string_view version);
/// The army with which a bot fights all day: as strong as its own rating lets it be, whoever asks.
Brindlemark::Data::LevelMeta* ArmyOfToday(const Context& context, const Opponent& opponent);

}  // namespace Backend
