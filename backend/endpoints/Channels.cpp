/*
 * Decides who may listen to which channel, keeps the devices of players, and sends reminders to
 * them. A device is known in two places, as a PushDevice record that names its player and in the
 * account's pushTokens, which limits how many there are. The timed step for push channels leads
 * from token to device to account, asks each reminder for its occasion, and notes on the account
 * what has been told. It then works out how long nothing new can come, and returns early until
 * that time.
 */
#include "backend/endpoints/Channels.h"

#include <algorithm>

#include "backend/bots/ClanMates.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Camp.h"
#include "backend/endpoints/Chests.h"
#include "backend/endpoints/Exhibitions.h"
#include "backend/endpoints/Routes.h"
#include "base/Document.h"
#include "data/Account.h"
#include "data/Player.h"
#include "data/RealTime.h"

using namespace Brindlemark::Data;
using Corbeline::PushTokenData;

namespace Backend {

namespace {

constexpr std::string_view kPlayerChannel = "player:", kPushChannel = "push:";

const DataObject* RenewToken(Call& call) {
    MessagingToken* token = New<MessagingToken>();
    token->messagingToken = call.Player().sessionId;
    return token;
}

/// Forgets a device, if it is the player's.
void Forget(Call& call, const std::string& token) {
    // An account's pushTokens may still name a device that has since gone to another player. The
    // check of the owner keeps that player's record from being removed.
    const PushDevice* device = call.realm.Find<PushDevice>(token);
    if (device && device->player == call.Player().playerId) call.realm.Remove<PushDevice>(token);
}

/// The device belongs to whoever plays on it last.
const DataObject* KeepDevice(Call& call) {
    constexpr size_t kLongest = 500, kMostDevices = 5;
    const PushTokenData& device = call.Body<PushTokenData>();
    const std::string& token = device.token;
    Demand(!token.empty() && token.size() <= kLongest);
    // Comes before the new record is added: if both tokens are the same, the record must be there
    // at the end.
    Forget(call, device.oldToken);
    call.realm.Add<PushDevice>(token).player = call.Player().playerId;
    std::vector<std::string>& tokens = call.account.pushTokens;
    // Taking out both tokens first keeps the list free of duplicates and moves a returning device
    // to the end. The front is thus the one that registered longest ago, and it goes when a sixth
    // comes.
    std::erase_if(tokens, [&](const std::string& each) { return each == token || each == device.oldToken; });
    tokens.push_back(token);
    if (tokens.size() <= kMostDevices) return nullptr;
    Forget(call, tokens.front());
    tokens.erase(tokens.begin());
    return nullptr;
}

const DataObject* ForgetDevice(Call& call) {
    Forget(call, call.Body<PushTokenData>().token);
    return nullptr;
}

constexpr Route kChannelEndpoints[] = {
    {"/v1/team/chat/token", &RenewToken},
    {"/v1/player/pushToken", &KeepDevice},
    {"/v1/player/removePushToken", &ForgetDevice},
};

// --- What players are reminded of

struct Reminder {
    // The channel is also the key in the account's reminded times. Under another name, an occasion
    // that was already told would count as new.
    const char *channel, *title, *text;  // keys of texts
    /// The time by which this occasion is known, so that it is told once; none when there is nothing to tell.
    std::optional<int64_t> (*occasion)(const Context& context, const Account& account);
};
// An occasion must keep the same time for as long as it lasts. One whose time moved on would be
// told again and again.
constexpr Reminder kReminders[] = {
    {"wagon", "push_chest_title", "push_chest", &ReadyChest},
    {"resource", "push_gold_title", "push_gold", &FullGoldPile},
    {"donationRequest", "push_donation_request_title", "push_donation_request", &NextFragmentRequest},
};

/// As the game's `Engine::PushMessage` has it.
std::string PushText(const Context& context, const PlayerData& player, const Reminder& reminder) {
    constexpr int kDaySeconds = 86'400;
    return WriteJson({{"title", context.game.Text(player.locale, reminder.title)},
                      {"text", context.game.Text(player.locale, reminder.text)},
                      {"icon", ""},
                      {"tag", reminder.channel},
                      {"secondsToLive", kDaySeconds},
                      {"data", {{"channel", reminder.channel}}}});
}

/// None when the player has nothing new to hear.
std::optional<int64_t> NewOccasion(const Context& context, const Account& account, const Reminder& reminder) {
    const std::optional<int64_t> occasion = reminder.occasion(context, account);
    const int64_t* last = account.reminded.Find(reminder.channel);
    // An empty optional is less than any time, so having no occasion ends up as none here too. If
    // 1000 was told last, 1000 is nothing new and 1500 is.
    return last && occasion <= *last ? std::nullopt : occasion;
}

/// Until the player does something, only time brings occasions, so they can be seen coming.
int64_t QuietUntil(const Context& context, const Account& account) {
    // Feels its way forward in steps of 60 minutes, 30, 15 and so on down to under two seconds,
    // and keeps a step only if nothing is due at its end. With an occasion 90 minutes away it goes
    // to 60, rejects 90, takes 75, and stops just short of 90. It looks less than two hours ahead.
    // An occasion that came and went between two probes would be missed.
    int64_t until = context.now;
    for (int64_t step = 60 * kMinuteMs; step > 1000; step /= 2) {
        const Context later(context, until + step);
        const bool isQuiet = std::ranges::none_of(
            kReminders, [&](const Reminder& each) { return NewOccasion(later, account, each).has_value(); });
        if (isQuiet) until += step;
    }
    return until;
}

/// Only while the device listens: else it waits, and may have become pointless by then.
void Remind(const Context& context, const std::string& token) {
    const PushDevice* device = context.realm.FindEntry<PushDevice>(token);
    const PlayerEntry* player = device ? context.realm.FindEntry<Account>(device->player) : nullptr;
    // The quiet time is kept on the entry, so most of the work, the account's lookup included, is
    // skipped while it lasts.
    if (!player || context.now < player->m_quietUntil) return;
    const Account& account = *context.realm.Find<Account>(device->player);
    for (const Reminder& reminder : kReminders) {
        const std::optional<int64_t> occasion = NewOccasion(context, account, reminder);
        if (!occasion) continue;
        // Noted on the account and not on the device, so an occasion told on one device isn't told
        // again on the player's others.
        context.realm.Edit<Account>(device->player)->reminded.Set(reminder.channel, *occasion);
        context.Publish(std::string(kPushChannel) + token, PushText(context, *account.player, reminder));
    }
    // Must come after the loop: an occasion not yet noted as told would make the search start with
    // something due.
    player->m_quietUntil = QuietUntil(context, account);
}

// The functions get the part of the name after the prefix; Remind puts the prefix back when it
// publishes.
constexpr TimedStep kSteps[] = {
    {kClanChannel, &ServeListeners}, {kPlayerChannel, &ShowBattles}, {kPushChannel, &Remind}};

// --- Channels

struct ChannelKind {
    std::string_view prefix;
    bool (*isOpenTo)(Realm& realm, const Account& account, std::string_view id);
};
// A kind's rule sees the name without its prefix. A new kind of channel needs an entry here, or
// nobody may listen to it.
constexpr ChannelKind kChannels[] = {
    {kPlayerChannel,
     [](Realm&, const Account& account, std::string_view id) { return id == account.player->playerId; }},
    {kClanChannel,
     [](Realm& realm, const Account& account, std::string_view id) {
         // Membership is looked up when somebody asks, and a clan that doesn't exist is open to
         // nobody.
         const Clan* clan = realm.Find<Clan>(id);
         return clan && clan->Find(account.player->playerId);
     }},
    // Nobody else knows a device's token.
    {kPushChannel, [](Realm&, const Account&, std::string_view token) { return !token.empty(); }},
};

}  // namespace

// For "player:abc" the first rule gets "abc" and compares it with the account's own player. A name
// with no known prefix is refused.
bool MayListen(Realm& realm, const Account& account, std::string_view channel) {
    return std::ranges::any_of(kChannels, [&](const ChannelKind& kind) {
        return channel.starts_with(kind.prefix) &&
               kind.isOpenTo(realm, account, channel.substr(kind.prefix.size()));
    });
}

const std::span<const Route> kChannelRoutes = kChannelEndpoints;
const std::span<const TimedStep> kTimedSteps = kSteps;

}  // namespace Backend
