#include "backend/server/Service.h"

#include <algorithm>

#include "backend/endpoints/Channels.h"
#include "backend/endpoints/Clock.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "backend/endpoints/Support.h"
#include "base/Crypto.h"
#include "base/Log.h"
#include "data/HashGenerator.h"
#include "data/Inventory.h"
#include "data/Members.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "engine/Files.h"

using namespace Brindlemark::Data;
using Corbeline::HashGenerator;

namespace Backend {

namespace {

constexpr std::string_view kDefinitionsPath = "/v1/meta", kEventsPath = "/v1/clientAnalytics/sendEvent",
                           kFilesPath = "/files/", kPagesPath = "/pages/", kPicturesPath = "/pictures/";

/// What games ask before they have a session.
constexpr std::string_view kOpenPaths[] = {"/v1/auth/check", "/v3/auth/check",    "/v1/auth/login",
                                           "/v2/auth/login", "/v1/player/backup", "/v1/player/restore"};

std::string_view PathOf(std::string_view target) {
    return target.substr(0, target.find('?'));
}

std::string Unescape(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        const std::optional<uint32_t> code =
            text[i] == '%' && i + 2 < text.size() ? ParseHex(text.substr(i + 1, 2)) : std::nullopt;
        result += code ? static_cast<char>(*code) : text[i];
        if (code) i += 2;
    }
    return result;
}

Document ParametersOf(std::string_view target) {
    Document parameters = Document::Fields();
    const size_t query = target.find('?');
    if (query == target.npos) return parameters;
    for (const std::string& parameter : Split(target.substr(query + 1), '&')) {
        const size_t equals = std::min(parameter.find('='), parameter.size());
        parameters.Set(parameter.substr(0, equals),
                       Unescape(std::string_view(parameter).substr(std::min(equals + 1, parameter.size()))));
    }
    return parameters;
}

/// Of the news. The name comes from outside and becomes a part of a path.
Answer ShowPicture(std::string_view name) {
    const bool isName = name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_.") == name.npos;
    const std::optional<Bytes> picture =
        isName ? Engine::Files::Read(Engine::Files::ShippedFolder() + "/news/" + std::string(name))
               : std::nullopt;
    return picture ? Answer{.body = *picture, .contentType = "image/png"} : Answer{.status = 404};
}

/// Takes back what wasn't kept, however a request or a step ends.
class UndoAtEnd {
  public:
    explicit UndoAtEnd(Realm& realm) : m_realm(realm) {}
    ~UndoAtEnd() { m_realm.Undo(); }
    UndoAtEnd(const UndoAtEnd&) = delete;

  private:
    Realm& m_realm;
};

/// An empty body is sent as a single zero, which isn't signed.
ByteView SignedBody(const Request& request) {
    return request.body == Bytes{0} ? ByteView() : ByteView(request.body);
}

}  // namespace

Service::Service(SampleGame* game, const std::string& folder, std::map<std::string, Bytes> texts,
                 std::string key)
    : m_game(game),
      m_realm(folder),
      m_events(folder),
      m_messaging({[this](std::string_view token) {
                       const Account* account = AccountOf(token);
                       return account ? account->player->playerId : "";
                   },
                   [this](const std::string& user, const std::string& channel) {
                       const Account* account = m_isOpen ? m_realm.Find<Account>(user) : nullptr;
                       return account && MayListen(m_realm, *account, channel);
                   }}),
      m_key(std::move(key)) {
    m_game->texts = std::move(texts);
}

/// Opens the realm when it is closed. Each request tries it again, until the disk allows it.
void Service::Open(int64_t now) {
    if (m_isOpen) return;
    m_realm.Open(now);
    OrderedMap<std::string, Ref<ServedFile>>& served = m_realm.Edit<Commons>("")->files;
    for (const auto& [name, bytes] : m_game->texts) {
        Ref<ServedFile>& file = served[name];
        if (!file) file = New<ServedFile>();
        if (file->md5 != Md5Hex(bytes)) ++file->version;
        file->md5 = Md5Hex(bytes);
    }
    for (int i = served.Count() - 1; i >= 0; --i) {
        if (!m_game->texts.contains(served.ItemAt(i).key)) served.Remove(served.ItemAt(i).key);
    }
    m_realm.Keep();
    m_isOpen = true;
}

const Account* Service::AccountOf(std::string_view session) {
    const Account* account = m_isOpen ? m_realm.Find<Account>(PlayerOf(session)) : nullptr;
    return account && account->IsOpenTo(session) ? account : nullptr;
}

bool Service::IsForAnother(const Request& head) const {
    return !m_key.empty() && !head.key.empty() && head.key != m_key;
}

bool Service::IsKnown(const Request& head, int64_t now) {
    if (!m_key.empty()) return head.key == m_key;
    try {
        Open(now);
        return AccountOf(head.sessionId);
    } catch (const StorageTrouble&) {
        return true;  // the answer will tell of it
    }
}

Answer Service::Handle(const Request& request, int64_t now) {
    Answer answer = Try(request, now);
    if (answer.playError == StorageTrouble::kDamaged) {
        LookThroughEverything();
        answer = Try(request, now);
    }
    return answer;
}

void Service::LookThroughEverything() {
    m_realm.Close();
    m_isOpen = false;
}

Answer Service::Try(const Request& request, int64_t now) {
    Answer answer;
    const std::string path(PathOf(request.target));
    try {
        const UndoAtEnd undo(m_realm);
        answer = Serve(request, now);
    } catch (const Refusal& refusal) {
        LogInfo(path + " is answered " + refusal.code);
        const ByteView text = AsBytes(refusal.text);
        answer = {.playStatus = "ERROR", .playError = refusal.code, .body = Bytes(text.begin(), text.end())};
    } catch (const StorageTrouble& trouble) {
        // The game asks its player to try again, and tells why.
        LogError(path + " failed: " + trouble.what());
        answer = {.status = 500, .playError = std::string(trouble.code)};
    } catch (const std::exception& error) {
        LogError(path + " failed: " + error.what());
        answer = {.status = 500};
    }
    EndFrame();
    return answer;
}

Answer Service::Serve(const Request& request, int64_t now) {
    const std::string_view path = PathOf(request.target);
    if (path.starts_with(kFilesPath)) {
        const auto file = m_game->texts.find(std::string(path.substr(kFilesPath.size())));
        return file == m_game->texts.end() ? Answer{.status = 404} : Answer{.body = file->second};
    }
    if (path.starts_with(kPicturesPath)) return ShowPicture(path.substr(kPicturesPath.size()));
    if (path.starts_with(kPagesPath)) return ShowPage(path.substr(kPagesPath.size()));
    Demand(request.signature == HashGenerator::GenerateHash(request.target, SignedBody(request)));

    if (path == kEventsPath) {
        // Events come before the login, too, and change nothing that players have.
        m_events.Add(request.body);
        const Bytes nothing = WriteBson(Document::Fields());
        return {.playStatus = "OK",
                .playHash = HashGenerator::GenerateHash(request.target, nothing),
                .body = nothing};
    }

    Open(now);
    Account* const account = FindAccount(request, path);
    const std::string player = account ? account->player->playerId : "";
    Answer answer{.playStatus = "OK"};
    std::vector<Message> told;
    if (const std::optional<Bytes> given = m_realm.FindAnswer(player, request.signature)) {
        Demand(!given->empty());
        answer.body = *given;
    } else {
        UpdateDefinitions(now);
        const DataObject* record = Run(request, {*m_game, m_realm, m_messaging, now, told}, account);
        const bool hasChanged = NoteChanges(now, player);
        answer.body = path == kDefinitionsPath ? m_definitions
                      : record                 ? Encode(*record)
                                               : WriteBson(Document::Fields());
        const Realm::Answered answered{player, request.signature, request.sessionId, answer.body};
        if (hasChanged) m_realm.Keep(&answered);
    }
    Publish(told);
    answer.playHash = HashGenerator::GenerateHash(request.target, answer.body);
    return answer;
}

void Service::DoWhatIsDue(int64_t now) {
    try {
        const UndoAtEnd undo(m_realm);
        Open(now);
        m_realm.CopyOn(now);
    } catch (const StorageTrouble& trouble) {
        LogOnce(LogLevel::Error, std::string("Nothing happens by itself: ") + trouble.what());
        if (trouble.code == StorageTrouble::kDamaged) LookThroughEverything();
        return EndFrame();
    }
    for (const TimedStep& step : kTimedSteps)
        for (const std::string& channel : m_messaging.ChannelsLike(step.channels))
            if (m_isOpen) Run(step, channel, now);
    EndFrame();
}

/// Does what is due by itself for one channel. What fails there must not stop the others.
void Service::Run(const TimedStep& step, const std::string& channel, int64_t now) {
    try {
        const UndoAtEnd undo(m_realm);
        std::vector<Message> told;
        step.run({*m_game, m_realm, m_messaging, now, told}, channel.substr(step.channels.size()));
        if (NoteChanges(now)) m_realm.Keep();
        Publish(told);
    } catch (const std::exception& error) {
        LogOnce(LogLevel::Error, "What is due by itself failed for " + channel + ": " + error.what());
        const auto* trouble = dynamic_cast<const StorageTrouble*>(&error);
        if (trouble && trouble->code == StorageTrouble::kDamaged) LookThroughEverything();
    }
}

/// Dates the players' records that have changed, and answers whether anything has. Of two records of a
/// player's resources, games take the one with the later date. What others give doesn't mean that somebody
/// was here.
bool Service::NoteChanges(int64_t now, std::string_view asking) {
    const std::vector<Ref<DataObject>> changes = m_realm.Changes();
    for (DataObject* changed : changes) {
        Account* account = dynamic_cast<Account*>(changed);
        if (!account) continue;
        if (account->player->playerId == asking) account->changedAt = now;
        int64_t& epoch = account->player->resources->epochMs;
        epoch = std::max(now, epoch + 1);
    }
    return !changes.empty();
}

void Service::Publish(const std::vector<Message>& told) {
    for (const Message& message : told)
        m_messaging.Publish(message);
}

/// For browsers: one of the texts that players' games link to, such as "en-US/terms".
Answer Service::ShowPage(std::string_view languageAndName) const {
    constexpr const char* kPage =
        "<!doctype html><html><meta charset=\"utf-8\"><title>{0}</title><style>body {{ max-width: 30em; "
        "margin: "
        "4em auto; font: 1.2em sans-serif }}</style><h1>{0}</h1><p>{1}</p>{2}</html>";
    const std::vector<std::string> parts = Split(languageAndName, '/');
    const std::string key = "page_" + parts.back();
    const std::string text = m_game->Text(parts.front(), key),
                      title = m_game->Text(parts.front(), key + "_title");
    if (parts.size() != 2 || text == key || title == key + "_title") return {.status = 404};
    const std::string more = parts.back() == "support" ? SupportPage(*m_game, parts.front()) : "";
    const std::string page = FormatText(kPage, {title, text, more});
    const ByteView bytes = AsBytes(page);
    return {.body = Bytes(bytes.begin(), bytes.end()), .contentType = "text/html"};
}

/// That of the player whose session it is; none for what games ask before they have one.
Account* Service::FindAccount(const Request& request, std::string_view path) {
    Demand(m_key.empty() || request.key == m_key, "SESSION_ERROR");
    if (std::ranges::find(kOpenPaths, path) != std::end(kOpenPaths)) return nullptr;
    Demand(AccountOf(request.sessionId) != nullptr, "SESSION_ERROR");
    return m_realm.Edit<Account>(PlayerOf(request.sessionId));
}

const DataObject* Service::Run(const Request& request, const Context& context, Account* account) {
    const std::string path(PathOf(request.target));
    if (path == kDefinitionsPath) return nullptr;
    const Route* route = FindRoute(path);
    constexpr size_t kMostWarnings = 100;
    if (!route && m_unknownPaths.size() < kMostWarnings && m_unknownPaths.insert(path).second)
        LogWarning("Nothing answers to " + path);
    if (!route || !route->endpoint) return nullptr;

    Call call(context, account ? *account : *New<Account>());
    call.arguments = ParametersOf(request.target);
    call.body = request.body;
    call.sessionId = request.sessionId;
    call.serverAddress = request.host;
    call.configHash = m_configHash;
    call.isOwnGames = !m_key.empty();
    if (account) CatchUp(call);
    return RunEndpoint(*route, call);
}

void Service::UpdateDefinitions(int64_t now) {
    const int season = SeasonAt(now);
    if (m_season == season) return;
    m_season = season;
    SeasonConfigDataObject& config = *m_game->definitions->seasonData;
    config.seasonNumber = season;
    config.powers = m_game->seasonTomes[static_cast<size_t>(season) % m_game->seasonTomes.size()];
    config.startTime = DateTime::FromUnixMilliseconds(SeasonStart(season));
    config.midTime = DateTime::FromUnixMilliseconds(SeasonStart(season) + kSeasonMs / 2);
    config.endTime = DateTime::FromUnixMilliseconds(SeasonStart(season + 1));
    m_definitions = Encode(*m_game->definitions);
    m_configHash = HashGenerator::GenerateHash(m_definitions);
}

/// A language's file with texts added to it, or put in the place of others; absent when it is damaged.
static std::optional<Bytes> AddTexts(ByteView language, Document texts) {
    BsonWriter writer;
    BsonReader reader(language);
    while (reader.Next()) {
        const std::optional<Document> given = ReadBsonValue(reader);
        if (!given) return {};
        const Document* other = texts.AsFields().Find(reader.Name());
        WriteBsonValue(writer, reader.Name(), other ? *other : *given);
        if (other) texts.Remove(reader.Name());
    }
    if (reader.IsDamaged()) return {};
    for (const auto& [key, text] : texts.AsFields())
        WriteBsonValue(writer, key, text);
    return writer.Finish();
}

std::map<std::string, Bytes> LoadTexts(const std::string& languagesFolder, const std::string& gameFolder) {
    constexpr std::string_view kEnding = ".i18n";
    std::map<std::string, Document> own;
    for (const std::string& name : Engine::Files::List(gameFolder + "/texts")) {
        const std::string file = gameFolder + "/texts/" + name;
        const std::optional<Bytes> bytes = Engine::Files::Read(file);
        std::optional<Document> texts = ReadJson(AsText(bytes.value_or(Bytes())), true);
        if (!texts) throw std::runtime_error(file + " is no JSON");
        own[name.substr(0, name.rfind('.')) + std::string(kEnding)] = std::move(*texts);
    }
    std::map<std::string, Bytes> files;
    for (const std::string& name : Engine::Files::List(languagesFolder)) {
        if (!name.ends_with(kEnding)) continue;
        const std::optional<Bytes> bytes = Engine::Files::Read(languagesFolder + "/" + name);
        const auto added = own.find(name);
        std::optional<Bytes> texts =
            AddTexts(bytes.value_or(Bytes()), added == own.end() ? Document() : added->second);
        if (texts) files[name] = std::move(*texts);
    }
    for (const auto& [name, texts] : own)
        if (!files.contains(name)) files[name] = WriteBson(texts);
    return files;
}

}  // namespace Backend
