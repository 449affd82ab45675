#pragma once

#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class BmState;

/// Where a popup stands, and how large it is.
enum class PopupSize {
    HALF_SCREEN,           ///< on the right, in the form of cards; the field on the left can be used
    HALF_SCREEN_SCALED,    ///< all of the right half
    ALERT_BOX_RIGHT_SIDE,  ///< a question or a short message
    ALERT_BOX_CENTER,
    BESIDE_FIELD,   ///< a question on the right, while the field on the left can be used
    FTUE_TUTORIAL,  ///< a lesson
    REQUEST_REVIEW,
    CHINA_HALF_SCREEN,  ///< half a screen in the middle
    PURCHASE,
    PURCHASE_WIDE,  ///< the same for what needs a large picture, such as something new
    PAPER,          ///< a sheet to read
    NOTICE,         ///< as high as its content, which stands one below the other
    CORNER,         ///< the same, small, below the resource bar
};

enum class BackgroundDarkenerState {
    MENU_SIDE_GRADIENT,                ///< towards the tabs
    MENU_SCREEN_HALF_GRADIENT,         ///< the right half
    MENU_SCREEN_HALF_GRADIENT_STRONG,  ///< the same behind a popup
    NONE,
};

/// Darkens a part of the screen, behind what stands on its parent.
class UIMainMenuBGDarkener final : public UICanvas {
  public:
    TYPE_NAME(UIMainMenuBGDarkener)
    void Construct(UIComponent* parent, BackgroundDarkenerState state = BackgroundDarkenerState::NONE);
    void SetDark(BackgroundDarkenerState state);

  private:
    void DrawShade(UIComponent* c);
    BackgroundDarkenerState m_currentState = BackgroundDarkenerState::NONE;
};

/// Stars to choose some of. The first ones up to the one that was touched are filled.
class UIStars final : public UIHorizontalList {
  public:
    TYPE_NAME(UIStars)
    void Construct(UIComponent* parent, Delegate<void(int)> chosen);
    void Choose(int count);

  private:
    Dropped<Delegate<void(int)>> m_chosen{Self()};
};

/// The base of the game's popups: a frame with a title, in front of what is open.
///
///     void GoToShopPopup::Construct(State* state, const std::string& resource) {
///         UIFramedPopup::Construct(state, PopupSize::ALERT_BOX_CENTER, I18n::Translate("go_to_shop"));
///         AddText(I18n::Translate("go_to_shop_description"));
///         AddButton(I18n::Translate("go_to_shop_button"), {this, &GoToShopPopup::GoToShop});
///         Open();
///     }
///
/// Its close button, a touch beside it and the back key all call Close().
class UIFramedPopup : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIFramedPopup)
    /// Of wood, unless another material is given.
    void Construct(State* state, PopupSize size, const std::string& title, UIMaterial* material = nullptr);

    /// Popups are no states of their own. While the player has one open, nothing else opens by itself.
    static bool IsAnyOpen();

    /// Lays it out and lets it pop up, with a sound: "" if what opened it was heard already.
    void Open(std::string_view sound = "/UIButtonGeneral");
    /// Takes away what was added. What is added then is another page, for which Open() is called again.
    void BeginPage(const std::string& title);
    /// As players do. Whoever holds the popup is told, and it goes.
    void Close();
    /// For the state that the popup belongs to, which may end with it.
    void SetCloseAction(Delegate<void()> action) { m_closeAction = std::move(action); }
    /// Asked before the player can close it. Whoever says no tells why.
    void SetMayClose(Delegate<bool()> mayClose) { m_mayClose = std::move(mayClose); }
    /// From now on only its owner closes it, by Destroy().
    void StayOpen();
    /// Lets the popup shrink away. One that does so already isn't held up.
    void Destroy() override;

    /// At the lower edge; several share it.
    Corbeline::UICButton* AddButton(const std::string& label, Delegate<void()> action,
                                    ButtonColorScheme scheme = ButtonColorScheme::Green);
    // What follows stands one below the other and shares the room above the buttons: by default a picture
    // takes 3 parts of it, a text 2 and stars 1. {.height = 4 * Siblings} gives another share.
    Corbeline::UICTextbox* AddText(const std::string& text, const UIPlace& place = {});
    /// From the bundles or from an atlas, by its name.
    UISpriteBase* AddPicture(const std::string& name, const UIPlace& place = {});
    /// Five, of which the player chooses some: 1 to 5.
    UIStars* AddStars(Delegate<void(int)> chosen, const UIPlace& place = {});
    /// For what else stands there. Popups that grow with their content have it on m_content instead.
    UIComponent* AboveButtons();
    /// For more than fits: what is made on the answer stands one below the other.
    Corbeline::UIContainerScrollableVertical* AddScroller();

    /// The frame itself, for sizes of one's own.
    Handle<UIComponent> m_popup;
    /// What stands in the frame is made on it.
    Handle<UIComponent> m_content;
    Handle<Corbeline::UIHeaderTitle> m_header;
    Handle<UIComponent> m_footer;

    void Step() override;

  protected:
    /// What it was opened from: has the player's data, and waits for the server with Awaited(m_screen, ...).
    /// None for popups of other states, as when the game starts.
    Link<BmState> m_screen{Self()};
    /// What AddScroller() made.
    Handle<UIScrollableCanvas> m_scroller;

  private:
    UIComponent* CreateArea();
    void FitButtons();
    UIPlace PlaceOfPopup(const UIComponent& area) const;
    bool GrowsWithContent() const { return m_size == PopupSize::NOTICE || m_size == PopupSize::CORNER; }
    template <class Popup, class Content>
    void Fill(UIComponent* area, const std::string& title);
    void DrawPaper(UIComponent* c);

    PopupSize m_size = PopupSize::NOTICE;
    Dropped<Delegate<void()>> m_closeAction{Self()};
    Dropped<Delegate<bool()>> m_mayClose{Self()};
    Handle<UIComponent> m_buttons, m_aboveButtons;
    bool m_isClosing = false;
};

/// How likely the rarities of a list are, in percent, beside a picture if there is one. They have a title of
/// their own unless another one is given.
struct RarityChances {
    double common = 0, rare = 0, mythic = 0;
};
UICanvas* AddChances(UIComponent* list, const std::string& picture, const RarityChances& chances,
                     const std::string& title = {});

}  // namespace Brindlemark
