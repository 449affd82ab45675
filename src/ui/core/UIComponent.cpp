/*
 * Builds the tree of interface components, steps it and takes it apart. Roots are listed in
 * UIManager and children in their parent's m_childs; Parent() and DetachFromParent() move a
 * component between the two. Stepping, hiding, disabling, cameras and tweens pass from a component
 * down to its children. The end has two stages: Destroy() starts the out-tweens and waits, and
 * DestroyNow() does the removal, reached through the tween's end or through Step(). Handlers may
 * change the tree while it is walked, so loops here go by index, hold references or work on a list
 * taken beforehand.
 */
#include "ui/core/UIComponent.h"

#include "base/Guard.h"
#include "common/State.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIComponentHelper.h"
#include "ui/core/UIDrawer.h"

namespace {

using ComponentList = std::vector<Ref<UIComponent>>;

void AddOnce(ComponentList& list, UIComponent* component) {
    if (std::find(list.begin(), list.end(), component) == list.end()) list.emplace_back(component);
}

}  // namespace

void UIComponent::Construct(UIComponent* parent, bool touchable, const std::string& tag,
                            Engine::Camera* camera) {
    m_camera = camera;
    if (!m_camera && parent) m_camera = parent->m_camera;
    if (!m_camera) m_camera = CameraS::m_uiCamera;
    m_entity = EntityManager::AddEntity({"UIComponent", tag});
    m_entity->m_persistent = true;
    m_TC = TransformS::AddComponent(m_entity);
    m_TC->transform->SetName("UI Component: " + tag);
    if (USE_HELPERS) {
        m_helper = m_TC->transform->Add<UIComponentHelper>();
        m_helper->m_UIC = this;
    }
    m_touchable = touchable;
    if (!parent) MeasureAgainstScreen();
    // Needs m_TC and m_camera set, since it attaches the transform and compares the camera with
    // the parent's.
    Parent(parent);
    TransformS::SetScale(m_TC, 1);
}

void UIComponent::MeasureAgainstScreen() {
    m_widthRelativeTo = RelativeTo::ScreenWidth;
    m_heightRelativeTo = RelativeTo::ScreenHeight;
}

void UIComponent::CallEach(const ComponentList& components, const char* what, void (UIComponent::*method)()) {
    // As VisitEach() does, whose copy would take new memory for each component in each frame.
    static ComponentList present;
    // The shared list works as a stack, because a call may come back here for the component's own
    // children. With three roots the outer call holds entries 0 to 2, a nested one for two
    // children adds 3 and 4 and cuts the list back to three when it is done.
    const size_t first = present.size(), count = components.size();
    present.insert(present.end(), components.begin(), components.end());
    for (size_t i = 0; i < count; ++i) {
        // A copy and not a reference into the list, which a nested call may move to other memory
        // as it grows.
        const Ref<UIComponent> component = present[first + i];
        // The quick test for an unchanged list. If A takes itself out of A, B, C, then B is no
        // longer at index 1, but the search still finds it and it gets its call. One that has left
        // the list is passed over, and one that was added meanwhile waits for the next round.
        const bool isInPlace = i < components.size() && components[i] == component;
        if (isInPlace || std::ranges::find(components, component) != components.end())
            Guarded(what, [&] { (component->*method)(); });
    }
    present.resize(first);
}

void UIComponent::Step() {
    // Nobody hears of the end of a tween that is taken away before.
    if (m_endsWithTween && !m_awaitedTween) return DestroyNow();
    CallEach(m_childs, "step of the interface", &UIComponent::Step);
    // Cleared only after the children's steps, at the end of the frame's work, so that states had
    // their chance to read them.
    m_began = m_end = m_hit = false;
    m_hittingTouch = nullptr;
    if (std::exchange(m_unfreezeScroll, false)) UnfreezeScroll();
    if (m_stepsToTouchElsewhere) CloseIfTouchedElsewhere();
}

// --- The tree

void UIComponent::Parent(UIComponent* parent) {
    // Kept because detaching resets them to the screen's. A root that moves under a parent thus
    // goes on measuring against the screen until it is told otherwise.
    const auto references = std::pair(m_widthRelativeTo, m_heightRelativeTo);
    DetachFromParent(false);
    if (parent && parent->IsRetired()) {
        // An answer that comes late still builds its part of the screen, which goes with the next step.
        m_endsWithTween = true;
        parent = nullptr;
    }
    if (!parent) return AddOnce(UIManager::m_uiComponents, this);
    std::tie(m_widthRelativeTo, m_heightRelativeTo) = references;
    m_parent = parent;
    parent->m_childs.emplace_back(this);
    if (parent->m_hidden) {
        Hide();
        parent->m_hiddenChildren.emplace_back(this);
    }
    if (parent->m_disabled) {
        Disable();
        parent->m_disabledChildren.emplace_back(this);
    }
    TransformS::ParentComponent(&*m_TC, &*parent->m_TC);
    // Otherwise it would be stepped twice in a frame, by the manager and by its parent.
    std::erase(UIManager::m_uiComponents, this);
    if (m_camera != parent->m_camera) SetCamera(parent->m_camera, true, false);
    InheritParentClip();
}

void UIComponent::DetachFromParent(bool addToManager) {
    if (m_parent) {
        std::erase(m_parent->m_childs, this);
        TransformS::UnparentComponent(&*m_TC, true);
        m_parent = nullptr;
        MeasureAgainstScreen();
        if (m_TAC) m_TAC->m_clip = false;
    }
    if (addToManager) AddOnce(UIManager::m_uiComponents, this);
}

// The index counts without the component itself: moving A to 2 in A, B, C, D leaves B, C, D and
// gives B, C, A, D. Too large an index means the end, a negative one the front. A root is left
// alone.
void UIComponent::MoveToIndexAtParentsChildList(int index) {
    if (!m_parent) return;
    const Ref<UIComponent> moved = this;
    ComponentList& siblings = m_parent->m_childs;
    std::erase(siblings, moved);
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), moved);
}

// The hidden and disabled lists are cleared of it too, or a later Show() or Enable() would still
// reach a child that has gone.
void UIComponent::RemoveChild(UIComponent* child) {
    for (ComponentList* list : {&m_childs, &m_hiddenChildren, &m_disabledChildren})
        std::erase(*list, child);
}

UIComponent* UIComponent::GetRoot() {
    UIComponent* root = this;
    while (root->m_parent)
        root = root->m_parent;
    return root;
}

State* UIComponent::GetState() const {
    const UIComponent* owner = this;
    while (!owner->m_state && owner->m_parent)
        owner = owner->m_parent;
    return owner->m_state;
}

// --- Its end

void UIComponent::Destroy() {
    if (IsRetired()) return;
    // Passing true drops each out-tween handler once it was used. A second Destroy() therefore
    // finds no tween in the whole tree and goes straight to DestroyNow().
    TweenOut(true);
    if (!m_outTween) return DestroyNow();
    DisableTouchAreas();
    m_endsWithTween = true;
    // Held apart from m_outTween, which the next TweenOut() overwrites. Step() watches this handle
    // in case the tween vanishes without reporting its end.
    m_awaitedTween = m_outTween;
    TweenS::AddTweenEndEventListener(m_outTween, {this, &UIComponent::OnAwaitedTweenEnd});
}

void UIComponent::DestroyNow(bool removeFromManager) {
    // Stops calls that come back here while the children and the entity are being removed.
    if (std::exchange(m_isEnding, true)) return;
    if (m_drawer) m_drawer->Destroy();
    DestroyChildren();
    if (m_helper) m_helper->Destroy();
    EntityManager::RemoveEntity(m_entity, true, true, true);
    // RemoveListener() has to take the entry out of the lists on both sides, as these loops end
    // only when they are empty.
    while (!m_senders.empty())
        RemoveSender(m_senders.back());
    while (!m_listeners.empty())
        RemoveListener(m_listeners.back());
    if (m_parent) m_parent->RemoveChild(this);
    m_parent = nullptr;
    if (removeFromManager) std::erase(UIManager::m_uiComponents, this);
    if (m_uniqueCamera) CameraS::RemoveCamera(m_camera);
    m_camera = nullptr;
    m_hiddenChildren.clear();
    m_disabledChildren.clear();
    m_hit = false;
    m_hittingTouch = nullptr;
    Retire();
}

void UIComponent::Unlink() {
    m_state = nullptr;
    d_beganAction = d_hitAction = nullptr;
    d_releaseAction = nullptr;
    m_objectData = {};
    d_Draw.Clear();
    d_TweenIn.Clear();
    d_TweenOut.Clear();
    m_drawer = nullptr;
}

// Goes through Destroy() first, so that a subclass's own version runs. The child is erased at the
// end of each pass whatever happened, which makes the loop end. Children added meanwhile go as
// well.
void UIComponent::DestroyChildren() {
    while (!m_childs.empty()) {
        const Ref<UIComponent> last = m_childs.back();
        last->Destroy();
        if (last->m_parent == this) last->DestroyNow();  // it had only begun its out-tween
        std::erase(m_childs, last);                      // one that is just being destroyed leaves later
    }
}

void UIComponent::DestroyChildren(int startIndex) {
    DestroyChildren(startIndex, static_cast<int>(m_childs.size()) - 1);
}

// Both ends are included, and it runs backwards so that a child that leaves doesn't shift those
// still to come. With five children, a start of 2 ends 4, 3 and 2. Those with out-tweens stay in
// the list until they are done.
void UIComponent::DestroyChildren(int startIndex, int endIndex) {
    if (startIndex < 0 || endIndex >= static_cast<int>(m_childs.size())) return;
    for (int i = endIndex; i >= startIndex; --i) {
        // Checked again, since ending one child may have taken others along.
        if (i < static_cast<int>(m_childs.size())) m_childs[static_cast<size_t>(i)]->Destroy();
    }
}

// --- Cameras

void UIComponent::SetCamera(Engine::Camera* camera, bool affectChildren, bool uniqueCamera) {
    if (!m_parent && affectChildren && m_uniqueCamera) CameraS::RemoveCamera(m_camera);
    m_uniqueCamera = uniqueCamera;
    m_camera = camera;
    // The camera must exist here, because its owner's layer is read.
    m_TC->transform->SetLayer(m_camera->Owner()->Layer());
    if (m_TAC) TouchAreaS::SetCamera(m_TAC, camera);
    for (PrefabC* prefab : EntityManager::GetComponentsByEntity<PrefabC>(m_entity))
        PrefabS::SetCamera(prefab, camera);
    // Children only borrow the camera: with false for uniqueCamera, the end of one of them doesn't
    // remove it for the others.
    for (size_t i = 0; affectChildren && i < m_childs.size(); ++i)
        m_childs[i]->SetCamera(camera, true, false);
}

Engine::Camera* UIComponent::GetUniqueCameraFromParentHierarchy() const {
    const UIComponent* owner = this;
    while (owner && !owner->m_uniqueCamera)
        owner = owner->m_parent;
    return owner ? owner->m_camera.Get() : nullptr;
}

void UIComponent::EnterCamera() {
    m_onCamera = true;
    Show();
}

void UIComponent::ExitCamera() {
    m_onCamera = false;
    Hide();
}

// --- Shown, and able to be used

void UIComponent::SwitchEntity(bool active, bool visibility, bool touchAreas) {
    // The first flag is the value, the other two choose what it is set on. Hide() turns off both
    // sight and touch, Disable() leaves the sight alone.
    EntityManager::SetActivityOfEntity(m_entity, {.active = active,
                                                  .visibility = visibility,
                                                  .physics = true,
                                                  .prefabs = true,
                                                  .affectTouchAreas = touchAreas,
                                                  .setWasActive = true});
}

UIComponent* UIComponent::Hide(bool affectChildren) {
    if (m_hidden) return nullptr;
    m_hidden = true;
    HideEntity();
    for (size_t i = 0; affectChildren && i < m_childs.size(); ++i) {
        // Only children that this call has hidden are noted. One that was hidden before returns
        // null, and so stays hidden when the parent is shown.
        if (UIComponent* hidden = m_childs[i]->Hide()) m_hiddenChildren.emplace_back(hidden);
    }
    return this;
}

void UIComponent::Show(bool affectChildren) {
    m_hidden = false;
    // Touch returns only if the component isn't disabled too; Enable() makes the same check
    // against m_hidden. Whichever of the two comes last turns it on.
    SwitchEntity(true, true, !m_disabled);
    // Emptied before the calls, so that the loop runs over a list that nobody else changes.
    const ComponentList children = std::exchange(m_hiddenChildren, {});
    for (size_t i = 0; affectChildren && i < children.size(); ++i)
        children[i]->Show();
}

UIComponent* UIComponent::Disable(bool affectChildren) {
    if (m_disabled) return nullptr;
    if (m_highlight) Highlight(false);  // it won't hear of the finger's end
    m_disabled = true;
    SwitchEntity(false, false, true);
    for (size_t i = 0; affectChildren && i < m_childs.size(); ++i) {
        if (UIComponent* disabled = m_childs[i]->Disable()) m_disabledChildren.emplace_back(disabled);
    }
    return this;
}

void UIComponent::Enable(bool affectChildren) {
    m_disabled = false;
    SwitchEntity(true, false, !m_hidden);
    const ComponentList children = std::exchange(m_disabledChildren, {});
    for (size_t i = 0; affectChildren && i < children.size(); ++i)
        children[i]->Enable();
}

// --- Looks

void UIComponent::SetDrawHandler(UIDrawDelegate handler) {
    RemoveDrawHandler();
    d_Draw.Add(std::move(handler));
}

void UIComponent::SetTweenIn(UITweenDelegate delegate) {
    RemoveTweenIn();
    d_TweenIn.Add(std::move(delegate));
}

void UIComponent::SetTweenOut(UITweenDelegate delegate) {
    RemoveTweenOut();
    d_TweenOut.Add(std::move(delegate));
}

void UIComponent::TweenIn() {
    CallEach(m_childs, "in-tween of the interface", &UIComponent::TweenIn);
    // A child's in-tween may have ended this component.
    if (!IsRetired()) m_inTween = d_TweenIn(this);
}

void UIComponent::TweenOut(bool removeOutTween) {
    Handle<TweenC> lastBelow;
    for (size_t i = 0; i < m_childs.size(); ++i) {
        const Ref<UIComponent> child = m_childs[i];
        child->TweenOut(removeOutTween);
        if (child->m_outTween) lastBelow = child->m_outTween;
    }
    // Its own tween goes before those below it. Without one it passes on that of the last child in
    // order that has any, which gives Destroy() a single tween to wait for.
    m_outTween = d_TweenOut ? Handle<TweenC>(d_TweenOut(this)) : lastBelow;
    if (removeOutTween) RemoveTweenOut();
}
