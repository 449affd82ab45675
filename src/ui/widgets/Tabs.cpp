#include "ui/widgets/Tabs.h"

#include "common/State.h"
#include "ui/materials/UIConfig.h"

namespace Corbeline {

using enum RelativeTo;

// --- Tabs

void UICTabVertical::Construct(UIComponent* parent, bool active) {
    UICButton::Construct(parent);
    m_active = active;
    m_touchTweeningComponent = m_contentList;  // the tab itself stands still
}

void UICTabVertical::InitDrawHandlers(UIDrawDelegate dHandlerOn, UIDrawDelegate dHandlerOff) {
    m_on.look = std::move(dHandlerOn);
    m_off.look = std::move(dHandlerOff);
    if (Side().look) SetDrawHandler(Side().look);
}

void UICTabVertical::InitIcon(const std::string& frameOn, const std::string& frameOff) {
    m_on.icon = frameOn;
    m_off.icon = frameOff;
    if (!frameOn.empty() && !frameOff.empty()) SetTabIcon(Side().icon);
}

void UICTabVertical::InitText(const std::string& textOn, const std::string& textOff,
                              const FontData& activeFontData, const FontData& inactiveFontData) {
    m_on.text = textOn;
    m_off.text = textOff;
    m_on.font = activeFontData;
    m_off.font = inactiveFontData;
    SetTabText(Side().text, Side().font);
}

void UICTabVertical::SetActivity(bool active) {
    m_active = active;
    if (!m_on.icon.empty() && !m_off.icon.empty()) SetTabIcon(Side().icon);
    if (!m_on.text.empty() || !m_off.text.empty()) SetTabText(Side().text, Side().font);
    if (Side().look) SetDrawHandler(Side().look);
    if (m_disabledTab && m_icon) m_icon->SetSharedMaterial(m_iconDisableMaterial);
}

void UICTabVertical::DisableTab(const FontColors& colors, Engine::Material* iconDisabledMaterial) {
    SetTouchableOff();
    RemoveTouchAreas();
    m_disabledTab = true;
    m_iconDisableMaterial = iconDisabledMaterial;
    if (iconDisabledMaterial && m_icon) m_icon->SetSharedMaterial(iconDisabledMaterial);
    SetTabText(Side().text, {Side().font.font, Side().font.size, colors});
}

void UICTabVertical::EnableTab() {
    SetTouchable();
    CreateTouchAreas();
    m_disabledTab = false;
    m_iconDisableMaterial = nullptr;
    SetActivity(m_active);
    if (m_icon) m_icon->SetSharedMaterial(nullptr);
}

void UICTabVertical::AddTouchBlocker(Delegate<void()> touched) {
    if (m_touchBlocker) return;
    m_touchBlocker = Add<UICanvas>(this, {.depth = -20}, true, "Closed tab");
    m_touchBlocker->SetHitAction(std::move(touched));
}

void UICTabVertical::RemoveTouchBlocker() {
    if (m_touchBlocker) m_touchBlocker->Destroy();
    m_touchBlocker = nullptr;
}

void UICTabHorizontal::Construct(UIComponent* parent, bool active) {
    UICTabVertical::Construct(parent, active);
    m_tabContentList = New<UIFixedWidthHList>(this);
    m_tabContentList->SetSpacing(0.2f, ParentHeight);
    m_touchTweeningComponent = m_tabContentList;
}

void UICTabHorizontal::SetTabIcon(const std::string& iconFrame) {
    if (m_icon) m_icon->Destroy();
    m_icon = Add<UICSpriteFitted>(m_tabContentList,
                                  {.width = 1.5 * ParentHeight,
                                   .height = 2 * ParentHeight,
                                   .align = {.y = 0},
                                   .offset = {m_active ? -0.2 : 0, 0, ParentHeight}},
                                  SpriteS::GetFrame(iconFrame));
}

void UICTabHorizontal::SetTabText(const std::string& text, const FontData& fontData) {
    if (m_text) m_text->Destroy();
    m_text = nullptr;
    if (text.empty()) return;
    m_text = Add<UICTextFitted>(m_tabContentList,
                                {.width = 2 * Siblings, .offset = {m_active ? -0.2 : 0, 0, ParentHeight}},
                                text, fontData);
    m_text->SetTextAlign(Align::Left);
    m_text->AdjustWidthToTextWidth(true);
}

void UICShopTabHorizontal::SetTabIcon(const std::string& iconFrame) {
    if (m_icon) m_icon->Destroy();
    m_icon = Add<UICSpriteFitted>(m_tabContentList, {.width = 0.36 * ParentWidth, .height = 1 * ParentHeight},
                                  SpriteS::GetFrame(iconFrame));
}

void UICShopTabHorizontal::SetTabText(const std::string& text, const FontData& fontData) {
    if (m_text) m_text->Destroy();
    m_text = nullptr;
    if (!text.empty())
        m_text = Add<UICTextFitted>(m_tabContentList, {.width = 0.52 * ParentWidth}, text, fontData);
}

// --- Rows of them

TabsControl::TabsControl(UIMaterial* material, UIHorizontalList* tabs, UIComponent* contentContainer,
                         int activeTab)
    : m_material(material), m_contentContainer(contentContainer), m_tabs(tabs), m_activeTabIndex(activeTab) {}

int TabsControl::Count() const {
    return static_cast<int>(m_tabs->m_childs.size());
}

UICTabHorizontal* TabsControl::Tab(int index) const {
    const bool exists = index >= 0 && index < Count();
    return exists ? dynamic_cast<UICTabHorizontal*>(m_tabs->m_childs[static_cast<size_t>(index)].Get())
                  : nullptr;
}

UICTabHorizontal* TabsControl::AddTab(const std::string& stateAction, const std::string& selectedLabel,
                                      const std::string& unselectedLabel, const std::string& iconFrameOn,
                                      const std::string& iconFrameOff) {
    const auto callState = [this, stateAction](UIComponent* contentContainer) {
        if (State* state = m_tabs->GetState()) state->CallAction(stateAction, contentContainer);
    };
    UICTabHorizontal* tab =
        AddTab({this, callState}, selectedLabel, unselectedLabel, iconFrameOn, iconFrameOff);
    tab->SetHitStateActionCall(stateAction, m_contentContainer);
    tab->m_automaticHitStateActionCall = false;
    return tab;
}

UICTabHorizontal* TabsControl::AddTab(CreateContent createContentAction, const std::string& selectedLabel,
                                      const std::string& unselectedLabel, const std::string& iconFrameOn,
                                      const std::string& iconFrameOff) {
    const int index = Count();
    const UIMaterial& m = *m_material;
    const bool keepsLabel = !unselectedLabel.empty() && !iconFrameOff.empty();
    UICTabHorizontal* tab = keepsLabel ? New<UICShopTabHorizontal>(m_tabs, index == m_activeTabIndex)
                                       : New<UICTabHorizontal>(m_tabs, index == m_activeTabIndex);
    tab->Place({.margins = {m.m_tabsHeaderTabMargins, UIManager::DefaultRelativeTo}, .align = {.y = 0}});
    tab->InitDrawHandlers({m_material, &UIMaterial::SubTabButtonActiveDrawHandler},
                          {m_material, &UIMaterial::SubTabButtonDrawHandler});
    tab->InitIcon(iconFrameOn, iconFrameOff);
    const float size = m.m_tabsHeaderFontSize;
    tab->InitText(selectedLabel, unselectedLabel,
                  m.GetHeaderFontData({.size = size, .colors = m.m_tabsHeaderActiveFontColors}),
                  m.GetHeaderFontData({.size = size, .colors = m.m_tabsHeaderInactiveFontColors}));
    tab->SetHitAction({this, [this, index, createContentAction] { Press(index, createContentAction); }});
    UpdateTabSizes();
    return tab;
}

void TabsControl::Press(int index, const CreateContent& createContent) {
    if (index == m_activeTabIndex && m_firstContentCreated) return;
    UpdateTabs(index);
    createContent(m_contentContainer);
    m_firstContentCreated = true;
}

void TabsControl::UpdateTabs(int tabIndex) {
    if (tabIndex >= Count()) return;
    if (UICTabHorizontal* before = Tab(m_activeTabIndex)) before->SetActivity(false);
    m_activeTabIndex = tabIndex;
    if (UICTabHorizontal* now = Tab(tabIndex)) now->SetActivity(true);
    UpdateTabSizes();
    m_tabs->Update();
}

void TabsControl::UpdateTabSizes() {
    const int count = Count();
    const float more = m_activeTabSizeDifferenceMultiplier;
    for (int i = 0; i < count; ++i) {
        UIComponent* tab = m_tabs->m_childs[static_cast<size_t>(i)];
        const bool isActive = i == m_activeTabIndex;
        const float share = static_cast<size_t>(i) < m_tabWidths.size() ? m_tabWidths[static_cast<size_t>(i)]
                                                                        : 1 / static_cast<float>(count);
        const float width =
            isActive ? share + more : share - more / static_cast<float>(std::max(count - 1, 1));
        tab->SetWidth(width, ParentWidth);
        tab->SetHeight(isActive ? 1 : m_material->m_tabsInactiveTabHeightMultiplier, ParentHeight);
        tab->SetDepthOffset(m_tabs->m_depthOffset - (isActive ? 2.0f : 0.0f));
        if (more > 0) continue;
        // The active one has no room to the left to move into.
        for (const Ref<UIComponent>& shown : Tab(i)->m_touchTweeningComponent->m_childs)
            shown->Place({.offset = {0, 0, ParentHeight}});
    }
}

void TabsControl::ChangeTab(int tabIndex) {
    UICTabHorizontal* tab = Tab(tabIndex);
    if (!tab || (tabIndex == m_activeTabIndex && m_firstContentCreated)) return;
    if (tab->d_hitAction) return tab->d_hitAction();
    if (State* state = m_tabs->GetState()) state->CallAction(tab->m_hitStateActionCall, tab->m_objectData);
}

void TabsControl::DisableTab(int tabIndex, Engine::Material* iconDisabledMaterial) {
    UICTabHorizontal* tab = Tab(tabIndex);
    if (!tab) return;
    tab->DisableTab(m_material->m_disabledFontColors, iconDisabledMaterial);
    tab->SetDrawHandler({m_material, &UIMaterial::SubTabButtonDisabledDrawHandler});
    tab->AddTouchBlocker();
    tab->Update();
}

void TabsControl::EnableTab(int tabIndex) {
    UICTabHorizontal* tab = Tab(tabIndex);
    if (!tab) return;
    tab->EnableTab();
    tab->RemoveTouchBlocker();
    tab->Update();
}

// --- Headers with tabs

void UIHeaderTabs::Construct(UIComponent* popup, int activeTab, UIMaterial* material) {
    UIBlockScaleToContentHeight::Construct(popup, material, "PopupHeaderTabs");
    SetMargins({0, ScreenShortest});
    BuildTabs(this, popup, activeTab, {});
}

void UIHeaderTabs::BuildTabs(UIComponent* parent, UIComponent* popup, int activeTab,
                             const UIMargins& margins) {
    const UIMaterial& m = *m_material;
    m_tabs = Add<UIHorizontalList>(
        parent, {.height = m.m_tabsHeaderHeight * UIManager::DefaultRelativeTo, .margins = margins}, "Tabs");
    const auto* holder = dynamic_cast<IPopup*>(popup);
    UIComponent* content = holder && holder->m_content ? holder->m_content.Component() : popup;
    m_tabsControl = New<class TabsControl>(MaterialOf(popup), m_tabs, content, activeTab);
    m_divider = Add<UICanvas>(parent, {.height = m.m_tabsHeaderDividerHeight * UIManager::DefaultRelativeTo});
    m_divider->SetDrawHandler({m_material, &UIMaterial::SubTabsDividerDrawHandler});
}

void UIHeaderTitleTabs::Construct(UIComponent* popup, int activeTab, bool hasCloseButton,
                                  Delegate<void()> closeButtonAction) {
    UIBlockScaleToContentHeight::Construct(popup, nullptr, "PopupHeader");
    const UIMaterial& m = *m_material;
    const float side = m.m_blockMarginLeft / 3;
    SetDrawHandler({m_material, &UIMaterial::HeaderDrawHandler});
    SetMargins({0, 0, side, 0});
    auto* list = Add<UIVerticalList>(this, {.width = 1 * ParentWidth, .align = {.y = 0}});
    const float right =
        hasCloseButton ? m.m_blockMarginRight + m.m_popupCloseButtonSize : m.m_blockMarginRight / 3;
    BuildTabs(list, popup, activeTab, {side, right, 0, 0});
    if (!hasCloseButton) return;
    auto* corner = Add<UIComponent>(this,
                                    {.height = m.m_popupHeaderHeight * UIManager::DefaultRelativeTo,
                                     .margins = m.m_blockMarginTop,
                                     .align = {1, 1},
                                     .ignoreParentMargins = true},
                                    false, "ExitButtonParent");
    corner->SetRogue();
    m_exitButton = Add<UICButton>(corner, {.width = m.m_popupCloseButtonSize * UIManager::DefaultRelativeTo,
                                           .height = m.m_popupCloseButtonSize * UIManager::DefaultRelativeTo,
                                           .align = {1, 1},
                                           .touchArea = 2});
    if (closeButtonAction) m_exitButton->SetHitAction(std::move(closeButtonAction));
    m_exitButton->SetDrawHandler({m_material, &UIMaterial::PopupCloseButtonDrawHandler});
}

}  // namespace Corbeline
