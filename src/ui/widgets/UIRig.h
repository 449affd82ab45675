#pragma once

#include <string>
#include <vector>

#include "content/BundleReference.h"
#include "ui/widgets/UICanvas.h"

class PrefabC;

namespace Engine {
class ObjectTemplate;
class SkeletonAnimation;
class SkeletonSkin;
class SkeletonTrack;
}  // namespace Engine

/// The base of components that show a skeleton. Fitted, it keeps its form and the component becomes a square;
/// else it is stretched over the whole box. Animations that the skeleton lacks are ignored.
class UISkeleton : public UICanvas {
  public:
    TYPE_NAME(UISkeleton)
    /// How far a figure stands below the middle, in heights of the component.
    static constexpr float DEFAULT_YOFFSET = -0.25f;

    /// While another animation plays once, this one also takes the place of what comes after it.
    void SetLoopingAnimation(const std::string& animationName);
    /// Higher tracks win over lower ones, where they move the same bones.
    void SetAnimationForTrack(int trackNumber, const std::string& animationName, bool loop);
    /// Then goes on with the one that is given, or with what played before. That stays so when a second one
    /// interrupts the first, unless it is forced.
    void PlayOneTimeAnimation(const std::string& animationName,
                              const std::string& animationNameAfterFinished = {},
                              bool forceNewAnimationAfterFinished = false);
    /// Where a bone is now, in pixels from the component's middle; there without such a bone.
    Vector2 PlaceOf(std::string_view bone) const;
    /// For screens that give the component the skeleton's form; 1 without a skeleton.
    float GetAssetWidthToHeightRatio() const;

    void UpdateSize() override;

    Handle<PrefabC> m_character;
    Vector2 m_rigOffset{0, DEFAULT_YOFFSET};
    RelativeTo m_rigOffsetRelativeTo = RelativeTo::OwnHeight;

  protected:
    void Construct(UIComponent* parent, const std::string& tag, bool fitted, float offsetY);
    /// Begins with a skin, if there is one of that name, and an animation.
    void ShowCharacter(PrefabC* character, const std::string& skinName, const std::string& animationName);
    Engine::SkeletonAnimation* Animation() const;
    void Layout() override;

  private:
    void OnAnimationEnd(Engine::SkeletonTrack* track);

    bool m_fitted = true;
    Vector2 m_importSize{0};  // in pixels at scale 1
    std::string m_queuedLoopAnim;
    Link<Engine::SkeletonTrack> m_oneTimeTrack{Self()};
};

/// An object template with a skeleton, also by its name among the resources. One without is shown as it is.
class UIRig final : public UISkeleton {
  public:
    TYPE_NAME(UIRig)
    void Construct(UIComponent* parent, const std::string& resourceName, const std::string& skinName = {},
                   const std::string& animationName = {}, bool fitted = true,
                   float offsetY = DEFAULT_YOFFSET);
    void Construct(UIComponent* parent, const Engine::ObjectTemplate* character,
                   const std::string& skinName = {}, const std::string& animationName = {},
                   bool fitted = true, float offsetY = DEFAULT_YOFFSET);

    /// Shows these skins together, later ones over earlier ones; names that the skeleton lacks are left out.
    void EnableSkins(const std::vector<std::string>& skins);
    void DisableSkins() { EnableSkins({}); }
};

/// A unit or commander by its asset's name. The bundle stays open as long as the component lives.
class UIBundleSpline final : public UISkeleton {
  public:
    TYPE_NAME(UIBundleSpline)
    void Construct(UIComponent* parent, const std::string& resourceName, const std::string& skinName = {},
                   const std::string& animationName = {}, bool fitted = true,
                   float offsetY = DEFAULT_YOFFSET);
    void DestroyNow(bool removeFromManager = true) override;

    /// As units are coloured: (0, 0, 0, 1) shows the pictures as they are, red whitens them.
    void SetColor(Color color);
    void SetAlpha(float alpha);
    float CurrentAlpha() const;

  private:
    Corbeline::BundleReference m_bundle;
};
