#include "meta/chat/FragmentPopups.h"

#include <algorithm>
#include <array>

#include "base/Numbers.h"
#include "base/Text.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/BmState.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Donations.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Player.h"
#include "engine/RichText.h"
#include "framework/Entity.h"
#include "meta/clans/ClansStateUI.h"
#include "meta/clans/UnitCard.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/Grid.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICButton, Corbeline::UICTextFitted;
using enum RelativeTo;

// --- Asking

static bool CanBeAskedFor(const UnitGroupData& group, const Data::PlayerData& player) {
    const int rarity = ItemKinds::GetRarityValue(group.rarity);
    return group.isLive && group.isRequestable && rarity > 0 &&
           std::ranges::count(group.tags, "hideInventory") == 0 &&
           (rarity < 3 || Data::FragmentRequestDataObject::CanRequestMythics(player)) &&
           GameManager::IsUnitUnlocked(player, group.name);
}

void FragmentRequestPopup::Construct(BmState* screen, Delegate<void(const std::string&)> chosen) {
    UIFramedPopup::Construct(screen, PopupSize::PURCHASE_WIDE,
                             I18n::Translate("clan_select_unit_popup_header"));
    m_chosen = std::move(chosen);
    std::array<std::vector<const UnitGroupData*>, 3> categories;
    for (const UnitGroupData* group : UnitDatabase::GetUnitGroups())
        if (CanBeAskedFor(*group, *screen->m_playerData))
            categories.at(static_cast<size_t>(ItemKinds::GetRarityValue(group->rarity) - 1)).push_back(group);
    Corbeline::UIContainerScrollableVertical* scroller = AddScroller();
    UIComponent* list = scroller->m_vertiList;
    for (int i = 0; i < 3; ++i)
        if (const auto& groups = categories.at(static_cast<size_t>(i)); !groups.empty())
            AddCategory(list, i + 1, groups);
    AddGridEnd(list);
    // They can be asked for on some days only.
    if (!categories[2].empty()) scroller->SetScrollPosition(0, 1);
    Open();
}

void FragmentRequestPopup::AddCategory(UIComponent* list, int rarity,
                                       const std::vector<const UnitGroupData*>& groups) {
    constexpr const char* kNames[] = {"common_units", "rare_units", "mythic_units"};
    const int amount = GameConfig::m_donationConfig->GetRequestAmount(m_screen->m_playerData->rank, rarity);
    auto* header = Add<UICanvas>(list, {.height = 0.07 * ScreenShortest, .depth = -10});
    Add<UICategoryDivider>(header, {.height = 0.2 * ParentHeight, .align = {.y = 1}});
    Add<UICTextFitted>(header, {.width = 0.9 * ParentWidth, .height = 0.6 * ParentHeight, .align = {.y = 0}},
                       I18n::Translate(kNames[rarity - 1]) + " - " +
                           I18n::Translate(amount > 1 ? "shards_per_request" : "shard_per_request", {amount}),
                       ClansStateUI::ClanStateWoodText())
        ->SetTextAlign(Align::Left);
    AddGrid(list, 5, groups,
            [this](UIComponent* row, const UnitGroupData* group) { return AddCard(row, group); },
            {.cellHeight = Between(2.1, 1.92, 1.92) * OwnWidth,  // with room for the button to ask
             .spacing = 0.045 * ParentWidth,
             .margins = {0.05, 0.01, ParentWidth}});
}

UIComponent* FragmentRequestPopup::AddCard(UIComponent* row, const UnitGroupData* group) {
    auto* slot = New<UICanvas>(row);
    PlayerInventoryData& inventory = *m_screen->m_inventory;
    const Data::InventoryUnit* best = inventory.GetHighestLevelUnit(group->name);
    const bool hasFragments = m_screen->m_playerData->resources->GetFragmentAmount(group->name) > 0;
    const int level = best           ? best->unitLevel
                      : hasFragments ? UIUnitCard::ONLY_FRAGMENTS
                                     : UIUnitCard::NOTHING;
    const Data::SkinDataObject* skin = nullptr;
    if (best && m_screen->m_currentLevelData)
        skin = m_screen->m_currentLevelData->GetSelectedSkinForUnit(group->unitName);
    auto* card = Add<UIUnitCard>(slot, {.height = 1.6 * OwnWidth, .align = {.y = 1}}, group->name,
                                 skin ? skin : DefaultSkinOf(group->name), level, &inventory);
    EntityManager::AddTagForEntity(card->m_entity, group->name);
    if (level != UIUnitCard::NOTHING)
        card->SetHitAction({this, [this, slot, card, group = Ref(group)] { Select(slot, card, group); }});
    return slot;
}

void FragmentRequestPopup::Select(UIComponent* slot, UIUnitCard* card, const UnitGroupData* group) {
    if (m_selected == card) return;
    if (m_ask) m_ask->DestroyNow();
    m_selected = card;
    card->UnitNameVisibility(true);
    SoundManager::PlayUISound("/UIButtonSmall");
    const int amount =
        GameConfig::m_donationConfig->GetRequestAmount(m_screen->m_playerData->rank, group->rarity);
    m_ask = Add<UICButton>(slot,
                           {.width = 1.3 * ParentWidth,
                            .height = 0.085 * ScreenShortest,
                            .margins = {0.1, 0.08, OwnHeight},
                            .align = {.y = 0},
                            .depth = -30},
                           Delegate<void()>(this, [this, name = group->name] {
                               const Delegate<void(const std::string&)> chosen = m_chosen;
                               Close();
                               if (chosen) chosen(name);
                           }));
    UIButtonDrawer::DrawButton(m_ask, ButtonColorScheme::Green);
    Add<UICTextFitted>(m_ask, {.height = 0.5 * ParentHeight, .align = {.y = 1}, .depth = -2},
                       I18n::Translate("clan_confirm_request"), ClansStateUI::ClanButtonLabelFont());
    Add<UICTextFitted>(m_ask, {.height = 0.5 * ParentHeight, .align = {.y = 0}, .depth = -2},
                       "+" + IntText(amount), ClansStateUI::ClanButtonLabelFont());
    m_ask->CloseOnTouchElsewhere(card);  // which doesn't choose the card again
    m_ask->Update();
    m_scroller->BringIntoView(m_ask);
}

/// A touch elsewhere has taken the button away.
void FragmentRequestPopup::Step() {
    UIFramedPopup::Step();
    if (!m_selected || m_ask) return;
    m_selected->UnitNameVisibility(false);
    m_selected = nullptr;
}

// --- Those who gave

void FragmentDonorsState::Enter() {
    BmState::Enter();
    auto* popup = New<UIFramedPopup>(this, PopupSize::PURCHASE_WIDE,
                                     I18n::Translate("clan_fragments_received_popup_header"));
    popup->SetCloseAction({this, [this] { m_stateMachine->ClearState(); }});
    const Ref<Data::FragmentRequestDataObject> request = m_playerData->fragmentRequest;
    int total = 0;
    for (const auto& [id, count] : request->GetUnseenDonationCounts())
        total += count;
    UIComponent* content = popup->AboveButtons();
    content->SetMargins({0.04, 0.04, 0.015, 0.035});  // it has no buttons
    auto* card = Add<UIUnitCard>(Add<UICanvas>(content, {.height = 0.46 * Siblings}),
                                 {.width = 0.625 * OwnHeight}, request->unitGroup);
    card->SetSimpleCount(total);
    auto* panel = Add<UICanvas>(content, {.height = 0.54 * Siblings});
    panel->SetDrawHandler(DrawPlate(ClanPlate::Dark));
    panel->SetMargins({0.02, 0.01});
    if (const Data::TeamDataObject* clan = m_playerData->teamData) {
        auto* header =
            Add<UIHorizontalList>(panel, {.height = 0.16 * ParentHeight, .align = {.y = 1}, .depth = -2});
        static_cast<UIList*>(header)->SetSpacing(0.15f, OwnHeight);
        Add<UICBundledFittedTexture>(header, {.width = 1.1 * ParentHeight, .height = 1.2 * ParentHeight},
                                     clan->bannerID);
        Add<UICTextFitted>(header, {.width = 0.6 * ScreenShortest, .height = 1 * ParentHeight},
                           I18n::Translate("clan_donated", {Engine::RichText::Escape(clan->name)}),
                           ClansStateUI::ClanStateWoodText())
            ->SetTextAlign(Align::Left);
    }
    AddDonors(panel);
    popup->Open("/UINotificationBell");
    request->AcknowledgeDonors();
}

void FragmentDonorsState::AddDonors(UIComponent* panel) {
    constexpr size_t kRows = 6, kMost = 2 * kRows;
    struct Donor {
        std::string name;
        int count;
    };
    std::vector<Donor> donors;
    for (const auto& [id, count] : m_playerData->fragmentRequest->GetUnseenDonationCounts()) {
        const Data::TeamDataObject* clan = m_playerData->teamData;
        const Data::PlayerProfileData* member = clan ? clan->FindMember(id) : nullptr;
        donors.push_back(
            {member ? Engine::RichText::Escape(member->name) : I18n::Translate("clan_donated_unknown_player"),
             count});
    }
    std::ranges::stable_sort(donors, std::greater(), &Donor::count);
    auto* columns =
        Add<UIFixedWidthHList>(panel, {.height = 0.8 * ParentHeight, .align = {.y = 0}, .depth = -2});
    static_cast<UIList*>(columns)->SetSpacing(0.04f, ParentWidth);
    UIFixedHeightVList* column = nullptr;
    for (size_t i = 0; i < std::min(donors.size(), kMost); ++i) {
        if (i % kRows == 0)
            column = Add<UIFixedHeightVList>(columns, {.width = 1 * Siblings}, static_cast<int>(kRows),
                                             "DonorsColumn");
        auto* row = Add<UICanvas>(column, {.height = 1 * Siblings});
        if (i + 1 == kMost && donors.size() > kMost) {
            Add<UICTextFitted>(row, {.height = 0.8 * ParentHeight},
                               ToUpper(I18n::Translate("clan_donors_and_more")),
                               ClansStateUI::ClanStateWoodText());
            break;
        }
        Add<UICTextFitted>(row,
                           {.width = 0.82 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 0}},
                           donors[i].name, ClansStateUI::ClanStateWoodText())
            ->SetTextAlign(Align::Left);
        Add<UICTextFitted>(row,
                           {.width = 0.15 * ParentWidth, .height = 0.8 * ParentHeight, .align = {.x = 1}},
                           "+" + IntText(donors[i].count), ClansStateUI::ClansStateOrangeText())
            ->SetTextAlign(Align::Right);
    }
}

}  // namespace Brindlemark
