#pragma once

#include "meta/widgets/TextField.h"

namespace Brindlemark {

class BmState;

/// The name of a part of a form, above it. The rest of the part is the answer.
UICanvas* AddLabelled(UIComponent* parent, const UIPlace& place, const std::string& label,
                      const FontData& style);

/// Tabs on the upper edge of what they belong to.
class ClanSubTabs final : public UIFixedWidthHList {
  public:
    TYPE_NAME(ClanSubTabs)
    void Construct(UIComponent* parent, const std::vector<std::string>& labels, int active,
                   Delegate<void(int tab)> chosen);

  private:
    void Choose(int tab);

    int m_active = 0;
    Dropped<Delegate<void(int)>> m_chosen{Self()};
};

/// In the clans' colours.
class ClanTextField final : public TextField {
  public:
    TYPE_NAME(ClanTextField)
    void Construct(UIComponent* parent, Style style, const std::string& text = {});
};

/// One of several values, between two arrows that go round.
class UIToggleSelection final : public UICanvas {
  public:
    TYPE_NAME(UIToggleSelection)
    void Construct(UIComponent* parent, std::vector<std::string> options, int index = 0,
                   Delegate<void()> changed = {});
    int Index() const { return m_index; }

  private:
    void Turn(int by);

    std::vector<std::string> m_options;
    int m_index = 0;
    Dropped<Delegate<void()>> m_changed{Self()};
    Handle<UITextBase> m_value;
};

/// The country of a clan, or the one to search in. A tap lets players choose another.
class ClanCountryField final : public UICanvas {
  public:
    TYPE_NAME(ClanCountryField)
    /// With `mayBeAny`, "" stands for all countries.
    void Construct(UIComponent* parent, BmState* screen, const std::string& code, bool mayBeAny = false,
                   Delegate<void()> changed = {});
    const std::string& Code() const { return m_code; }

  private:
    void Choose();

    Link<BmState> m_screen{Self()};
    std::string m_code;
    bool m_mayBeAny = false;
    Dropped<Delegate<void()>> m_changed{Self()};
    Handle<UITextBase> m_name;
};

/// A clan's banner. A tap lets players choose another.
class ClanBannerField final : public UICanvas {
  public:
    TYPE_NAME(ClanBannerField)
    void Construct(UIComponent* parent, BmState* screen, const std::string& bannerId);
    const std::string& BannerId() const { return m_bannerId; }

  private:
    void Choose();

    Link<BmState> m_screen{Self()};
    std::string m_bannerId;
    Handle<Corbeline::UICBundledFittedTexture> m_picture;
};

}  // namespace Brindlemark
