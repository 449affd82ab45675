#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

struct CosmeticKind;

/// A look that players can choose: a banner, a portrait, a title, a battlefield or a unit's skin. One that
/// they don't own is dark, a new one has a badge until it is chosen. A tap calls the state's action with the
/// id.
class UICosmeticCard final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICosmeticCard)
    static constexpr const char *ACTION_BANNER_SELECTED = "ACTION_BANNER_SELECTED",
                                *ACTION_PORTRAIT_SELECTED = "ACTION_PORTRAIT_SELECTED",
                                *ACTION_TITLE_SELECTED = "ACTION_TITLE_SELECTED",
                                *ACTION_SKIN_SELECTED = "ACTION_SKIN_SELECTED",
                                *ACTION_FIELD_DRAGGED_FROM_MENU = "ACTION_FIELD_DRAGGED_FROM_MENU";
    /// The category is one of ItemKinds. Titles have a level, and also come on a wider banner.
    void Construct(UIComponent* parent, std::string_view category, const std::string& id, bool unlocked,
                   int upgradeLevel = 0, bool isWide = false);
    void SetSelection(bool selected);
    bool IsSelected() const { return m_mark; }
    bool IsNew() const { return m_newBadge; }
    std::string_view Category() const;

    std::string m_id;

  private:
    UISpriteBase* AddPicture(int upgradeLevel, bool isUnlocked, bool isWide);
    UISpriteBase* AddSkin();

    const CosmeticKind* m_kind = nullptr;
    Handle<UIComponent> m_mark, m_newBadge;
    Handle<UIComponent> m_plate;  ///< carries both: wide banners leave room beside them
};

}  // namespace Brindlemark
