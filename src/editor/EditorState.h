#pragma once

#include <string>

#include "base/Maths.h"
#include "common/BmState.h"
#include "framework/TouchAreaS.h"

namespace Engine {
struct CastHit;
}

namespace Corbeline {

class DrawSolution;

enum class EditorTool { None = 0, Move = 1, Pinch = 2, DrawAdd = 3, DrawSub = 4, Select = 5 };

/// A screen on which what stands on a level can be looked at and edited. One finger moves the view, two move
/// and zoom it, and a tap goes to what lies under it, after what was selected has been deselected.
class EditorState : public Brindlemark::BmState {
  public:
    TYPE_NAME(Corbeline.EditorState)
    static constexpr const char* ACTION_CLOSE = "Close";
    static constexpr const char* ACTION_UNDO = "Undo";
    static constexpr const char* ACTION_REDO = "Redo";
    static constexpr const char* ACTION_ADD_PRESSED = "AddPressed";
    static constexpr const char* ACTION_ADD_RELEASED = "AddReleased";
    static constexpr const char* ACTION_SUB_PRESSED = "SubPressed";
    static constexpr const char* ACTION_SUB_RELEASED = "SubReleased";

    void Construct(const Brindlemark::IBmState& shared = {});

    void Enter() override;
    void Execute() override;
    void Exit() override;

    // For the actions of the same names; the base does nothing.
    virtual void Close(const std::string& action) {}
    virtual void Undo(const std::string& action) {}
    virtual void Redo(const std::string& action) {}
    /// Takes up a drawing tool or puts it down. Gizmos are hidden meanwhile.
    virtual void HandleDrawActions(const std::string& action);

    virtual void CreateEditorCamera();
    virtual void DestroyEditorCamera();
    virtual void CreateEditorTouchArea();
    /// Brings what was under the fingers at first half of the way back to them.
    virtual void UpdateCameraPosition();
    /// Answers whether it would have gone too far.
    virtual bool Zoom(float amount);
    /// From 0, the nearest, to 1.
    static float GetZoom();

    virtual void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                              const TouchList& touches);
    /// One finger has moved the view.
    virtual void MoveDragEnd(TouchAreaPhase phase) {}
    /// A finger touched the field and didn't drag. What was selected has to be deselected first.
    virtual void Tap(TouchAreaC* area, const TouchList& touches);

    // --- The same for all editors, and kept from one to the next.

    static inline EditorTool m_currentTool = EditorTool::None;
    /// Things and brushes move from point to point of a grid.
    static inline bool m_discreteMove = true;
    static inline float m_discreteGridSize = 1;
    /// How far the camera is from what it looks at.
    static inline float m_zoomCurrent = 50, m_zoomMin = 25, m_zoomMax = 200;
    static inline bool m_editorCameraIsFixed = false;
    /// What the camera looks at, while an editor is open.
    static inline Handle<TransformC> m_editorCameraTC;
    static inline Vector2 m_editorCameraPos{0};

  protected:
    /// What lies within the radius of a finger, the nearest to the camera first.
    static std::vector<Engine::CastHit> Under(const QLTouch& touch, float radius);
    /// Lets what was hit hear of the tap in the place of the editor's own area. Answers whether it can.
    bool HandOver(TouchAreaC* area, const TouchList& touches, const Engine::CastHit& hit) const;

    /// When a tap is one: as soon as the finger is down, or when it lifts.
    TouchAreaPhase m_tapPhase = TouchAreaPhase::ReleaseIn;
    Link<DrawSolution> m_drawSolution{Self()};
    Handle<TouchAreaC> m_fullscreenTAC;

  private:
    void StepKeys();
    void GrabWith(Vector2 screenPos);
    void MoveWith(TouchAreaC* area, TouchAreaPhase phase, const TouchList& touches);
    void PinchWith(TouchAreaPhase phase, const TouchList& touches);
    void DrawWith(const TouchList& touches);
    void EndStroke();
    void BeginWith(TouchAreaC* area, TouchAreaPhase phase, const TouchList& touches);

    bool m_drawing = false;
    /// The finger, or the middle between two, and the point of the world that shall be there.
    Vector2 m_movePos{0}, m_moveWorldPos{0};
    Vector2 m_pinchPos1{0}, m_pinchPos2{0};
    /// How far the fingers shall be apart in the world.
    float m_pinchWorldDistance = 0;
    float m_fingerRadius = 0;
};

}  // namespace Corbeline
