#pragma once

#include <deque>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/Bytes.h"

namespace Backend {

/// What those who listen to a channel are to hear.
struct Message {
    std::string channel, text;
    std::string lastFor = {};  ///< who hears nothing more there after it; "" for nobody
};

/// The live connections of games and the channels that they listen to, without the network. Who comes back
/// gets what was said meanwhile, as far as it is one of a channel's last 100 messages. Of channels to which
/// nobody listens the last ones are remembered.
class Messaging {
  public:
    struct Rights {
        /// Whose token it is; "" for a wrong one.
        std::function<std::string(std::string_view token)> userOf;
        std::function<bool(const std::string& user, const std::string& channel)> mayListen;
    };
    explicit Messaging(Rights rights);

    /// What the game is to get goes to `send`, a frame at a time. Answers the connection's number.
    int Connect(std::function<void(Bytes frame)> send);
    void Receive(int connection, ByteView frame);
    void Disconnect(int connection);

    void Publish(const Message& message);
    /// Bots whom games see in the channel, too.
    void SetGuests(const std::string& name, const std::set<std::string>& users);

    /// The ids of those who listen to the channel, each once.
    std::set<std::string> UsersIn(const std::string& channel) const;
    /// Those that begin so and have listeners.
    std::vector<std::string> ChannelsLike(std::string_view prefix) const;
    /// What was said in the channel, as far as it is remembered.
    std::vector<std::string> LastMessages(const std::string& channel) const;

  private:
    struct Client {
        std::function<void(Bytes frame)> send;
        std::string user;  ///< "" until its token was accepted
        std::set<std::string> channels;
    };
    struct Channel {
        /// That of the last message. It begins at 1, since games take 0 for "nothing heard yet".
        uint32_t position = 1;
        std::string epoch;  ///< another one for each beginning of the channel
        int64_t lastUse = 0;
        std::deque<std::string> messages;
        std::set<int> listeners;
        std::set<std::string> guests;
    };
    struct Result {
        uint32_t error = 0;
        std::string bytes;
    };

    Result Answer(int connection, int method, const std::string& parameters);
    Result Subscribe(int connection, const std::string& parameters);
    Channel& ChannelOf(const std::string& name);
    void ForgetUnused();
    void Leave(int connection, const std::string& channel);
    void Push(const std::string& channel, int type, const std::string& data, int butNotTo = 0);
    void PushVisit(const std::string& channel, int type, const std::string& user, int butNotTo = 0);

    const Rights m_rights;
    std::string m_epoch;  ///< another one each time the server starts or a channel is forgotten
    int64_t m_uses = 0;
    int m_lastConnection = 0;
    std::map<int, Client> m_clients;
    std::map<std::string, Channel, std::less<>> m_channels;
};

}  // namespace Backend
