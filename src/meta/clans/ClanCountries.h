#pragma once

#include "meta/widgets/PopupFrames.h"

class UIPoolController;

namespace Brindlemark {

/// A country as players read it.
struct TranslatedLocale {
    std::string countryCode;  ///< "" for any
    std::string translation;  ///< with its flag
};

/// The countries that clans can be of.
class ClanCountries {
  public:
    /// "Any country", then all by their names in the player's language.
    static const std::vector<TranslatedLocale>& All();
    /// "International" for a code that isn't known.
    static const std::string& NameOf(std::string_view countryCode);
};

/// Lets players choose a country. The list begins at the one that is chosen now.
class ClanCountryPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(ClanCountryPopup)
    void Construct(State* screen, const std::string& current, bool withAny,
                   Delegate<void(const std::string& countryCode)> chosen);
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void Choose(const std::string& countryCode);

    Dropped<Delegate<void(const std::string&)>> m_chosen{Self()};
    Link<UIPoolController> m_pools{Self()};
};

}  // namespace Brindlemark
