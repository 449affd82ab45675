/*
 * Draws a tome as a stack of pictures: a gem for its kind, a frame for its rarity, its icon and a
 * badge if it is unique. One table gives each slot type its name and colour, and the name also
 * leads to the gem's picture. Construct makes the gem even without a tome, and SetUsable later
 * changes the look of the parts that exist.
 */
#include "meta/widgets/TomePicture.h"

#include "battle/units/UnitDatabase.h"
#include "data/ItemKinds.h"
#include "data/Tomes.h"
#include "meta/widgets/PictureLooks.h"

namespace Brindlemark {

using Corbeline::UICSpriteFitted;
using enum RelativeTo;

namespace {

struct SlotKind {
    UnitGroupData::TOME_TYPE type;
    const char *name, *color;
};
// Found by type, so the order is free except for the last entry, which KindOf falls back on. Names
// are parts of picture names: "offensive" leads to seasonal_powers_offensive_common.
constexpr SlotKind kSlotKinds[] = {
    {UnitGroupData::TOME_TYPE::OFFENSIVE, "offensive", "ff684f"},
    {UnitGroupData::TOME_TYPE::DEFENSIVE, "defensive", "3bbcff"},
    {UnitGroupData::TOME_TYPE::MOVEMENT, "movement", "29da00"},
    {UnitGroupData::TOME_TYPE::RANGE, "ranged", "ffd200"},
    {UnitGroupData::TOME_TYPE::ABILITIES, "ability", "14e284"},
    {UnitGroupData::TOME_TYPE::NONE, "", "46534e"},
};

const SlotKind& KindOf(UnitGroupData::TOME_TYPE type) {
    for (const SlotKind& kind : kSlotKinds)
        if (kind.type == type) return kind;
    // A type that isn't listed is treated like NONE.
    return std::end(kSlotKinds)[-1];
}

}  // namespace

UIColor UITomePicture::GetColorForSlotType(TOME_TYPE type) {
    return KindOf(type).color;
}

const char* UITomePicture::GetNameOfSlotType(TOME_TYPE type) {
    return KindOf(type).name;
}

std::string UITomePicture::GetTomeIconFileName(const std::string& tomeId) {
    return UnitDatabase::GetTome(tomeId)->uiAssetName;
}

void UITomePicture::Construct(UIComponent* parent, const std::string& tomeId, Form form) {
    UICanvas::Construct(parent, false, "Tome");
    const Data::TomeDataObject* tome = tomeId.empty() ? nullptr : UnitDatabase::GetTome(tomeId);
    // An empty id, an id without a tome and a class without a kind all give an empty name and so
    // the empty gem. In the last case the icon is still added.
    const std::string kind =
        tome ? GetNameOfSlotType(UnitGroupData::GetSlotTypeForString(tome->tomeClass)) : "";
    m_gem = New<UIMirroredFittedSprite>(
        this, SpriteS::GetFrame(kind.empty() ? "tome_slot_empty" : "seasonal_powers_" + kind + "_common"));
    // The other handles stay empty, which SetUsable allows for.
    if (!tome) return;

    const char* frame = tome->rarity == ItemKinds::GOLD     ? "seasonal_powers_frame_mythic"
                        : tome->rarity == ItemKinds::SILVER ? "seasonal_powers_frame_rare"
                                                            : nullptr;
    if (frame) m_rarityFrame = Add<UIMirroredFittedSprite>(m_gem, {.depth = -2}, SpriteS::GetFrame(frame));
    const bool isBook = form == Form::Book;
    m_icon = Add<Corbeline::UICBundledFittedTexture>(m_gem,
                                                     {.width = 0.75 * ParentWidth,
                                                      .height = (isBook ? 0.6 : 0.75) * ParentHeight,
                                                      .align = {0.5, isBook ? 0.58 : 0.55},
                                                      .depth = -5},
                                                     GetTomeIconFileName(tomeId));
    // Stones get no badge, even for a unique tome. Both sides are measured by the gem's width, so
    // the badge's area is square.
    if (isBook && tome->unique)
        m_uniqueIcon = Add<UICSpriteFitted>(
            m_gem,
            {.width = 0.35 * ParentWidth,
             .height = 0.35 * ParentWidth,
             .align = {1, 1},
             .offset = {0.22, 0.13, OwnWidth},
             .depth = -10},
            SpriteS::GetFrame(tome->ContainsFamily("changeFaction") ? "tome_type_faction"
                                                                    : "tome_type_unique"));
}

void UITomePicture::SetUsable(bool isUsable) {
    const PictureLook look = isUsable ? PictureLook::Plain : PictureLook::UnusableTome;
    // The casts give the parts one common type for the list. Parts that were not made are null and
    // skipped.
    for (UISpriteBase* part :
         {static_cast<UISpriteBase*>(m_gem.Get()), static_cast<UISpriteBase*>(m_rarityFrame.Get()),
          static_cast<UISpriteBase*>(m_icon.Get()), static_cast<UISpriteBase*>(m_uniqueIcon.Get())})
        if (part) ShowAs(part, look);
}

}  // namespace Brindlemark
