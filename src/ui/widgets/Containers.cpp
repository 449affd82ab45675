#include "ui/widgets/Containers.h"

#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UITextInput.h"

namespace Corbeline {

using enum RelativeTo;

// --- Containers

void UIContainer::Construct(UIComponent* container, UIMaterial* material, const std::string& tag) {
    UICanvas::Construct(AnchorOf(container), false, tag);
    m_material = MaterialOf(container, material);
    m_uiAnchor = this;
}

void UIContainerScaleToContentHeight::Construct(UIComponent* container, UIMaterial* material,
                                                const std::string& tag) {
    UIVerticalList::Construct(AnchorOf(container), tag);
    m_material = MaterialOf(container, material);
    m_uiAnchor = this;
    SetWidth(1, ParentWidth);
}

void UIContainerPagedHorizontal::Construct(UIComponent* container, UIMaterial* material,
                                           const std::string& tag) {
    UIScrollableSnappingCanvas::Construct(AnchorOf(container), tag, 0);
    m_material = MaterialOf(container, material);
    m_uiAnchor =
        Add<UIHorizontalList>(this, {.height = 1 * ParentHeight, .align = {.x = 0}}, "HorizontalList");
}

void UIContainerScrollableVertical::Construct(UIComponent* container, UIMaterial* material,
                                              const std::string& tag) {
    UIScrollableCanvas::Construct(AnchorOf(container), tag);
    m_material = MaterialOf(container, material);
    m_vertiList = Add<UIVerticalList>(this, {.width = 1 * ParentWidth, .align = {.y = 1}}, "VerticalList");
    m_uiAnchor = m_vertiList;
}

void UIContainerScrollableVertical::SetMarginsAndSpacing() {
    m_vertiList->SetMargins(m_material->m_scrollableContainerMargin);
    m_vertiList->SetSpacing(m_material->m_scrollableContainerSpacing, ScreenShortest);
}

void UIContainerScrollableVertical::UpdateChildPlacementAndOwnScaleNothingElse() {
    CalculateReferenceSizes();
    UpdateSize();
    UpdateAlign();
    UpdateMargins();
    m_vertiList->UpdateAllExceptChildren();
    ArrangeContents();
    UpdateUniqueCamera();
    if (!m_parent) UpdateSpecial();
}

namespace {

void AddGradient(UIScrollableCanvas* canvas, const UIPlace& place, const VerticalGradient& colors) {
    auto* gradient = Add<UICanvas>(canvas, place);
    gradient->m_ignoreParentMargins = true;
    gradient->SetDrawHandler(UIDrawHandlers::Filled(colors));
    canvas->FreezeToCamera(gradient);
}

}  // namespace

void UIContainerScrollableVertical::CreateTopGradient(float zDepth) {
    const float height = UIManager::ScaleValueByAspectRatio(0.065f, 0.095f);
    AddGradient(this, {.height = height * ScreenHeight, .align = {.y = 1}, .depth = zDepth},
                {"#60392b00", "#00000080"});
}

void UIContainerScrollableVertical::CreateBottomGradient(float zDepth) {
    AddGradient(this, {.height = 0.033 * ScreenHeight, .align = {.y = 0}, .depth = zDepth},
                {"#00000060", "#60392b00"});
}

void UIContainerScrollableHorizontal::Construct(UIComponent* container, UIMaterial* material,
                                                const std::string& tag) {
    UIScrollableCanvas::Construct(AnchorOf(container), tag);
    m_material = MaterialOf(container, material);
    m_maxScrollInertialY = 0;
    m_maxScrollInertialX = 200 * static_cast<float>(UIManager::ScreenWidth) / 1024;
    m_horizontalList =
        Add<UIHorizontalList>(this, {.height = 1 * ParentHeight, .align = {.x = 0}}, "HorizontalList");
    m_uiAnchor = m_horizontalList;
}

// --- Blocks

namespace {

UIMargins BlockMargins(const UIMaterial& material) {
    return {material.m_blockMarginLeft, material.m_blockMarginRight, material.m_blockMarginTop,
            material.m_blockMarginBottom, ScreenShortest};
}

}  // namespace

void UIBlock::Construct(UIComponent* container, UIMaterial* material, const std::string& tag) {
    UICanvas::Construct(AnchorOf(container), false, tag);
    m_material = MaterialOf(container, material);
    m_uiAnchor = this;
    SetMargins(BlockMargins(*m_material));
}

void UIBlockScaleToContentHeight::Construct(UIComponent* container, UIMaterial* material,
                                            const std::string& tag) {
    UIVerticalList::Construct(AnchorOf(container), tag);
    m_material = MaterialOf(container, material);
    m_uiAnchor = this;
    SetWidth(1, ParentWidth);
    SetMargins(BlockMargins(*m_material));
}

void UIBlockText::Construct(UIComponent* container, const std::string& text) {
    UIBlockScaleToContentHeight::Construct(container, nullptr, "BlockText");
    m_text = New<UICTextbox>(this, text, m_material->GetBodyFontData(), Align::TopLeft);
    m_text->AdjustHeightToTextHeight(true);
}

void UIBlockText::SetText(const std::string& text) {
    m_text->SetText(text);
}

void UIBlockText::AddText(const std::string& text) {
    m_text->AddText(text);
}

void UIBlockStringInput::Construct(UIComponent* container, Keyboard::TextCallback inputChangedCallback,
                                   const std::string& defaultFieldText, std::string textInputLabel) {
    UIBlockScaleToContentHeight::Construct(container, nullptr, "BlockStringInput");
    d_inputChangedCallback = std::move(inputChangedCallback);
    m_textInputLabel = std::move(textInputLabel);
    m_textField = New<UIButton>(this, 1.0f, ParentWidth);
    const FontData font = m_material->GetButtonFontData();
    m_textField->SetText(defaultFieldText, true, &font);
    m_textField->SetHitAction({this, &UIBlockStringInput::OpenTextInput});
    m_textField->SetDrawHandler({m_material, &UIMaterial::ButtonDrawHandler});
}

void UIBlockStringInput::OpenTextInput() {
    New<UITextInput>(m_textInputLabel, Keyboard::TextCallback(this, &UIBlockStringInput::UpdateTextField))
        ->Update();
}

void UIBlockStringInput::UpdateTextField(const std::string& text) {
    m_textField->ChangeText(text);
    m_textField->Update();
    if (d_inputChangedCallback) d_inputChangedCallback(text);
}

// --- Headers and footers

void UIFooter::Construct(UIComponent* container) {
    UIBlock::Construct(container, nullptr, "BlockBase");
    const UIMaterial& m = *m_material;
    Place({.height = m.m_popupFooterHeight * UIManager::DefaultRelativeTo,
           .margins = {m.m_blockMarginLeft, m.m_blockMarginRight, 0, 0, ScreenShortest}});
    SetDrawHandler({m_material, &UIMaterial::FooterDrawHandler});
    // Buttons that are higher than the footer reach up from its lower edge.
    constexpr float kAboveEdge = 0.018f;
    const float beyond = m.m_popupFooterHeight - m.m_buttonHeight - kAboveEdge;
    m_buttonList =
        Add<UIFixedWidthHList>(this, {.width = m.m_buttonWidth * UIManager::DefaultRelativeTo,
                                      .height = m.m_popupFooterHeight * UIManager::DefaultRelativeTo,
                                      .margins = {0, 0, beyond, kAboveEdge},
                                      .align = {.x = 1}});
    m_buttonList->SetSpacing(m.m_popupFooterHorizontalButtonSpacing, UIManager::DefaultRelativeTo);
}

void UIFooter::Construct(UIComponent* container, const std::string& proceedLabel,
                         Delegate<void()> proceedAction, const std::string& label2,
                         Delegate<void()> hitAction2) {
    UIFooter::Construct(container);
    AddButton(New<UICButton>(m_buttonList, std::move(proceedAction), m_material), proceedLabel);
    if (!label2.empty()) AddButton(New<UICButton>(m_buttonList, std::move(hitAction2)), label2);
}

void UIFooter::Construct(UIComponent* container, const std::string& proceedLabel, const char* proceedAction,
                         const std::string& label2, const char* proceedAction2) {
    UIFooter::Construct(container);
    AddButton(New<UICButton>(m_buttonList, proceedAction), proceedLabel);
    if (!label2.empty()) AddButton(New<UICButton>(m_buttonList, proceedAction2), label2);
}

void UIFooter::AddButton(UICButton* button, const std::string& label) {
    button->SetText(label, m_material->GetButtonFontData());
    button->MoveToIndexAtParentsChildList(0);
}

void UIFooter::EnableButtons() {
    for (size_t i = 0; i < m_buttonList->m_childs.size(); ++i)
        m_buttonList->m_childs[i]->Enable();
}

void UIFooter::DisableButtons() {
    for (size_t i = 0; i < m_buttonList->m_childs.size(); ++i)
        m_buttonList->m_childs[i]->Disable();
}

void UIHeaderTitle::Construct(UIComponent* container, const std::string& text, bool hasCloseButton,
                              Delegate<void()> closeButtonAction, float overrideFontSize, float margin) {
    UIBlock::Construct(container, nullptr, "PopupHeader");
    // The title has the whole height, or it would be smaller than the text below it.
    Place({.height = m_material->m_popupHeaderHeight * UIManager::DefaultRelativeTo,
           .margins = {m_material->m_blockMarginLeft, m_material->m_blockMarginRight, 0, 0}});
    SetDrawHandler({m_material, &UIMaterial::HeaderDrawHandler});
    m_canvas = Add<UICanvas>(this, {.margins = {0, margin, ParentHeight}}, false, "HeaderCanvas");
    m_text = Add<UICTextFitted>(m_canvas, {.width = 0.925 * ParentWidth}, text,
                                m_material->GetHeaderFontData({.size = overrideFontSize}));
    if (!hasCloseButton) return;
    auto* corner =
        Add<UIComponent>(this, {.align = {1, 1}, .ignoreParentMargins = true}, false, "ExitButtonParent");
    corner->SetRogue();
    m_exitButton = Add<UICButton>(corner, {.width = 1 * OwnHeight,
                                           .height = 0.55 * ParentHeight,
                                           .align = {1, 0.5f},
                                           .offset = {-0.2, 0, ParentHeight},
                                           .touchArea = 2});
    if (closeButtonAction) m_exitButton->SetHitAction(std::move(closeButtonAction));
    m_exitButton->SetDrawHandler({m_material, &UIMaterial::PopupCloseButtonDrawHandler});
    EntityManager::AddTagForEntity(m_exitButton->m_entity, "Exit button");
}

}  // namespace Corbeline
