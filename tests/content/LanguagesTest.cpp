#include <set>

#include "base/Text.h"
#include "content/Content.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "content/LocalizedFontManager.h"
#include "content/ResourceManager.h"
#include "content/ServerTexts.h"
#include "data/Metagame.h"
#include "engine/Font.h"

namespace Files = Engine::Files;
using Brindlemark::GameConfig;
using Brindlemark::TimeToStringFormatting;
using Corbeline::LanguageManager;
using Corbeline::LocalizedFontManager;
using Corbeline::Settings;

namespace {

class Languages : public ContentTest {
  protected:
    void TearDown() override {
        I18n::SetLocale("en-US", {});
        ContentTest::TearDown();
    }

    static void Download(const std::vector<const char*>& locales) {
        for (const char* locale : locales)
            Files::Write(Downloads(locale + std::string(".i18n")), WriteBson({{"language", locale}}));
    }
    static void Offer(const char* locale, bool isLive, bool isRoot) {
        auto* config = New<Brindlemark::Data::TranslationConfig>();
        config->localeId = locale;
        config->isLive = isLive;
        config->rootLanguage = isRoot;
        GameConfig::m_translationConfigs.emplace_back(config);
    }
};

TEST_F(Languages, TextsAreFoundAndFilled) {
    EXPECT_EQ(I18n::Translate("{0} units", {3}), "{0} units") << "without any texts";
    I18n::SetLocale("en-US", {{"ok", "OK"},
                              {"braces", "{0} {{0}}"},
                              {"who", "{1} beat {0}"},
                              {"part", "{0} of {2}"},
                              {"units", {{"zero", "no units"}, {"one", "one unit"}, {"other", "{0} units"}}},
                              {"days", {{"one", "a day"}}},
                              {"damaged", 7}});
    const struct {
        const char* key;
        std::vector<Any> arguments;
        const char* text;
    } cases[] = {
        {"ok", {}, "OK"},
        {"missing {0}", {3}, "missing {0}"},
        {"braces", {}, "{0} {{0}}"},
        {"braces", {"a"}, "a {0}"},
        {"who", {"Ann", 1.5f}, "1.5 beat Ann"},
        {"part", {1}, "1 of {2}"},
        {"units", {}, "no units"},
        {"units", {0}, "no units"},
        {"units", {1}, "one unit"},
        {"units", {-1.0}, "one unit"},
        {"units", {true}, "one unit"},
        {"units", {"1"}, "no units"},
        {"units", {0.5f}, "0.5 units"},
        {"units", {int64_t{5000000000}}, "5000000000 units"},
        {"days", {2}, "days"},
        {"damaged", {}, "damaged"},
    };
    for (const auto& [key, arguments, text] : cases)
        EXPECT_EQ(I18n::Translate(key, arguments), text) << key;
}

TEST_F(Languages, NumbersHaveTheSignOfTheirLanguage) {
    EXPECT_EQ(I18n::Number("1.25"), "1.25") << "without any texts";
    I18n::SetLocale("ru-RU", {{"decimal_sign", ","}, {"share", "{0} %"}});
    EXPECT_EQ(I18n::Number("1.25"), "1,25");
    EXPECT_EQ(I18n::Translate("share", {1.5}) + I18n::Translate("share", {0.5f}), "1,5 %0,5 %");
}

/// What the server writes names texts by their keys.
TEST_F(Languages, TextsOfTheServerAreFilledIn) {
    I18n::SetLocale("en-US", {{"reward", "You get {0} {1}"}, {"gems", "gems"}, {"hi", "Hi!"}});
    for (const auto& [text, filled] : {
             std::pair("{hi} Today: {reward}[5,gold].", "Hi! Today: You get 5 gold."),
             {"{reward}[5,{gems}]", "You get 5 gems"},
             {"{missing} {hi}", "missing Hi!"},
             {"{hi}[", "Hi!["},
             {"a } b { c", "a } b { c"},
             {"", ""},
         })
        EXPECT_EQ(Brindlemark::FillIn(text), filled) << text;
}

TEST_F(Languages, AgesStopBeforeAUnitOfWhichThereIsNone) {
    constexpr int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
    const struct {
        int64_t seconds;
        const char *one, *two, *inShort;
    } cases[] = {
        {59, "1minute", "1minute", "1 time_minute_short"},
        {kDay + 5 * kHour, "1day", "1day 5hour_plural", "1 time_day_short"},
        {kDay + 5 * kMinute, "1day", "1day", "1 time_day_short"},
        {7 * kDay, "1week", "1week", "1 time_week_short"},
        {362 * kDay, "12month_plural", "12month_plural", "1 time_year_short"},
        {370 * kDay, "1year", "1year", "1 time_year_short"},
        {400 * kDay, "1year", "1year 1month", "1 time_year_short"},
    };
    for (const auto& [seconds, one, two, inShort] : cases) {
        const auto age = TimeSpan::FromSeconds(static_cast<double>(seconds));
        EXPECT_EQ(Brindlemark::AgeInWords(age), one);
        EXPECT_EQ(Brindlemark::AgeInWords(age, 2), two);
        const Brindlemark::ShortAge age2 = Brindlemark::AgeInShort(age);
        EXPECT_EQ(std::to_string(age2.count) + " " + age2.unit, inShort);
    }
}

TEST_F(Languages, TimesAreShort) {
    constexpr int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
    const std::pair<int64_t, const char*> spans[] = {
        {20 * kDay, "2week_plural"},       {13 * kDay, "13day_plural"}, {kDay, "1day"}, {kHour, "1hour"},
        {59 * kMinute, "59minute_plural"}, {45, "45second_plural"},
    };
    for (const auto& [seconds, text] : spans) {
        const TimeSpan span = TimeSpan::FromSeconds(static_cast<double>(seconds));
        EXPECT_EQ(TimeToStringFormatting::timespan_to_user_readable_string_min_hour_one_entry(span), text);
    }
    const std::pair<int, const char*> shorts[] = {{2592000, "1time_month_short"},
                                                  {2591999, "29time_day_short"},
                                                  {86400, "1time_day_short"},
                                                  {3599, "0time_hour_short"},
                                                  {0, ""},
                                                  {-5, ""}};
    for (const auto& [seconds, text] : shorts)
        EXPECT_EQ(TimeToStringFormatting::seconds_to_user_readable_string_one_entry_min_hour(seconds), text);
}

TEST_F(Languages, DevicesNameTheirLanguage) {
    const std::pair<const char*, const char*> cases[] = {
        {"en_GB", "en-GB"}, {"zh_Hans_HK", "en-US"}, {"zh-CN", "en-US"},
        {"zh_HK", "zh-TW"}, {"zh-Hant-MO", "zh-TW"}, {"ru-RU", "ru-RU"},
    };
    for (const auto& [device, locale] : cases) {
        Engine::Platform::Info().language = device;
        EXPECT_EQ(LanguageManager::DeviceLocale(), locale) << device;
    }
}

TEST_F(Languages, TheGameSpeaksTheNearestLanguageThatItHas) {
    Engine::Platform::Info().language = "en_GB";
    LanguageManager::Initialize(false);
    EXPECT_EQ(I18n::Translate("storage_full_title"), "The disk is full") << "the game's own texts";

    Download({"en-US", "ru-RU", "de-DE", "de-AT"});
    LanguageManager::Initialize(false);
    EXPECT_TRUE(LanguageManager::m_initialized);
    EXPECT_EQ(I18n::Translate("language"), "en-US");
    EXPECT_EQ(Settings::language, "") << "a stand-in is not kept";

    Offer("en-US", true, true);
    Offer("de-DE", true, true);
    Offer("de-AT", false, false);
    Offer("fr-CA", true, false);
    Settings::language = "de-AT";
    LanguageManager::Initialize(false);
    EXPECT_EQ(I18n::GetLocale(), "de-DE") << "the chosen one is not ready for players";
    LanguageManager::Initialize(true);
    EXPECT_EQ(I18n::GetLocale(), "de-AT");
    EXPECT_EQ(LanguageManager::GetSimilarLocale("fr-FR"), "");
    LanguageManager::m_initialized = false;
}

TEST_F(Languages, TheChosenLanguageStays) {
    Download({"en-US", "ko-KR"});
    Offer("ko-KR", true, true);
    LanguageManager::SetLocale("ko-KR");
    EXPECT_EQ(I18n::Translate("language"), "ko-KR");
    EXPECT_EQ(LanguageManager::CurrentlyUsedLocale(), "ko-KR");
    EXPECT_EQ(LocalizedFontManager::HeaderFont()->Name(), "NotoSansKR_RegularSDF");
    EXPECT_EQ(Settings::language, "ko-KR");

    Files::Write(Downloads("fr-FR.i18n"), "no texts");
    LanguageManager::SetLocale("fr-FR");
    EXPECT_EQ(I18n::Translate("language"), "language");
    EXPECT_EQ(Logged("fr-FR.i18n"), 1);
    LanguageManager::Initialize(true);
    EXPECT_EQ(I18n::Translate("language"), "en-US");
    EXPECT_EQ(LocalizedFontManager::BodyFont()->Name(), "AlphiiRg_Bold_SDF");
    LanguageManager::m_initialized = false;
}

TEST_F(Languages, WhatAnOlderServerLacksIsTheGamesOwn) {
    const Document older{{"ok", "Fine!"},
                         {"gems_text", {{"zero", "no gems"}, {"one", "a gem"}, {"other", "stones"}}},
                         {"day", "дн."}};
    for (const char* locale : {"en-US", "ru-RU", "ko-KR", "zh-TW"}) {
        SCOPED_TRACE(locale);
        Files::Write(Downloads(locale + std::string(".i18n")), WriteBson(older));
        LanguageManager::SetLocale(locale);
        EXPECT_EQ(I18n::Translate("ok"), "Fine!");
        EXPECT_EQ(I18n::Translate("gems_text", {2}), "stones");
        EXPECT_NE(I18n::Translate("Rare_field"), "Rare_field");
        EXPECT_NE(I18n::Translate("unit_shards", {2}), "unit_shards");
        EXPECT_EQ(I18n::Translate("day"), locale == std::string("ru-RU") ? "\u00a0дн." : "дн.")
            << "the blank before it, too";
    }
}

/// The keys of a document, and for each what the code fills in. Not all languages have forms for numbers.
std::string Shape(const Document& texts) {
    std::string shape;
    for (const auto& [key, forms] : texts.AsFields()) {
        const std::string text = (forms.Kind() == ValueKind::Document ? forms["other"] : forms).AsText();
        shape += key + ":";
        for (const char* place : {"{0}", "{1}", "{2}"}) {
            if (text.find(place) != std::string::npos) shape += place;
        }
        shape += "\n";
    }
    return shape;
}

/// What a font shows as a box.
std::string Unwritable(Engine::FontAsset* font, const Document& texts) {
    std::string words;
    for (const auto& [key, text] : texts.AsFields()) {
        std::string line = text.AsText();
        std::ranges::replace(line, '\n', ' ');
        for (const std::string& word : Split(line, ' ')) {
            for (const auto& glyph : font->Shape(word)) {
                if (glyph.id == 0) words += word + " ";
            }
        }
    }
    return words;
}

Document ReadOfGame(const std::string& name) {
    return ReadJson(AsText(*Files::Read(Files::ShippedFolder() + "/game/" + name + ".json")), true).value();
}

TEST_F(Languages, ShippedTextsAreWholeInAllLanguages) {
    const std::string folder = Files::ShippedFolder() + "/languages/";
    const auto read = [&](const std::string& name) {
        Document texts = ReadBson(*Files::Read(folder + name)).value();
        const Document names = ReadOfGame("texts/" + name.substr(0, name.find('.')));
        for (const auto& [key, text] : names.AsFields())
            texts.Set(key, text);
        return texts;
    };
    const Document english = read("en-US.i18n");
    EXPECT_EQ(english["ok"].AsText(), "OK");
    for (const std::string& name : Files::List(folder)) {
        const Document texts = read(name);
        EXPECT_EQ(Shape(texts), Shape(english)) << name;
        I18n::SetLocale(name.substr(0, name.find('.')), texts);
        EXPECT_EQ(Unwritable(LocalizedFontManager::HeaderFont(), texts), "") << name;
        EXPECT_EQ(Unwritable(LocalizedFontManager::BodyFont(), texts), "") << name;
    }
}

/// Of the game and of what it is played with.
Document EnglishTexts() {
    Document texts = ReadBson(*Files::Read(Files::ShippedFolder() + "/languages/en-US.i18n")).value();
    const Document own = ReadOfGame("texts/en-US");
    for (const auto& [key, text] : own.AsFields())
        texts.Set(key, text);
    return texts;
}

/// The text that the code has there, in one literal or several.
std::string LiteralAt(const std::string& code, size_t place) {
    constexpr const char* kBlanks = " \n";
    std::string text;
    for (place = code.find_first_not_of(kBlanks, place); code[place] == '"';
         place = code.find_first_not_of(kBlanks, place + 1)) {
        while (code[++place] != '"')
            text += code[place];
    }
    return text;
}

/// Whatever the language, players would read the key. What follows a "_" is added when the game runs.
TEST_F(Languages, AllThatTheCodeTranslatesHasTexts) {
    constexpr std::string_view kCall = "Translate(";
    const Document texts = EnglishTexts();
    int found = 0;
    for (const std::string& file : Files::List("src", true)) {
        const std::string code(AsText(*Files::Read("src/" + file)));
        for (size_t at = code.find(kCall); at != code.npos; at = code.find(kCall, at + 1)) {
            const std::string key = LiteralAt(code, at + kCall.size());
            const bool isExample = code.find("///", code.rfind('\n', at)) < at;
            if (key.empty() || key.ends_with('_') || isExample) continue;
            ++found;
            EXPECT_FALSE(texts[key].IsNull()) << file << " translates \"" << key << "\"";
        }
    }
    EXPECT_GT(found, 100);
}

/// Players would read their keys, above what a chest holds and where a clan is asked for fragments.
TEST_F(Languages, ChestsAndUnitsHaveNames) {
    const Document texts = ReadOfGame("texts/en-US"), units = ReadOfGame("units");
    const auto expectText = [&](const std::string& key) { EXPECT_FALSE(texts[key].IsNull()) << key; };
    for (const char* file : {"chests", "raids"}) {
        const Document chests = ReadOfGame(file);
        for (const Document& chest : chests["gachas"].AsArray()) {
            const auto isOfUnits = [](const Document& entry) {
                return entry["category"].AsText() == "fragment" || entry["category"].AsText() == "unit";
            };
            if (std::ranges::any_of(chest["gachaEntries"].AsArray(), isOfUnits))
                expectText(chest["name"].AsText());
        }
    }
    for (const Document& group : units["groups"].AsArray()) {
        if (!group["isLive"].AsBool() && !group["isRequestable"].AsBool()) continue;
        for (const char* form : {"", "Description", "_singular", "_shards"})
            expectText(group["name"].AsText() + form);
    }
}

TEST_F(Languages, AllThatTheContentListsHasTexts) {
    struct Listed {
        const char *list, *member;
        std::vector<std::string> texts;  ///< with "*" for what the member says
    };
    const Listed kListed[] = {
        {"dailyWeeklyQuests", "description", {"*"}},
        {"achievements", "description", {"*"}},
        {"achievements", "identifier", {"*"}},
        {"artifacts", "artifactId", {"*", "*_main_effect_description"}},
        {"modifiers", "effectID", {"modifier_tooltip_header_*", "modifier_tooltip_body_scaling_*"}},
        {"commander", "commanderId", {"*_title", "*_desc"}},
        {"talents", "talentId", {"*", "*_description"}},
        {"runes", "runeId", {"*", "*_description"}},
        {"elixirs", "elixirId", {"elixir_name_*", "elixir_description_*"}},
        {"battlefields", "name", {"*"}},
        {"titles", "titleText", {"*"}},
    };
    const Document texts = EnglishTexts();
    const auto expectText = [&](const std::string& key) { EXPECT_FALSE(texts[key].IsNull()) << key; };
    std::set<std::string> found;
    for (const std::string& file : Files::List(Files::ShippedFolder() + "/game")) {
        if (!file.ends_with(".json")) continue;
        const Document content = ReadOfGame(file.substr(0, file.find('.')));
        for (const Listed& listed : kListed) {
            for (const Document& item : content[listed.list].AsArray()) {
                found.insert(listed.list);
                for (const std::string& text : listed.texts)
                    expectText(ReplaceAll(text, "*", item[listed.member].AsText()));
            }
        }
        for (const Document& artifact : content["artifacts"].AsArray())
            for (const Document& effect : artifact["secondaryEffects"].AsArray())
                expectText(effect["effectId"].AsText() + "_secondary_effect_description");
    }
    EXPECT_EQ(found.size(), std::size(kListed) - 1) << "achievements are there twice";
}

}  // namespace
