#include "ui/widgets/RootContainer.h"

#include "base/Log.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TouchAreaS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"

namespace Corbeline {

using enum RelativeTo;

void UIRootContainer::Construct(State* state, bool hideOtherLayers, bool disableOtherLayers,
                                bool markNonHideable, bool markNonDisableable, const std::string& tag) {
    UILayer::Construct(state, hideOtherLayers, disableOtherLayers, markNonHideable, markNonDisableable, tag);
    m_material = New<UIMaterial>();
    m_uiAnchor = this;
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

void UIPopup::UpdateSize() {
    UIContainer::UpdateSize();
    const auto layOut = [](UIComponent* part, float align) {
        if (!part) return 0.0f;
        part->Update();
        part->SetVerticalAlign(align);
        return part->GetActualHeight();
    };
    const float header = layOut(m_header.Component(), 1), footer = layOut(m_footer.Component(), 0);
    UIComponent* content = m_content.Component();
    if (!content) return;
    const float room =
        GetActualHeight() - m_actualMargins.t - m_actualMargins.b - header - footer;
    content->SetHeight(room / static_cast<float>(UIManager::ScreenHeight), ScreenHeight);
    const float around = header + footer;
    if (around > 0) content->SetVerticalAlign(0.5f - (header - footer) * 0.5f / around);
}

void UIPopupScaleToContentHeight::Construct(UIComponent* container, UIMaterial* material,
                                            const std::string& tag) {
    UIContainerScaleToContentHeight::Construct(container, material, tag);
    SetWidth(0.9f, ScreenShortest);
    SetDrawHandler({m_material, &UIMaterial::ContainerPopupDrawHandler});
    SetTweenIn({m_material, &UIMaterial::DefaultTweenIn});
    TweenIn();
}

void UIPopupScaleToContentHeight::Layout() {
    if (UIComponent* content = m_content.Component()) {
        const UIMaterial& m = *m_material;
        if (dynamic_cast<IScrollableContainer*>(content)) {
            content->SetDrawHandler({m_material, &UIMaterial::PopupScrollableContentDrawHandler});
        } else {
            content->SetDrawHandler({m_material, &UIMaterial::PopupContentDrawHandler});
            content->SetMargins({0, 0, m.m_popupContentTopMargin, m.m_popupContentBottomMargin,
                                 UIManager::DefaultRelativeTo});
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
    CreateHeader(activeTab)->MoveToIndexAtParentsChildList(0);
    if (hasFooter) m_footer = New<UIFooter>(this);
    m_uiAnchor = content->m_uiAnchor;
    EventS::SubscribeToEvent(m_entity, EVENT_SOURCE, EVENT_CHANGE_TAB, {this, &UIPopupTabs::ChangeTab});
}

UIComponent* UIPopupTabs::CreateHeader(int activeTab) {
    auto* header = New<UIHeaderTabs>(this, activeTab);
    m_header = header;
    return header;
}

UIComponent* UIPopupTitleTabs::CreateHeader(int activeTab) {
    auto* header = New<UIHeaderTitleTabs>(this, activeTab);
    m_header = header;
    return header;
}

void UIPopupTabs::ChangeTab(EventC*, const Any& tab) {
    if (tab.Is<int>())
        Tabs()->ChangeTab(tab.Get<int>());
    else
        LogError("tabs of a popup: asked for something that is no number");
}

void UIPopupTabs::Layout() {
    UIPopup::Layout();
    if (!Tabs()->m_firstContentCreated) Tabs()->ChangeTab(Tabs()->m_activeTabIndex);
}

// --- Messages

void UIMessagePopup::Construct(State* state, const Texts& texts, Delegate<void()> action,
                               Delegate<void()> secondAction, UIMaterial* material) {
    UIRootContainer::Construct(state, false, false);
    SetDrawHandler(&UIDrawHandlers::DarkBackgroundDrawhandler);
    m_popup = New<UIPopupScaleToContentHeight>(this, material ? material : UIConfig::StoneMaterial());
    m_popup->m_header = New<UIHeaderTitle>(m_popup, texts.title);
    auto* content =
        New<UIContainerScaleToContentHeight>(m_popup, nullptr, "ContainerScaleToContentHeight");
    New<UIBlockText>(content, texts.text);
    m_popup->m_content = content;
    m_popup->m_footer = New<UIFooter>(m_popup, texts.button, std::move(action), texts.secondButton,
                                      std::move(secondAction));
    CreateUniqueCamera();
    TouchAreaS::CancelAllTouches();
    CameraS::SetAsOverlayCamera(m_camera);
    TouchAreaS::SetOverrideCameraFilter(m_camera);
    Update();
    TweenIn();
}

void UIMessagePopup::DestroyNow(bool removeFromManager) {
    TouchAreaS::RemoveOverrideCameraFilter();
    UIRootContainer::DestroyNow(removeFromManager);
}

}  // namespace Corbeline
