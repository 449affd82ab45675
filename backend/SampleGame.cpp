/*
 * Turns a folder of JSON files into one SampleGame record, or throws a single exception that names
 * the faults found. Load parses and rearranges each file, then checks members and names across
 * them; only when no fault has turned up is the content read into the record and held against the
 * rules. Complete comes last, to sort, number and copy what was read.
 */
#include "backend/SampleGame.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "backend/SampleGameCheck.h"
#include "data/Cosmetics.h"
#include "data/Gacha.h"
#include "data/Members.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "engine/Files.h"

namespace Files = Engine::Files;
using namespace Brindlemark::Data;

namespace Backend {

RECORD_MEMBERS(Opponent, DataObject, name, portraitId, countryCode, slide, minMmr, favourites)
RECORD_MEMBERS(Encounter, Brindlemark::SagaEncounterConfig, slide, unitLevel, army)
RECORD_MEMBERS(BattleRewards, DataObject, winMmr, loseMmr, winGold, winSeasonPoints, loseSeasonPoints,
               winKeys)
RECORD_MEMBERS(SampleGame, DataObject, definitions, newPlayer, newArmy, battleRewards, chestOrder, opponents,
               encounters)

namespace {

/// The members of the sample game that games don't get to know; all else in a file is a definition.
constexpr std::string_view kOwnLists[] = {"newPlayer",  "newArmy",   "battleRewards",
                                          "chestOrder", "opponents", "encounters"};

// Puts each field that isn't in kOwnLists under "definitions", so files can keep definitions at
// their top level: {"newPlayer": p, "units": u} becomes {"newPlayer": p, "definitions": {"units":
// u}}.
Document Arrange(const Document& content) {
    Document result, definitions = Document::Fields();
    for (const auto& [name, value] : content.AsFields()) {
        const bool isOwn = std::find(std::begin(kOwnLists), std::end(kOwnLists), name) != std::end(kOwnLists);
        (isOwn ? result : definitions).Set(name, value);
    }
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
        const std::optional<Document> content = ReadJson(file.text, true, &faultAt);
        if (!content || content->Kind() != ValueKind::Document) {
            faults.push_back(PlaceInFile(file, faultAt) + "this is no JSON");
            continue;
        }
        file.content = Arrange(*content);
        files.push_back(std::move(file));
    }
    if (files.empty() && faults.empty()) faults.push_back("No sample game in " + folder);

    for (const SampleFile& file : files)
        CheckMembers(file, faults);
    CheckNames(files, faults);

    SampleGame* game = New<SampleGame>();
    for (const SampleFile& file : files) {
        // All files go into the same record. After a fault none is read, and the throw below keeps
        // the unfilled game from being returned.
        if (faults.empty()) game->Read(BsonReader(WriteBson(file.content)));
    }
    if (faults.empty()) CheckRules(*game, faults);
    if (!faults.empty()) throw std::runtime_error(Join(faults, "\n"));
    game->Complete();
    return game;
}

void SampleGame::Complete() {
    // Stable, so opponents with equal minMmr stay in the order they were read.
    std::stable_sort(opponents.begin(), opponents.end(),
                     [](const Ref<Opponent>& a, const Ref<Opponent>& b) { return a->minMmr < b->minMmr; });
    for (size_t i = 0; i < encounters.size(); ++i) {
        // Numbers start at 1 and are set before the copy, so that the one in the definitions
        // carries them too.
        encounters[i]->number = static_cast<int>(i) + 1;
        definitions->sagaEncounters.push_back(encounters[i]->DeepCopy<Brindlemark::SagaEncounterConfig>());
    }
}

}  // namespace Backend
