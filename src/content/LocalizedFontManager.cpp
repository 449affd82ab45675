#include "content/LocalizedFontManager.h"

#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "content/ResourceManager.h"

namespace Corbeline {

using Fonts = RESOURCE_FRAMEWORK;

struct LocaleFonts {
    std::string_view locale;
    const AssetInfo &header, &body;
};
static constexpr LocaleFonts kFonts[] = {
    {LanguageManager::RUSSIAN_LOCALE, Fonts::Repo_Black_cyrillic_SDF_FontAsset,
     Fonts::OpenSans_SemiBold_cyrillic_SDF_FontAsset},
    {LanguageManager::KOREAN_LOCALE, Fonts::NotoSansKR_RegularSDF_FontAsset,
     Fonts::NotoSansKR_RegularSDF_FontAsset},
    {LanguageManager::TRADITIONAL_CHINESE_LOCALE, Fonts::AlibabaSansTC_75_SDF_Extra_FontAsset,
     Fonts::AlibabaSansTC_75_SDF_Extra_FontAsset},
};
static constexpr LocaleFonts kDefaultFonts{"", Fonts::Rocher_FontAsset, Fonts::AlphiiRg_Bold_SDF_FontAsset};

static const LocaleFonts& Current() {
    for (const LocaleFonts& fonts : kFonts) {
        if (fonts.locale == I18n::GetLocale()) return fonts;
    }
    return kDefaultFonts;
}

Engine::FontAsset* LocalizedFontManager::HeaderFont() {
    return ResourceManager::GetFont(Current().header);
}

Engine::FontAsset* LocalizedFontManager::BodyFont() {
    return ResourceManager::GetFont(Current().body);
}

Engine::FontAsset* LocalizedFontManager::MonospacedFont() {
    return ResourceManager::GetFont(Fonts::Rocher_MonospaceNumbers_FontAsset);
}

}  // namespace Corbeline
