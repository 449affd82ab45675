#include "meta/ads/AdSequenceState.h"

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Ads.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/ads/AdManager.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/player/ShopDataManager.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Timers.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/LoadingCircle.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::AdManager, Corbeline::AdResult, Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using Data::AdSequenceDataObject;
using enum RelativeTo;

// --- One reward

Ref<GenericItemData> AdItemOf(const Data::BasicResource& reward) {
    const bool isChest = !reward.gachaId.empty();
    return New<GenericItemData>(std::string(isChest ? ItemKinds::GACHA : ItemKinds::RESOURCE),
                                isChest ? reward.gachaId : reward.name, 0, reward.amount);
}

namespace {

constexpr const char* kDim = "404040";

class UIAdSequenceItem final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIAdSequenceItem)
    void Construct(UIComponent* row, AdSequenceDataObject* sequence, int index);
    void Step() override;

  private:
    enum class AdState { claimed, active, passive };
    void AddReward(const Data::BasicResource& reward);
    void ShowStatus();
    void Pressed();
    bool IsLocked() const { return m_adState == AdState::passive || m_sequence->TimeLeft() > 0; }

    Link<AdSequenceDataObject> m_sequence{Self()};
    AdState m_adState = AdState::passive;
    bool m_wasLocked = false;
    Handle<UICanvas> m_status;
    Handle<UIComponent> m_mark;
};

void UIAdSequenceItem::Construct(UIComponent* row, AdSequenceDataObject* sequence, int index) {
    UICButton::Construct(row, Delegate<void()>(this, &UIAdSequenceItem::Pressed));
    RemoveDrawHandler();
    SetMargins(0);
    SetNeedsPause(NeedsPause::AfterEnds);
    EntityManager::AddTagForEntity(m_entity, "Ad " + std::to_string(index + 1));
    m_sequence = sequence;
    m_adState = index < sequence->index    ? AdState::claimed
                : index == sequence->index ? AdState::active
                                           : AdState::passive;
    auto* plate = New<UIMirroredSprite>(this, SpriteS::GetFrame("shop_item_background_resource"));
    if (m_adState == AdState::claimed) ShowAs(plate, PictureLook::Grey);
    if (m_adState == AdState::passive) plate->SetColor(kDim);
    AddReward(*sequence->GetRewards()[static_cast<size_t>(index)]);
    ShowStatus();
}

void UIAdSequenceItem::AddReward(const Data::BasicResource& reward) {
    auto* area = Add<UICanvas>(
        this, {.width = 0.62 * ParentWidth, .height = 0.5 * ParentHeight, .align = {.y = 0.88}, .depth = -3});
    auto* picture = New<UIItemPicture>(area, *AdItemOf(reward));
    if (m_adState == AdState::claimed) picture->ShowAs(PictureLook::Grey);
    for (const Handle<UISpriteBase>& sprite : picture->m_sprites)
        if (sprite && m_adState == AdState::passive) sprite->SetColor(kDim);
    if (!reward.gachaId.empty()) return;
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    if (m_adState != AdState::active) font.colors = {.color = "9b9b9b"};
    Add<UICTextFitted>(
        this, {.width = 0.8 * ParentWidth, .height = 0.15 * ParentHeight, .align = {.y = 0.3}, .depth = -6},
        std::to_string(reward.amount), font);
}

/// What can be done about it now.
void UIAdSequenceItem::ShowStatus() {
    if (m_status) m_status->DestroyNow();
    m_status = Add<UICanvas>(this, {.depth = -8});
    m_wasLocked = m_adState == AdState::active && IsLocked();
    const bool isReady = m_adState == AdState::active && !m_wasLocked;
    const UIPlace line{
        .width = 0.88 * ParentWidth, .height = 0.15 * ParentHeight, .align = {.y = 0.09}, .depth = -1};
    if (!isReady)
        m_mark =
            Add<UICSpriteFitted>(m_status.Get(),
                                 {.width = 0.38 * ParentWidth,
                                  .height = 0.38 * ParentWidth,
                                  .align = {0, 1},
                                  .offset = {-0.13, 0.1, ParentWidth},
                                  .depth = -3},
                                 SpriteS::GetFrame(m_adState == AdState::claimed ? "selected_mark" : "lock"));
    if (m_adState == AdState::claimed) {
        FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
        font.colors = {.color = "d0d0d0"};
        Add<UICTextFitted>(m_status.Get(), line, I18n::Translate("Claimed!"), font);
    } else if (isReady) {
        auto* offer = Add<UICanvas>(m_status.Get(), line);
        offer->SetWidth(0.74f, ParentWidth);  // it swells
        Add<UICSpriteFitted>(offer, {.width = 0.24 * ParentWidth, .align = {.x = 0}},
                             SpriteS::GetFrame("ad_icon"));
        Add<UICTextFitted>(offer, {.width = 0.72 * ParentWidth, .align = {.x = 1}},
                           I18n::Translate("Watch ad"),
                           BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        SwingForEver(offer->ScaleTo({.to = 1.1f, .seconds = 0.65f, .style = TweenStyle::ExpoIn}),
                     TweenStyle::Linear);
    } else if (m_adState == AdState::active) {
        Add<UICTimerText>(m_status.Get(), line, m_sequence->TimeLeft(),
                          BMUIConfig::GetAdSequenceTimerFontData())
            ->SetTimerDelegates({this, [this] { return m_sequence ? m_sequence->TimeLeft() : 0; }});
    }
    if (m_actualWidth > 0) m_status->Update();
}

void UIAdSequenceItem::Step() {
    UICButton::Step();
    if (!IsRetired() && m_wasLocked && !IsLocked()) ShowStatus();
}

void UIAdSequenceItem::Pressed() {
    if (m_adState == AdState::claimed) return;
    if (!IsLocked()) {
        GetState()->CallAction(AdSequenceState::ACTION_WATCH_AD_PRESSED);
        return;
    }
    if (m_mark)
        TweenS::AddTransformTween(m_mark->m_TC, TweenedProperty::Rotation, TweenStyle::ElasticOut,
                                  {0, 0, -70}, Vector3(0), 0.6f, 0, true);
    UIForegroundText::AddDefaultFloatingTextToUIElement(this, m_adState == AdState::passive
                                                                  ? "ad_locked_tooltip_description"
                                                                  : "ad_locked_cooldown_description");
}

}  // namespace

// --- All of them

class UIAdSequencePopup final : public UIFramedPopup {
  public:
    TYPE_NAME(UIAdSequencePopup)
    void Construct(State* state, AdSequenceDataObject* sequence);
    void Step() override;

  private:
    void ShowRewards();
    static void DrawArrow(UIComponent* c);

    Link<AdSequenceDataObject> m_sequence{Self()};
    /// Seconds for which it waits for an ad, before it shows what there is to win.
    float m_patience = 5;
    Handle<UIComponent> m_waiting;
};

void UIAdSequencePopup::Construct(State* state, AdSequenceDataObject* sequence) {
    UIFramedPopup::Construct(state, PopupSize::PURCHASE_WIDE, I18n::Translate("Free reward!"));
    m_sequence = sequence;
    if (AdManager::AdsAvailable()) {
        ShowRewards();
    } else {
        m_waiting = Add<UILoadingCircle>(
            m_content.Get(), {.width = 0.05 * ScreenHeight, .height = 0.05 * ScreenHeight, .depth = -4});
    }
    Open("");  // its cart was heard
}

void UIAdSequencePopup::Step() {
    UIFramedPopup::Step();
    if (!m_waiting || IsRetired()) return;
    m_patience -= Main::m_dt;
    if (m_patience > 0 && !AdManager::AdsAvailable()) return;
    m_waiting->DestroyNow();
    ShowRewards();
    m_content->Update();
}

void UIAdSequencePopup::ShowRewards() {
    AdSequenceDataObject* sequence = m_sequence;
    const int count = static_cast<int>(sequence->rewards.size());
    auto* row = Add<UIFixedWidthHList>(
        m_content.Get(),
        {.width = 0.95 * ParentWidth, .height = 0.66 * ParentHeight, .align = {.y = 0.78}, .depth = -4}, 0,
        "Rewards");
    row->SetSpacing(0.004f, ParentWidth);
    for (int i = 0; i < count; ++i) {
        if (i > 0)
            Add<UICanvas>(row, {.width = 0.032 * ScreenShortest, .height = 0.1 * ScreenShortest})
                ->SetDrawHandler(&UIAdSequencePopup::DrawArrow);
        Add<UIAdSequenceItem>(row, {.width = 1 * Siblings, .height = 1.28 * OwnWidth}, sequence, i);
    }
    const UIPlace below{
        .width = 0.9 * ParentWidth, .height = 0.07 * ScreenHeight, .align = {.y = 0.06}, .depth = -4};
    if (sequence->index < 1) {
        Add<UICTextFitted>(m_content.Get(), below, I18n::Translate("Claim rewards by watching ads."),
                           BMUIConfig::GetItemInventorySubHeaderFontData());
    } else {
        const Ref<AdSequenceDataObject> held = sequence;
        Add<UICTimerText>(m_content.Get(), below, sequence->TimeLeftReset(),
                          BMUIConfig::GetItemInventorySubHeaderFontData(),
                          I18n::Translate("Rewards reset in") + " ")
            ->SetTimerDelegates({this, [held] { return held->TimeLeftReset(); }});
    }
}

void UIAdSequencePopup::DrawArrow(UIComponent* c) {
    UIPainter painter(c);
    const float x = c->m_actualWidth / 2, y = c->m_actualHeight / 2;
    painter.Fill({{-x, y}, {-x, -y}, {x, 0}, {-x, y}}, Color{1, 1, 1, 0.25f});
}

// --- The screen

static constexpr const char* kSource = "main_screen";  // for the analytics

void AdSequenceState::Construct(BmState* camp, UIComponent* cart) {
    BmState::Construct(*camp);
    m_camp = camp;
    m_cart = cart;
    m_adSequence = m_playerData->adSequence;
    SetAction(ACTION_WATCH_AD_PRESSED, Delegate<void()>(this, &AdSequenceState::WatchAdPressed));
}

void AdSequenceState::Enter() {
    BmState::Enter();
    Metrics::Report("ad_popup_viewed", {{"source", kSource}});
    m_ui = New<UIAdSequencePopup>(this, m_adSequence);
    m_ui->SetMayClose({this, [this] { return !m_isWatching; }});
    m_ui->SetCloseAction({this, &AdSequenceState::Leave});
    m_ui->FreezeBackground();
}

/// A sequence that has begun anew has other rewards.
void AdSequenceState::Execute() {
    BmState::Execute();
    if (!m_isWatching && m_adSequence != m_playerData->adSequence) Leave();
}

void AdSequenceState::Exit() {
    BmState::Exit();
    m_ui->Destroy();
}

void AdSequenceState::Leave() {
    if (!IsRetired()) m_stateMachine->ClearState();
}

/// Whoever hasn't turned an ad away gets the reward also when there is none.
void AdSequenceState::WatchAdPressed() {
    if (m_isWatching || m_adSequence->TimeLeft() > 0) return;
    if (!AdManager::AdsAvailable()) return m_lastAdSkipped ? SoundManager::PlayUISound("/UIError2") : Claim();
    m_isWatching = true;
    SoundManager::PlayUISound("/UIButtonGeneral");
    Metrics::SendAdEvent("ad_started", kSource);
    AdManager::ShowAd({this,
                       [this](AdResult result) {
                           m_isWatching = false;
                           m_lastAdSkipped = result == AdResult::Skipped;
                           if (m_lastAdSkipped) Metrics::SendAdEvent("ad_interrupted", kSource);
                           if (result == AdResult::Finished && !IsRetired()) Claim();
                       }},
                      "AdCampAdCart");
}

void AdSequenceState::Claim() {
    const Ref<AdSequenceDataObject> sequence = m_adSequence;
    const Ref<Data::PlayerData> player = m_playerData;
    const Data::BasicResource* reward = sequence->GetActiveReward();
    const std::string chest = reward ? reward->gachaId : "", resource = reward ? reward->name : "";
    const int amount = reward ? reward->amount : 0;
    const Ref<BmState> camp = m_camp;
    Leave();
    sequence->AdvanceIndex();
    const auto taken = [player](HttpC* c) {
        const auto* answer = Corbeline::AnswerOf<Data::AdWatchedResult>(c);
        if (answer && answer->activeAdSequence) player->adSequence = answer->activeAdSequence;
    };
    const auto won = [chest](HttpC* c) -> Data::ClaimedGachaData* {
        const auto* answer = Corbeline::AnswerOf<Data::AdWatchedResult>(c);
        if (!answer || answer->givenReward.empty()) return nullptr;
        auto* goods = New<Data::ClaimedGachaData>();
        goods->gachaId = chest;
        goods->gachaRank = -1;
        for (const Data::AdRewardDataObject* reward : answer->givenReward)
            goods->addedResources.emplace_back(
                New<GenericItemData>(reward->category, reward->name, 0, reward->amount));
        return goods;
    };
    const auto seen = [camp, cart = m_cart] {
        FlyingResourcesManager::SendGains(*camp->m_inventory, camp->m_stateEntity, nullptr, cart.Get());
        ShopDataManager::UpdateAfterResourcesSync();
    };
    AdSequenceDataObject::AdWatched(
        ClaimReveal(camp, {.taken = {camp, taken},
                           .more = {camp, won},
                           .then = {camp, seen},
                           .refused = {camp, [sequence](const Any&) { --sequence->index; }},
                           .keepsGains = true}),
        kSource, "rewarded_video");
    const std::string& viewed = resource.empty() ? chest : resource;
    if (!viewed.empty())
        Metrics::Report("ad_viewed", {{"ad_type", "rewarded_video"},
                                      {"source", kSource},
                                      {"reward", viewed},
                                      {"reward_amount", std::to_string(amount)}});
}

}  // namespace Brindlemark
