#include "meta/widgets/ResourceBar.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/State.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "data/Rations.h"
#include "data/Shop.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Timers.h"
#include "meta/widgets/Tooltips.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using Corbeline::UICTextFitted;
using enum RelativeTo;

namespace {

/// From its slot to where it can't be seen, in heights of a cell.
constexpr float kWayOut = 1.1f;

/// What the plates are made of.
UIMaterial* PlateMaterial() {
    auto* wood = New<UIMaterialWood>();
    wood->m_roundedRectRadiusSmall =
        UIManager::ScaleValueByAspectRatio(0.004f, 0.0035f) * UIManager::ScreenAverageSize();
    wood->m_defaultBevelWidth =
        UIManager::ScaleValueByAspectRatio(0.00375f, 0.003f) * UIManager::ScreenAverageSize();
    wood->m_buttonBody = "#624021";
    wood->m_buttonBevelColors = {"#42301e", "#ab7e49", "#8a583d", "#6e4630",
                                 "#291f16", "#291f16", "#291f16", "#36271d"};
    return wood;
}

/// Those that come in by themselves, with the text that tells how many and when.
struct Refilled {
    const Data::RationsConfig* rules = nullptr;
    const char* text = "";
};
Refilled RefilledOf(std::string_view resource) {
    if (resource == "raidRations") return {GameConfig::m_raidRationsConfig, "resource_tooltip_raid_rations"};
    if (resource == "energyRations")
        return {GameConfig::m_energyRationsConfig, "resource_tooltip_energy_rations"};
    if (resource == "etherealRations")
        return {GameConfig::m_etherealRationsConfig, "resource_tooltip_ethereal_rations"};
    return {};
}

}  // namespace

// --- A cell

void UICResources::Construct(UIComponent* parent, const std::string& type, ObservableValue* resource,
                             TweenState tweenState, Delegate<void(UICResources*)> tweenEnded) {
    UICButton::Construct(parent);
    RemoveDrawHandler();
    SetMargins(0);
    SetHitAction({this, &UICResources::Explain});
    ResourceUIData& look = BMUIConfig::ResourceUIDatas()[type];
    m_type = type;
    m_resources = resource;
    m_soundName = look.soundEffectName;
    m_maxAmount = Data::PlayerResources::GetMaxAmount(type);
    m_tweenState = tweenState;
    m_tweenEnded = std::move(tweenEnded);
    resource->AddListener(this);
    resource->m_uiValueController = this;

    auto* content = Add<UICanvas>(this, {.margins = {look.hasTimer ? 0.35 : 0, 0, 0, 0, OwnHeight}});
    auto* plate = Add<UICanvas>(content, {.height = 0.7 * ParentHeight, .align = {.y = 0.5f}});
    plate->SetDrawHandler({PlateMaterial(), &UIMaterial::ButtonDrawHandler});
    New<UIBackgroundShadow>(plate, 1.2f, 0.33f, 2.0f, 0.66f, 3, true);
    if (look.hasTimer) {
        auto* clock = Add<UICanvas>(content, {.width = 1 * OwnHeight,
                                              .height = 0.72 * ParentHeight,
                                              .align = {.x = 0},
                                              .ignoreParentMargins = true});
        New<UIAnimatedClock>(clock);
    }
    auto* number = Add<UICanvas>(content, {.height = 0.9 * ParentHeight,
                                           .margins = {look.hasTimer ? 0.5 : 0, 0.5, 0.15, 0.15, OwnHeight},
                                           .align = {.x = 0}});
    m_textComponent = New<UICTextFitted>(number, GetValueText(),
                                         UIConfig::GetHeaderFontData(nullptr, {.colors = look.fontColors}));
    m_textComponent->SetTextAlign(Align::Right);
    m_iconCanvas = Add<UICanvas>(content, {.width = 0.85 * ParentHeight,
                                           .height = 0.85 * ParentHeight,
                                           .align = {.x = 1},
                                           .offset = {0.5, 0, OwnWidth}});
    Add<UICSpriteFitted>(m_iconCanvas,
                         {.width = look.scale * ParentWidth, .height = look.scale * ParentHeight},
                         look.GetFrame());
}

std::string UICResources::GetValueText() const {
    const std::string amount = IntText(TruncToInt32(m_resources->GetUIValue()));
    return m_maxAmount > 0 ? amount + "/" + IntText(m_maxAmount) : amount;
}

std::string UICResources::WhenMoreCome(std::string_view resource, int owned) {
    constexpr int kUnits = 2;
    const auto [rules, text] = RefilledOf(resource);
    const int more = rules ? std::min(rules->rationsPerCycle, rules->maxAmount - owned) : 0;
    if (more < 1) return "";
    const TimeValues left = TimeValues::FromSeconds(rules->GetNewRationsInSeconds());
    const std::string key = std::string(text) + (more == 1 ? "_singular" : "");
    const std::string time(Trim(UICTimerText::GetTimeString(left, TimeValueFlags(left, kUnits))));
    return I18n::Translate(key, {more, time});
}

void UICResources::Explain() {
    if (!s_explanation) return;
    const auto [name, color, description] = s_explanation(m_type);
    if (name.empty()) return;
    const std::string when = WhenMoreCome(m_type, m_resources->GetCurrentValue());
    if (when.empty()) return New<UICToolTip>(this, description, name, color)->Open();
    New<UICToolTip>(this, std::vector<UICToolTip::Paragraph>{{name, when, color}, {"", description}})->Open();
}

void UICResources::UIValueChanged(ObservableValue*) {
    const std::string text = GetValueText();
    if (text == m_textComponent->Text()) return;
    if (!m_soundName.empty())
        SoundManager::PlaySingleShot("/AddResource_" + m_soundName,
                                     CameraS::m_mainCamera->Owner()->Position());
    m_textComponent->SetText(text);
}

void UICResources::ChangeUIValue(ObservableValue*, double targetUIValue) {
    m_countFrom = m_resources->GetUIValue();
    m_countTo = targetUIValue - m_arriving.Remaining();  // which comes on top
    TweenS::RemoveComponent(m_valueTween);
    m_valueTween = TweenS::AddTween(m_entity, TweenStyle::Linear, 0.0f, 1.0f, 0.5f, 0);
    TweenS::AddTweenEndEventListener(m_valueTween, {this, &UICResources::OnCounted});
}

void UICResources::OnCounted() {
    TweenS::RemoveComponent(std::exchange(m_valueTween, nullptr));
    m_resources->UpdateUIValueFromController(std::trunc(m_countTo));
}

void UICResources::AddResourceProgress(IResourceProgress* progresser) {
    m_arriving.Add(progresser);
}

double UICResources::ToCome() const {
    return (m_valueTween ? std::trunc(m_countTo) - m_resources->GetUIValue() : 0) + m_arriving.Remaining();
}

void UICResources::Step() {
    const int arrived = m_arriving.Take();
    if (m_valueTween) {  // what arrives meanwhile comes on top
        m_countFrom += arrived;
        m_countTo += arrived;
        m_resources->UpdateUIValueFromController(m_countFrom +
                                                 (m_countTo - m_countFrom) * m_valueTween->currentValue.x);
    } else if (arrived != 0) {
        m_resources->UpdateUIValueFromController(m_resources->GetUIValue() + arrived);
    }
    UICButton::Step();
}

void UICResources::DestroyNow(bool removeFromManager) {
    if (m_resources) {
        const double shown = m_resources->GetUIValue() + ToCome();  // nobody will see the rest come in
        const Ref<ObservableValue> value = std::exchange(m_resources, nullptr);
        value->RemoveListener(this);
        value->UpdateUIValueFromController(shown);
    }
    UICButton::DestroyNow(removeFromManager);
}

void UICResources::ShowResourceChangingNumber(int changeAmount) {
    if (changeAmount == 0) return;
    FontData font = BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow();
    font.colors.color = changeAmount < 0 ? "#f0431d" : "#2ded2d";
    auto* number = Add<UICTextFitted>(this,
                                      {.width = 1.2 * ParentHeight,
                                       .height = 0.8 * ParentHeight,
                                       .align = {.x = 1},
                                       .offset = {-0.4, -0.25, ParentHeight},
                                       .depth = -10},
                                      (changeAmount > 0 ? "+" : "") + IntText(changeAmount), font);
    number->SetTextAlign(Align::Right);
    number->Update();
    const auto shrink = [number] {
        number->ScaleTo(
            {.to = 0, .seconds = 0.175f, .style = TweenStyle::QuintIn, .then = {number, [number] {
                                                                                    number->DestroyNow();
                                                                                }}});
    };
    number->Slide({.to = {0, -0.4f * m_actualHeight}, .seconds = 0.8f, .then = {number, shrink}});
}

void UICResources::DoReductionNumberAnimation(int number) {
    auto* text =
        Add<UICTextFitted>(m_textComponent->m_parent,
                           {.height = 0.9 * ParentHeight, .offset = {0, -0.5, OwnHeight}, .depth = -10},
                           IntText(number), BMUIConfig::GetPlayerBannerRedFontData());
    text->SetTextAlign(Align::Right);
    text->Update();
    text->FadeTo({.to = 0, .seconds = 0.5f, .after = 0.5f});
    text->Slide({.to = {0, -text->GetActualHeight()},
                 .seconds = 1,
                 .style = TweenStyle::Linear,
                 .then = {text, [text] { text->DestroyNow(); }}});
}

void UICResources::TweenResource() {
    const bool goesIn = m_tweenState == TweenState::SHOULD_TWEEN_IN;
    if (!goesIn && m_tweenState != TweenState::SHOULD_TWEEN_OUT) return;
    m_tweenState = goesIn ? TweenState::HAS_TWEENED_IN : TweenState::HAS_TWEENED_OUT;
    m_isSliding = true;
    const Vector2 outside(0, kWayOut * m_actualHeight);
    UISlide way{.seconds = goesIn ? TWEEN_IN_DURATION : TWEEN_OUT_DURATION,
                .then = {this, &UICResources::OnSlid}};
    (goesIn ? way.from.emplace() : way.to) = outside;
    Slide(way);
}

void UICResources::OnSlid() {
    m_isSliding = false;
    if (m_tweenEnded) m_tweenEnded(this);
}

// --- The bar

void UICResourceBar::Construct(UIComponent* container, ResourceValues inventory, int mostCells) {
    UICanvas::Construct(container, false, "Resource bar");
    m_inventory = std::move(inventory);
    m_mostCells = mostCells;
    m_eventReceiverEntity = EntityManager::AddEntity();
    EventS::SubscribeToEvent(m_eventReceiverEntity, RESOURCE_BAR_GLOBAL_SOURCE,
                             RESOURCE_BAR_ADD_RESOURCE_EVENT, {this, &UICResourceBar::UpdateResources});
    m_parentContainer = Add<UIFixedWidthHList>(
        this, {.margins = {0, 0.05, 0, 0, ParentWidth}, .align = {.x = 1}}, 0, "Horizontal arranger");
    m_parentContainer->SetSpacing(0.5f, OwnHeight);
    UpdateResources({});
}

void UICResourceBar::DestroyNow(bool removeFromManager) {
    // Its camera may go as well.
    if (m_darkener) std::exchange(m_darkener, nullptr)->m_uiComponent->DestroyNow();
    if (m_eventReceiverEntity) EntityManager::RemoveEntity(std::exchange(m_eventReceiverEntity, nullptr));
    UICanvas::DestroyNow(removeFromManager);
}

UICResources* UICResourceBar::GetResource(std::string_view resourceType) const {
    const Ref<UICResources>* cell = m_resources.Find(resourceType);
    return cell ? cell->Get() : nullptr;
}

float UICResourceBar::GetCellWidthByType(std::string_view resourceType) {
    const float width = UIManager::ScaleValueByAspectRatio(0.072f, 0.12f);
    if (resourceType == "coins") return 1.7f * width;
    const bool hasTimer =
        resourceType == "raidRations" || resourceType == "energyRations" || resourceType == "etherealRations";
    return hasTimer ? width + UIManager::ScaleValueByAspectRatio(0.05f, 0.025f) : width;
}

// What is to be there.

void UICResourceBar::UpdateResources(const Any& names) {
    Names wanted{"gems", "coins"};
    const auto* asked = names.As<ResourceNames>();
    for (const std::string& name : asked ? asked->m_names : Names()) {
        if (std::ranges::find(wanted, name) == wanted.end()) wanted.push_back(name);
    }
    m_beyond.clear();
    if (m_mostCells < ALL) std::erase_if(wanted, [this](const auto& name) { return !HasCellFor(name); });
    if (std::ssize(wanted) > m_mostCells) {
        m_beyond.assign(wanted.begin() + m_mostCells, wanted.end());
        wanted.resize(static_cast<size_t>(m_mostCells));
    }
    for (const std::string& name : m_currentResources) {
        if (std::ranges::find(wanted, name) == wanted.end()) m_pendingRemovals.push_back(name);
    }
    // One that is on its way out comes back.
    std::erase_if(m_pendingRemovals,
                  [&](const auto& name) { return std::ranges::find(wanted, name) != wanted.end(); });
    m_currentResources = m_pendingAdditions = std::move(wanted);
    UpdateDarkener();
    UpdateMore();
}

void UICResourceBar::UpdateMore() {
    if (m_beyond.empty() == !m_more) return;
    if (m_more) {
        m_more->DestroyNow();
    } else {
        m_more = Add<Corbeline::UICButton>(
            m_parentContainer,
            {.width = 1 * OwnHeight, .height = 0.8 * ParentHeight, .margins = 0, .align = {.y = 0.5}},
            Delegate<void()>(this, &UICResourceBar::OpenMore));
        EntityManager::AddTagForEntity(m_more->m_entity, "More resources");
        m_more->SetDrawHandler({PlateMaterial(), &UIMaterial::ButtonDrawHandler});
        m_more->SetIcon("button_toggle_arrow_inactive");
        m_more->MoveToIndexAtParentsChildList(0);
    }
    m_parentContainer->Update();
}

/// Two in a row, with a way to the shop.
void UICResourceBar::OpenMore() {
    auto* popup = New<UIFramedPopup>(GetState(), PopupSize::CORNER, I18n::Translate("currncy_text"));
    AddGrid(popup->m_content, 2, m_beyond,
            [this](UIComponent* row, const std::string& name) {
                return New<UICResources>(row, name, m_inventory(name),
                                         UICResources::TweenState::HAS_TWEENED_IN);
            },
            {.cellHeight = 0.26 * OwnWidth,
             .spacing = 0.14 * ParentWidth,
             .margins = {0.04, 0.1, 0.03, 0.04, ParentWidth}});
    popup->AddButton(I18n::Translate("buy_currency"),
                     {popup, [popup] {
                          popup->Close();
                          Lobby::Current()->GoTo({.kind = LobbyPlace::Shop, .shopTab = ShopTab::resources});
                      }});
    popup->Open("/Tooltip");
}

void UICResourceBar::AddAdHocResources(const Names& resources) {
    if (IsRetired()) return;
    m_pendingAdditions.insert(m_pendingAdditions.end(), resources.begin(), resources.end());
    Restart(m_adHocTimer, 2, &UICResourceBar::RemoveAdHocResources);
    UpdateTweenState();
}

void UICResourceBar::RemoveAdHocResources() {
    TimerS::RemoveComponent(std::exchange(m_adHocTimer, nullptr));
    for (const auto& [name, cell] : m_resources) {
        if (std::ranges::find(m_currentResources, name) == m_currentResources.end())
            m_pendingRemovals.push_back(name);
    }
}

// How it comes and goes: first what isn't needed any more slides out, then the others slide in.

void UICResourceBar::Step() {
    UICanvas::Step();
    UpdateTweenState();
    RunActionsAtRest();
}

void UICResourceBar::UpdateTweenState() {
    if (m_tweenState == TweeningState::EXITING) return;
    if (!m_pendingRemovals.empty()) {
        RemoveResources();
    } else if (!m_pendingAdditions.empty()) {
        AddResources();
    }
}

void UICResourceBar::AddResources() {
    std::vector<Ref<UICResources>> added;
    for (const std::string& name : std::exchange(m_pendingAdditions, {})) {
        if (UICResources* cell = HasResource(name) ? nullptr : CreateResource(name)) added.emplace_back(cell);
    }
    if (m_more) m_more->MoveToIndexAtParentsChildList(0);
    if (added.empty()) return;
    m_tweenState = TweeningState::ENTERING;
    Arrange();
    for (const Ref<UICResources>& cell : added)
        cell->TweenResource();
}

/// The cells of a long row are narrower, so that none stands behind the rank in the screen's left corner.
void UICResourceBar::Arrange() {
    constexpr float kUpToRank = 0.4f;  // from the screen's middle, where the bar begins
    const float room = 0.95f * m_actualWidth + kUpToRank * GetRelativeSize(ScreenWidth);
    const float gaps = 0.5f * m_parentContainer->m_actualHeight * static_cast<float>(m_resources.Count() - 1);
    float widths = 0;
    for (const auto& [name, cell] : m_resources)
        widths += GetCellWidthByType(name) * GetRelativeSize(UIManager::DefaultRelativeTo);
    const float share = std::min(1.0f, (room - gaps) / widths);
    for (const auto& [name, cell] : m_resources)
        cell->SetWidth(share * GetCellWidthByType(name));
    m_parentContainer->Update();
}

bool UICResourceBar::HasCellFor(const std::string& resource) const {
    return m_inventory(resource) && BMUIConfig::ResourceUIDatas().Contains(resource);
}

/// None for what has no amount or no look.
UICResources* UICResourceBar::CreateResource(const std::string& resourceType) {
    if (!HasCellFor(resourceType)) return nullptr;
    ObservableValue* value = m_inventory(resourceType);
    auto* cell = Add<UICResources>(m_parentContainer,
                                   {.width = GetCellWidthByType(resourceType) * UIManager::DefaultRelativeTo,
                                    .height = 1 * ParentHeight,
                                    .align = {.y = 1}},
                                   resourceType, value, UICResources::TweenState::SHOULD_TWEEN_IN,
                                   Delegate<void(UICResources*)>(this, &UICResourceBar::OnCellSlid));
    cell->MoveToIndexAtParentsChildList(0);
    m_resources.Set(resourceType, cell);
    return cell;
}

void UICResourceBar::RemoveResources() {
    const bool cutsShort = m_tweenState == TweeningState::ENTERING;
    for (const std::string& name : std::exchange(m_pendingRemovals, {})) {
        const Ref<UICResources> cell = GetResource(name);
        if (!cell) continue;
        m_resources.Remove(name);
        if (cutsShort) {
            cell->DestroyNow();
            continue;
        }
        m_tweenState = TweeningState::EXITING;
        cell->m_tweenState = UICResources::TweenState::SHOULD_TWEEN_OUT;
        cell->TweenResource();
    }
    if (cutsShort) SettleIfStill();
}

void UICResourceBar::OnCellSlid(UICResources* cell) {
    if (cell->m_tweenState == UICResources::TweenState::HAS_TWEENED_OUT) cell->DestroyNow();
    SettleIfStill();
}

/// A little after the last cell has arrived.
void UICResourceBar::SettleIfStill() {
    for (const Ref<UIComponent>& child : m_parentContainer->m_childs) {
        const auto* other = dynamic_cast<UICResources*>(child.Get());
        if (other && other->IsSliding()) return;
    }
    Restart(m_settleTimer, 0.2f, &UICResourceBar::OnSettled);
}

void UICResourceBar::OnSettled() {
    TimerS::RemoveComponent(std::exchange(m_settleTimer, nullptr));
    Arrange();
    m_tweenState = TweeningState::IDLE;
    RunActionsAtRest();
}

void UICResourceBar::RegisterForTweensEnd(Delegate<void()> callback) {
    if (IsRetired()) return callback();
    m_tweensEndActions.push_back(std::move(callback));
    RunActionsAtRest();
}

void UICResourceBar::RunActionsAtRest() {
    if (m_tweenState != TweeningState::IDLE || !m_pendingAdditions.empty() || !m_pendingRemovals.empty())
        return;
    for (const Delegate<void()>& action : std::exchange(m_tweensEndActions, std::vector<Delegate<void()>>()))
        Guarded("resource bar", [&action] { action(); });
}

void UICResourceBar::Restart(Handle<TimerC>& timer, float seconds, void (UICResourceBar::*handler)()) {
    TimerS::RemoveComponent(timer);
    timer = TimerS::AddComponent(m_eventReceiverEntity, "Resource bar", seconds, 0, false, {this, handler});
}

void UICResourceBar::UpdateDarkener() {
    const bool isLong = m_currentResources.size() >= 6;
    if (isLong == static_cast<bool>(m_darkener)) return;
    if (!isLong) return std::exchange(m_darkener, nullptr)->HideUI(true, true);

    auto* band = New<UICanvas>(nullptr, false, "Resource bar darkener");
    band->SetCamera(m_camera, false, false);
    band->Place({.height = 0.0325 * ScreenAverage, .align = {.y = 1}, .depth = -12});
    band->SetDrawHandler(UIDrawHandlers::Filled(VerticalGradient{"00000000", "000000dd"}));
    band->Update();
    m_darkener = New<HideableUIElement>(band, Vector2(0, 1.5f), OwnHeight);
    m_darkener->OverrideTweenProperties(TweenStyle::CubicOut, 0.1f, TweenStyle::CubicOut, 0.1f);
    m_darkener->HideUI(false);
    m_darkener->ShowUI(true);
}

}  // namespace Brindlemark
