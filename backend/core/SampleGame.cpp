#include "backend/core/SampleGame.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <span>
#include <stdexcept>

#include "backend/core/Call.h"
#include "backend/core/SampleGameCheck.h"
#include "base/Crypto.h"
#include "base/Numbers.h"
#include "data/Cosmetics.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/Metagame.h"
#include "data/News.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "engine/Files.h"

namespace Files = Engine::Files;
using namespace Brindlemark::Data;

namespace Backend {

RECORD_MEMBERS(Opponent, DataObject, name, portraitId, countryCode, slide, mmr, favourites)
RECORD_MEMBERS(SagaArmy, DataObject, place, slide, unitLevel, army)
RECORD_MEMBERS(BattleRewards, DataObject, winMmr, loseMmr, winGold, winSeasonPoints, loseSeasonPoints,
               winKeys, winCommanderXp, loseCommanderXp, mana, manaTickRate)
RECORD_MEMBERS(RaidBoss, DataObject, raid, level, modifiers)
RECORD_MEMBERS(RaiderType, DataObject, strength, activity)
RECORD_MEMBERS(Raiders, DataObject, types, heartsPerMember, fewestHearts, worldHearts, worldPlayers,
               clanShare, worldShare, tiers)
RECORD_MEMBERS(ShownBattle, DataObject, weekday, hour, names, ratings)
RECORD_MEMBERS(HuntRules, DataObject, contractsAtOnce, towns, contracts)
RECORD_MEMBERS(TutorialBattle, DataObject, lesson, rating, gold, seasonPoints, keys, slide, unitLevel, army,
               recruit, train, trainTo)
RECORD_MEMBERS(Tutorial, DataObject, newArmy, battles, chests, showLeft, showRight)
RECORD_MEMBERS(SampleGame, DataObject, definitions, newPlayer, beginner, tutorial, newArmy, newSagaArmy,
               rankedArmies, termsVersion, refusedNames, battleRewards, chestOrder, rollOffers, questsAtOnce,
               commanderLevelChests, seasonTomes, hunt, skirmish, shownBattles, opponents, opponentNames,
               wanderers, champions, trustedArtifacts, sagaArmies, news, lobbyItems, clans, habits, lines,
               raids, raiders, socialPeople, personAtDevice, supportQuestions, supportMessages)
RECORD_MEMBERS(SampleClan, DataObject, name, clanTag, bannerID, location, language, joinType, joinReq, size,
               desc)
RECORD_MEMBERS(Habit, DataObject, writes, fights, asks, answers, gives, stays)
RECORD_MEMBERS(LobbyItem, DataObject, period, section, bannerImage, bannerText, redirectionLink)
RECORD_MEMBERS(SocialPerson, DataObject, id, first_name, last_name, installed, friends)
RECORD_MEMBERS(SupportQuestion, DataObject, question, answer)
RECORD_MEMBERS(NewsPost, DataObject, id, day, sticky, popup, bannerImage, bannerText, content, link)

namespace {

/// The members of the sample game that games don't get to know; all else in a file is a definition.
constexpr std::string_view kOwnLists[] = {"newPlayer",
                                          "beginner",
                                          "tutorial",
                                          "newArmy",
                                          "newSagaArmy",
                                          "rankedArmies",
                                          "termsVersion",
                                          "refusedNames",
                                          "battleRewards",
                                          "chestOrder",
                                          "rollOffers",
                                          "questsAtOnce",
                                          "commanderLevelChests",
                                          "seasonTomes",
                                          "hunt",
                                          "skirmish",
                                          "shownBattles",
                                          "opponents",
                                          "opponentNames",
                                          "wanderers",
                                          "champions",
                                          "trustedArtifacts",
                                          "sagaArmies",
                                          "news",
                                          "lobbyItems",
                                          "clans",
                                          "habits",
                                          "lines",
                                          "raids",
                                          "raiders",
                                          "socialPeople",
                                          "personAtDevice",
                                          "supportQuestions",
                                          "supportMessages"};

/// Opponents wear the same in purple, which nobody can win. Bosses have only that.
void AddRivals(Document& definitions) {
    constexpr std::string_view kColors = "rival_";
    Document::Array skins, rivals;
    for (Document skin : definitions["skins"].AsArray()) {
        const Document differing = skin["rivalValues"];
        skin.Remove("rivalValues");
        skins.push_back(skin);
        if (skin["assetName"].AsText().starts_with(kColors)) continue;
        for (const char* member : {"skinID", "assetName"})
            skin.Set(member, std::string(kColors) + skin[member].AsText());
        for (const char* member : {"skinRarity", "displayOrder", "effectBiasColor", "cosmeticPools"})
            skin.Remove(member);
        skin.Set("notInGacha", true);
        Document values = skin.Take("values");
        for (const auto& [name, value] : differing.AsFields())
            values.Set(name, value);
        skin.Set("values", std::move(values));
        rivals.push_back(std::move(skin));
    }
    std::ranges::move(rivals, std::back_inserter(skins));
    definitions.Set("skins", std::move(skins));
}

Document Arrange(Document content) {
    Document result, definitions = Document::Fields();
    for (const auto& [name, value] : content.AsFields()) {
        const bool isOwn = std::find(std::begin(kOwnLists), std::end(kOwnLists), name) != std::end(kOwnLists);
        (isOwn ? result : definitions).Set(name, content.Take(name));
    }
    if (!result["beginner"].IsNull()) {
        Document beginner = result["newPlayer"];
        for (const auto& [name, value] : result["beginner"].AsFields())
            beginner.Set(name, value);
        result.Set("beginner", std::move(beginner));
    }
    if (!definitions["skins"].IsNull()) AddRivals(definitions);
    result.Set("definitions", std::move(definitions));
    return result;
}

}  // namespace

SampleGame* SampleGame::Load(const std::string& folder) {
    std::vector<SampleFile> files;
    std::vector<std::string> faults;
    for (const std::string& name : Files::List(folder)) {
        if (!name.ends_with(".json")) continue;
        const std::optional<Bytes> bytes = Files::Read(folder + "/" + name);
        SampleFile file{name, std::string(AsText(bytes.value_or(Bytes()))), {}};
        size_t faultAt = 0;
        std::optional<Document> content = ReadJson(file.text, true, &faultAt);
        if (!content || content->Kind() != ValueKind::Document) {
            faults.push_back(PlaceInFile(file, faultAt) + "this is no JSON");
            continue;
        }
        file.content = Arrange(std::move(*content));
        files.push_back(std::move(file));
    }
    if (files.empty() && faults.empty()) faults.push_back("No sample game in " + folder);

    SampleGame* game = New<SampleGame>();
    const int64_t ignored = Corbeline::CountIgnoredFields();
    bool isRead = true;
    for (const SampleFile& file : files)
        isRead = game->Read(BsonReader(WriteBson(file.content))) && isRead;
    // Finding out where something is wrong takes much longer than reading.
    if (!isRead || Corbeline::CountIgnoredFields() > ignored) {
        for (const SampleFile& file : files)
            CheckMembers(file, faults);
    }
    CheckNames(files, faults);
    if (faults.empty()) CheckRules(*game, faults);
    if (!faults.empty()) throw std::runtime_error(Join(faults, "\n"));
    game->Complete();
    return game;
}

std::string SampleGame::Text(std::string_view locale, std::string_view key) const {
    const auto file = texts.find(std::string(locale) + ".i18n");
    const std::optional<Document> language = file == texts.end() ? std::nullopt : ReadBson(file->second);
    return std::string(language && !(*language)[key].IsNull() ? (*language)[key].AsText() : key);
}

const SagaArmy* SampleGame::ArmyAt(const Brindlemark::SagaEncounterConfig& encounter) const {
    const std::string place = std::to_string(encounter.region) + "-" + std::to_string(encounter.chapter + 1) +
                              "-" + std::to_string(encounter.index + 1);
    const auto army =
        std::ranges::find(sagaArmies, place, [](const Ref<SagaArmy>& army) { return army->place; });
    return army == sagaArmies.end() ? nullptr : army->Get();
}

/// What the map shows over an encounter: a new unit group, or else a chest or whatever isn't just gold.
static GenericItemData* BestReward(const Brindlemark::SagaEncounterReward& rewards) {
    if (!rewards.unitUnlocks.empty()) return NewItem("unit", rewards.unitUnlocks.front(), 1);
    const auto best = std::ranges::find_if(
        rewards.resources, [](const auto& item) { return item->name != PlayerResources::RESOURCE_GOLD; });
    return best == rewards.resources.end() ? nullptr : best->Get();
}

int SeedOf(std::string_view text) {
    return static_cast<int>(ParseHex(Md5Hex(AsBytes(text)).substr(0, 7)).value());
}

/// Each has a rating of their own, most of them a low one, and likes what others of that rating like.
void SampleGame::AddOpponents(const std::vector<std::string>& names, bool areWanderers, int lowest,
                              int highest) {
    const auto rating = [](const Ref<Opponent>& opponent) { return opponent->mmr; };
    std::ranges::stable_sort(opponents, {}, rating);
    const std::vector<Ref<Opponent>> described = opponents;
    const auto pick = [](std::span<const Ref<Opponent>> from, int seed) {
        return from[static_cast<size_t>(seed) % from.size()];
    };
    std::vector<std::string> portraits;
    for (const Ref<Opponent>& opponent : described)
        if (std::ranges::count(portraits, opponent->portraitId) == 0)
            portraits.push_back(opponent->portraitId);
    for (size_t i = 0; i < names.size(); ++i) {
        constexpr double kShareOfLow = 2.2;
        constexpr size_t kSimilar = 6;
        const double place = (static_cast<double>(i) + 0.5) / static_cast<double>(names.size());
        const int mmr = RoundToInt32(lowest + (highest - lowest) * std::pow(place, kShareOfLow));
        const auto above = std::ranges::upper_bound(described, mmr, {}, rating);
        const size_t below = static_cast<size_t>(above - described.begin());
        const size_t similar = std::min(below, kSimilar);
        const int seed = SeedOf(names[i]);
        Opponent* opponent =
            pick(std::span(described).subspan(below - similar, similar), seed)->DeepCopy<Opponent>();
        opponent->name = names[i];
        opponent->mmr = mmr;
        opponent->isWanderer = areWanderers;
        opponent->portraitId = portraits[i % portraits.size()];  // neighbours on boards seldom look alike
        opponent->countryCode = pick(described, seed / 49)->countryCode;
        opponents.emplace_back(opponent);
    }
    for (const Ref<Opponent>& opponent : described)
        opponent->mmr = std::max(opponent->mmr, newPlayer->mmr);  // nobody falls below
    std::ranges::stable_sort(opponents, {}, rating);
}

/// Nobody is in two clans. Who gets in follows from the names, so that it stays as it is.
void SampleGame::FillClans() {
    std::set<std::string> taken;
    for (const Ref<SampleClan>& clan : clans) {
        clan->id = Md5Hex(AsBytes(clan->name)).substr(0, 24);
        std::vector<std::pair<int, std::string>> candidates;
        for (const Ref<Opponent>& opponent : opponents) {
            if (opponent->mmr >= clan->joinReq && !taken.contains(opponent->name))
                candidates.emplace_back(SeedOf(clan->name + opponent->name), opponent->name);
        }
        std::ranges::sort(candidates);
        candidates.resize(std::min(candidates.size(), static_cast<size_t>(clan->size)));
        for (const auto& [order, name] : candidates) {
            clan->members.push_back(name);
            taken.insert(name);
        }
    }
}

void SampleGame::Complete() {
    const int lowest = newPlayer->mmr,
              highest = std::max(std::ranges::max(opponents, {}, &Opponent::mmr)->mmr, lowest);
    AddOpponents(opponentNames, false, lowest, highest);
    FillClans();
    AddOpponents(wanderers, true, lowest, highest);
    AddOpponents(champions, true, highest, std::max(LastStepOfLeagues(*definitions), highest));
    definitions->seasonData->powers = seasonTomes.front();
    int number = 0;
    for (Brindlemark::SagaEncounterConfig* encounter : definitions->sagaEncounters) {
        encounter->number = ++number;
        if (encounter->rewards) encounter->floatingReward = BestReward(*encounter->rewards);
    }
}

}  // namespace Backend
