#include "ui/widgets/Navigation.h"

#include "common/State.h"
#include "engine/Material.h"
#include "engine/Texture.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "ui/draw/GGData.h"
#include "ui/materials/UIMaterial.h"

namespace Corbeline {

using enum RelativeTo;

namespace {

UICTabVertical* TabOf(const UIComponent* tabs, int index) {
    const bool exists = index >= 0 && index < static_cast<int>(tabs->m_childs.size());
    return exists ? dynamic_cast<UICTabVertical*>(tabs->m_childs[static_cast<size_t>(index)].Get()) : nullptr;
}

struct TabTexts {
    const std::string &selectedLabel, &unselectedLabel, &iconFrameOn, &iconFrameOff;
};

UICTabVertical* CreateTab(UIComponent* tabs, UIMaterial* material, const cpBB& margins, bool isActive,
                          const TabTexts& texts) {
    auto* tab = Add<UICTabVertical>(tabs, {.margins = {margins, UIManager::DefaultRelativeTo}}, isActive);
    tab->InitIcon(texts.iconFrameOn, texts.iconFrameOff);
    tab->InitText(texts.selectedLabel, texts.unselectedLabel,
                  material->GetSubHeaderFontData({.colors = material->m_tabsMainActiveFontColors}),
                  material->GetSubHeaderFontData({.colors = material->m_tabsMainInactiveFontColors}));
    return tab;
}

void Select(UIComponent* tabs, int& active, int index) {
    if (UICTabVertical* before = TabOf(tabs, active)) before->SetActivity(false);
    active = index;
    if (UICTabVertical* now = TabOf(tabs, index)) now->SetActivity(true);
}

}  // namespace

// --- At the right edge

void UINavigationTabsMainRight::Construct(UIComponent* container, UIMaterial* material, int activeTab,
                                          float heightRelativeTo) {
    UIContainer::Construct(container, material, "NavigationTabsMainRight");
    m_activeTabIndex = activeTab;
    m_tabsHeightRelativeTo = heightRelativeTo;
    const float width = UIMaterial::TabsMainSideWidth();
    m_tabs = Add<UIVerticalList>(
        this, {.width = width * UIManager::DefaultRelativeTo, .align = {1, 0.5f}, .depth = -50}, "Tabs");
    cpBB margins = m_material->m_tabsMainSideContentMargins;
    margins.r += width;
    m_contentContainer =
        Add<UIContainer>(this, {.margins = {margins, UIManager::DefaultRelativeTo}, .align = {.x = 1}},
                         nullptr, "ContainerScaleToParent");
    m_uiAnchor = m_contentContainer;

    m_everLastingEventListenerEntity = EntityManager::AddEntity();
    EventS::SubscribeToEvent(m_everLastingEventListenerEntity, EVENT_SOURCE, EVENT_CHANGE_TAB,
                             {this, &UINavigationTabsMainRight::OnChangeTab});
}

void UINavigationTabsMainRight::DestroyNow(bool removeFromManager) {
    EntityManager::RemoveEntity(m_everLastingEventListenerEntity);
    UIContainer::DestroyNow(removeFromManager);
}

UICTabVertical* UINavigationTabsMainRight::Tab(int index) const {
    return TabOf(m_tabs, index);
}

UICTabVertical* UINavigationTabsMainRight::AddTab(Delegate<void()> pressedAction,
                                                  const std::string& selectedLabel,
                                                  const std::string& unselectedLabel,
                                                  const std::string& iconFrameOn,
                                                  const std::string& iconFrameOff) {
    const int index = static_cast<int>(m_tabs->m_childs.size());
    UICTabVertical* tab =
        CreateTab(m_tabs, m_material, m_material->m_tabsMainSideMargins, index == m_activeTabIndex,
                  {selectedLabel, unselectedLabel, iconFrameOn, iconFrameOff});
    const UIDrawDelegate look{m_material, &UIMaterial::MainTabButtonActiveDrawHandler};
    tab->InitDrawHandlers(look, look);
    tab->SetHitAction(std::move(pressedAction));
    if (UIManager::HasNotch())
        tab->m_contentList->Place({.margins = {0.05, 0.4, 0.05, 0.05, ParentWidth}, .align = {.x = 0}});
    UpdateTabSizes();
    return tab;
}

void UINavigationTabsMainRight::UpdateTabSizes() {
    const int count = static_cast<int>(m_tabs->m_childs.size());
    constexpr float kMore = 0.04f;  // of the height, for the active tab
    for (int i = 0; i < count; ++i) {
        UIComponent* tab = m_tabs->m_childs[static_cast<size_t>(i)];
        const bool isActive = i == m_activeTabIndex;
        const float share = m_tabsHeightRelativeTo / static_cast<float>(count);
        tab->SetHeight(isActive ? share + kMore : share - kMore / static_cast<float>(std::max(count - 1, 1)),
                       ParentHeight);
        tab->SetDepthOffset(m_depthOffset - (isActive ? 2.0f : 0.0f));
    }
}

void UINavigationTabsMainRight::UpdateTabs(int tabIndex) {
    Select(m_tabs, m_activeTabIndex, tabIndex);
    UpdateTabSizes();
    m_tabs->Update();
}

void UINavigationTabsMainRight::OnChangeTab(const Any& data) {
    if (auto* wanted = data.As<ChangeTabEventData>()) ChangeTab(wanted);
}

void UINavigationTabsMainRight::ChangeTab(ChangeTabEventData* data) {
    if (const UICTabVertical* tab = Tab(data->mainTab); tab && !tab->m_touchable) return;  // it is disabled
    if (m_firstContentCreated && data->mainTab == m_activeTabIndex && !data->forceChange)
        return EventS::SendEventImmidiately(EVENT_SOURCE, EVENT_CHANGE_SUB_TAB, data);
    UpdateTabs(data->mainTab);
    m_firstContentCreated = true;
    data->container = m_contentContainer;
    EventS::SendEventImmidiately(EVENT_SOURCE_MAIN_MENU, EVENT_MAIN_MENU_CHANGE_TAB, data);
}

void UINavigationTabsMainRight::Layout() {
    UIContainer::Layout();
    if (!m_firstContentCreated) ChangeTab(New<ChangeTabEventData>(m_activeTabIndex));
}

void UINavigationTabsMainRight::TabPressedHitStateAction(int tabIndex, const std::string& stateActionCall) {
    if (tabIndex == m_activeTabIndex && m_firstContentCreated) return;
    UpdateTabs(tabIndex);
    if (State* state = GetState()) state->CallAction(stateActionCall, this);
    m_firstContentCreated = true;
}

void UINavigationTabsMainRight::DisableTab(int tabIndex, Engine::Material* iconDisabledMaterial,
                                           Delegate<void()> touched) {
    if (UICTabVertical* tab = Tab(tabIndex)) {
        tab->DisableTab(m_material->m_disabledFontColors, iconDisabledMaterial);
        tab->AddTouchBlocker(std::move(touched));
        tab->Update();
    }
}

void UINavigationTabsMainRight::EnableTab(int tabIndex) {
    if (UICTabVertical* tab = Tab(tabIndex)) {
        tab->EnableTab();
        tab->RemoveTouchBlocker();
        tab->Update();
    }
}

// --- At the bottom

void UINavigationTabsMainBottom::Construct(UIComponent* container, UIMaterial* material, int activeTab,
                                           float mainTabHeight) {
    UIContainer::Construct(container, material, "NavigationTabsMainBottom");
    m_activeTabIndex = activeTab;
    const float height = mainTabHeight > 0 ? mainTabHeight : m_material->m_tabsMainBottomHeight;
    m_tabs = Add<UIHorizontalList>(this,
                                   {.height = height * UIManager::DefaultRelativeTo,
                                    .margins = {0, 0, m_material->m_tabsMainBottomDividerHeight, 0},
                                    .align = {.y = 0}},
                                   "Tabs");
    m_contentContainer =
        Add<UIContainerPagedHorizontal>(this, {.align = {.y = 1}}, nullptr, "ContainerPagedHorizontal");
    m_contentContainer->SetDragPageChangeDelegate({this, &UINavigationTabsMainBottom::ChangeTab});
    m_uiAnchor = m_contentContainer->m_uiAnchor;
    EventS::SubscribeToEvent(m_entity, EVENT_SOURCE, EVENT_CHANGE_TAB,
                             {this, &UINavigationTabsMainBottom::OnChangeTab});
}

UICTabVertical* UINavigationTabsMainBottom::Tab(int index) const {
    return TabOf(m_tabs, index);
}

UICTabVertical* UINavigationTabsMainBottom::AddTab(const std::string& hitStateAction, State* pageState,
                                                   const std::string& selectedLabel,
                                                   const std::string& unselectedLabel,
                                                   const std::string& iconFrameOn,
                                                   const std::string& iconFrameOff) {
    const int index = static_cast<int>(m_tabs->m_childs.size());
    const auto callState = [index, hitStateAction](UINavigationTabsMainBottom* bar) {
        if (State* state = bar->GetState()) state->CallAction(hitStateAction, index);
    };
    UICTabVertical* tab = AddTab(CreateContent(this, callState), pageState, selectedLabel, unselectedLabel,
                                 iconFrameOn, iconFrameOff);
    tab->SetHitStateActionCall(hitStateAction, this);
    tab->m_automaticHitStateActionCall = false;
    return tab;
}

UICTabVertical* UINavigationTabsMainBottom::AddTab(CreateContent createContentAction, State* pageState,
                                                   const std::string& selectedLabel,
                                                   const std::string& unselectedLabel,
                                                   const std::string& iconFrameOn,
                                                   const std::string& iconFrameOff) {
    const int index = static_cast<int>(m_tabs->m_childs.size());
    m_pageStates.emplace_back(pageState);
    m_contentContainer->m_itemCount = index + 1;
    UICTabVertical* tab =
        CreateTab(m_tabs, m_material, m_material->m_tabsMainBottomMargins, index == m_activeTabIndex,
                  {selectedLabel, unselectedLabel, iconFrameOn, iconFrameOff});
    tab->InitDrawHandlers({m_material, &UIMaterial::MainTabButtonActiveDrawHandler},
                          {m_material, &UIMaterial::MainTabButtonDrawHandler});
    tab->SetHitAction({this, [this, index, createContentAction] { Press(index, createContentAction); }});
    for (UIComponent* each : m_tabs->m_childs) {
        each->SetWidth(1 / static_cast<float>(index + 1), ParentWidth);
        each->SetDepthOffset(m_depthOffset - 2);
    }
    return tab;
}

void UINavigationTabsMainBottom::Press(int tabIndex, const CreateContent& createContent) {
    if (tabIndex == m_activeTabIndex && m_firstContentCreated) return;
    Select(m_tabs, m_activeTabIndex, tabIndex);
    m_tabs->Update();
    GoToPage(tabIndex);
    createContent(this);
    m_firstContentCreated = true;
}

void UINavigationTabsMainBottom::ChangeTab(int tabIndex) {
    UICTabVertical* tab = Tab(tabIndex);
    if (!tab || (tabIndex == m_activeTabIndex && m_firstContentCreated)) return;
    if (tab->d_hitAction) return tab->d_hitAction();
    if (State* state = GetState()) state->CallAction(tab->m_hitStateActionCall, tab->m_objectData);
}

void UINavigationTabsMainBottom::GoToPage(int pageIndex) {
    m_contentContainer->m_changePage = pageIndex - m_contentContainer->CurrentPage();
}

UIContainer* UINavigationTabsMainBottom::CreatePage() {
    return New<UIContainer>(m_contentContainer, nullptr, "ContainerScaleToParent");
}

void UINavigationTabsMainBottom::Layout() {
    UIContainer::Layout();
    if (m_firstContentCreated) return;
    ChangeTab(m_activeTabIndex);
    m_contentContainer->SnapInstantlyToCurrentTargetPage();
}

void UINavigationTabsMainBottom::UpdateChildren() {
    m_tabs->Update();
    const float room = m_actualHeight - m_actualMargins.t - m_actualMargins.b - m_tabs->m_actualHeight;
    m_contentContainer->SetHeight(room / m_actualHeight, ParentHeight);
    UIContainer::UpdateChildren();
}

void UINavigationTabsMainBottom::SetBackground(Engine::Texture* texture) {
    const float pages = static_cast<float>(m_pageStates.size());
    const float width = m_actualWidth * pages;
    const float height = width * static_cast<float>(texture->Height()) / static_cast<float>(texture->Width());
    auto* material = New<Engine::Material>(Engine::Shader::Find("Framework/ColorUnlitTransparent"));
    material->SetMainTexture(texture);
    PrefabS::AddMeshComponent(m_contentContainer->m_TC, {(width - m_actualWidth) / 2, 0, 10},
                              GeometryGenerator::GeneratePlaneMesh({width, height}), material,
                              m_contentContainer->m_camera);
}

}  // namespace Corbeline
