#pragma once

#include "ui/widgets/Lists.h"
#include "ui/widgets/UISprite.h"

namespace Brindlemark {

/// Which end of a strip its drawing shows; the other one is mirrored.
enum class DrawnEnd { Left, Right };

/// The pictures of a strip, by name. One without a picture has no such end.
struct StripPictures {
    std::string middle, left, right;
    /// Of a picture that stands at both ends.
    DrawnEnd drawnEnd = DrawnEnd::Left;

    /// NAME_middle between two of NAME_end.
    static StripPictures Of(const std::string& name, DrawnEnd drawnEnd) {
        return {name + "_middle", name + "_end", name + "_end", drawnEnd};
    }
};

/// Three pictures that fill a component: the ends keep their form, and the middle stretches between them.
///
///     New<ThreePieceHorizontalSprite>(button, StripPictures::Of("saga_battle_button", DrawnEnd::Right));
class ThreePieceHorizontalSprite : public UIFixedWidthHList {
  public:
    TYPE_NAME(ThreePieceHorizontalSprite)
    void Construct(UIComponent* parent, const StripPictures& pictures);
    /// Shows with the next layout.
    void SetPictures(const StripPictures& pictures);

    // For all three.
    void SetFilter(UIColor color) { ForEach(&UISpriteBase::SetFilter, color); }
    void SetSharedMaterial(Engine::Material* material) {
        ForEach(&UISpriteBase::SetSharedMaterial, material);
    }
    void SetOverrideShader(Engine::Shader* shader) { ForEach(&UISpriteBase::SetOverrideShader, shader); }

    Handle<UISprite> m_leftSprite, m_middleSprite, m_rightSprite;

  private:
    template <class Value>
    void ForEach(void (UISpriteBase::*set)(Value), Value value) {
        for (UISpriteBase* piece : {m_leftSprite.Get(), m_middleSprite.Get(), m_rightSprite.Get()})
            (piece->*set)(value);
    }
};

}  // namespace Brindlemark
