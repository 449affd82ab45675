/*
 * Handles what reaches a player outside of answers: push devices, reminders and the right to
 * listen to channels. Requests keep or forget a device's token, both as a record that names its
 * player and in the player's own list. Remind then runs for each push channel that is listened to,
 * sends new occasions and works out how long the player can be left alone. MayListen decides by a
 * channel's prefix and the rest of its name.
 */
#include <algorithm>

#include "backend/Clans.h"
#include "backend/Endpoints.h"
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
    // The session's id serves as the token, so this needs a player who has logged in.
    token->messagingToken = call.Player().sessionId;
    return token;
}

/// Forgets a device, if it is the player's.
void Forget(Call& call, const std::string& token) {
    const PushDevice* device = call.realm.Find<PushDevice>(token);
    // A device may have gone over to another player since. Its record is then that player's and
    // has to stay.
    if (device && device->player == call.Player().playerId) call.realm.Remove<PushDevice>(token);
}

/// The device belongs to whoever plays on it last.
const DataObject* KeepDevice(Call& call) {
    constexpr size_t kLongest = 500, kMostDevices = 5;
    const PushTokenData& device = call.Body<PushTokenData>();
    const std::string& token = device.token;
    Demand(!token.empty() && token.size() <= kLongest);
    // Forgetting comes before adding. If a game sends the same token as old and new, the other
    // order would remove the record just made.
    Forget(call, device.oldToken);
    call.realm.Add<PushDevice>(token).player = call.Player().playerId;
    std::vector<std::string>& tokens = call.world.pushTokens;
    // A known token moves to the end, so that none is listed twice and the front is the one not
    // renewed for longest.
    std::erase_if(tokens, [&](const std::string& each) { return each == token || each == device.oldToken; });
    tokens.push_back(token);
    // Each call adds one token at most, so dropping one is enough. With A to E listed, F pushes
    // out A, while A sent again only moves behind E.
    if (tokens.size() <= kMostDevices) return nullptr;
    Forget(call, tokens.front());
    tokens.erase(tokens.begin());
    return nullptr;
}

const DataObject* ForgetDevice(Call& call) {
    Forget(call, call.Body<PushTokenData>().token);
    return nullptr;
}

constexpr Route kRoutes[] = {
    {"/v1/team/chat/token", &RenewToken},
    {"/v1/player/pushToken", &KeepDevice},
    {"/v1/player/removePushToken", &ForgetDevice},
};

// --- What players are reminded of

struct Reminder {
    // The channel is also the key under which the world remembers the last occasion told.
    const char *channel, *title, *text;  // keys of texts
    /// The time by which this occasion is known, so that it is told once; none when there is nothing to tell.
    std::optional<int64_t> (*occasion)(const Scene& scene, const World& world);
};
constexpr Reminder kReminders[] = {
    {"wagon", "push_chest_title", "push_chest", &ReadyChest},
    {"resource", "push_gold_title", "push_gold", &FullGoldPile},
    {"donationRequest", "push_donation_request_title", "push_donation_request", &NextFragmentRequest},
};

/// As the game's `Engine::PushMessage` has it.
std::string PushText(const Scene& scene, const PlayerData& player, const Reminder& reminder) {
    constexpr int kDaySeconds = 86'400;
    return WriteJson({{"title", scene.game.Text(player.locale, reminder.title)},
                      {"text", scene.game.Text(player.locale, reminder.text)},
                      {"icon", ""},
                      {"tag", reminder.channel},
                      {"secondsToLive", kDaySeconds},
                      {"data", {{"channel", reminder.channel}}}});
}

/// None when the player has nothing new to hear.
std::optional<int64_t> NewOccasion(const Scene& scene, const World& world, const Reminder& reminder) {
    const std::optional<int64_t> occasion = reminder.occasion(scene, world);
    const int64_t* last = world.reminded.Find(reminder.channel);
    // An occasion counts only if it is later than the last one told: after 1000, another 1000 is
    // old and 1500 is new. An empty optional is less than any value, so no occasion gives none
    // here as well.
    return last && occasion <= *last ? std::nullopt : occasion;
}

/// Until the player does something, only time brings occasions, so they can be seen coming.
int64_t QuietUntil(const Scene& scene, const World& world) {
    int64_t until = scene.now;
    // Halving steps from an hour down feel their way to just before the next occasion. If one
    // comes in 40 minutes, the step of 60 fails, 30 holds, 15 fails, 7.5 holds, and so on to
    // within two seconds. This needs occasions that stay new once they have come. If nothing is
    // due, the steps add up to almost two hours.
    for (int64_t step = 60 * kMinuteMs; step > 1000; step /= 2) {
        const Scene later(scene, until + step);
        const bool isQuiet = std::ranges::none_of(
            kReminders, [&](const Reminder& each) { return NewOccasion(later, world, each).has_value(); });
        if (isQuiet) until += step;
    }
    return until;
}

/// Only while the device listens: else it waits, and may have become pointless by then.
void Remind(const Scene& scene, const std::string& token) {
    const PushDevice* device = scene.realm.FindEntry<PushDevice>(token);
    const PlayerEntry* player = device ? scene.realm.FindEntry<World>(device->player) : nullptr;
    // This runs every second for each listening device, so the quiet time saves looking at all
    // occasions again.
    if (!player || scene.now < player->m_quietUntil) return;
    const World& world = *scene.realm.Find<World>(device->player);
    for (const Reminder& reminder : kReminders) {
        const std::optional<int64_t> occasion = NewOccasion(scene, world, reminder);
        if (!occasion) continue;
        // The mark belongs to the player and not to the device: of several that listen, the first
        // one looked at gets the reminder.
        scene.realm.Edit<World>(device->player)->reminded.Set(reminder.channel, *occasion);
        scene.Publish(std::string(kPushChannel) + token, PushText(scene, *world.player, reminder));
    }
    player->m_quietUntil = QuietUntil(scene, world);
}

constexpr LifeStep kSteps[] = {
    {kClanChannel, &LiveWithListeners}, {kPlayerChannel, &ShowBattles}, {kPushChannel, &Remind}};

// --- Channels

struct ChannelKind {
    std::string_view prefix;
    // Gets the channel's name without the prefix.
    bool (*isOpenTo)(Realm& realm, const World& world, std::string_view id);
};
constexpr ChannelKind kChannels[] = {
    {kPlayerChannel,
     [](Realm&, const World& world, std::string_view id) { return id == world.player->playerId; }},
    {kClanChannel,
     [](Realm& realm, const World& world, std::string_view id) {
         const Clan* clan = realm.Find<Clan>(id);
         // An unknown clan is closed to everybody, a known one to all but its members.
         return clan && clan->Find(world.player->playerId);
     }},
    // Nobody else knows a device's token.
    {kPushChannel, [](Realm&, const World&, std::string_view token) { return !token.empty(); }},
};

}  // namespace

bool MayListen(Realm& realm, const World& world, std::string_view channel) {
    // A channel with an unknown prefix is closed. "player:7" is split into its prefix and "7", and
    // is open to the player with that id alone.
    return std::ranges::any_of(kChannels, [&](const ChannelKind& kind) {
        return channel.starts_with(kind.prefix) &&
               kind.isOpenTo(realm, world, channel.substr(kind.prefix.size()));
    });
}

const std::span<const Route> kLiveRoutes = kRoutes;
const std::span<const LifeStep> kLife = kSteps;

}  // namespace Backend
