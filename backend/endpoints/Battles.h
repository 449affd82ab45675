#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// A ranked battle that has begun and whose result never came counts as surrendered.
void EndLeftBattle(Call& call);

/// After each victory: every third one in a row counts for an achievement.
void CountVictoriesInARow(Call& call, int victories);
/// Takes the bonus points that a victory adds to the season's path.
int TakeBonusPoints(Call& call);
/// Adds what the player has after the battle.
void FillResponse(const Call& call, Brindlemark::Data::MatchResponseDataObject& response);

/// Lets the player find and recruit all groups of their rank.
void UnlockGroups(const Call& call);

/// Changes the rating, and with it rank and unlocked units. Nobody falls below a checkpoint again.
void ChangeRating(Call& call, int change);

/// Adds the mana that has come back since the last time.
void RefillMana(Call& call);

}  // namespace Backend
