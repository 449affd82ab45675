#pragma once

#include "common/BmState.h"
#include "meta/widgets/PopupFrames.h"

class HttpC;

namespace Brindlemark {

class ClanBannerField;
class ClanCountryField;
class ClanTextField;
class UIToggleSelection;

namespace Data {
class TeamDataObject;
}

/// What a clan says of itself, in fields that players fill in.
class ClanForm final : public UICanvas {
  public:
    TYPE_NAME(ClanForm)
    struct Style {
        std::string nameLabel, tagLabel;
        bool isFounded = false;  ///< shows its name above all, and has a description
    };
    void Construct(UIComponent* parent, BmState* screen, const Data::TeamDataObject& clan,
                   const Style& style);

    /// Below the fields, for whoever has filled them in.
    Corbeline::UICButton* AddButton(const std::string& label, Delegate<void()> action,
                                    ButtonColorScheme scheme = ButtonColorScheme::Orange);
    /// The clan as it is filled in now.
    Ref<Data::TeamDataObject> Clan() const;

    Handle<ClanTextField> m_name, m_tag, m_description;

  private:
    Handle<ClanBannerField> m_banner;
    Handle<ClanCountryField> m_country;
    Handle<UIToggleSelection> m_joinType, m_requirement;
};

/// The tab in which players found a clan.
class CreateClanState final : public BmState {
  public:
    TYPE_NAME(CreateClanState)
    void Construct(const IBmState& shared, UIComponent* content);
    void Enter() override;
    void Exit() override;

  private:
    void Found();

    Link<UIComponent> m_content{Self()};
    Handle<ClanForm> m_form;
};

/// Changes the player's clan. A new name or tag has its price.
class ClanSettingsPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(ClanSettingsPopup)
    void Construct(BmState* screen);

  private:
    int Price() const;
    void ShowPrice();
    void Save();
    void Saved(HttpC* answer);

    /// The clan that the fields were filled from. Another leader may change it meanwhile.
    Link<Data::TeamDataObject> m_before{Self()};
    Handle<ClanForm> m_form;
    Handle<Corbeline::UICButton> m_button;
};

}  // namespace Brindlemark
