#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Brindlemark::Data {
class TranslationConfig;
}

namespace Corbeline {

/// Chooses the language of the game. Each has a file of texts such as "en-US.i18n". The game comes with some,
/// and the server's lie over them.
class LanguageManager {
  public:
    static constexpr const char* DEFAULT_FALL_BACK_LANGUAGE = "en-US";
    static constexpr const char* RUSSIAN_LOCALE = "ru-RU";
    static constexpr const char* KOREAN_LOCALE = "ko-KR";
    static constexpr const char* TRADITIONAL_CHINESE_LOCALE = "zh-TW";

    /// Speaks the language that the player chose, else that of the device, else a similar one, else English.
    /// Unless it is forced, it takes none of which the server has told that it isn't ready for players.
    static void Initialize(bool forced);
    /// True once there are texts; cleared to have them loaded anew.
    static inline bool m_initialized = false;

    /// The player's choice, which is kept.
    static void SetLocale(const std::string& locale);

    /// The current language as the server knows it, or English.
    static std::string CurrentlyUsedLocale();
    /// None for a language that the server doesn't know.
    static const Brindlemark::Data::TranslationConfig* GetTranslationConfigForID(std::string_view id);
    static bool TranslationConfigsHaveBeenLoaded();

    /// Of the device. Those who read simplified Chinese get English.
    static std::string DeviceLocale();
    /// The same language as it is spoken elsewhere; "" when there is none.
    static std::string GetSimilarLocale(std::string_view locale);

  private:
    static std::vector<std::string> LocalTranslations();
    static bool LoadLocale(const std::string& locale, bool forced);
};

}  // namespace Corbeline
