#include "base/Document.h"

#include <gtest/gtest.h>

#include <limits>

#include "support/Damage.h"

namespace {

const Document kEverything{{"nothing", nullptr},
                           {"yes", true},
                           {"small", -7},
                           {"large", int64_t{1} << 40},
                           {"real", 0.1},
                           {"text", "h\u00e9 \"\\\n\x01"},
                           {"zeros", std::string("a\0b", 3)},
                           {"binary", Bytes{0, 255, 3}},
                           {"id", *ObjectId::Parse("0123456789abcdef01234567")},
                           {"time", DateTime::FromUnixMilliseconds(1600000000123).ToLocal()},
                           {"empty", Document::Fields()},
                           {"list", Document::Array{1, "two", Document{{"three", 3}}, Document::Array()}}};

TEST(Document, BsonKeepsValuesKindsAndOrder) {
    const std::optional<Document> back = ReadBson(WriteBson(kEverything));
    ASSERT_TRUE(back);
    EXPECT_EQ(*back, kEverything);
    EXPECT_EQ(WriteBson(Document{{"a", 1}}), (Bytes{12, 0, 0, 0, 0x10, 'a', 0, 1, 0, 0, 0, 0}));
    EXPECT_THROW(WriteBson(Document::Array{1}), std::invalid_argument);
    EXPECT_THROW(WriteBson(Document{{std::string("a\0b", 3), 1}}), std::runtime_error);
}

TEST(Document, JsonIsReadableByEveryoneAndKeepsNumbersExactly) {
    EXPECT_EQ(WriteJson(kEverything),
              "{\"nothing\":null,\"yes\":true,\"small\":-7,\"large\":1099511627776,\"real\":0.1,"
              "\"text\":\"h\u00e9 \\\"\\\\\\n\\u0001\",\"zeros\":\"a\\u0000b\",\"binary\":\"AP8D\","
              "\"id\":\"0123456789abcdef01234567\",\"time\":\"2020-09-13T12:26:40.123Z\",\"empty\":{},"
              "\"list\":[1,\"two\",{\"three\":3},[]]}");
    EXPECT_EQ(WriteJson(Document{{"a", Document::Array{1, 2}}, {"b", Document::Fields()}}, true),
              "{\n  \"a\": [\n    1,\n    2\n  ],\n  \"b\": {}\n}");
    EXPECT_EQ(WriteJson("broken \xff"), "\"broken \uFFFD\"");
    EXPECT_EQ(WriteJson(std::numeric_limits<double>::infinity()), "null");
    for (const double value : {0.1, -0.0, 5.0, 1e15, 1e300, 5e-324, 123456789012345680.0, 9007199254740993e3,
                               2.2250738585072011e-308, 0.30000000000000004}) {
        const std::optional<Document> back = ReadJson(WriteJson(value));
        ASSERT_TRUE(back);
        EXPECT_EQ(*back, Document(value)) << WriteJson(value);
    }
}

TEST(Document, JsonNumbersTakeTheSmallestKindThatHoldsThem) {
    const std::optional<Document> numbers =
        ReadJson(" [1, -2147483648, 2147483648, 9223372036854775808, 1.0, 1e2, 1e-999] ");
    ASSERT_TRUE(numbers);
    const ValueKind kinds[] = {ValueKind::Int32,  ValueKind::Int32,  ValueKind::Int64, ValueKind::Double,
                               ValueKind::Double, ValueKind::Double, ValueKind::Double};
    for (int i = 0; i < 7; ++i)
        EXPECT_EQ((*numbers)[i].Kind(), kinds[i]) << i;
    EXPECT_EQ((*numbers)[5].AsInt32(), 100);
    EXPECT_EQ((*numbers)[6].AsDouble(7), 0);
}

TEST(Document, UnsoundJsonIsAbsent) {
    for (const char* text : {"", " ", "{", "[1,]", "{\"a\":1,}", "[1] x", "{'a':1}", "nul", "01", "1e999",
                             "NaN", "\"\xff\"", "\"a\nb\"", "// note\n1", "{\"a\" 1}"})
        EXPECT_FALSE(ReadJson(text)) << text;
    EXPECT_TRUE(ReadJson(std::string(kMaxDocumentDepth, '[') + std::string(kMaxDocumentDepth, ']')));
    EXPECT_FALSE(ReadJson(std::string(kMaxDocumentDepth + 1, '[') + std::string(kMaxDocumentDepth + 1, ']')));
    EXPECT_FALSE(ReadJson(std::string(5000000, '[')));
}

TEST(Document, UnsoundBsonIsAbsent) {
    const Bytes sound = WriteBson(kEverything);
    for (size_t size = 0; size < sound.size(); ++size)
        EXPECT_FALSE(ReadBson(ByteView(sound).first(size))) << size;
    Bytes longer = sound;
    longer.push_back(0);
    EXPECT_FALSE(ReadBson(longer));

    Bytes deep{5, 0, 0, 0, 0};
    for (int depth = 1; depth <= kMaxDocumentDepth; ++depth) {
        ASSERT_TRUE(ReadBson(deep)) << depth;
        Bytes outer{0, 0, 0, 0, 3, 'a', 0};
        outer.insert(outer.end(), deep.begin(), deep.end());
        outer.push_back(0);
        outer[0] = static_cast<uint8_t>(outer.size());
        outer[1] = static_cast<uint8_t>(outer.size() >> 8);
        deep = outer;
    }
    EXPECT_FALSE(ReadBson(deep));
}

TEST(Document, ReadsWithoutAskingFirst) {
    const Document order{{"price", 2.0}, {"items", Document::Array{"sword"}}, {"count", int64_t{1} << 33}};
    EXPECT_EQ(order["items"][0].AsText(), "sword");
    EXPECT_EQ(order["items"][1]["name"][-1].AsText(), "");
    EXPECT_EQ(order["price"].AsInt32(), 2);
    EXPECT_EQ(order["count"].AsInt32(5), 5) << "too large";
    EXPECT_EQ(order["count"].AsDouble(), 8589934592.0);
    EXPECT_EQ(Document(2.5).AsInt64(9), 9);
    EXPECT_EQ(Document("7").AsInt32(1), 1) << "text is no number";
    EXPECT_TRUE(order["missing"].AsBool(true));
}

TEST(Document, IsBuiltStepByStep) {
    Document player;
    player.Set("name", "Ada");
    player.Set("level", 3);
    player.Set("name", "Bea");
    Document units;
    units.Add("archer");
    player.Set("units", units);
    EXPECT_TRUE(player.Remove("level"));
    EXPECT_FALSE(player.Remove("level"));
    EXPECT_EQ(WriteJson(player), "{\"name\":\"Bea\",\"units\":[\"archer\"]}");
}

TEST(BsonReader, ReadsFieldsInPlace) {
    BsonWriter writer;
    writer.AddInt32("level", 5);
    writer.BeginArray("units");
    writer.AddText("", "orc");
    writer.BeginDocument("");
    writer.AddDouble("power", 3);
    writer.End();
    writer.End();
    writer.AddText("name", "");
    const Bytes bytes = writer.Finish();

    BsonReader reader(bytes);
    ASSERT_TRUE(reader.Next());
    EXPECT_EQ(reader.Name(), "level");
    EXPECT_EQ(reader.AsInt32(), 5);
    EXPECT_EQ(reader.AsDouble(), 5.0);
    EXPECT_FALSE(reader.AsText());
    EXPECT_FALSE(reader.Inner().Next());
    ASSERT_TRUE(reader.Next());
    BsonReader units = reader.Inner();
    ASSERT_TRUE(units.Next());
    EXPECT_EQ(units.Name(), "0");
    EXPECT_EQ(units.AsText(), "orc");
    EXPECT_GE(reinterpret_cast<const uint8_t*>(units.AsText()->data()), bytes.data());
    ASSERT_TRUE(units.Next());
    BsonReader unit = units.Inner();
    ASSERT_TRUE(unit.Next());
    EXPECT_EQ(unit.AsInt64(), 3);
    EXPECT_FALSE(unit.Next() || units.Next());
    ASSERT_TRUE(reader.Next());
    EXPECT_EQ(reader.AsText(), "");
    EXPECT_FALSE(reader.Next());
    EXPECT_FALSE(reader.IsDamaged() || units.IsDamaged() || unit.IsDamaged());
}

TEST(BsonReader, PassesOverKindsThatTheGameDoesNotKnow) {
    // A regular expression, a timestamp and a 128-bit decimal before the field that counts.
    Bytes bytes{0, 0, 0, 0, 0x0B, 'r', 0, 'x', 0, 'i', 0, 0x11, 't', 0, 1, 2, 3, 4, 5, 6, 7, 8, 0x13, 'd', 0};
    bytes.insert(bytes.end(), 16, 9);
    bytes.insert(bytes.end(), {0x10, 'a', 0, 4, 0, 0, 0, 0});
    bytes[0] = static_cast<uint8_t>(bytes.size());
    const std::optional<Document> document = ReadBson(bytes);
    ASSERT_TRUE(document);
    EXPECT_EQ((*document)["a"].AsInt32(), 4);
    EXPECT_TRUE((*document)["r"].IsNull());
}

TEST(Document, NoDamageBreaksTheReaders) {
    const Bytes bson = WriteBson(kEverything);
    const std::string json = WriteJson(kEverything, true);
    Random random(1);
    int readable = 0;
    for (int i = 0; i < 20000; ++i) {
        // What still reads is a document that can be written and read again.
        if (const std::optional<Document> document = ReadBson(Damaged(bson, random))) {
            ++readable;
            ASSERT_TRUE(ReadBson(WriteBson(*document)));
            ASSERT_TRUE(ReadJson(WriteJson(*document)));
        }
        if (const std::optional<Document> document = ReadJson(AsText(Damaged(AsBytes(json), random)))) {
            ++readable;
            ASSERT_EQ(ReadJson(WriteJson(*document)), document);
        }
    }
    EXPECT_GT(readable, 1000);
    EXPECT_LT(readable, 39000);
}

}  // namespace
