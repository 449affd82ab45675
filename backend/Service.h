#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "backend/SampleGame.h"
#include "backend/World.h"

namespace Backend {

class Call;

struct Request {
    std::string method;
    std::string target;  ///< path and query byte for byte, since they are signed
    std::string host;
    std::string signature;
    std::string sessionId;
    Bytes body;
};

struct Answer {
    int status = 200;
    // Headers of the same names, left out when empty.
    std::string playStatus, playError, playHash;
    Bytes body;

    /// What the player's game is to hear over its live connection: records, for that channel.
    std::string channel = {};
    std::vector<Bytes> messages = {};

    std::string contentType = "application/octet-stream";
};

/// The server's rules, without the network: answers one request after the other and saves what it changed.
class Service {
  public:
    /// `texts` are the files that games fetch before they log in, by name.
    Service(SampleGame* game, std::string worldFile, std::map<std::string, Bytes> texts = {});

    /// `now` is the time in milliseconds since 1970.
    Answer Handle(const Request& request, int64_t now);

  private:
    Answer Serve(const Request& request, int64_t now);
    Answer ShowPage(std::string_view languageAndName) const;
    const DataObject* Run(const Request& request, int64_t now, std::vector<Bytes>& messages);
    static void BeginDay(Call& call);
    bool IsLoggedIn(const Request& request) const;
    void UpdateDefinitions(int64_t now);

    Ref<SampleGame> m_game;
    Save m_save;
    std::map<std::string, Bytes> m_files;
    int m_season = 0;  ///< for which the definitions were made
    Bytes m_definitions;
    std::string m_configHash;
    std::set<std::string> m_unknownPaths;
};

/// The files with the texts of all languages: those that the game came with, and the sample game's own.
std::map<std::string, Bytes> LoadTexts(const std::string& languagesFolder, const std::string& gameFolder);

}  // namespace Backend
