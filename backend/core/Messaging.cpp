/*
 * Keeps track of who listens to which channel and passes on what is said there. Receive splits a
 * game's frame into commands, Answer carries out each one, and the replies go back as one frame;
 * Publish and SetGuests reach a channel's listeners through Push. Who listens is noted twice, in
 * the client and in the channel, and Subscribe and Leave change both together. A connection's
 * number is good from Connect until Disconnect; outside that time, looking it up throws. No method
 * locks, so calls must come one at a time.
 */
#include "backend/core/Messaging.h"

#include <google/protobuf/util/delimited_message_util.h>

#include <algorithm>
#include <sstream>

#include "RealtimeMessages.pb.h"
#include "base/Crypto.h"

using namespace Centrifugo::Messages;
using google::protobuf::io::ArrayInputStream;
using google::protobuf::util::ParseDelimitedFromZeroCopyStream;
using google::protobuf::util::SerializeDelimitedToOstream;

namespace Backend {

namespace {

// kMostChannels is where forgetting starts and no firm limit: channels with listeners stay,
// however many there are.
constexpr size_t kRemembered = 100, kMostChannels = 1000, kMostOfAClient = 20;
constexpr uint32_t kNotAllowed = 103, kWrongToken = 109;

Bytes FrameOf(const std::vector<Reply>& replies) {
    std::ostringstream stream;
    for (const Reply& reply : replies)
        SerializeDelimitedToOstream(reply, &stream);
    const std::string bytes = stream.str();
    return {bytes.begin(), bytes.end()};
}

Publication PublicationOf(uint32_t position, const std::string& text) {
    Publication publication;
    publication.set_seq(position);
    publication.set_data(text);
    return publication;
}

}  // namespace

Messaging::Messaging(Rights rights) : m_rights(std::move(rights)), m_epoch(NewGuid()) {}

// Numbers begin at 1, so Push can take 0 for leaving out nobody.
int Messaging::Connect(std::function<void(Bytes frame)> send) {
    m_clients[++m_lastConnection].send = std::move(send);
    return m_lastConnection;
}

void Messaging::Disconnect(int connection) {
    // Goes through a copy because Leave takes each name out of the client's own set. The client is
    // erased last, as Leave still needs its user.
    for (const std::string& channel : std::set(m_clients.at(connection).channels))
        Leave(connection, channel);
    m_clients.erase(connection);
}

void Messaging::Receive(int connection, ByteView frame) {
    ArrayInputStream commands(frame.data(), static_cast<int>(frame.size()));
    std::vector<Reply> replies;
    // Stops at the end of the frame or at the first command that can't be read; those before it
    // are still answered. Parsing merges into the command, so without Clear a field that one
    // command leaves out would keep the value of the command before.
    for (Command command; ParseDelimitedFromZeroCopyStream(&command, &commands, nullptr); command.Clear()) {
        const Result result = Answer(connection, command.method(), command.params());
        Reply& reply = replies.emplace_back();
        reply.set_id(command.id());
        reply.set_result(result.bytes);
        // Calling mutable_error creates the error, so a success must not get here.
        if (result.error != 0) reply.mutable_error()->set_code(result.error);
    }
    if (!replies.empty()) m_clients.at(connection).send(FrameOf(replies));
}

Messaging::Result Messaging::Answer(int connection, int method, const std::string& parameters) {
    constexpr uint32_t kTokenSeconds = 86400;
    std::string& user = m_clients.at(connection).user;
    if (method == MethodType::Connect || method == MethodType::Refresh) {
        TokenRequest request;
        request.ParseFromString(parameters);
        const std::string newUser = m_rights.userOf(request.token());
        // A new token can renew a login but not hand the connection to another user, who would
        // take over its channels.
        if (newUser.empty() || (!user.empty() && newUser != user)) return {kWrongToken};
        user = newUser;
        TokenResult result;
        result.set_ttl(kTokenSeconds);
        return {0, result.SerializeAsString()};
    }
    if (user.empty()) return {kNotAllowed};
    if (method == MethodType::Subscribe) return Subscribe(connection, parameters);

    ChannelRequest request;
    request.ParseFromString(parameters);
    if (method == MethodType::Unsubscribe) Leave(connection, request.channel());
    if (method != MethodType::Presence) return {};
    const auto channel = m_channels.find(request.channel());
    if (channel == m_channels.end() || !channel->second.listeners.contains(connection)) return {kNotAllowed};
    PresenceResult result;
    // Listeners are keyed by connection, so a user with two connections appears twice; guests are
    // keyed by their id.
    for (const int listener : channel->second.listeners)
        (*result.mutable_presence())[std::to_string(listener)].set_user(m_clients.at(listener).user);
    for (const std::string& guest : channel->second.guests)
        (*result.mutable_presence())[guest].set_user(guest);
    return {0, result.SerializeAsString()};
}

Messaging::Result Messaging::Subscribe(int connection, const std::string& parameters) {
    ChannelRequest request;
    request.ParseFromString(parameters);
    const std::set<std::string>& others = m_clients.at(connection).channels;
    // Both checks come before ChannelOf, so a refused request begins no channel. At the limit, a
    // client may still subscribe again to a channel that it has.
    if (others.size() >= kMostOfAClient && !others.contains(request.channel())) return {kNotAllowed};
    if (!m_rights.mayListen(m_clients.at(connection).user, request.channel())) return {kNotAllowed};
    Channel& channel = ChannelOf(request.channel());
    // Must be asked before the connection joins the listeners, or the user would always be found.
    // Others hear of a user's first connection only.
    const bool isNew = !UsersIn(request.channel()).contains(m_clients.at(connection).user);
    channel.listeners.insert(connection);
    m_clients.at(connection).channels.insert(request.channel());
    if (isNew) PushVisit(request.channel(), PushType::JoinPush, m_clients.at(connection).user, connection);

    SubscribeResult result;
    result.set_recoverable(true);
    result.set_epoch(channel.epoch);
    result.set_seq(channel.position);
    // At position 7, a game that heard up to 4 has missed 3 and gets 7, 6 and 5. If it names 9,
    // the unsigned difference wraps to a huge number, more than is remembered, so nothing is
    // recovered.
    const uint32_t missed = channel.position - request.seq();
    if (request.recover() && request.epoch() == channel.epoch && missed <= channel.messages.size()) {
        result.set_recovered(true);
        for (uint32_t i = 0; i < missed; ++i)  // the newest one first
            *result.add_publications() =
                PublicationOf(channel.position - i, channel.messages[channel.messages.size() - 1 - i]);
    }
    return {0, result.SerializeAsString()};
}

/// Begins it when it isn't there.
Messaging::Channel& Messaging::ChannelOf(const std::string& name) {
    // Forgets before the new channel exists, since that one has no listeners yet and could go too.
    // This way it also gets the new epoch.
    if (!m_channels.contains(name) && m_channels.size() >= kMostChannels) ForgetUnused();
    Channel& channel = m_channels[name];
    if (channel.epoch.empty()) channel.epoch = m_epoch;
    channel.lastUse = ++m_uses;
    return channel;
}

void Messaging::ForgetUnused() {
    std::vector<int64_t> uses;
    for (const auto& [name, channel] : m_channels)
        if (channel.listeners.empty()) uses.push_back(channel.lastUse);
    if (uses.empty()) return;
    // No two channels share a last use, so the middle one splits them cleanly: of 1000 unused
    // channels the 501 with the oldest uses go, and a single one goes as well.
    const auto middle = uses.begin() + std::ssize(uses) / 2;
    std::ranges::nth_element(uses, middle);
    std::erase_if(m_channels, [last = *middle](const auto& each) {
        return each.second.listeners.empty() && each.second.lastUse <= last;
    });
    m_epoch = NewGuid();  // who was there must not take what begins anew for the same
}

void Messaging::Leave(int connection, const std::string& name) {
    if (m_clients.at(connection).channels.erase(name) == 0) return;
    // Comes before UsersIn is asked below: others hear that a user left only when none of the
    // user's connections listens any more.
    m_channels.at(name).listeners.erase(connection);
    const std::string& user = m_clients.at(connection).user;
    if (!UsersIn(name).contains(user)) PushVisit(name, PushType::LeavePush, user, connection);
}

void Messaging::Publish(const Message& message) {
    Channel& channel = ChannelOf(message.channel);
    channel.messages.push_back(message.text);
    if (channel.messages.size() > kRemembered) channel.messages.pop_front();
    // The position rises before it is sent, so the first message of a channel has position 2.
    Push(message.channel, PushType::PublicationPush,
         PublicationOf(++channel.position, message.text).SerializeAsString());
    // Follows the push, so that the user still gets this message. The loop needs a copy, as Leave
    // changes the listeners.
    if (message.lastFor.empty()) return;
    for (const int listener : std::set(channel.listeners)) {
        if (m_clients.at(listener).user == message.lastFor) Leave(listener, message.channel);
    }
}

void Messaging::SetGuests(const std::string& name, const std::set<std::string>& users) {
    // Stores the new guests first, then tells only the differences: from {bot1, bot2} to {bot2,
    // bot3}, bot1 leaves and bot3 joins.
    const std::set<std::string> before = std::exchange(ChannelOf(name).guests, users);
    for (const std::string& user : before) {
        if (!users.contains(user)) PushVisit(name, PushType::LeavePush, user);
    }
    for (const std::string& user : users) {
        if (!before.contains(user)) PushVisit(name, PushType::JoinPush, user);
    }
}

void Messaging::PushVisit(const std::string& channel, int type, const std::string& user, int butNotTo) {
    Visit visit;
    visit.mutable_info()->set_user(user);
    Push(channel, type, visit.SerializeAsString(), butNotTo);
}

void Messaging::Push(const std::string& channel, int type, const std::string& data, int butNotTo) {
    // The full name is needed, as Push alone means this method here.
    Centrifugo::Messages::Push push;
    push.set_type(static_cast<PushType>(type));
    push.set_channel(channel);
    push.set_data(data);
    Reply reply;
    reply.set_result(push.SerializeAsString());
    const Bytes frame = FrameOf({reply});
    // The channel must exist already, or at throws. Each send runs inside this loop, so it must
    // not come back and change the listeners.
    for (const int listener : m_channels.at(channel).listeners) {
        if (listener != butNotTo) m_clients.at(listener).send(frame);
    }
}

// Leaves out guests. Asking neither begins a channel nor counts as a use of it.
std::set<std::string> Messaging::UsersIn(const std::string& name) const {
    std::set<std::string> users;
    const auto channel = m_channels.find(name);
    if (channel == m_channels.end()) return users;
    for (const int listener : channel->second.listeners)
        users.insert(m_clients.at(listener).user);
    return users;
}

std::vector<std::string> Messaging::ChannelsLike(std::string_view prefix) const {
    std::vector<std::string> names;
    // Names are sorted, so those with the prefix stand side by side: for "room:" the loop passes
    // "room:1" and "room:2" and ends at "solo".
    for (auto channel = m_channels.lower_bound(prefix);
         channel != m_channels.end() && channel->first.starts_with(prefix); ++channel) {
        if (!channel->second.listeners.empty()) names.push_back(channel->first);
    }
    return names;
}

std::vector<std::string> Messaging::LastMessages(const std::string& name) const {
    const auto channel = m_channels.find(name);
    if (channel == m_channels.end()) return {};
    // The oldest message comes first, unlike the recovered ones in Subscribe.
    return {channel->second.messages.begin(), channel->second.messages.end()};
}

}  // namespace Backend
