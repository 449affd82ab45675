#include "meta/army/UnitSkinsState.h"

#include <algorithm>
#include <set>

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "meta/army/ArmyEditState.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/CosmeticCards.h"
#include "meta/widgets/Grid.h"
#include "ui/materials/UIConfig.h"
#include "ui/materials/UIMaterial.h"
#include "ui/widgets/Containers.h"

namespace Brindlemark {

void MenuStateUnitSkins::Construct(const ArmyScreen& above, const UnitGroupData* group) {
    ArmyDialogState::Construct(above, above.m_editor);
    m_group = group;
    SetAction(UICosmeticCard::ACTION_SKIN_SELECTED,
              {this, [this](const Any& id) { Choose(id.Get<std::string>()); }});
}

void MenuStateUnitSkins::Enter() {
    ArmyDialogState::Enter();
    UIFramedPopup* popup = CreatePopup(I18n::Translate("Skins"), PopupSize::HALF_SCREEN);
    Add<UICanvas>(popup->m_content, {.width = 0.98 * RelativeTo::ParentWidth, .depth = -1})
        ->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::PopupScrollableContentDrawHandler});
    const UnitData* unit = UnitDatabase::GetUnit(m_group->unitName);
    std::vector<Data::SkinDataObject*> skins = UnitDatabase::GetSkins(unit->skinIds);
    Data::SkinDataObject* usual = UnitDatabase::GetDefaultSkinData(m_group->unitName);
    if (std::ranges::count(skins, usual) == 0) skins.insert(skins.begin(), usual);
    std::ranges::stable_sort(skins, {}, &Data::SkinDataObject::displayOrder);
    constexpr int kPerRow = 3;
    if (std::ssize(skins) <= kPerRow)
        Add<Corbeline::UICSpriteFitted>(popup->m_content,
                                        {.width = 0.86 * RelativeTo::ParentWidth,
                                         .height = 0.5 * RelativeTo::ParentHeight,
                                         .align = {.y = 0.06},
                                         .depth = -2},
                                        SpriteS::GetFrame("skins_wardrobe"));
    const auto& owned = m_inventory->m_unlockedCosmetics[std::string(ItemKinds::SKIN)];
    const Data::SkinDataObject* worn = m_currentLevelData->GetSelectedSkinForUnit(m_group->unitName);
    AddGrid(popup->AddScroller()->m_vertiList.Get(), kPerRow, skins,
            [&](UIComponent* row, const Data::SkinDataObject* skin) {
                const bool isOwned = owned.contains(skin->skinID);
                auto* card = New<UICosmeticCard>(row, ItemKinds::SKIN, skin->skinID, isOwned);
                card->SetSelection(skin == worn && isOwned);
                m_cards.emplace_back(card);
                NotificationManager::ConsumeNotification(NotificationManager::Kind::Skin, skin->skinID);
                return card;
            },
            {.cellHeight = 1.3 * RelativeTo::OwnWidth});
    popup->Open("/UIButtonSmall");
}

void MenuStateUnitSkins::Choose(const std::string& id) {
    const Data::SkinDataObject* skin = UnitDatabase::GetSkin(id);
    if (skin == m_currentLevelData->GetSelectedSkinForUnit(m_group->unitName))
        return SoundManager::PlayUISound("/UIError2");
    // Data may let skins dress each other for ever.
    std::set<std::string> dressed;
    std::string unit = m_group->unitName;
    for (const Data::SkinDataObject* next = skin; dressed.insert(unit).second;) {
        m_currentLevelData->SetSkin(unit, next->skinID);
        const auto summoned = next->GetSpawnedSkins();
        if (!summoned) break;
        unit = summoned->unit;
        next = UnitDatabase::GetSkin(summoned->skin);
    }
    for (const Handle<UICosmeticCard>& card : m_cards)
        if (card) card->SetSelection(card->m_id == id);
    SoundManager::PlayUISound("/UIChangeSkin");
    for (const Ref<UnitGroup>& group : m_currentLevel->GetAllUnitGroups()) {
        if (group->m_data->name != m_group->name) continue;
        group->ChangeUnitSkin(UnitDatabase::GetSkin(id));
        group->FlashUnits();
    }
    m_editor->ArmyChanged();
}

}  // namespace Brindlemark
