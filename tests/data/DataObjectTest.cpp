#include "data/DataObject.h"

#include <gtest/gtest.h>

#include "base/Document.h"
#include "data/Members.h"
#include "support/Damage.h"

namespace Corbeline {
namespace {

enum class Rarity { basic, elite = 4 };
ENUM_NAMES(Rarity, basic, elite)

struct Price {
    VALUE_RECORD
    int coins = 0;
    NullableText note;
};
RECORD_MEMBERS(Price, NoBase, coins, note)

class Item : public DataObject {
  public:
    RECORD(Item)
    std::string name;
    int level = 1;
    std::vector<Ref<Item>> parts;
};
RECORD_MEMBERS(Item, DataObject, name, level, parts)

/// One member of every type.
class Everything : public DataObject {
  public:
    RECORD(Everything)
    ObjectId _id;
    bool yes = false;
    int32_t small = 0;
    int64_t large = 0;
    float single = 0;
    double real = 0;
    std::string text;
    NullableText nullableText;
    DateTime time;
    Bytes bytes;
    Nullable<Bytes> nullableBytes;
    Rarity rarity = Rarity::basic;
    Price price;
    Ref<Item> item;
    std::optional<int> maybe;
    std::vector<std::string> texts;
    Nullable<std::vector<int>> nullableList;
    std::vector<Price> prices;
    std::vector<Ref<Item>> items;
    OrderedMap<std::string, int> counts;
    OrderedMap<int, std::vector<int>> byNumber;
    OrderedMap<Rarity, Ref<Item>> byRarity;
    Document anything;
};
RECORD_MEMBERS(Everything, DataObject, _id, yes, small, large, single, real, text, nullableText, time, bytes,
               nullableBytes, rarity, price, item, maybe, texts, nullableList, prices, items, counts,
               byNumber, byRarity, anything)

Item* MakeItem(std::string name, int level = 1) {
    Item* item = New<Item>();
    item->name = std::move(name);
    item->level = level;
    return item;
}

/// In the hour that the clocks of the tests' zone show again when summer time ends.
const DateTime kTwiceOnTheClock(2021, 4, 3, 15, 45, 0, 123);

Everything* MakeEverything() {
    Everything* record = New<Everything>();
    record->_id = *ObjectId::Parse("0123456789abcdef01234567");
    record->yes = true;
    record->small = -5;
    record->large = int64_t{1} << 40;
    record->single = 0.5f;
    record->real = 0.1;
    record->text = "h\u00e9";
    record->nullableText = "";
    record->time = kTwiceOnTheClock.ToLocal();
    record->bytes = {1, 0, 255};
    record->nullableBytes = Bytes{7};
    record->rarity = Rarity::elite;
    record->price = {.coins = 3, .note = "each"};
    record->item = MakeItem("sword");
    record->item->parts = {MakeItem("blade", 2)};
    record->maybe = 0;
    record->texts = {"a", ""};
    record->nullableList = std::vector<int>{1, 2};
    record->prices = {{.coins = 1}, {.coins = 2}};
    record->items = {MakeItem("bow")};
    record->counts = {{"z", 1}, {"a", 2}};
    record->byNumber = {{-3, {4, 5}}};
    record->byRarity = {{Rarity::elite, MakeItem("ring")}};
    record->anything = Document{{"deep", Document::Array{1, "two"}}};
    return record;
}

Document Written(const DataObject& record) {
    return ReadBson(record.ToBSON()).value();
}

/// The record that a document is read as; none when it is refused.
template <class T>
T* ReadAs(const Document& document) {
    return DataObject::FromBytes<T>(WriteBson(document));
}

std::string Names(const Document& document) {
    std::string names;
    for (const auto& [name, value] : document.AsFields())
        names += name + " ";
    return names;
}

TEST(DataObject, WritesEachTypeInItsOwnKind) {
    const Document item{{"name", "bow"}, {"level", 1}, {"parts", Document::Array()}};
    const Document blade{{"name", "blade"}, {"level", 2}, {"parts", Document::Array()}};
    const Document expected{
        {"_id", *ObjectId::Parse("0123456789abcdef01234567")},
        {"yes", true},
        {"small", -5},
        {"large", int64_t{1} << 40},
        {"single", 0.5},
        {"real", 0.1},
        {"text", "h\u00e9"},
        {"nullableText", ""},
        {"time", kTwiceOnTheClock},
        {"bytes", Bytes{1, 0, 255}},
        {"nullableBytes", Bytes{7}},
        {"rarity", 4},
        {"price", Document{{"coins", 3}, {"note", "each"}}},
        {"item", Document{{"name", "sword"}, {"level", 1}, {"parts", Document::Array{blade}}}},
        {"maybe", 0},
        {"texts", Document::Array{"a", ""}},
        {"nullableList", Document::Array{1, 2}},
        {"prices", Document::Array{Document{{"coins", 1}}, Document{{"coins", 2}}}},
        {"items", Document::Array{item}},
        {"counts", Document{{"z", 1}, {"a", 2}}},
        {"byNumber", Document{{"-3", Document::Array{4, 5}}}},
        {"byRarity",
         Document{{"elite", Document{{"name", "ring"}, {"level", 1}, {"parts", Document::Array()}}}}},
        {"anything", Document{{"deep", Document::Array{1, "two"}}}}};
    EXPECT_EQ(WriteJson(Written(*MakeEverything()), true), WriteJson(expected, true));
    EXPECT_EQ(Written(*MakeEverything()), expected);
}

TEST(DataObject, ReadsBackWhatWasWrittenAsBsonAndJson) {
    const Everything* record = MakeEverything();
    const Everything* copies[] = {record->DeepCopy<Everything>(),
                                  DataObject::FromJSON<Everything>(record->ToJSON())};
    for (const Everything* copy : copies) {
        ASSERT_TRUE(copy);
        EXPECT_NE(copy->item, record->item);
        EXPECT_EQ(copy->ToBSON(), record->ToBSON());
        EXPECT_EQ(copy->time.GetKind(), DateTime::Kind::Local);
    }
    const Everything* empty = New<Everything>()->DeepCopy<Everything>();
    ASSERT_TRUE(empty);
    EXPECT_TRUE(empty->nullableText.IsNull() && empty->nullableList.IsNull() && !empty->maybe &&
                !empty->item);
    EXPECT_EQ(empty->time.Ticks(), 0);
}

TEST(DataObject, LeavesOutOnlyWhatIsAbsent) {
    EXPECT_EQ(
        Names(Written(*New<Everything>())),
        "_id yes small large single real text time bytes rarity price texts prices items counts byNumber "
        "byRarity ");
    Everything* record = New<Everything>();
    record->nullableList.Edit();
    EXPECT_EQ(Written(*record)["nullableList"], Document(Document::Array()));
}

class Army : public VersionedDataObject {
  public:
    RECORD(Army)
    NullableText id = "7";
    NullableText storageKey = "key";
    int score = 3;
    std::vector<int> slots = {9};
    Ref<Item> banner = MakeItem("flag", 5);
    NullableText sessionId = "secret";
    bool received = true;
};
RECORD_MEMBERS(Army, VersionedDataObject, Ordered<5>(storageKey), Ordered<1>(id), score, slots, banner,
               sessionId, NotWritten(received))

class PublicArmy : public Army {
  public:
    RECORD(PublicArmy)
    std::string score = "high";
    std::string GetNothing() const { return {}; }
    std::string extra;
};
RECORD_MEMBERS(PublicArmy, Army, score, Property<&PublicArmy::GetNothing>("sessionId"), extra)

class TestArmy : public Army {
  public:
    RECORD(TestArmy)
};
RECORD_MEMBERS(TestArmy, Army)

TEST(DataObject, MembersFollowTheirMarksAndReplaceThoseOfTheBase) {
    EXPECT_EQ(Names(Written(*New<Army>())), "score slots banner sessionId id version storageKey ");
    EXPECT_EQ(Names(Written(*New<PublicArmy>())),
              "slots banner score sessionId extra id version storageKey ");
    EXPECT_EQ(Written(*New<TestArmy>()), Written(*New<Army>()));
    EXPECT_EQ(Written(*New<PublicArmy>())["sessionId"], Document(""));
    EXPECT_EQ(Written(*New<PublicArmy>())["score"], Document("high"));
    EXPECT_EQ((*ReadJson(New<Army>()->ToJSON()))["received"], Document(true));

    const PublicArmy* read = ReadAs<PublicArmy>({{"sessionId", "x"}, {"score", "low"}, {"received", false}});
    ASSERT_TRUE(read);
    EXPECT_EQ(read->sessionId, "secret");
    EXPECT_EQ(read->score, "low");
    EXPECT_EQ(read->Army::score, 3);
    EXPECT_FALSE(read->received);
}

TEST(DataObject, ReadingFillsWhatTheRecordBeginsWith) {
    const Army* army = ReadAs<Army>({{"unknown", Document{{"x", 1}}},
                                     {"slots", Document::Array{1, 2}},
                                     {"banner", Document{{"name", "red"}}}});
    ASSERT_TRUE(army);
    EXPECT_EQ(army->slots, (std::vector<int>{9, 1, 2}));
    EXPECT_EQ(army->banner->name, "red");
    EXPECT_EQ(army->banner->level, 5);
    EXPECT_EQ(army->id, "7");

    const Army* withoutBanner = ReadAs<Army>({{"banner", nullptr}, {"id", nullptr}});
    ASSERT_TRUE(withoutBanner);
    EXPECT_FALSE(withoutBanner->banner);
    EXPECT_TRUE(withoutBanner->id.IsNull());
}

class MagicItem : public Item {
  public:
    RECORD(MagicItem)
    int mana = 8;
};
RECORD_MEMBERS(MagicItem, Item, mana)

TEST(DataObject, ListsOfABaseTypeAreWrittenWithAllThatTheirItemsHold) {
    Item* item = MakeItem("chest");
    item->parts = {New<MagicItem>()};
    EXPECT_EQ(Written(*item)["parts"][0]["mana"], Document(8));
    EXPECT_EQ(item->DeepCopy<Item>()->parts.at(0)->TypeName(), "Item");
}

TEST(DataObject, ValuesOfOtherTypesMakeTheRecordUnreadable) {
    const struct {
        const char* member;
        Document value;
        bool isRead;
    } cases[] = {
        {"small", "5", false},
        {"small", 2.5, true},
        {"small", int64_t{7}, true},
        {"small", int64_t{1} << 31, false},
        {"small", 1e300, false},
        {"small", std::numeric_limits<double>::quiet_NaN(), false},
        {"small", nullptr, false},
        {"small", true, false},
        {"large", 1e30, false},
        {"single", 3, true},
        {"real", "0.5", false},
        {"yes", 1, false},
        {"text", 1, false},
        {"text", nullptr, true},
        {"time", 5, false},
        {"time", "2024-03-05T07:08:09Z", true},
        {"time", "yesterday", false},
        {"bytes", "!", false},
        {"_id", "0123", false},
        {"rarity", "elite", false},
        {"rarity", 77, true},
        {"price", nullptr, false},
        {"item", Document::Array{}, false},
        {"texts", Document{{"0", "a"}}, false},
        {"texts", Document::Array{1}, false},
        {"prices", Document::Array{nullptr}, false},
        {"items", Document::Array{nullptr}, true},
        {"counts", Document::Array{1}, false},
        {"byNumber", Document{{"x", Document::Array{}}}, false},
        {"byRarity", Document{{"unknown", nullptr}}, false},
    };
    for (const auto& [member, value, isRead] : cases)
        EXPECT_EQ(ReadAs<Everything>({{member, value}}) != nullptr, isRead)
            << member << " " << WriteJson(value);
    EXPECT_EQ(ReadAs<Everything>({{"small", 2.5}})->small, 2);
    EXPECT_EQ(ReadAs<Everything>({{"time", DateTime(1, 1, 1, 4, 56, 2)}})->time, DateTime()) << "never";
}

TEST(DataObject, DamagedBytesAreRefusedOrReadWithoutHarm) {
    EXPECT_FALSE(DataObject::FromBytes<Everything>({}));
    const std::string deep = std::string(150, '[') + std::string(150, ']');
    for (const std::string& json : {std::string("[1]"), std::string("{"), std::string("{\"a\\u0000\": 1}"),
                                    "{\"anything\": " + deep + "}"})
        EXPECT_FALSE(DataObject::FromJSON<Everything>(json)) << json;

    const Bytes sound = MakeEverything()->ToBSON();
    Random random(1);
    int refused = 0;
    for (int i = 0; i < 20000; ++i) {
        refused += !DataObject::FromBytes<Everything>(Damaged(sound, random));
        EndFrame();
    }
    EXPECT_GT(refused, 10000);

    // Records within records within records ...
    Item* outermost = MakeItem("0");
    for (int depth = 0; depth < 40; ++depth) {
        Item* outer = MakeItem("n");
        outer->parts = {outermost};
        outermost = outer;
    }
    EXPECT_TRUE(outermost->DeepCopy<Item>());
    outermost->parts = {outermost};
    EXPECT_THROW(outermost->ToBSON(), std::exception);
    outermost->parts.clear();
}

/// The kind of message stands in the message.
class Message : public DataObject {
  public:
    RECORD(Message)
    int type = 0;
    static Message* ForDocument(BsonReader document);
};
RECORD_MEMBERS(Message, DataObject, type)

class Greeting : public Message {
  public:
    RECORD(Greeting)
    std::string text;
};
RECORD_MEMBERS(Greeting, Message, text)

Message* Message::ForDocument(BsonReader document) {
    return document.Find("type") && document.AsInt32() == 1 ? New<Greeting>() : nullptr;
}

class Mailbox : public DataObject {
  public:
    RECORD(Mailbox)
    std::vector<Ref<Message>> messages;
};
RECORD_MEMBERS(Mailbox, DataObject, messages)

TEST(DataObject, AFieldCanChooseTheClass) {
    const Document greeting{{"text", "hi"}, {"type", 1}}, unknown{{"type", 2}};
    const Mailbox* mailbox =
        ReadAs<Mailbox>({{"messages", Document::Array{greeting, unknown, nullptr, greeting}}});
    ASSERT_TRUE(mailbox);
    ASSERT_EQ(mailbox->messages.size(), 2u) << "without holes";
    for (const Ref<Message>& message : mailbox->messages)
        EXPECT_EQ(dynamic_cast<Greeting*>(message.Get())->text, "hi");
    EXPECT_TRUE(ReadAs<Message>(greeting));
    EXPECT_FALSE(ReadAs<Message>(unknown));
}

TEST(DataObject, VersionsAreComparedPartByPart) {
    const struct {
        const char *other, *own;
        bool isNewer;
    } cases[] = {{"1.10", "1.2", true}, {"1.2", "1.2.0", false}, {"2.0", "2", false}, {"0.1", "", true},
                 {"", "1.0", false},    {"", "", false},         {"1.x", "1", false}, {"1.x", "0.9", true}};
    for (const auto& [other, own, isNewer] : cases)
        EXPECT_EQ(IsNewerVersion(other, own), isNewer) << other << " " << own;
    EXPECT_TRUE(New<Army>()->IsNewerVersion("1"));
}

}  // namespace
}  // namespace Corbeline
