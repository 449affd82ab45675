#pragma once

#include <vector>

#include "base/Maths.h"
#include "base/Object.h"
#include "ui/core/UIPlace.h"

class UICanvas;
class UIComponent;
class UIConfig;
class State;
class UILayer;

/// The screen that the interface stands on, its trees of components and its layers.
class UIManager {
  public:
    /// When the cameras stand: layout measures against the screen as it is now, for good.
    static void Initialize();
    static void Shutdown();

    /// Each frame, after touches, tweens and states: steps all trees.
    static void Update();
    /// Lays everything out anew.
    static void ScreenSizeChanged();
    /// At once.
    static void DestroyUI();

    // --- The screen. Shares are counted between 4:3, the least wide screen, and 19:9.

    static int ScreenShortestSize() { return ScreenWidth < ScreenHeight ? ScreenWidth : ScreenHeight; }
    static float ScreenAverageSize() { return static_cast<float>(ScreenWidth + ScreenHeight) / 2; }
    static float ScreenAspectRatio() {
        return static_cast<float>(ScreenWidth) / static_cast<float>(ScreenHeight);
    }
    static bool HasNotch();
    static bool OrientationIsLandscapeLeft();
    static bool OrientationIsLandscapeRight();

    /// From `min` at 4:3 to `max` at 19:9 and wider.
    static float ScaleValueByAspectRatio(float min, float max);
    static float ScaleValueByAspectRatioUnclamped(float min, float max);
    /// From `min` at 4:3 to `max` at 16:9 and wider.
    static float ScaleValueTo16by9DownFromTallerAspectRatios(float min, float max);
    /// Straight lines between points of aspect ratios and values; level beyond the outer ones.
    static float ScaleValueByAspectRatioTwoReferencePoints(Vector2 ratios, Vector2 values);
    static float ScaleValueByAspectRatioThreeReferencePoints(Vector3 ratios, Vector3 values);
    /// The parabola through three points, also beyond them.
    static float ScaleValueByAspectRatioParabola(Vector3 ratios, Vector3 values);
    /// How far from the screen's edges things stand, in shares of its width and height.
    static float DefaultXOffSet();
    /// The same where no notch is.
    static float XOffSetWithoutNotch();
    static float DefaultYOffSet();

    // --- Layers: each one decides whether those beneath it are hidden or disabled.

    static void BringToFront(UILayer* layer);
    static void MoveToBack(UILayer* layer);
    static void MoveToIndex(UILayer* layer, int index);
    /// Hides, disables and shows the layers as their order asks for.
    static void UpdateLayersTags();

    /// The back key belongs to the topmost layer that has a use for it. Answers false when none lies over the
    /// open screen, which then gets it.
    static bool PressBack(const State* openScreen);

    /// Pixels.
    static inline int ScreenWidth = 0, ScreenHeight = 0;
    static constexpr RelativeTo DefaultRelativeTo = RelativeTo::ScreenShortest;
    static constexpr float DefaultMargin = 0.02f, DefaultSpacing = 0.02f;
    /// The share of the screen from which on a border counts as a notch.
    static constexpr float DefaultNotchWidth = 0.05f;

    /// The roots, in the order in which they came.
    static inline std::vector<Ref<UIComponent>> m_uiComponents;
    /// The last one is on top.
    static inline std::vector<Ref<UILayer>> m_uiLayers;
    /// Of the toolkit's own test screen.
    static inline Ref<UICanvas> m_canvas;
    /// The style sheet.
    static inline Ref<UIConfig> m_config;
};
