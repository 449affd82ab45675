#include "meta/commanders/TalentTree.h"

#include <algorithm>

#include "base/Numbers.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/Screen.h"
#include "ui/widgets/ForEver.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using namespace Corbeline;
using enum RelativeTo;
using Data::TalentDataObject;

// --- A talent

void UITalentNode::Construct(UIComponent* parent, const TalentDataObject* talent, bool isFirst) {
    UICButton::Construct(parent, ACTION_TAPPED, nullptr, talent->talentId);
    RemoveDrawHandler();
    SetMargins(0);
    m_talent = talent;
    m_isFirst = isFirst;
    EntityManager::AddTagForEntity(m_entity, talent->talentId);
    m_picture = Add<UICBundledFittedTexture>(this, {.depth = -2}, talent->uiAssetName);
    m_touchTweeningComponent = m_picture.Get();
    ShowState();
}

void UITalentNode::ShowTalent(const CommanderSlotConfig& commander, const Delegate<void()>& opened) {
    m_level = commander.HasTalent(m_talent->talentId) ? commander.TalentLevel(m_talent->talentId) : 0;
    if (m_level == 0 || !m_lock) return ShowState();
    if (m_actualWidth > 0)
        return m_lock->Break({this, [this, opened] {
                                  ShowState();
                                  opened();
                              }});
    m_lock->DestroyNow();
    ShowState();
}

bool UITalentNode::IsOpen() const {
    return m_level > 0 && !m_lock;
}

/// Whatever has become of it while its lock broke.
void UITalentNode::ShowState() {
    if (m_level == 0 && !m_lock)
        m_lock = Add<UILock>(this, {.width = 0.45 * ParentWidth,
                                    .height = 0.45 * ParentHeight,
                                    .align = {1.05, -0.05},
                                    .depth = -6});
    ShowAs(m_picture, IsOpen() ? PictureLook::Plain : PictureLook::Grey);
    if (m_plate) m_plate->DestroyNow();
    if ((IsOpen() || m_isFirst) && m_talent->maxLevel > 1) AddLevel();
    if (m_actualWidth > 0) Update();
}

void UITalentNode::AddLevel() {
    auto* plate = Add<UICanvas>(this, {.width = 0.72 * ParentWidth,
                                       .height = 0.3 * ParentHeight,
                                       .align = {.y = 0},
                                       .offset = {0, -0.4, OwnHeight},
                                       .depth = -5});
    m_plate = plate;
    plate->SetDrawHandler({plate, [](UIComponent* c) {
                               UIPainter painter(c);
                               painter.Fill(painter.RoundedRect(c->m_actualHeight / 2, 8), "20120bcc");
                           }});
    Add<UICTextFitted>(plate, {.width = 0.8 * ParentWidth, .height = 0.8 * ParentHeight, .depth = -1},
                       IntText(std::max(m_level, 1)) + " / " + IntText(m_talent->maxLevel),
                       BMUIConfig::GetDefaultWhiteFontData());
}

void UITalentNode::Glow(bool isChosen) {
    if (static_cast<bool>(m_glow) == isChosen) return;
    if (!isChosen) return m_glow->DestroyNow();
    auto* glow = Add<UICSprite>(this, {.width = 1.9 * ParentWidth, .height = 1.9 * ParentHeight, .depth = 1},
                                SpriteS::GetFrame("tome_glow"), "#fffb80");
    m_glow = glow;
    EntityManager::AddTagForEntity(glow->m_entity, "Glow of the chosen talent");
    if (m_actualWidth > 0) glow->Update();
    SwingForEver(glow->ScaleTo({.to = 0.9f, .seconds = 0.9f, .style = TweenStyle::CubicInOut}));
}

// --- The tree

void UITalentTree::Construct(UIComponent* parent, const Artifacts::CommanderMetaData& commander) {
    UIScrollableCanvas::Construct(parent, "Talent tree");
    m_maxScrollInertialX = m_maxScrollInertialY;
    m_scrollFallOff = 0.925f;
    auto* tree = Add<UICanvas>(
        this, {.width = Between(0.86, 0.98) * ParentHeight, .height = Between(0.86, 0.98) * ParentHeight});
    m_rig =
        Add<UIRig>(tree, {.depth = 10}, ResourceManager::GetObjectTemplate(BM_RESOURCE::TalentTree_Template),
                   "tree", "", true, 0.0f);
    m_ways = Add<UICanvas>(tree, {.depth = 5});
    m_ways->SetDrawHandler({this, &UITalentTree::DrawWays});
    for (const std::string& id : commander.Talents()) {
        const TalentDataObject* talent = Definitions::GetTalentMetaData(id);
        if (talent && !talent->uiSlot.empty())
            m_nodes.emplace_back(
                Add<UITalentNode>(tree, {.width = 0.15 * ParentWidth, .height = 1 * OwnWidth, .depth = -5},
                                  talent, id == commander.effectType));
    }
}

/// The tree's bones tell where they hang.
void UITalentTree::Layout() {
    UIScrollableCanvas::Layout();
    for (UITalentNode* node : m_nodes)
        node->StandAway(m_rig->PlaceOf(node->Talent().uiSlot));
}

void UITalentTree::ShowTalents(const CommanderSlotConfig& commander) {
    for (UITalentNode* node : m_nodes)
        node->ShowTalent(commander, {this, [this] { m_ways->Update(); }});
    if (m_actualWidth > 0) m_ways->Update();
}

void UITalentTree::Choose(const std::string& talentId) {
    for (UITalentNode* node : m_nodes)
        node->Glow(node->Talent().talentId == talentId);
}

bool UITalentTree::ComeNearer(int by) {
    constexpr float kStep = 1.15f, kFarthest = 1 / kStep, kNearest = 1.9f;  // it opens at 1
    const float zoom = by > 0 ? Zoom() * kStep : Zoom() / kStep;
    if (zoom < kFarthest - 0.01f || zoom > kNearest) return false;
    SetZoom(zoom);
    return true;
}

/// Branches that grow up from each talent to those behind it. They bear light once both are open.
void UITalentTree::DrawWays(UIComponent* c) const {
    constexpr int kSteps = 12;
    const float width = 0.016f * c->m_actualWidth;
    UIPainter painter(c);
    for (const UITalentNode* from : m_nodes) {
        for (const UITalentNode* to : m_nodes) {
            if (std::ranges::count(from->Talent().nextTalent, to->Talent().talentId) == 0) continue;
            const Vector2 start = m_rig->PlaceOf(from->Talent().uiSlot),
                          end = m_rig->PlaceOf(to->Talent().uiSlot);
            const Vector2 bend(end.x, glm::mix(start.y, end.y, 0.35f));
            Points way;
            for (int i = 0; i <= kSteps; ++i) {
                const float t = static_cast<float>(i) / kSteps;
                way.push_back(glm::mix(glm::mix(start, bend, t), glm::mix(bend, end, t), t));
            }
            const bool isOpen = from->IsOpen() && to->IsOpen();
            using Position = GeometryGenerator::Position;
            painter.Stroke(way, "38211a", {1.6f * width, Position::Center});
            painter.Stroke(way, isOpen ? "ffd447" : "7a5638", {width, Position::Center}, {.depth = -0.5f});
        }
    }
}

}  // namespace Brindlemark
