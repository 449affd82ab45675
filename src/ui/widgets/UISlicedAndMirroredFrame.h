#pragma once

#include "ui/widgets/UISprite.h"

namespace Brindlemark {

/// Shares of a frame's picture that are corners.
struct FrameSlices {
    float side = 0.3f, top = 0.3f, bottom = 0.3f;
};

/// A panel whose corners keep their size, behind what else stands on its parent. The picture is its left
/// part: the corners, the edge between them, and a strip of the middle that stretches. The right side mirrors
/// the left one.
class UISlicedAndMirroredFrame final : public UISpriteBase {
  public:
    TYPE_NAME(UISlicedAndMirroredFrame)
    /// The bevel size counts in usual corners.
    void Construct(UIComponent* parent, Frame* frame, float bevelSize = 1, FrameSlices slices = {});

  private:
    void DrawPicture();

    FrameSlices m_slices;
    float m_bevelSize = 1;
};

}  // namespace Brindlemark
