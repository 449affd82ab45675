#include "meta/army/SellItemsState.h"

#include "base/Numbers.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/Actions.h"
#include "common/Economy.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Tomes.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Slider.h"
#include "meta/widgets/TomePicture.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using Corbeline::UICButton, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

// --- The button

void UISellButton::Construct(UIComponent* parent, bool isEnabled) {
    UICButton::Construct(parent, isEnabled ? ACTION_OPEN_SELL_ITEMS_POPUP : "");
    Place({.height = 0.5 * OwnWidth, .margins = 0});
    SetDrawHandler(+[](UIComponent* c) {
        const UIMaterial& stone = *UIConfig::StoneMaterial();
        UIPainter painter(c);
        const Points outline = painter.CutRect(stone.m_roundedRectRadiusSmall);
        painter.Fill(outline, "465353");
        painter.Stroke(outline, UIButtonDrawer::CreateColorsByDirection("898563", "252b27"),
                       stone.m_defaultBevelWidth, {.depth = -0.1f});
    });
    const auto add = [&](const char* picture, const UIPlace& place) {
        auto* sprite = Add<UICSpriteFitted>(this, place, SpriteS::GetFrame(picture));
        sprite->SetFilter(isEnabled ? "FFFFFF" : "666666");
    };
    add("warresources_icon", {.width = 0.8 * ParentHeight, .align = {0.9, 0.5}, .depth = -2});
    add("sell_button_arrow",
        {.width = 0.75 * ParentHeight, .height = 0.75 * ParentHeight, .align = {0.1, 0.5}, .depth = -2});
    if (!isEnabled) SetTouchableOff();
}

// --- The dialog

void SellItemsState::Construct(const ArmyScreen& above, std::string_view category, const std::string& id) {
    ArmyDialogState::Construct(above, above.m_editor);
    m_isTome = category == ItemKinds::TOME;
    m_id = id;
    SetAction("FRAGMENT_AMOUNT_CHANGED_ACTION", {this, &SellItemsState::AmountChanged});
}

int SellItemsState::Owned() const {
    return m_isTome ? m_inventory->TomeAmount(m_id) : m_inventory->GetUnitFragments(m_id)->GetCurrentValue();
}

int SellItemsState::PriceOf(int amount) const {
    return m_isTome ? Economy::GetSellingPriceForTomes(amount, UnitDatabase::GetTome(m_id)->rarity)
                    : Economy::GetSellingPriceForFragments(amount, UnitDatabase::GetUnitGroup(m_id)->rarity);
}

void SellItemsState::Enter() {
    ArmyDialogState::Enter();
    UIFramedPopup* popup = CreatePopup(I18n::Translate(m_isTome ? "sell_tomes" : "sell_fragments"));
    UIComponent* content = popup->m_content;
    AddPicture(Add<UICanvas>(
        content,
        {.width = 0.8 * ParentWidth, .height = 0.36 * ParentHeight, .align = {.y = 0.97}, .depth = -3}));
    auto* banner = Add<UICSpriteFitted>(
        content,
        {.width = 0.38 * ParentWidth, .height = 0.13 * ParentHeight, .align = {.y = 0.28}, .depth = -3},
        SpriteS::GetFrame("rankprize_banner"));
    m_gold =
        Add<UICTextFitted>(banner, {.width = 0.7 * ParentWidth, .height = 0.7 * ParentHeight, .depth = -2},
                           "", BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    AddSlider(content);
    popup->AddButton(I18n::Translate("Confirm"), {this, &SellItemsState::Sell});
    AmountChanged();
    popup->Open();
}

void SellItemsState::AddPicture(UIComponent* place) {
    if (m_isTome) {
        m_picture = New<UITomePicture>(place, m_id);
        return;
    }
    const std::string& unit = UnitDatabase::GetUnitGroup(m_id)->unitName;
    auto* stand = Add<UICanvas>(place, {.width = 1 * OwnHeight});
    New<UIUnitPicture>(stand, m_currentLevelData->GetSelectedSkinForUnit(unit));
    m_picture = stand;
}

void SellItemsState::AddSlider(UIComponent* content) {
    auto* count =
        Add<UICTextFitted>(content, {.height = 0.1 * ParentHeight, .align = {.y = 0.59}, .depth = -3}, "",
                           BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    auto* row = Add<UICanvas>(content, {.height = 0.09 * ParentHeight, .align = {.y = 0.46}, .depth = -3});
    Add<ThreePieceHorizontalSprite>(row, {.width = 0.72 * ParentWidth},
                                    StripPictures::Of("sliderbackground", DrawnEnd::Left));
    auto* slider = Add<UISlider>(row, {.width = 0.69 * ParentWidth, .depth = -2}, UISlider::Range{1, Owned()},
                                 "FRAGMENT_AMOUNT_CHANGED_ACTION", "slider_0");
    slider->SetTip(Add<UICSpriteFitted>(
        slider, {.width = 1.25 * ParentHeight, .height = 1.25 * ParentHeight, .depth = -2},
        SpriteS::GetFrame("sliderbutton_sphere")));
    const auto addButton = [&](const char* sign, double x) {
        auto* button = Add<UICButton>(
            row,
            {.width = 1.6 * ParentHeight, .height = 1.6 * ParentHeight, .margins = 0, .align = {x, 0.5}});
        button->RemoveDrawHandler();
        Frame* arrow = SpriteS::GetFrame("sliderbutton_arrow");
        arrow->flipX = x > 0.5;
        New<UICSpriteFitted>(button, arrow);
        Add<UICTextFitted>(button, {.height = 0.7 * ParentHeight, .depth = -3}, sign,
                           BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        return button;
    };
    slider->SetMinusAndPlusButton(addButton("-", 0.015), addButton("+", 0.985));
    slider->SetCountText(count, true);
    m_slider = slider;
}

void SellItemsState::AmountChanged() {
    constexpr float kUp = 4.4f;
    m_gold->SetText(IntText(PriceOf(m_slider->Value())) + " <sprite name=\"resource_gold\">");
    if (m_picture->GetActualHeight() <= 0) return;  // it isn't open yet
    SoundManager::PlayUISound("/UISliderValueChange");
    if (m_bounce) return;
    const Vector3 place = m_picture->m_TC->transform->LocalPosition();
    m_bounce = TweenS::AddTransformTween(m_picture->m_TC, TweenedProperty::Position, TweenStyle::QuadIn,
                                         place, place + Vector3(0, kUp, 0), 0.04f, 0, true);
    TweenS::SetAdditionalTweenProperties(m_bounce, 0, true, TweenStyle::QuadIn);
}

void SellItemsState::Sell() {
    const int amount = m_slider->Value();
    const bool isSold =
        m_isTome ? m_inventory->SellTomes(m_id, amount) : m_inventory->SellFragments(m_id, amount);
    if (!isSold) return;
    const int gold = PriceOf(amount);
    const Vector3 place = m_gold->m_camera->WorldToScreen(m_gold->m_TC->transform->Position());
    const Ref<ArmyEditState> editor = m_editor;
    const Ref<State> above = m_parentState;
    m_stateMachine->ClearState();
    TellScreen(above, UPDATE_PARENT_STATE_AFTER_SALE);
    editor->ArmyChanged();
    if (FlyingResourcesManager* bar = FlyingResourcesManager::Shown())
        bar->SendSingleFlyingResources(place, std::string(ItemKinds::RESOURCE_GOLD), gold,
                                       editor->m_stateEntity);
    else
        m_inventory->m_coins->SetUIValue(m_inventory->m_coins->GetCurrentValue());
    SoundManager::PlaySingleShotWithParameter("/WarResources_ClaimGold", Vector3(0), "Amount",
                                              static_cast<float>(gold));
}

}  // namespace Brindlemark
