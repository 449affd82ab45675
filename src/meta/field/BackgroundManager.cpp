#include "meta/field/BackgroundManager.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "content/ResourceManager.h"
#include "engine/Texture.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/Lobby.h"
#include "meta/player/ArmySlots.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {

using Scroller = BackgroundScrollerRight;

// --- A panel

void BackgroundSlide::ChangeSlideData(SlideDataBase* slideData) {
    if (m_slideData) m_slideData->UnloadBundle();
    if (m_slideDrawer) m_slideDrawer->DestroySlide();
    m_slideData = slideData;
    m_slideData->LoadFromBundle();
    m_slideDrawer = SlideDrawerNormal::Create(m_slideData, this);
    m_slideDrawer->CreateSlide();
    m_slideDrawer->SetSlidingDrawOrders();
    MoveToPlace(m_yOffset);
    if (m_effect) m_effect->Destroy();
    m_effect = MakeEffect();
    if (m_effect) m_effect->SetSortingOrderOffset(m_sortingOrderOffset);
}

/// A camp and a region have their own, whatever size the army beside them gives the strips.
SlideEffect* BackgroundSlide::MakeEffect() const {
    const Vector2 size(m_width, m_height);
    const SlideDataBase* data = m_slideData;
    if (const auto* camp = dynamic_cast<const SlideDataCamp*>(data))
        return SlideEffect::ForRank(camp->m_rank, m_rootTC, size, m_flipX);
    if (const auto* map = dynamic_cast<const SlideDataSagaMap*>(data))
        return SlideEffect::ForRank(map->m_region, m_rootTC, size, m_flipX);
    const auto* theme = dynamic_cast<const SlideData*>(data);
    return theme ? SlideEffect::ForTheme(theme->m_name, m_rootTC, size, m_flipX) : nullptr;
}

void BackgroundSlide::ShowEffect(bool isShown, int order) {
    if (!m_effect) return;
    m_effect->SetShown(isShown);
    m_effect->SetSortingOrderOffset(order);
}

void BackgroundSlide::PauseEffect(bool paused) {
    if (m_effect) m_effect->SetPaused(paused);
}

void BackgroundSlide::ChangeSlideSize(bool tween) {
    m_slideDrawer->ChangeSlideSize(tween);
    if (m_effect) m_effect->ChangeSize({m_width, m_height});
}

void BackgroundSlide::MoveToPlace(float yOffset) {
    m_yOffset = yOffset;
    const Vector3 place = m_rootTC->transform->LocalPosition();
    TransformS::SetPosition(m_rootTC, {place.x, yOffset, place.z});
}

void BackgroundSlide::Destroy() {
    if (m_effect) m_effect->Destroy();
    if (m_slideData) m_slideData->UnloadBundle();
    if (m_slideDrawer) m_slideDrawer->DestroySlide();
    Retire();
}

static void DestroyAll(BackgroundManager::Slides& slides) {
    for (const Ref<BackgroundSlide>& slide : slides)
        slide->Destroy();
    slides.clear();
}

// --- The strips

void BackgroundManager::Construct(ArmySlotLevelManager* armySlots, int rank) {
    m_armySlots = armySlots;
    TakeSizes(rank);
    m_rootEntity = EntityManager::AddEntity("Backgrounds");
    m_rootTC = TransformS::AddComponent(m_rootEntity);
    for (Handle<TransformC>* strip : {&m_leftSlideTC, &m_rightSlideTC}) {
        *strip = TransformS::AddComponent(m_rootEntity);
        TransformS::ParentComponent(*strip, m_rootTC);
    }
    PlaceStrips();
    CreateArmySlotSlides();
    CreateRightSlides();
    CreateEnds(false, m_leftExtraSlides, m_leftBlurSlides);
    CreateEnds(true, m_rightExtraSlides, m_rightBlurSlides);
    PlaceSlides();
    Subscribe();
}

void BackgroundManager::Destroy() {
    for (Slides* slides : {&m_leftSlides, &m_rightSlides, &m_leftExtraSlides, &m_rightExtraSlides,
                           &m_leftBlurSlides, &m_rightBlurSlides})
        DestroyAll(*slides);
    EntityManager::RemoveEntity(m_rootEntity);
    Retire();
}

int BackgroundManager::NumberOfArmySlots() const {
    return static_cast<int>(m_armySlots->GetActiveMultiSlot()->m_levels.size());
}

int BackgroundManager::CurrentArmyIndex() const {
    return m_armySlots->GetActiveMultiSlot()->m_currentIndex;
}

BackgroundSlide* BackgroundManager::CurrentLeftSlide() const {
    return m_leftSlides.at(static_cast<size_t>(CurrentArmyIndex()));
}

BackgroundSlide* BackgroundManager::CurrentRightSlide() const {
    return m_rightSlides.at(static_cast<size_t>(m_rightScroller ? m_rightScroller->m_ySlideIndex : 0));
}

// --- Sizes

float BackgroundManager::GetOrthoSizeForRank(int rank) {
    return Lobby::CalculateCamOrthoSize(BrindlemarkLevel::LayerWidthByRank(static_cast<float>(rank)));
}

void BackgroundManager::TakeSizes(int rank) {
    constexpr float kAroundArmy = 28, kMoreByRank = 1.5f;
    const auto* lobby = Lobby::Current();
    m_rank = rank;
    m_editHeight = BrindlemarkLevel::EditHeightByRank(static_cast<float>(rank));
    const float view =
        lobby && lobby->m_cameraZoomTwc ? lobby->m_cameraZoomTwc->endValue.x : GetOrthoSizeForRank(rank);
    m_cutWidth = view * UIManager::ScreenAspectRatio();
    m_cutHeight = m_editHeight + kAroundArmy + static_cast<float>(rank) * kMoreByRank;
}

void BackgroundManager::ChangeSize(int rank) {
    EndTweens();
    const float oldCutWidth = m_cutWidth;
    TakeSizes(rank);
    PlaceStrips();
    FollowZoom(oldCutWidth);
    for (Slides* slides : {&m_leftSlides, &m_rightSlides, &m_leftExtraSlides, &m_rightExtraSlides,
                           &m_leftBlurSlides, &m_rightBlurSlides}) {
        for (const Ref<BackgroundSlide>& slide : *slides) {
            slide->m_width = m_cutWidth;
            slide->m_height = m_cutHeight;
            slide->m_editHeight = m_editHeight;
            slide->m_rank = m_rank;
            slide->ChangeSlideSize(false);
        }
    }
    PlaceSlides();
}

/// Both strips widen and narrow with the view, so that they always meet in its middle.
void BackgroundManager::FollowZoom(float oldCutWidth) {
    constexpr float kDuration = 0.25f;
    const auto* lobby = Lobby::Current();
    if (!lobby || !lobby->m_isFastZoomChangeInProgress || m_cutWidth >= oldCutWidth) return;
    const float scale = oldCutWidth / m_cutWidth;
    const auto add = [&](TransformC* strip, float side) {
        const float x = strip->transform->LocalPosition().x;
        m_resizeTweens.push_back(TweenS::AddTransformTween(strip, TweenedProperty::Scale,
                                                           TweenStyle::CubicOut, Vector3(scale, 1, 1),
                                                           Vector3(1), kDuration, 0, true));
        // Only sideways, since the strip may be rolling to another camp.
        TweenC* move = TweenS::AddFloatTween(m_rootEntity, TweenStyle::CubicOut,
                                             x + side * (scale - 1) * m_cutWidth / 2, x, kDuration, 0,
                                             {this, [strip](float now) {
                                                  const Vector3 place = strip->transform->LocalPosition();
                                                  TransformS::SetPosition(strip, {now, place.y, place.z});
                                              }});
        TweenS::SetRemoveComponentAtFinish(move, true);
        m_resizeTweens.push_back(move);
    };
    add(m_leftSlideTC, -1);
    add(m_rightSlideTC, 1);
}

void BackgroundManager::EndTweens() {
    for (Handle<TweenC>& tween : m_resizeTweens)
        if (tween) TweenS::RemoveComponent(tween, true);
    m_resizeTweens.clear();
}

void BackgroundManager::PlaceStrips() {
    constexpr float kMovedByMenu = 50;
    const auto place = [this](TransformC* strip, float side, int index) {
        const float z = strip->transform->LocalPosition().z;
        TransformS::SetPosition(strip, {side * m_cutWidth / 2, m_cutHeight * static_cast<float>(index), z});
    };
    place(m_leftSlideTC, -1, VisualArmySlotIndex());
    int index = m_rightScroller ? m_rightScroller->m_ySlideIndex : 0;
    if (m_rightScroller && std::abs(m_rightScroller->m_currentYSpeed) > kMovedByMenu)
        index -= m_rightScroller->m_deltaIndexOfPreviousSlideChange;
    place(m_rightSlideTC, 1, index);
}

// --- Panels

BackgroundSlide* BackgroundManager::AddSlide(Slides& slides, SlideDataBase* data, bool isRight, int order) {
    auto* slide = New<BackgroundSlide>();
    slide->m_parentTC = isRight ? m_rightSlideTC : m_leftSlideTC;
    slide->m_width = m_cutWidth;
    slide->m_height = m_cutHeight;
    slide->m_editHeight = m_editHeight;
    slide->m_rank = m_rank;
    slide->m_flipX = isRight && data->TypeID() != SlideDataBase::Type::SIMPLE;
    slide->m_sortingOrderOffset = order;
    slide->ChangeSlideData(data);
    slides.push_back(slide);
    return slide;
}

void BackgroundManager::CreateArmySlotSlides() {
    int index = 0;
    for (const Ref<Data::LevelData>& level : m_armySlots->GetActiveMultiSlot()->m_levels) {
        const std::string name = level ? std::string(level->slide) : "";
        AddSlide(m_leftSlides, SlideDataManager::GetSlide(name), false, (index++ - 1) * SORTING_ORDER_OFFSET);
    }
}

void BackgroundManager::CreateRightSlides() {
    constexpr const char* kCamps[] = {
        SlideDataManager::CAMP_SLIDE_NAME, SlideDataManager::SAGA_MAP_SLIDE_NAME,
        SlideDataManager::MULTIEVENT_CAMP_SLIDE_NAME, SlideDataManager::PVE_CAMP_SLIDE_NAME};
    int order = -2 * SORTING_ORDER_OFFSET;
    for (const char* camp : kCamps) {
        AddSlide(m_rightSlides, SlideDataManager::GetSlide(camp), true, order);
        order += SORTING_ORDER_OFFSET;
    }
}

/// What goes by beyond the panels that can be stopped at.
void BackgroundManager::CreateEnds(bool isRight, Slides& extra, Slides& blurred) {
    constexpr int kBlurredSlides = 4, kFarBehind = -20000;
    const int order =
        ((isRight ? RIGHT_SIDE_SLIDE_AMOUNT : NumberOfArmySlots()) / 2 + 1) * SORTING_ORDER_OFFSET;
    for (const int side : {-1, 1}) {
        const std::string name = SlideDataManager::GetRandomSlideName(SlideDataManager::CAMP_SLIDE_NAME);
        AddSlide(extra, SlideDataManager::GetSlide(name), isRight, side * order);
    }
    Engine::Texture* texture = ResourceManager::GetTexture(BM_RESOURCE::scroll_1_Texture2D);
    for (int i = 0; i < kBlurredSlides; ++i)
        AddSlide(blurred, New<SlideDataSimple>(texture, isRight), isRight, kFarBehind)
            ->ChangeSlideSize(false);
}

void BackgroundManager::PlaceSlides() {
    for (size_t i = 0; i < m_leftSlides.size(); ++i)
        m_leftSlides[i]->MoveToPlace(GetPresetArmyLocalPositionY(static_cast<int>(i)));
    for (size_t i = 0; i < m_rightSlides.size(); ++i)
        m_rightSlides[i]->MoveToPlace(-m_cutHeight * static_cast<float>(i));
    PlaceExtras(m_leftExtraSlides, 2, 2);
    PlaceExtras(m_rightExtraSlides, 1, RIGHT_SIDE_SLIDE_AMOUNT);
    PlaceBlurredLeft();
    PlaceBlurredRight();
}

void BackgroundManager::PlaceExtras(const Slides& slides, float top, float bottom) {
    slides[0]->MoveToPlace(m_cutHeight * top);
    slides[1]->MoveToPlace(-m_cutHeight * bottom);
}

void BackgroundManager::PlaceBlurredLeft() {
    const float height = m_leftBlurSlides[0]->m_height;
    m_leftLoopY = (static_cast<float>(NumberOfArmySlots() / 2) + 1.25f) * m_cutHeight + height / 2;
    m_leftMaxY = m_leftLoopY + height;
    const float places[] = {-m_leftLoopY, -m_leftMaxY, m_leftLoopY, m_leftMaxY};
    for (size_t i = 0; i < std::size(places); ++i)
        m_leftBlurSlides[i]->MoveToPlace(places[i]);
}

void BackgroundManager::PlaceBlurredRight() {
    const float height = m_rightBlurSlides[0]->m_height;
    m_rightMaxLoopY = 1.5f * m_cutHeight + height / 2;
    m_rightMaxEdgeY = m_rightMaxLoopY + height;
    m_rightMinLoopY = -(RIGHT_SIDE_SLIDE_AMOUNT + 0.5f) * m_cutHeight - height / 2;
    m_rightMinEdgeY = m_rightMinLoopY - height;
    const float places[] = {m_rightMaxLoopY, m_rightMaxEdgeY, m_rightMinLoopY, m_rightMinEdgeY};
    for (size_t i = 0; i < std::size(places); ++i)
        m_rightBlurSlides[i]->MoveToPlace(places[i]);
}

void BackgroundManager::SetBlurTexture(Engine::Texture* texture) {
    for (const Ref<BackgroundSlide>& slide : m_rightBlurSlides)
        static_cast<SlideDrawerSimple*>(slide->m_slideDrawer.Get())->ChangeSpriteTexture(texture);
}

// --- Other fields

void BackgroundManager::LeftSideArmiesChanged() {
    DestroyAll(m_leftSlides);
    CreateArmySlotSlides();
    PlaceSlides();
}

void BackgroundManager::ChangeLeftSlideBG(SlideData* data) {
    constexpr float kDip = 0.25f, kDipTime = 0.05f;
    BackgroundSlide* slide = CurrentLeftSlide();
    slide->ChangeSlideData(data);
    const Vector3 place = slide->m_rootTC->transform->LocalPosition();
    TweenC* dip = TweenS::AddTransformTween(slide->m_rootTC, TweenedProperty::Position, TweenStyle::Linear,
                                            place, place - Vector3(0, kDip, 0), kDipTime, 0, true);
    TweenS::SetAdditionalTweenProperties(dip, 0, true, TweenStyle::Linear);
    SetBattleDrawOrders();
}

void BackgroundManager::ChangeRightSlideBG(SlideData* data, int index) {
    using Type = SlideDataBase::Type;
    const auto changesWithin = [](const SlideDataBase* slide) {
        return slide && (slide->TypeID() == Type::CAMP || slide->TypeID() == Type::SAGA);
    };
    const auto* old = dynamic_cast<const SlideData*>(m_rightSlideData.Get());
    const bool isSame = old && old->m_name == data->m_name && !changesWithin(old) && !changesWithin(data);
    if (isSame) return;
    m_rightSlideData = data;
    m_rightSlides.at(static_cast<size_t>(index))->ChangeSlideData(data);
}

void BackgroundManager::SetRightSlideBG(int index, const std::string& slideName) {
    BackgroundSlide& slide = *m_rightSlides.at(static_cast<size_t>(index));
    SlideData* data = SlideDataManager::GetSlide(slideName);
    if (slide.m_slideData == data) return;
    slide.ChangeSlideData(data);
    if (&slide == CurrentRightSlide()) slide.m_slideDrawer->SetBattleDrawOrders();  // it won't move there
}

bool BackgroundManager::SetBattleGroundToBottom() {
    if (!m_rightSlideData || m_rightSlideData->TypeID() != SlideDataBase::Type::NORMAL) return false;
    m_rightExtraSlides[1]->ChangeSlideData(m_rightSlideData);
    PlaceExtras(m_rightExtraSlides, 1, RIGHT_SIDE_SLIDE_AMOUNT);
    return true;
}

// --- What covers what

static void SetUnitOrders(int order) {
    auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
    for (Unit* unit : units)
        unit->m_looks.SetDrawingOrders(order);
}

/// In battles only the panel that is fought on moves.
static void ShowEffects(const BackgroundManager::Slides& slides, const BackgroundSlide* only = nullptr) {
    for (const Ref<BackgroundSlide>& slide : slides)
        slide->ShowEffect(!only || slide == only, only ? 0 : slide->m_sortingOrderOffset);
}

void BackgroundManager::SetBattleDrawOrders() {
    SetUnitOrders(0);
    CurrentLeftSlide()->m_slideDrawer->SetBattleDrawOrders();
    ShowEffects(m_leftSlides, CurrentLeftSlide());
}

void BackgroundManager::SetMovingSliderDrawOrders() {
    SetUnitOrders(BaseSortingOrder());
    CurrentLeftSlide()->m_slideDrawer->SetSlidingDrawOrders();
    ShowEffects(m_leftSlides);
}

void BackgroundManager::ChangeSlidesVisibility(const SlideVisibilityData& change) {
    const bool isRight = change.slideSide == SlideVisibilityData::RIGHT;
    const bool isExtra = change.slideType == SlideVisibilityData::EXTRA;
    for (const Ref<BackgroundSlide>& slide : isRight ? (isExtra ? m_rightExtraSlides : m_rightBlurSlides)
                                                     : (isExtra ? m_leftExtraSlides : m_leftBlurSlides)) {
        if (change.visibility == SlideVisibilityData::SHOWN)
            slide->m_slideDrawer->Show();
        else
            slide->m_slideDrawer->Hide();
    }
}

// --- Events

void BackgroundManager::Subscribe() {
    const auto on = [this](const char* event, auto handler) {
        EventS::SubscribeToEvent(m_rootEntity, Scroller::EVENT_SOURCE, event, {this, handler});
    };
    const auto slideOf = [](const Any& data) {
        return SlideDataManager::GetSlide(data.Get<std::string>(SlideDataManager::DEFAULT_SLIDE_NAME));
    };
    on(Scroller::EVENT_CHANGE_SLIDES_VISIBILITY, [this](const Any& data) {
        if (const auto* change = data.As<SlideVisibilityData>()) ChangeSlidesVisibility(*change);
    });
    on(Scroller::EVENT_CHANGE_LEFT_SLIDE,
       [this, slideOf](const Any& data) { ChangeLeftSlideBG(slideOf(data)); });
    on(Scroller::EVENT_CHANGE_RIGHT_SLIDE,
       [this, slideOf](const Any& data) { ChangeRightSlideBG(slideOf(data), Camps::PVP); });
    on(Scroller::EVENT_CHANGE_RIGHT_SAGA_SLIDE,
       [this, slideOf](const Any& data) { ChangeRightSlideBG(slideOf(data), Camps::SAGA); });
    on(Scroller::EVENT_PAUSE_EFFECTS, [this](const Any& paused) {
        for (const Slides* slides : {&m_leftSlides, &m_rightSlides, &m_leftExtraSlides, &m_rightExtraSlides})
            for (const Ref<BackgroundSlide>& slide : *slides)
                slide->PauseEffect(paused.Get<bool>());
    });
    on(Scroller::EVENT_BATTLE_DRAW_ORDERS, [this] {
        SetMovingSliderDrawOrders();
        SetBattleDrawOrders();
    });
    on(Scroller::EVENT_RIGHT_SLIDE_BATTLE_DRAW_ORDERS, [this] {
        CurrentRightSlide()->m_slideDrawer->SetBattleDrawOrders();
        ShowEffects(m_rightSlides, CurrentRightSlide());
    });
    on(Scroller::EVENT_RIGHT_SLIDE_MOVING_SLIDE_DRAW_ORDERS, [this] {
        CurrentRightSlide()->m_slideDrawer->SetSlidingDrawOrders();
        ShowEffects(m_rightSlides);
    });
}

}  // namespace Brindlemark
