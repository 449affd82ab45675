/*
 * Answers the game's requests: checks signature and session, finds the route, runs its endpoint on
 * the saved world and encodes the result as BSON. Handle wraps Serve and turns exceptions into
 * error answers after undoing changes; Serve keeps changes together with the answer, so that a
 * repeated request gets the same answer without running again. Run prepares the Call, starting a
 * new day if needed, before the endpoint sees it. The definitions are encoded once per season and
 * reused. Language files and web pages come from texts that LoadTexts merges at the start.
 */
#include "backend/Service.h"

#include <algorithm>

#include "backend/Endpoints.h"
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

constexpr std::string_view kDefinitionsPath = "/v1/meta", kFilesPath = "/files/", kPagesPath = "/pages/";

/// What games ask before they have a session.
constexpr std::string_view kOpenPaths[] = {"/v1/auth/check", "/v3/auth/check", "/v1/auth/login",
                                           "/v2/auth/login", "/v1/player/backup"};

// Drops null fields at any depth but keeps nulls in arrays, where removing one would shift the
// items behind it: {"a": null, "b": [null, {"c": null}]} becomes {"b": [null, {}]}.
Document WithoutNulls(const Document& value) {
    if (value.Kind() == ValueKind::Array) {
        Document::Array items;
        for (const Document& item : value.AsArray())
            items.push_back(WithoutNulls(item));
        return items;
    }
    if (value.Kind() != ValueKind::Document) return value;
    Document::Fields kept;
    for (const auto& [name, inner] : value.AsFields())
        if (!inner.IsNull()) kept.Set(name, WithoutNulls(inner));
    return kept;
}

/// The whole record: games never send some members back, so these are not written by themselves.
Bytes Encode(const DataObject& record) {
    // A FreeAnswer already holds its document, which is written as it is, nulls included.
    if (const auto* free = dynamic_cast<const FreeAnswer*>(&record)) return WriteBson(free->content);
    Corbeline::RecordWriter writer(true);
    record.Members().Write(writer, &record);
    // The record is written completely, read back and stripped of nulls, as the pruning works on
    // documents rather than on records.
    return WriteBson(WithoutNulls(ReadBson(writer.Finish()).value()));
}

std::string_view PathOf(std::string_view target) {
    return target.substr(0, target.find('?'));
}

// Turns "a%20b" into "a b". A percent sign that isn't followed by two hex digits stays as it is,
// as in "100%", and so does a plus sign.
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
        // Both positions are limited to the length, so a parameter without an equals sign gets an
        // empty value: "a=1&b" gives a = "1" and b = "". Only values are unescaped, not names.
        const size_t equals = std::min(parameter.find('='), parameter.size());
        parameters.Set(parameter.substr(0, equals),
                       Unescape(std::string_view(parameter).substr(std::min(equals + 1, parameter.size()))));
    }
    return parameters;
}

/// An empty body is sent as a single zero, which isn't signed.
ByteView SignedBody(const Request& request) {
    return request.body == Bytes{0} ? ByteView() : ByteView(request.body);
}

}  // namespace

const Route* FindRoute(std::string_view path) {
    // The first match wins, so a path listed in two families is served by the earlier one.
    for (const std::span<const Route>& family :
         {kAccountRoutes, kCampRoutes, kUnitRoutes, kChestRoutes, kBattleRoutes, kSagaRoutes, kSeasonRoutes,
          kQuestRoutes, kShopRoutes, kAdRoutes, kArtifactRoutes, kCommanderRoutes, kEventRoutes}) {
        for (const Route& route : family) {
            if (route.path == path) return &route;
        }
    }
    return nullptr;
}

const DataObject* RunEndpoint(const Route& route, Call& call) {
    if (!route.endpoint) return nullptr;
    const DataObject* answer = route.endpoint(call);
    // Looked at after the endpoint has run, so a refused request notes no lesson. A step in the
    // address goes before one in the body, and a body value that is no integer becomes -1, which
    // NoteLesson ignores.
    BsonReader body(call.body);
    if (!call.arguments["ftueStep"].IsNull())
        NoteLesson(call, call.Int("ftueStep"));
    else if (body.Find("ftueStep"))
        NoteLesson(call, body.AsInt32().value_or(-1));
    return answer;
}

void NoteLesson(Call& call, int lesson) {
    std::vector<int>& lessons = call.Player().ftueList;
    // Negative numbers and lessons already on the list change nothing, so games may report the
    // same one repeatedly.
    if (lesson >= 0 && std::ranges::count(lessons, lesson) == 0) lessons.push_back(lesson);
}

Service::Service(SampleGame* game, std::string worldFile, std::map<std::string, Bytes> texts)
    : m_game(game), m_save(std::move(worldFile)), m_files(std::move(texts)) {
    OrderedMap<std::string, Ref<ServedFile>>& served = m_save.GetWorld()->files;
    for (const auto& [name, bytes] : m_files) {
        Ref<ServedFile>& file = served[name];
        if (!file) file = New<ServedFile>();
        // The version rises only when the checksum differs from the saved one; an unchanged file
        // keeps its version over a restart.
        if (file->md5 != Md5Hex(bytes)) ++file->version;
        file->md5 = Md5Hex(bytes);
    }
    // Goes backwards, because removing an entry would shift the ones behind it and a forward loop
    // would skip some.
    for (int i = served.Count() - 1; i >= 0; --i) {
        if (!m_files.contains(served.ItemAt(i).key)) served.Remove(served.ItemAt(i).key);
    }
    if (m_save.HasChanged()) m_save.Keep();
}

Answer Service::Handle(const Request& request, int64_t now) {
    Answer answer;
    try {
        answer = Serve(request, now);
    } catch (const Refusal& refusal) {
        // The endpoint may have changed part of the world before it refused. Undoing that keeps
        // half a purchase or claim from being saved with the next request.
        m_save.Undo();
        LogInfo(std::string(PathOf(request.target)) + " is answered " + refusal.code);
        const ByteView text = AsBytes(refusal.text);
        answer = {.playStatus = "ERROR", .playError = refusal.code, .body = Bytes(text.begin(), text.end())};
    } catch (const std::exception& error) {
        // The game asks its player to try again.
        m_save.Undo();
        LogError(std::string(PathOf(request.target)) + " failed: " + error.what());
        answer = {.status = 500};
    }
    EndFrame();
    return answer;
}

Answer Service::Serve(const Request& request, int64_t now) {
    const std::string_view path = PathOf(request.target);
    // Files and pages are answered before the signature is checked and without a session, so
    // neither the world nor the definitions are touched for them.
    if (path.starts_with(kFilesPath)) {
        const auto file = m_files.find(std::string(path.substr(kFilesPath.size())));
        return file == m_files.end() ? Answer{.status = 404} : Answer{.body = file->second};
    }
    if (path.starts_with(kPagesPath)) return ShowPage(path.substr(kPagesPath.size()));
    Demand(request.signature == HashGenerator::GenerateHash(request.target, SignedBody(request)));

    Answer answer{.playStatus = "OK"};
    // A request with a known signature was already carried out, for example a claim sent again
    // after a lost answer. It gets the stored body, and neither the endpoint nor its messages run
    // a second time.
    if (const GivenAnswer* given = m_save.FindAnswer(request.signature)) {
        answer.body = given->body;
    } else {
        UpdateDefinitions(now);
        const DataObject* record = Run(request, now, answer.messages);
        // Asked before epochMs is touched, so that raising it doesn't itself count as a change.
        const bool hasChanged = m_save.HasChanged();
        if (PlayerData* player = m_save.GetWorld()->player.Get(); player && hasChanged)
            player->resources->epochMs = std::max(now, player->resources->epochMs + 1);
        // Run returns null for the definitions as well as for endpoints without a record, so the
        // path decides first. The latter are answered with an empty document.
        answer.body = path == kDefinitionsPath ? m_definitions
                      : record                 ? Encode(*record)
                                               : WriteBson(Document::Fields());
        // Only answers to requests that changed something are stored; others can simply be run
        // again. World and answer are kept in one call, so they belong together.
        if (hasChanged) {
            GivenAnswer* given = New<GivenAnswer>();
            given->signature = request.signature;
            given->body = answer.body;
            m_save.Keep(given);
        }
        if (!answer.messages.empty()) answer.channel = ChannelOf(*m_save.GetWorld()->player);
    }
    // Signs the answer over the request's target and the body, for stored answers too.
    answer.playHash = HashGenerator::GenerateHash(request.target, answer.body);
    return answer;
}

/// For browsers: one of the texts that players' games link to, such as "en-US/terms".
Answer Service::ShowPage(std::string_view languageAndName) const {
    // Doubled braces stand for single ones in the style sheet, while {0} and {1} take the title
    // and the text.
    constexpr const char* kPage =
        "<!doctype html><html><meta charset=\"utf-8\"><title>{0}</title><style>body {{ max-width: 30em; "
        "margin: "
        "4em auto; font: 1.2em sans-serif }}</style><h1>{0}</h1><p>{1}</p></html>";
    // "en-US/terms" looks in "en-US.i18n" for the keys "page_terms" and "page_terms_title".
    // Without a slash the whole text is the language and the page's name is empty.
    const size_t slash = std::min(languageAndName.find('/'), languageAndName.size());
    const auto file = m_files.find(std::string(languageAndName.substr(0, slash)) + ".i18n");
    const std::optional<Document> texts = file == m_files.end() ? std::nullopt : ReadBson(file->second);
    const std::string key =
        "page_" + std::string(languageAndName.substr(std::min(slash + 1, languageAndName.size())));
    if (!texts || (*texts)[key].IsNull() || (*texts)[key + "_title"].IsNull()) return {.status = 404};
    const std::string page = FormatText(kPage, {(*texts)[key + "_title"].AsText(), (*texts)[key].AsText()});
    const ByteView bytes = AsBytes(page);
    return {.body = Bytes(bytes.begin(), bytes.end()), .contentType = "text/html"};
}

const DataObject* Service::Run(const Request& request, int64_t now, std::vector<Bytes>& messages) {
    const std::string path(PathOf(request.target));
    const bool isOpen = std::find(std::begin(kOpenPaths), std::end(kOpenPaths), path) != std::end(kOpenPaths);
    // Comes before the route is looked up, so without a session unknown paths get the same
    // SESSION_ERROR as known ones.
    Demand(isOpen || IsLoggedIn(request), "SESSION_ERROR");
    if (path == kDefinitionsPath) return nullptr;

    const Route* route = FindRoute(path);
    // The set lets each unknown path be logged once, however often it is asked for.
    if (!route && m_unknownPaths.insert(path).second) LogWarning("Nothing answers to " + path);
    if (!route || !route->endpoint) return nullptr;

    Call call(*m_game, *m_save.GetWorld(), now, messages);
    call.arguments = ParametersOf(request.target);
    call.body = request.body;
    call.serverAddress = request.host;
    call.configHash = m_configHash;
    // Has to precede the endpoint, which would otherwise work with yesterday's gold pool and
    // energy.
    BeginDay(call);
    // Before the first login there is no player whose runes could expire.
    if (call.world.player) DropExpiredRunes(call.Resources(), now);
    return RunEndpoint(*route, call);
}

bool Service::IsLoggedIn(const Request& request) const {
    const World& world = *m_save.GetWorld();
    // The session before the current one is accepted too. An empty id is turned down first, so it
    // can't match a stored one that is empty.
    return world.player && !request.sessionId.empty() &&
           (request.sessionId == world.player->sessionId || request.sessionId == world.earlierSession);
}

void Service::BeginDay(Call& call) {
    World& world = call.world;
    // Compares for being different, not later, so setting the clock back to another day also
    // starts a new one.
    if (!world.player || world.day == call.now / kDayMs) return;
    world.day = call.now / kDayMs;
    world.player->goldPoolLeft = call.Definitions().inventoryConfig->goldPoolSize;
    world.player->playerEnergyModel = New<SagaEnergyDataObject>();
    world.player->playerWheelOfFortune = New<PlayerWheelOfFortune>();
    BeginQuestPeriods(call);
}

void Service::UpdateDefinitions(int64_t now) {
    const int season = SeasonAt(now);
    // The season is the only thing that changes here, so within one the encoded definitions and
    // their hash are reused.
    if (m_season == season) return;
    m_season = season;
    SeasonConfigDataObject& config = *m_game->definitions->seasonData;
    config.seasonNumber = season;
    config.powers = m_game->seasonTomes[static_cast<size_t>(season) % m_game->seasonTomes.size()];
    config.startTime = DateTime::FromUnixMilliseconds(SeasonStart(season));
    config.midTime = DateTime::FromUnixMilliseconds(SeasonStart(season) + kSeasonMs / 2);
    // The end is the next season's start, which leaves no gap between two seasons.
    config.endTime = DateTime::FromUnixMilliseconds(SeasonStart(season + 1));
    // Encoded after the season's fields are set, and hashed from the encoded bytes. Changes made
    // to the definitions later in the season wouldn't reach games before the next one.
    m_definitions = Encode(*m_game->definitions);
    m_configHash = HashGenerator::GenerateHash(m_definitions);
}

// Merges two layers of texts: the BSON language files come first, then the game's JSON texts are
// laid over them.
std::map<std::string, Bytes> LoadTexts(const std::string& languagesFolder, const std::string& gameFolder) {
    constexpr std::string_view kEnding = ".i18n";
    std::map<std::string, Document> languages;
    for (const std::string& name : Engine::Files::List(languagesFolder)) {
        if (!name.ends_with(kEnding)) continue;
        const std::optional<Bytes> bytes = Engine::Files::Read(languagesFolder + "/" + name);
        const std::optional<Document> texts = bytes ? ReadBson(*bytes) : std::nullopt;
        // A language file that can't be read or decoded is left out, whereas a broken text of the
        // game stops the loading with an exception.
        if (texts) languages[name] = *texts;
    }
    for (const std::string& name : Engine::Files::List(gameFolder + "/texts")) {
        const std::string file = gameFolder + "/texts/" + name;
        const std::optional<Bytes> bytes = Engine::Files::Read(file);
        const std::optional<Document> texts = ReadJson(AsText(bytes.value_or(Bytes())), true);
        if (!texts) throw std::runtime_error(file + " is no JSON");
        // "de.json" is laid over "de.i18n", and a language that only the game has is created here.
        // Equal keys take the game's text, the other ones stay.
        Document& language = languages[name.substr(0, name.rfind('.')) + std::string(kEnding)];
        for (const auto& [key, text] : texts->AsFields())
            language.Set(key, text);
    }
    std::map<std::string, Bytes> files;
    for (const auto& [name, texts] : languages)
        files[name] = WriteBson(texts);
    return files;
}

}  // namespace Backend
