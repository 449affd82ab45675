#include "meta/widgets/CosmeticCards.h"

#include "content/I18n.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "meta/player/NotificationManager.h"
#include "meta/widgets/Badges.h"
#include "meta/widgets/ItemPicture.h"
#include "meta/widgets/Titles.h"
#include "meta/widgets/UnitPicture.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture;
using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using enum RelativeTo;

/// Where a card has its signs: aligned, and moved up by a part of its height or by parts of the sign.
struct CosmeticKind {
    std::string_view category;
    NotificationManager::Kind notification;
    const char* action;
    PictureLook lockedLook;
    struct Sign {
        double x, y, right = 0, up = 0;
    } lock, badge, mark;
};

namespace {

using Card = UICosmeticCard;
using Notifications = NotificationManager::Kind;
constexpr CosmeticKind kKinds[] = {
    {.category = ItemKinds::BANNER_BG,
     .notification = Notifications::Banner,
     .action = Card::ACTION_BANNER_SELECTED,
     .lockedLook = PictureLook::LockedCosmetic,
     .lock = {1, 1},
     .badge = {0.9, 0.8},
     .mark = {1, 1, 0.2}},
    {.category = ItemKinds::PORTRAIT,
     .notification = Notifications::Portrait,
     .action = Card::ACTION_PORTRAIT_SELECTED,
     .lockedLook = PictureLook::LockedCosmetic,
     .lock = {1, 1},
     .badge = {0.9, 0.8},
     .mark = {1, 0.91, 0.2}},
    {.category = ItemKinds::TITLE,
     .notification = Notifications::Title,
     .action = Card::ACTION_TITLE_SELECTED,
     .lockedLook = PictureLook::Grey,
     .lock = {1, 0.5, 0, 0.3},
     .badge = {1, 1, 0, 0.1},
     .mark = {1, 1, 0.2, 0.3}},  // above the text, which may fill the plate
    {.category = ItemKinds::BRINDLEMARK,
     .notification = Notifications::Battlefield,
     .action = Card::ACTION_FIELD_DRAGGED_FROM_MENU,
     .lockedLook = PictureLook::DarkSilhouette,
     .lock = {1, 0.925},
     .badge = {1, 0.75},
     .mark = {1, 0.9, 0.25}},
    {.category = ItemKinds::SKIN,
     .notification = Notifications::Skin,
     .action = Card::ACTION_SKIN_SELECTED,
     .lockedLook = PictureLook::Silhouette,
     .badge = {1, 0.8},
     .mark = {1, 1, 0.3, -0.5}},
};

}  // namespace

void UICosmeticCard::Construct(UIComponent* parent, std::string_view category, const std::string& id,
                               bool unlocked, int upgradeLevel, bool isWide) {
    m_kind = std::ranges::find(kKinds, category, &CosmeticKind::category);
    UICButton::Construct(parent, m_kind->action, nullptr, id);
    m_id = id;
    EntityManager::AddTagForEntity(m_entity, id);
    RemoveDrawHandler();
    SetMargins({0});
    UISpriteBase* picture = AddPicture(upgradeLevel, unlocked, isWide);
    m_plate = isWide ? static_cast<UIComponent*>(picture) : this;
    if (!unlocked) {
        SetTouchableOff();
        if (category != ItemKinds::TITLE) ShowAs(picture, m_kind->lockedLook);
        if (category == ItemKinds::SKIN) return;  // its outline says enough
        const double size = BMUIConfig::LockSpriteSize();
        Add<UICSpriteFitted>(picture,
                             {.width = size * UIManager::DefaultRelativeTo,
                              .height = size * UIManager::DefaultRelativeTo,
                              .align = {m_kind->lock.x, m_kind->lock.y},
                              .offset = {0, m_kind->lock.up, ParentHeight},
                              .depth = -5},
                             SpriteS::GetFrame("lock"));
    } else if (NotificationManager::IsNew(m_kind->notification, id)) {
        auto* badge = New<UICNotificationSingle>(m_plate, NewNotification, 0);
        badge->Place(
            {.align = {m_kind->badge.x, m_kind->badge.y}, .offset = {0, m_kind->badge.up, ParentHeight}});
        badge->Blink(0.3f, 1);
        m_newBadge = badge;
    }
}

std::string_view UICosmeticCard::Category() const {
    return m_kind->category;
}

UISpriteBase* UICosmeticCard::AddPicture(int upgradeLevel, bool isUnlocked, bool isWide) {
    if (m_kind->category == ItemKinds::SKIN) return AddSkin();
    if (m_kind->category == ItemKinds::TITLE)
        return New<UICTitleBanner>(this, Definitions::FindTitle(m_id), upgradeLevel, isUnlocked,
                                   isWide ? "rankprize_banner_big" : "rankprize_banner");
    auto* picture = New<UICBundledFittedTexture>(this, GetItemFrameName(m_kind->category, m_id, 1));
    if (m_kind->category == ItemKinds::BANNER_BG) picture->m_part = {0.5f, 0, 0.5f, 1};
    return picture;
}

/// With its rarity and its name.
UISpriteBase* UICosmeticCard::AddSkin() {
    const Data::SkinDataObject* skin = Definitions::GetSkin(m_id);
    // What all players begin with is neither rare nor has it a name.
    const bool isUsual = skin->skinRarity.empty();
    auto* podium = Add<UICUnitPodiumLayout>(
        this, {.width = 0.8 * ParentWidth, .height = 0.82 * ParentHeight, .align = {.y = 1}},
        isUsual ? std::string(ItemKinds::BRONZE) : skin->skinRarity, 1);
    auto* label = Add<UICanvas>(
        this, {.width = 1.1 * ParentWidth, .height = 0.24 * ParentHeight, .align = {.y = 0}, .depth = -4});
    if (!isUsual)
        Add<UICTextFitted>(label, {.height = 0.42 * ParentHeight, .align = {.y = 1}},
                           I18n::Translate(ItemKinds::GetRarityNameForRarityMedal(skin->skinRarity)),
                           BMUIConfig::GetRarityFontData(skin->skinRarity));
    Add<UICTextFitted>(label, {.height = 0.52 * ParentHeight, .align = {.y = 0}},
                       I18n::Translate(isUsual ? "usual_skin" : m_id),
                       BMUIConfig::GetSkillRemoveButtonsFontData());
    return New<UIUnitPicture>(podium->m_unitCanvas, skin);
}

void UICosmeticCard::SetSelection(bool selected) {
    if (selected == IsSelected()) return;
    if (!selected) return m_mark->DestroyNow();
    if (m_newBadge) m_newBadge->Destroy();
    const double size = BMUIConfig::SelectedIconHeight();
    m_mark = Add<UICSpriteFitted>(m_plate,
                                  {.width = size * UIManager::DefaultRelativeTo,
                                   .height = size * UIManager::DefaultRelativeTo,
                                   .align = {m_kind->mark.x, m_kind->mark.y},
                                   .offset = {m_kind->mark.right, m_kind->mark.up, OwnWidth},
                                   .depth = -6},
                                  SpriteS::GetFrame("selected_mark"));
    if (m_actualWidth > 0) m_mark->Update();
}

}  // namespace Brindlemark
