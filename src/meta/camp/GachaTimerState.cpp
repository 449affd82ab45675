#include "meta/camp/GachaTimerState.h"

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/ChestContents.h"
#include "meta/shop/GoToShop.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/Prices.h"
#include "meta/shop/PurchasePopup.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Lists.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted, Corbeline::UICTextbox, Corbeline::UICTextFitted;
using enum RelativeTo;

void GachaTimerState::Construct(BmState* screen, GachaSlot* slot, bool canStart) {
    BmState::Construct(*screen);
    m_slot = slot;
    m_shownState = slot->State();
    m_canStart = canStart;
    for (const char* answer : {"START", "SKIP"})
        SetAction(answer, {this, &GachaTimerState::Confirm});
}

void GachaTimerState::Enter() {
    BmState::Enter();
    m_popup = New<UIFramedPopup>(
        this, PopupSize::PURCHASE_WIDE,
        I18n::Translate("skip_wagon_confirmation_header", {I18n::Translate(m_slot->m_slotData->gacha)}));
    m_popup->SetCloseAction({this, [this] { m_stateMachine->ClearState(); }});
    AddChest(Add<UICanvas>(m_popup->m_content.Get(),
                           {.height = 0.78 * ParentHeight, .align = {.y = 0.96}, .depth = -3}));
    ShowAnswer();
    m_popup->Open();
    New<TemporaryResourceBar>(*this, m_popup);
    m_popup->FreezeBackground();
}

void GachaTimerState::AddChest(UICanvas* place) {
    const Data::GachaConfigDataObject* chest = m_slot->m_gachaConfig;
    if (!chest) return;
    const int rank = m_slot->m_slotData->rank;
    const FontData white = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    auto* left = Add<UICanvas>(place, {.width = 0.38 * ParentWidth, .align = {.x = 0.04}});
    Add<UICSpriteFitted>(left,
                         {.width = 0.95 * ParentWidth, .height = 0.56 * ParentHeight, .align = {.y = 0.5}},
                         SpriteS::GetFrame(chest->spriteAssetName));
    Add<UICTextFitted>(left, {.height = 0.1 * ParentHeight, .align = {.y = 0.14}, .depth = -2},
                       I18n::Translate("rank_requirement_rank_only", {rank}), white);
    auto* plate = Add<UICanvas>(
        left, {.width = 0.8 * ParentWidth, .height = 0.13 * ParentHeight, .align = {.y = 0.96}, .depth = -2});
    plate->SetDrawHandler(DarkPanel(0.5f));
    const UIPlace time{.width = 0.85 * ParentWidth, .height = 0.75 * ParentHeight, .depth = -1};
    const int seconds = m_slot->TimeLeftInSeconds();
    if (m_slot->State() == Data::GachaSlotObjectState::Running) {
        Add<UIAnimatedClock>(plate, {.width = 1.4 * ParentHeight,
                                     .height = 1.4 * ParentHeight,
                                     .align = {.x = 0},
                                     .offset = {-0.5, 0, OwnWidth},
                                     .depth = -2});
        Add<UICTimerText>(plate, time, seconds, white)
            ->SetTimerDelegates({this, [this] { return m_slot ? m_slot->TimeLeftInSeconds() : 0; }});
    } else {
        Add<UICTimeText>(plate, time, seconds, white);
    }
    if (!m_canStart && m_slot->State() == Data::GachaSlotObjectState::Idle)
        Add<UICTextbox>(left, {.height = 0.12 * ParentHeight, .align = {.y = 0}, .depth = -2},
                        I18n::Translate("other_gacha_unlocking_already"),
                        BMUIConfig::DisabledButtonFontData(), Align::Center)
            ->SetMinMaxFontSize(0.3f, 0.5f, OwnHeight);

    auto* contents = Add<UICanvas>(place, {.width = 0.54 * ParentWidth, .align = {.x = 0.97}});
    AddChestContents(contents, *chest, rank);
    AddChestPreviewButton(contents, chest->name, rank);
}

/// How long it will take, or what it costs not to wait: the price falls while the time passes.
void GachaTimerState::ShowAnswer() {
    const int price = m_canStart ? 0 : m_slot->GetSkipPrice();
    const bool canAfford = m_inventory->CanAffordPurchase(price, "gems");
    if (std::exchange(m_price, price) == price && m_canAfford == canAfford) return;
    m_canAfford = canAfford;
    const std::string text = m_canStart ? "" : PriceTextUtil::GetPriceText(price, "gems");
    if (m_answer) return m_answer->SetPrice(text, canAfford);
    m_answer = Add<UIPriceButton>(m_popup->m_content.Get(),
                                  {.width = 0.4 * ParentWidth,
                                   .height = 0.1 * ScreenShortest,
                                   .align = {.y = 0},
                                   .offset = {0, -0.2, OwnHeight},
                                   .depth = -6,
                                   .ignoreParentMargins = true},
                                  text, canAfford, m_canStart ? "START" : "SKIP");
    m_answer->AddCaption(I18n::Translate(m_canStart ? "start_gacha_timer" : "timer_skip_button_text"));
    if (m_canStart) {
        UIButtonDrawer::DrawButton(m_answer, ButtonColorScheme::Orange);
        auto* row = Add<UIHorizontalList>(m_answer.Get(),
                                          {.height = 0.55 * ParentHeight, .align = {.y = 0.06}, .depth = -3});
        row->SetSpacing(0.2f, OwnHeight);
        Add<UIAnimatedClock>(row, {.width = 1 * ParentHeight, .height = 1 * ParentHeight});
        const TimeValues time = TimeValues::FromSeconds(m_slot->TimeLeftInSeconds());
        Add<UICTextFitted>(row, {.width = 0.7 * ParentWidth, .height = 1 * ParentHeight},
                           UICTimerText::GetTimeString(time, TimeValueFlags(time, 2)),
                           BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow())
            ->AdjustWidthToTextWidth(true);
    }
}

void GachaTimerState::Execute() {
    BmState::Execute();
    if (!m_popup || m_subStateMachine->GetCurrentState()) return;
    // The time is over, or that of the chest that had to open first.
    const bool isFree = m_shownState == Data::GachaSlotObjectState::Idle && !m_canStart &&
                        !m_inventory->m_gachaSlots->IsAnyOpening();
    if (m_slot->State() != m_shownState || isFree) return m_popup->Close();
    ShowAnswer();
}

void GachaTimerState::Confirm() {
    if (!m_canStart && !CanPay(this, m_slot->GetSkipPrice(), "gems", true)) return;
    const Ref<State> screen = m_parentState;
    const Ref<GachaSlot> slot = m_slot;
    if (m_canStart) SoundManager::PlayUISound("/UIButtonGeneral");  // else the chest is heard
    m_stateMachine->ClearState();
    screen->CallAction(m_canStart ? ACTION_START_GACHA_TIMER : ACTION_SKIP_GACHA_TIMER, slot.Get());
}

void GachaTimerState::Exit() {
    BmState::Exit();
    if (m_popup) m_popup->Destroy();
}

}  // namespace Brindlemark
