#include "ui/widgets/Popups.h"

#include "base/Numbers.h"
#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/TextRenderer.h"
#include "framework/CameraS.h"
#include "framework/Debug.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TouchAreaS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UIButton.h"

namespace Corbeline {

using enum RelativeTo;

// --- The root

/// Those that have taken all touches; the last one has them.
static std::vector<Handle<UIRootContainer>> g_touchOwners;

void UIRootContainer::Construct(State* state, bool hideOtherLayers, bool disableOtherLayers,
                                bool markNonHideable, bool markNonDisableable, const std::string& tag) {
    UILayer::Construct(state, hideOtherLayers, disableOtherLayers, markNonHideable, markNonDisableable, tag);
    m_material = New<UIMaterial>();
    m_uiAnchor = this;
}

void UIRootContainer::CoverAll() {
    CreateUniqueCamera();
    CameraS::SetAsOverlayCamera(m_camera);
    m_nonDisableable = true;  // by what opens beneath it, for nothing else can be touched
    TakeTouches();
}

void UIRootContainer::DarkenBeneath(const Delegate<void()>& touched) {
    using enum RelativeTo;
    auto* beneath =
        Add<UICanvas>(this, {.width = 1 * ScreenWidth, .height = 1 * ScreenHeight, .stopsTouches = true});
    beneath->SetHitAction(touched);
    beneath->SetDrawHandler(UIDrawHandlers::Filled(Color{0, 0, 0, 0.7f}));
}

void UIRootContainer::TakeTouches() {
    TouchAreaS::CancelAllTouches();  // what lies beneath wouldn't hear that they lift
    std::erase(g_touchOwners, this);
    g_touchOwners.emplace_back(this);
    TouchAreaS::SetOverrideCameraFilter(m_camera);
}

void UIRootContainer::DestroyNow(bool removeFromManager) {
    if (std::erase(g_touchOwners, this)) {
        if (g_touchOwners.empty()) {
            TouchAreaS::RemoveOverrideCameraFilter();
        } else {
            TouchAreaS::SetOverrideCameraFilter(g_touchOwners.back()->m_camera);
        }
    }
    UILayer::DestroyNow(removeFromManager);
}

// --- Popups

void UIPopup::Construct(UIComponent* container, UIMaterial* material, const std::string& tag,
                        UITweenDelegate inTween, UITweenDelegate outTween) {
    UIContainer::Construct(container, material, tag);
    Place({.width = 0.9 * ScreenShortest, .height = 0.9 * ScreenHeight});
    SetDrawHandler({m_material, &UIMaterial::ContainerPopupDrawHandler});
    if (inTween) SetTweenIn(std::move(inTween));
    if (outTween) SetTweenOut(std::move(outTween));
    TweenIn();
}

/// Its height, once it stands at its end of the popup.
static float Fasten(UIComponent* end, float verticalAlign) {
    if (!end) return 0;
    end->SetVerticalAlign(verticalAlign);
    end->Update();
    return end->m_actualHeight;
}

void UIPopup::UpdateSize() {
    UIContainer::UpdateSize();
    UpdateMargins();
    const float header = Fasten(m_header, 1), footer = Fasten(m_footer, 0);
    UIComponent* content = m_content;
    if (!content) return;
    const float height = m_actualHeight - m_actualMargins.t - m_actualMargins.b - header - footer;
    content->SetHeight(height / static_cast<float>(UIManager::ScreenHeight), ScreenHeight);
    if (header + footer > 0) content->SetVerticalAlign(0.5f - (header - footer) * 0.5f / (header + footer));
}

void UIPopupScaleToContentHeight::Construct(UIComponent* container, UIMaterial* material,
                                            const std::string& tag) {
    UIContainerScaleToContentHeight::Construct(container, material, tag);
    SetWidth(0.9f, ScreenShortest);
    SetTweenIn({m_material, &UIMaterial::DefaultTweenIn});
    TweenIn();
}

void UIPopupScaleToContentHeight::Layout() {
    if (UIComponent* content = m_content) {
        if (dynamic_cast<IScrollableContainer*>(content)) {
            content->SetDrawHandler({m_material, &UIMaterial::PopupScrollableContentDrawHandler});
        } else {
            content->SetDrawHandler({m_material, &UIMaterial::PopupContentDrawHandler});
            // A footer's buttons reach up into the room below; others stand above it.
            const auto* footer = dynamic_cast<UIFooter*>(m_footer.Component());
            const bool isBare = footer && footer->m_buttonList->m_childs.empty();
            content->SetMargins(
                {0, 0, m_material->m_popupContentTopMargin,
                 isBare ? m_material->m_blockMarginBottom : m_material->m_popupContentBottomMargin});
        }
    }
    UIContainerScaleToContentHeight::Layout();
}

// --- Popups with tabs

void UIPopupTabs::Construct(UIComponent* container, UIMaterial* material, int activeTab, bool hasFooter) {
    UIPopup::Construct(container, material, EVENT_SOURCE);
    Place({.width = 1 * ParentWidth, .height = 1 * ParentHeight});
    auto* content = New<UIContainer>(this, nullptr, "ContainerScaleToParent");
    m_content = content;
    m_header = CreateHeader(activeTab);
    m_header.Component()->MoveToIndexAtParentsChildList(0);
    if (hasFooter) m_footer = New<UIFooter>(this);
    m_uiAnchor = content->m_uiAnchor;
    EventS::SubscribeToEvent(m_entity, EVENT_SOURCE, EVENT_CHANGE_TAB, {this, &UIPopupTabs::ChangeTab});
}

Element<IHeader> UIPopupTabs::CreateHeader(int activeTab) {
    return New<UIHeaderTabs>(this, activeTab);
}

Element<IHeader> UIPopupTitleTabs::CreateHeader(int activeTab) {
    return New<UIHeaderTitleTabs>(this, activeTab);
}

void UIPopupTabs::ChangeTab(const Any& object) {
    const auto refuse = [](const std::string& why) {
        Debug::LogImportantLiveError("UIPopupTabs.ChangeTab: " + why);
    };
    if (!m_header) return refuse("Header is null");
    class TabsControl* tabs = m_header->TabsControl();
    if (!tabs) return refuse("TabsControl is null");
    if (object.IsNone()) return refuse("_object is null");
    const std::string text = object.Get<std::string>();
    const std::optional<int> tab = object.Is<int>() ? object.Get<int>() : ParseInt32(text);
    if (!tab) return refuse("_object could not be converted to int: " + text + ", Exception: not a number");
    tabs->ChangeTab(*tab);
}

void UIPopupTabs::Layout() {
    UIPopup::Layout();
    class TabsControl* tabs = m_header->TabsControl();
    if (!tabs->m_firstContentCreated) tabs->ChangeTab(tabs->m_activeTabIndex);
}

// --- Loading

void UILoadingScreen::Construct(State* state, bool hideOtherUI, bool disableOtherUI, bool letTouchesThrough) {
    UIRootContainer::Construct(state, hideOtherUI, disableOtherUI);
    CreateContent();
    Update();
    if (letTouchesThrough) return;
    auto* blocker = New<UICanvas>(m_uiAnchor, true);
    blocker->Update();
    blocker->m_TAC->m_letTouchesThrough = false;
}

static FontData Mikado(float size, const char* color) {
    return {ResourceManager::GetFont(RESOURCE_CORBELINE::MikadoBoldSDF_FontAsset), size, {color}};
}

void UILoadingScreen::CreateContent() {
    CreateUniqueCamera();
    CameraS::SetAsOverlayCamera(m_camera);
    m_uiAnchor->SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    Add<UIText>(m_uiAnchor, {.align = {1, 0}}, I18n::Translate("Loading..."), Mikado(0.05f, "ffffff"),
                ScreenHeight);
}

// --- Notices

void UINoticePopup::Construct(State* state, const Notice& notice, Delegate<void()> buttonAction,
                              UIMaterial* material) {
    UIRootContainer::Construct(state, false, false);
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    m_popup = New<UIPopupScaleToContentHeight>(this, material ? material : UIConfig::DefaultMaterial());
    m_popup->m_header = New<UIHeaderTitle>(m_popup, I18n::Translate(notice.title));
    auto* content = New<UIContainerScaleToContentHeight>(m_popup, nullptr, "ContainerScaleToContentHeight");
    m_popup->m_content = content;
    for (const std::string& text : notice.texts)
        New<UIBlockText>(content, I18n::Translate(text));
    m_popup->m_footer = New<UIFooter>(m_popup, I18n::Translate(notice.button),
                                      Delegate<void()>(this, [action = std::move(buttonAction)] {
                                          Brindlemark::SoundManager::PlayUISound("/UIButtonGeneral");
                                          if (action) action();
                                      }));
    CreateUniqueCamera();
    Update();
    TweenIn();
}

void UIPopupInformativeFailure::Construct(const std::string& title, const std::string& message, State* state,
                                          Delegate<void()> retryAction) {
    UINoticePopup::Construct(state, {title, {message}, "Ok"}, std::move(retryAction),
                             UIConfig::StoneMaterial());
    CoverAll();
}

void UITextPopup::Construct(State* state, const std::string& text, const std::string& title,
                            bool scaleHeightToContent, const std::string& buttonText) {
    UIRootContainer::Construct(state);
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    const UIMaterial& look = *UIConfig::DefaultMaterial();
    auto* list = Add<UIVerticalList>(m_uiAnchor, {.width = 0.9 * ScreenShortest});

    auto* header = Add<UICanvas>(list, {.height = 0.1 * ScreenShortest, .margins = look.m_containerMargin});
    FontData titleFont = look.GetHeaderFontData();
    titleFont.font = ResourceManager::GetFont(RESOURCE_FRAMEWORK::HurmeRegularSDF_FontAsset);
    auto* caption = New<UIFittedText>(header, title, titleFont);
    caption->SetMinMaxFontSize(titleFont.size, titleFont.size);
    caption->UseDotsOnOverflow();

    auto* body =
        Add<UITextbox>(list, {.height = 0.35 * ScreenHeight, .margins = 0.025}, text, look.GetBodyFontData());
    body->UseDotsWhenWrapping(true);
    body->AdjustHeightToTextHeight(scaleHeightToContent);

    auto* footer = Add<UICanvas>(list, {.height = 0.1 * ScreenShortest, .margins = {0.05, 0}});
    auto* button = New<UIButton>(footer, 0.45f, ParentWidth);
    button->SetText(buttonText);
    button->SetDrawHandler({UIConfig::DefaultMaterial(), &UIMaterial::ButtonDrawHandler});
    button->SetHitStateActionCall(ACTION_OK);
}

void UIOldVersionMessage::Construct(State* state, const std::string& header, const std::string& msg,
                                    const std::string& buttonText) {
    UIRootContainer::Construct(state);
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    Place({.margins = {0.1, ScreenWidth}, .depth = -20});
    auto* list = Add<UIVerticalList>(m_uiAnchor, {.width = 1 * ParentWidth, .margins = 0.05});
    list->SetSpacing(0.015f, ScreenHeight);

    auto* top = Add<UICanvas>(list,
                              {.width = 1 * ParentWidth,
                               .height = 0.075 * ScreenHeight,
                               .margins = {0.02, 0.02, 0.0125, 0.0125, ScreenHeight}},
                              true);
    New<UIFittedText>(top, header, Mikado(1, "316386"))->SetFontStyle(Engine::TextStyle::Underline);
    Add<UITextbox>(list, {.width = 0.6 * ParentWidth, .height = 0.235 * ScreenHeight}, msg,
                   Mikado(0.035f, "39566D"), Align::Center, ScreenHeight);
    auto* button = New<UIButton>(list, 0.45f, ParentWidth);
    button->SetHeight(0.285f, ParentWidth);
    const FontData font = Mikado(0.045f, "ffffff");
    button->SetText(buttonText, true, &font);
    button->SetHitStateActionCall(ACTION_CONTINUE);
    Update();
}

void UIPopupFilePermission::Construct(State* state) {
    UIRootContainer::Construct(state);
    m_material = UIConfig::DefaultMaterial();
    auto* list = New<UIContainerScaleToContentHeight>(this);
    New<UIHeaderTitle>(list, I18n::Translate("Enable local backup"));
    for (const char* text :
         {"Keep your progress safe!",
          "We need yout permission to save local backups of the game progression to your device.",
          "You can change this anytime in the settings menu."})
        New<UIBlockText>(list, I18n::Translate(text));
    New<UIFooter>(list, I18n::Translate("Proceed"), ACTION_PROCEED);
    Update();
    TweenIn();
}

}  // namespace Corbeline
