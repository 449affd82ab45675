#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "backend/core/Messaging.h"
#include "backend/core/SampleGame.h"
#include "backend/server/EventLog.h"
#include "backend/storage/Realm.h"

namespace Backend {

class Context;
struct TimedStep;

struct Request {
    std::string method;
    std::string target;  ///< path and query byte for byte, since they are signed
    std::string host;
    std::string signature;
    std::string sessionId;
    Bytes body;
    std::string key = {};  ///< of the game that has started the server
};

struct Answer {
    int status = 200;
    // Headers of the same names, left out when empty.
    std::string playStatus, playError, playHash;
    Bytes body;
    std::string contentType = "application/octet-stream";
};

/// The server's rules, without the network: answers one request after the other and saves what it changed.
class Service {
  public:
    /// Remembers what happens in that folder. `texts` are the files that games fetch before they log in, by
    /// name. A game that starts a server for itself gives it a key, without which nobody else logs in there.
    Service(SampleGame* game, const std::string& folder, std::map<std::string, Bytes> texts = {},
            std::string key = {});

    /// `now` is the time in milliseconds since 1970.
    Answer Handle(const Request& request, int64_t now);
    // About a request of which only the header has come.

    /// It has the key of another server, such as the one that this one has replaced.
    bool IsForAnother(const Request& head) const;
    /// It comes from the game that has started the server, or from somebody who has logged in.
    bool IsKnown(const Request& head, int64_t now);

    /// The next request begins with it. What is damaged is put aside; who isn't concerned notices nothing.
    void LookThroughEverything();
    /// Does what is due without being asked; called once a second.
    void DoWhatIsDue(int64_t now);

    /// Games hear here what happens.
    Messaging& Connections() { return m_messaging; }

  private:
    Answer Try(const Request& request, int64_t now);
    Answer Serve(const Request& request, int64_t now);
    Answer ShowPage(std::string_view languageAndName) const;
    const DataObject* Run(const Request& request, const Context& context, Account* account);
    void Open(int64_t now);
    void Run(const TimedStep& step, const std::string& channel, int64_t now);
    Account* FindAccount(const Request& request, std::string_view path);
    /// The account that the session opens, if any.
    const Account* AccountOf(std::string_view session);
    bool NoteChanges(int64_t now, std::string_view asking = {});
    void Publish(const std::vector<Message>& told);
    void UpdateDefinitions(int64_t now);

    Ref<SampleGame> m_game;
    Realm m_realm;
    const EventLog m_events;
    Messaging m_messaging;
    const std::string m_key;
    bool m_isOpen = false;
    int m_season = 0;  ///< for which the definitions were made
    Bytes m_definitions;
    std::string m_configHash;
    std::set<std::string> m_unknownPaths;
};

/// The files with the texts of all languages: those that the game came with, and the sample game's own.
std::map<std::string, Bytes> LoadTexts(const std::string& languagesFolder, const std::string& gameFolder);

}  // namespace Backend
