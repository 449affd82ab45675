/*
 * Serves endpoints with what they share: it reads arguments and bodies, refuses requests, encodes
 * records, and works out rank values and armies from the definitions. A check that fails ends in
 * Refuse, whose exception leaves the endpoint at once, so the code after a check can count on it.
 * Encode turns a record into the bytes that Tell publishes, with a way of its own for free
 * answers. The functions for ranks and armies keep no state between calls.
 */
#include "backend/core/Call.h"

#include "base/AtClamped.h"
#include "base/Crypto.h"
#include "base/Text.h"
#include "data/Ladder.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/Season.h"
#include "data/UnitRules.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

RECORD_MEMBERS(FreeAnswer, DataObject, content)

void Refuse(std::string_view code) {
    throw Refusal(code);
}

// Arguments

std::string Call::Text(std::string_view name) const {
    return arguments[name].AsText();
}

// Arguments from an address are texts, so "12" and 12 both give 12. A text that ParseInt32 can't
// read is refused and not taken for 0.
int Call::Int(std::string_view name) const {
    const Document& value = arguments[name];
    if (value.Kind() != ValueKind::Text) return value.AsInt32();
    const std::optional<int32_t> number = ParseInt32(value.AsText());
    Demand(number.has_value());
    return *number;
}

// More lenient than Int: a text that ParseBool can't read counts as false.
bool Call::Flag(std::string_view name) const {
    const Document& value = arguments[name];
    return value.Kind() == ValueKind::Text ? ParseBool(value.AsText()).value_or(false) : value.AsBool();
}

Document Call::JsonBody() const {
    const std::optional<Document> json = ReadJson(AsText(body));
    Demand(json.has_value());
    return *json;
}

const DataObject* AnswerJson(Document content) {
    FreeAnswer* answer = New<FreeAnswer>();
    answer->content = std::move(content);
    answer->isJson = true;
    return answer;
}

PlayerData& Call::Player() const {
    Demand(account.player.Get() != nullptr, "SESSION_ERROR");
    return *account.player;
}

std::string ChannelOf(const PlayerData& player) {
    return "player:" + player.playerId;
}

// Encodes the record right away, so later changes to it don't reach the game. Publish only adds
// the text to the list of messages; nothing is sent here.
void Context::Tell(const PlayerData& player, const DataObject& message) const {
    // Games take a text in quotation marks for bytes.
    Publish(ChannelOf(player), '"' + Base64Encode(Encode(message)) + '"');
}

/// Copies all fields or items of a document. Fields without a value are left out.
static void CopyWithoutNulls(BsonReader&& from, bool isList, BsonWriter& to) {
    // A null in a list stays, since dropping it would move the items after it: [1, null, 3] keeps
    // three items, while {a: 1, b: null} becomes {a: 1}.
    while (from.Next()) {
        const bool isInnerList = from.Kind() == ValueKind::Array;
        if (isInnerList || from.Kind() == ValueKind::Document) {
            isInnerList ? to.BeginArray(from.Name()) : to.BeginDocument(from.Name());
            CopyWithoutNulls(from.Inner(), isInnerList, to);
            to.End();
        } else if (isList || from.Kind() != ValueKind::Null) {
            WriteBsonValue(to, from.Name(), ReadBsonValue(from).value());
        }
    }
}

// Works in two passes: the whole record first, then a copy without its nulls. A free answer skips
// the second pass.
Bytes Encode(const DataObject& record) {
    if (const auto* free = dynamic_cast<const FreeAnswer*>(&record)) {
        if (!free->isJson) return WriteBson(free->content);
        const std::string text = WriteJson(free->content);
        return {text.begin(), text.end()};
    }
    Corbeline::RecordWriter writer(true);
    record.Members().Write(writer, &record);
    const Bytes whole = writer.Finish();
    BsonWriter kept;
    CopyWithoutNulls(BsonReader(whole), false, kept);
    return kept.Finish();
}

GenericItemData* NewItem(std::string_view category, std::string_view name, int amount) {
    GenericItemData* item = New<GenericItemData>();
    item->category = category;
    item->name = name;
    item->amount = amount;
    return item;
}

// Rank

int RankAt(const MetaDataObject& definitions, int mmr) {
    return Brindlemark::Ladder(definitions.progressionThresholds).GroupAt(mmr);
}

// Takes the last league and its last substep without comparing, so both lists must be in rising
// order. A last league at 3000 whose last substep has the offset 400 gives 3400.
int LastStepOfLeagues(const MetaDataObject& definitions) {
    const auto& leagues = definitions.seasonData->leagueConfig->leagues;
    if (leagues.empty()) return 0;
    return leagues.back()->mmr +
           (leagues.back()->substeps.empty() ? 0 : leagues.back()->substeps.back()->mmrOffset);
}

double GoldMultiplier(const MetaDataObject& definitions, int rank) {
    const std::vector<double>& multipliers = definitions.rankMultiplierConfig->goldMultiplier;
    return multipliers.empty() ? 1 : AtClamped(multipliers, rank);
}

int GoldAtRank(const MetaDataObject& definitions, int amount, int rank) {
    // The full name is needed: the plain one would find this function, which hides the one in
    // Data.
    return Brindlemark::Data::GoldAtRank(amount, rank, definitions.rankMultiplierConfig->goldMultiplier);
}

int FragmentMultiplier(const MetaDataObject& definitions, int rank, std::string_view rarity) {
    const RankMultiplierConfigDataObject& config = *definitions.rankMultiplierConfig;
    return Brindlemark::Data::FragmentMultiplier(rarity, rank, config.shardMultiplierCommon,
                                                 config.shardMultiplierRare, config.shardMultiplierMythic);
}

// Armies

const UnitGroupDataObject* FindUnitGroup(const MetaDataObject& definitions, std::string_view name) {
    return Find(definitions.groups, &UnitGroupDataObject::name, name);
}

const UnitGroupDataObject& UnitGroup(const MetaDataObject& definitions, std::string_view name) {
    return Get(definitions.groups, &UnitGroupDataObject::name, name);
}

// Row 0 stands at x = -3, the next ones at -6, -9 and so on. An unknown group name ends in a
// refusal, as armyPower needs the cost of each group.
LevelMeta* BuildArmy(const MetaDataObject& definitions, const ArmyRows& rows, int unitLevel,
                     const std::string& slide) {
    constexpr float kFirstRow = -3, kRowDepth = 3, kGroupHeight = 4.6f;
    LevelMeta* army = New<LevelMeta>();
    army->slide = slide;
    army->skins.Edit();
    army->skills.Edit();
    std::vector<Ref<Brindlemark::UnitGroupLevelInfo>>& groups = army->unitGroupsOnSlide.Edit();
    for (size_t row = 0; row < rows.size(); ++row) {
        // Centres the row on y = 0: three groups stand at 4.6, 0 and -4.6, two at 2.3 and -2.3.
        // The size becomes a float before 1 is taken off, since an unsigned 0 would wrap round.
        const float top = kGroupHeight * (static_cast<float>(rows[row].size()) - 1) / 2;
        for (size_t i = 0; i < rows[row].size(); ++i) {
            Brindlemark::UnitGroupLevelInfo* group = New<Brindlemark::UnitGroupLevelInfo>();
            group->unitType = rows[row][i];
            group->unitLevel = unitLevel;
            group->positionX = kFirstRow - kRowDepth * static_cast<float>(row);
            group->positionY = top - kGroupHeight * static_cast<float>(i);
            // Counts on through all rows, so the seeds are 1, 2, 3 and no two groups of the army
            // share one.
            group->formationSeed = 1 + static_cast<int>(groups.size());
            groups.push_back(group);
            army->armyPower += UnitGroup(definitions, group->unitType).Cost();
        }
    }
    return army;
}

}  // namespace Backend
