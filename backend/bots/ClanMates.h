#pragma once

#include "backend/clans/Clans.h"

namespace Backend {

/// Whether a bot plays at that time of the day. Each has hours of its own, which follow from its name.
bool IsAwake(std::string_view person, int64_t time);
/// When a bot was last awake: at that time, or when it went to bed before.
int64_t LastAwake(std::string_view person, int64_t time);
/// Whether a bot is the one who stays awake while all others of its clan sleep.
bool SitsUp(const Context& context, const Clan& clan, std::string_view person);

/// Brings a clan up to this moment, before somebody looks at it or comes into it.
void BringUpToDate(const Context& context, const std::string& clan);
/// The same for the player's clan, and for those that they want to join.
void BringClansUpToDate(const Context& context, const std::string& player);
/// The same for a clan whose channel somebody listens to, each second.
void ServeListeners(const Context& context, const std::string& clan);
/// Lets a clan's bots do what they would have done since `from`.
void LetBotsAct(const Context& context, const std::string& clan, int64_t from);
/// Bots answer to what has happened in their clan.
void React(const Context& context, Clan& clan, const ChatEntryDataObject& entry);
void ReactToGift(const Context& context, Clan& clan, const FragmentRequest& request,
                 const std::string& donor);
void ReactToInvitation(const Context& context, Clan& clan,
                       const Brindlemark::Data::TeamInviteDataObject& invitation);

}  // namespace Backend
