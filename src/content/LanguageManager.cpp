#include "content/LanguageManager.h"

#include <array>

#include "base/Log.h"
#include "base/Text.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/GameConfig.h"
#include "data/Metagame.h"
#include "engine/Files.h"
#include "engine/Platform.h"
#include "net/Metrics.h"

namespace Files = Engine::Files;
using Brindlemark::GameConfig;
using Brindlemark::Data::TranslationConfig;

namespace Corbeline {

static constexpr std::string_view kTextsEnding = ".i18n";

/// "en" of "en-US".
static std::string_view RootOf(std::string_view locale) {
    return locale.substr(0, locale.find('-'));
}

/// Texts of the server come before those that the game came with.
static std::array<std::string, 2> Folders() {
    return {DataFilePath("Downloads/"), Files::ShippedFolder() + "/languages/"};
}

/// By the blanks around it the code puts a text together with others.
static bool DifferInBlanksOnly(const Document& one, const Document& other) {
    return one.Kind() == ValueKind::Text && Trim(one.AsText()) == Trim(other.AsText());
}

/// The texts for a language, or null. A server that is older than the game lacks some.
static Document ReadTexts(const std::string& locale) {
    Document texts;
    for (const std::string& folder : Folders()) {
        const std::string path = folder + locale + std::string(kTextsEnding);
        const std::optional<Bytes> bytes = Files::Exists(path) ? Files::Read(path) : std::nullopt;
        const std::optional<Document> more = bytes ? ReadBson(*bytes) : std::nullopt;
        if (bytes && !more) LogWarning("Texts are damaged: " + path);
        if (!more) continue;
        for (const auto& [key, text] : more->AsFields())
            if (texts[key].IsNull() || DifferInBlanksOnly(text, texts[key])) texts.Set(key, text);
    }
    return texts;
}

static void Speak(const std::string& locale, Document texts) {
    Brindlemark::Metrics::SetInGameLanguage(locale);
    I18n::SetLocale(locale, std::move(texts));
}

std::vector<std::string> LanguageManager::LocalTranslations() {
    std::vector<std::string> locales;
    for (const std::string& folder : Folders()) {
        for (const std::string& file : Files::List(folder)) {
            if (file.ends_with(kTextsEnding))
                locales.push_back(file.substr(0, file.size() - kTextsEnding.size()));
        }
    }
    return locales;
}

void LanguageManager::Initialize(bool forced) {
    const std::string& chosen = Settings::language;
    const std::string wanted = chosen.empty() ? DeviceLocale() : chosen;
    for (const std::string& locale :
         {wanted, GetSimilarLocale(wanted), std::string(DEFAULT_FALL_BACK_LANGUAGE)}) {
        if (!LoadLocale(locale, forced)) continue;
        // A stand-in is not kept: the wanted language may come with the next download.
        if (locale == wanted) Settings::language = locale;
        m_initialized = true;
        return;
    }
}

bool LanguageManager::LoadLocale(const std::string& locale, bool forced) {
    if (!forced && TranslationConfigsHaveBeenLoaded()) {
        const TranslationConfig* config = GetTranslationConfigForID(locale);
        if (!config || !config->isLive) return false;
    }
    const std::vector<std::string> locales = LocalTranslations();
    if (std::ranges::find(locales, locale) == locales.end()) return false;
    Document texts = ReadTexts(locale);
    if (texts.IsNull()) return false;
    Speak(locale, std::move(texts));
    return true;
}

void LanguageManager::SetLocale(const std::string& locale) {
    Settings::language = locale;
    Speak(locale, ReadTexts(locale));
}

std::string LanguageManager::CurrentlyUsedLocale() {
    const TranslationConfig* config = GetTranslationConfigForID(I18n::GetLocale());
    return config ? config->localeId : DEFAULT_FALL_BACK_LANGUAGE;
}

const TranslationConfig* LanguageManager::GetTranslationConfigForID(std::string_view id) {
    const TranslationConfig* found = nullptr;
    for (const TranslationConfig* config : GameConfig::m_translationConfigs) {
        if (config->localeId == id) found = config;
    }
    return found;
}

bool LanguageManager::TranslationConfigsHaveBeenLoaded() {
    return !GameConfig::m_translationConfigs.empty();
}

std::string LanguageManager::DeviceLocale() {
    const std::string locale = ReplaceAll(Engine::Platform::Info().language, "_", "-");
    const auto has = [&](std::string_view part) { return locale.find(part) != std::string::npos; };
    if (locale.starts_with("zh-Hans") || locale == "zh-CN") return DEFAULT_FALL_BACK_LANGUAGE;
    return has("hk") || has("HK") || has("Hant") ? TRADITIONAL_CHINESE_LOCALE : locale;
}

std::string LanguageManager::GetSimilarLocale(std::string_view locale) {
    for (const TranslationConfig* config : GameConfig::m_translationConfigs) {
        if (config->rootLanguage && RootOf(config->localeId) == RootOf(locale)) return config->localeId;
    }
    if (TranslationConfigsHaveBeenLoaded()) return {};
    for (const std::string& local : LocalTranslations()) {
        if (RootOf(local) == RootOf(locale)) return local;
    }
    return {};
}

}  // namespace Corbeline
