#include "meta/clans/ClanCountries.h"

#include <algorithm>

#include "base/Text.h"
#include "content/I18n.h"
#include "data/Clan.h"
#include "meta/clans/ClansStateUI.h"
#include "ui/widgets/InfiniteScroll.h"

namespace Brindlemark {

using enum RelativeTo;

// --- The list

namespace {

std::vector<TranslatedLocale> MakeList() {
    struct Named {
        std::string key;
        TranslatedLocale country;
    };
    std::vector<Named> named;
    for (const LocationNameAndCode& country : TeamLocations::GetCountries()) {
        const std::string key = "country_" + country.countryCode, text = I18n::Translate(key),
                          &name = text == key ? country.name : text;
        named.push_back({ClansStateUI::SortingKey(name),
                         {country.countryCode, ClansStateUI::InlineSprite(country.sprite) + " " + name}});
    }
    std::ranges::sort(named, {}, &Named::key);
    std::vector<TranslatedLocale> all{{"", I18n::Translate("country_any")}};
    for (Named& each : named)
        all.push_back(std::move(each.country));
    return all;
}

}  // namespace

const std::vector<TranslatedLocale>& ClanCountries::All() {
    static std::string locale;
    static std::vector<TranslatedLocale> all;
    if (all.empty() || locale != I18n::GetLocale()) {
        locale = I18n::GetLocale();
        all = MakeList();
    }
    return all;
}

const std::string& ClanCountries::NameOf(std::string_view countryCode) {
    const auto find = [](std::string_view code) {
        return std::ranges::find(All(), code, &TranslatedLocale::countryCode);
    };
    const auto country = find(countryCode);
    return (country == All().end() ? find("XX") : country)->translation;
}

// --- The popup

namespace {

/// One row of the popup.
struct CountryChoice final : Object {
    CountryChoice(const TranslatedLocale& of, bool isCurrent, Delegate<void()> choice)
        : country(of), isChosen(isCurrent), choose(std::move(choice)) {}

    const TranslatedLocale country;
    const bool isChosen;
    Delegate<void()> choose;
};

class CountryRow final : public IPoolableUI {
  public:
    TYPE_NAME(CountryRow)
    void Create(const Any& data) override {
        SetTouchable();
        Place({.width = 0.96 * ParentWidth,
               .height = 0.068 * ScreenShortest,
               .margins = {0.4, 0.18, OwnHeight},
               .depth = -3});
        auto* text =
            Add<Corbeline::UICTextFitted>(this, {.depth = -2}, "", ClansStateUI::ClanStateBaseText());
        text->SetTextAlign(Align::Left);
        m_text = text;
        UpdateContent(data);
    }
    void UpdateContent(const Any& data) override {
        m_choice = data.As<CountryChoice>();
        m_text->SetText(m_choice->country.translation);
        SetDrawHandler(DrawPlate(m_choice->isChosen ? ClanPlate::RatingBox : ClanPlate::CountryListEntry));
        SetHitAction(m_choice->choose);
        Update();
    }
    Any GetDataObject() const override { return m_choice; }
    void Release() override { m_choice = nullptr; }

  private:
    Link<CountryChoice> m_choice{Self()};
    Handle<UITextBase> m_text;
};

class CountryProvider final : public IDataProvider {
  public:
    TYPE_NAME(CountryProvider)
    using Choose = Delegate<void(const std::string&)>;
    CountryProvider(std::string current, int first, Choose choose)
        : m_current(std::move(current)), m_first(first), m_choose(std::move(choose)) {}
    Any GetData(int index) override {
        const std::vector<TranslatedLocale>& all = ClanCountries::All();
        if (index < 0 || index + m_first >= static_cast<int>(all.size())) return {};
        const TranslatedLocale& country = all[static_cast<size_t>(index + m_first)];
        const auto choose = [chosen = m_choose, code = country.countryCode] { chosen(code); };
        return New<CountryChoice>(country, country.countryCode == m_current,
                                  Delegate<void()>(m_choose.Target(), choose));
    }

  private:
    const std::string m_current;
    const int m_first;
    Choose m_choose;
};

}  // namespace

void ClanCountryPopup::Construct(State* screen, const std::string& current, bool withAny,
                                 Delegate<void(const std::string&)> chosen) {
    UIFramedPopup::Construct(screen, PopupSize::PURCHASE,
                             I18n::Translate("clan_choose_country_popup_header"));
    m_chosen = std::move(chosen);
    const int first = withAny ? 0 : 1;
    m_pools = New<UIPoolController>();
    m_pools->AddPoolDefinition<CountryRow>(
        {nullptr, [](const Any& data) { return data.As<CountryChoice>() != nullptr; }});
    auto* list = New<UIInfiniteScrollableCanvas>(
        m_content, m_pools,
        New<CountryProvider>(current, first, CountryProvider::Choose(this, &ClanCountryPopup::Choose)));
    const std::vector<TranslatedLocale>& all = ClanCountries::All();
    const auto place = std::ranges::find(all, current, &TranslatedLocale::countryCode);
    const int index = place == all.end() ? 0 : static_cast<int>(place - all.begin()) - first;
    list->SetStartIndex(index, 1, 0.068f * static_cast<float>(UIManager::ScreenShortestSize()),
                        static_cast<int>(all.size()) - first);
    list->SetVerticalSpacing(0.006f, ScreenShortest);
    Open();
}

void ClanCountryPopup::Choose(const std::string& countryCode) {
    const Delegate<void(const std::string&)> chosen = std::exchange(m_chosen, nullptr);
    if (!chosen) return;
    Close();
    chosen(countryCode);
}

void ClanCountryPopup::DestroyNow(bool removeFromManager) {
    UIFramedPopup::DestroyNow(removeFromManager);
    if (m_pools) m_pools->Destroy();
}

}  // namespace Brindlemark
