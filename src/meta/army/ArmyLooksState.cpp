#include "meta/army/ArmyLooksState.h"

#include "battle/units/UnitDatabase.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/field/SlideData.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/CosmeticCards.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using enum RelativeTo;
using Kind = ItemKinds;

// --- The list

namespace {

using Ids = std::vector<std::string>;

/// Those that players can have, in their order.
template <class T>
Ids Sorted(std::vector<T*> looks, std::string T::* id, bool (*isWanted)(const T&) = nullptr) {
    std::erase_if(looks, [&](const T* look) {
        if constexpr (requires { look->values; }) {
            const std::string* hide = look->values.Find("hide");
            if (hide && ToLower(*hide) == "true") return true;
        }
        return !look->isLive || (isWanted && !isWanted(*look));
    });
    std::ranges::stable_sort(looks, {}, &T::displayOrder);
    Ids ids;
    for (const T* look : looks)
        ids.push_back(look->*id);
    return ids;
}

struct Section {
    Kind::Word category;
    const char* header;
    int perRow;
    double cellHeight;  // in widths
    Ids (*ids)();
};
using Title = Data::TitleDataObject;
constexpr Section kSections[] = {
    {Kind::BRINDLEMARK, "Fields", 3, 0.8,
     [] { return Sorted(Definitions::GetBattlefields(), &Data::BattleFieldDataObject::name); }},
    {Kind::BANNER_BG, "Banner backgrounds", 2, 0.4,
     [] { return Sorted(Definitions::GetBanners(), &Data::BannerDataObject::bannerId); }},
    {Kind::PORTRAIT, "Portraits", 3, 0.9,
     [] { return Sorted(Definitions::GetPortraits(), &Data::PortraitDataObject::portraitId); }},
    {Kind::TITLE, "Titles", 2, 0.3,
     [] {
         return Sorted<Title>(Definitions::GetTitles(), &Title::titleId, [](const Title& title) {
             return !title.IsLeagueTitle() && !title.IsRankedTitle();
         });
     }},
    {Kind::TITLE, "League titles", 1, 0.15,
     [] {
         return Sorted<Title>(Definitions::GetTitles(), &Title::titleId,
                              [](const Title& title) { return title.IsLeagueTitle(); });
     }},
    {Kind::TITLE, "Ranked titles", 1, 0.15,
     [] {
         return Sorted<Title>(Definitions::GetTitles(), &Title::titleId, [](const Title& title) {
             return title.IsRankedTitle() && !title.IsLeagueTitle();
         });
     }},
};

}  // namespace

void UIBannerCustomization::Construct(UIComponent* container, const PlayerInventoryData& inventory) {
    UIContainerScrollableVertical::Construct(container, nullptr, "ContainerVerticalScroll");
    for (const Section& section : kSections) {
        Ids ids = section.ids();
        std::erase_if(ids, [&](const std::string& id) {
            return !inventory.HasCosmetic(std::string(section.category), id);
        });
        if (ids.empty()) continue;
        AddGridHeader(m_vertiList, section.header);
        const auto perRow = static_cast<size_t>(section.perRow);
        ids.resize((ids.size() + perRow - 1) / perRow * perRow);  // empty places fill the last row
        AddGrid(m_vertiList.Get(), section.perRow, ids,
                [&](UIComponent* row, const std::string& id) {
                    return AddCell(row, section.category, id, inventory, section.perRow == 1);
                },
                {.cellHeight = section.cellHeight * OwnWidth});
    }
    AddGridEnd(m_vertiList);
    CreateTopAndBottomGradients(-4);
    SetScrollPosition(0, s_previousScroll);
}

UIComponent* UIBannerCustomization::AddCell(UIComponent* row, std::string_view category,
                                            const std::string& id, const PlayerInventoryData& inventory,
                                            bool isWide) {
    if (id.empty()) {
        auto* empty = New<UICanvas>(row);
        Add<UICanvas>(empty, {.width = 0.8 * ParentWidth, .height = 0.6 * ParentHeight})
            ->SetDrawHandler(+[](UIComponent* c) {
                UIPainter painter(c);
                painter.Fill(painter.CutRect(0.006f * UIManager::ScreenAverageSize()), "00000020");
            });
        return empty;
    }
    const int* level = inventory.m_cosmeticUpgradeLevels.Find(id);
    auto* card = New<UICosmeticCard>(row, category, id, true, level ? *level : 0, isWide);
    m_cards.emplace_back(card);
    if (card->IsNew()) m_unseen.emplace_back(card);
    return card;
}

void UIBannerCustomization::SetSelection(std::string_view category, const std::string& id) {
    for (const Handle<UICosmeticCard>& card : m_cards)
        if (card && card->Category() == category) card->SetSelection(card->m_id == id);
}

void UIBannerCustomization::Step() {
    UIContainerScrollableVertical::Step();
    const Rect window = m_parent->GetRectInScreenSpace();
    std::erase_if(m_unseen, [&](const Handle<UICosmeticCard>& card) {
        if (!card) return true;
        const Rect place = card->GetRectInScreenSpace();
        const float middle = place.y + place.height / 2;
        if (middle <= window.y || middle >= window.y + window.height) return false;
        NotificationManager::ConsumeCosmeticNotification(card->Category(), card->m_id);
        return true;
    });
}

void UIBannerCustomization::DestroyNow(bool removeFromManager) {
    s_previousScroll = ScrollPosition().y;
    UIContainerScrollableVertical::DestroyNow(removeFromManager);
}

// --- The tab

/// What can be chosen for the player's banner, and the part of it that shows that.
struct ArmyLooksState::BannerPart {
    const char* action;
    Kind::Word category, standard;
    std::string Data::PlayerData::* chosen;
    HttpC* (Data::PlayerData::*send)(const Data::PlayerData::Callbacks&) const;
    UIComponent* (*shownBy)(const UICPlayerBanner& banner);
};
const ArmyLooksState::BannerPart ArmyLooksState::kBannerParts[] = {
    {UICosmeticCard::ACTION_BANNER_SELECTED, Kind::BANNER_BG, Kind::DEFAULT_BANNER_ID,
     &Data::PlayerData::bannerBgId, &Data::PlayerData::SendBannerUpdate,
     [](const UICPlayerBanner& banner) -> UIComponent* { return banner.m_banner; }},
    {UICosmeticCard::ACTION_PORTRAIT_SELECTED, Kind::PORTRAIT, Kind::DEFAULT_PORTRAIT_ID,
     &Data::PlayerData::portraitId, &Data::PlayerData::SendPortraitUpdate,
     [](const UICPlayerBanner& banner) -> UIComponent* { return banner.m_portraitCanvas; }},
    {UICosmeticCard::ACTION_TITLE_SELECTED, Kind::TITLE, "default", &Data::PlayerData::titleId,
     &Data::PlayerData::SendTitleUpdate,
     [](const UICPlayerBanner& banner) -> UIComponent* { return banner.m_titleCanvas; }},
};

void ArmyLooksState::Construct(ArmyEditState* editor, UIComponent* container) {
    ArmyScreen::Construct(*editor, editor);
    m_looks = New<UIBannerCustomization>(container, *m_inventory);
    m_looks->m_state = this;  // hears of the cards' actions
    MarkChosen();
    for (const BannerPart& part : kBannerParts)
        SetAction(part.action, {this, [this, &part](const Any& id) { Choose(part, id.Get<std::string>()); }});
    SetAction(UICosmeticCard::ACTION_FIELD_DRAGGED_FROM_MENU,
              {this, [this](const Any& name) { ChooseField(name.Get<std::string>()); }});
}

/// Another army may stand on another field.
void ArmyLooksState::StateDataUpdated() {
    if (m_looks) MarkChosen();
}

void ArmyLooksState::MarkChosen() {
    for (const BannerPart& part : kBannerParts) {
        const std::string& chosen = (*m_playerData).*part.chosen;
        m_looks->SetSelection(part.category, chosen.empty() ? std::string(part.standard) : chosen);
    }
    const std::string field(m_currentLevelData->slide);
    m_looks->SetSelection(Kind::BRINDLEMARK,
                          SlideDataManager::Contains(field) ? field : SlideDataManager::DEFAULT_SLIDE_NAME);
}

void ArmyLooksState::Choose(const BannerPart& part, const std::string& id) {
    constexpr float kPulse = 0.05f;
    (*m_playerData).*part.chosen = id;
    if (part.category == Kind::TITLE) {
        const int* level = m_inventory->m_cosmeticUpgradeLevels.Find(id);
        m_playerData->titleUpgradeLevel = level ? *level : 0;
    }
    m_looks->SetSelection(part.category, id);
    SoundManager::PlayUISound("/UIChangeSkin");
    (m_playerData->*part.send)({});
    const UIMenuComponents* beside = m_editor->Host()->Components();
    if (!beside || !beside->m_playerBanner) return;
    UICLocalPlayerBanner* banner = beside->m_playerBanner->m_banner;
    banner->RefreshCustomizableParts(m_playerData);
    banner->Update();
    TweenC* pulse =
        TweenS::AddTransformTween(part.shownBy(*banner)->m_TC, TweenedProperty::Scale, TweenStyle::Linear,
                                  Vector3(1), {1.2f, 1.2f, 1}, kPulse, 0, true);
    TweenS::SetAdditionalTweenProperties(pulse, 0, true, TweenStyle::Linear);
}

void ArmyLooksState::ChooseField(const std::string& name) {
    if (name == std::string(m_currentLevelData->slide)) return SoundManager::PlayUISound("/UIError2");
    m_currentLevelData->slide = name;
    m_looks->SetSelection(Kind::BRINDLEMARK, name);
    using Scroller = BackgroundScrollerRight;
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE, Scroller::EVENT_CHANGE_LEFT_SLIDE, name);
    SoundManager::PlayUISound("/UIChangeField");
    m_editor->ArmyChanged();
}

}  // namespace Brindlemark
