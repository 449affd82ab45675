#pragma once

#include "battle/units/UnitGroupData.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// A tome: its picture on a gem in the colour of its kind, with a frame of its rarity. Without an id it is an
/// empty place for one.
class UITomePicture final : public UICanvas {
  public:
    TYPE_NAME(UITomePicture)
    using TOME_TYPE = UnitGroupData::TOME_TYPE;
    /// Books lie in lists and rewards, and tell when a unit can have only one of their kind. Stones are set
    /// into a unit's slots.
    enum class Form { Book, Stone };
    void Construct(UIComponent* parent, const std::string& tomeId, Form form = Form::Book);

    /// Grey while the player can't use it.
    void SetUsable(bool isUsable);

    /// The picture's name among the bundles.
    static std::string GetTomeIconFileName(const std::string& tomeId);
    /// Of what fits into such a slot.
    static UIColor GetColorForSlotType(TOME_TYPE type);
    /// "offensive" and so on, as pictures and texts are named; "" for none.
    static const char* GetNameOfSlotType(TOME_TYPE type);

    Handle<UIMirroredFittedSprite> m_gem;
    // None where there is nothing to show.
    Handle<UIMirroredFittedSprite> m_rarityFrame;
    Handle<Corbeline::UICSpriteFitted> m_uniqueIcon;
    Handle<Corbeline::UICBundledFittedTexture> m_icon;
};

}  // namespace Brindlemark
