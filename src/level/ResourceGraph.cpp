/*
 * Moves resources between the nodes of a level's graph. A node's Update decides by timer or flag
 * when to trigger; Trigger then pulls over the inputs, each of which moves an amount from its
 * start node to its end node, and passes the trigger on to the outputs. The pull mode selects
 * which of these steps happen.
 */
#include <algorithm>

#include "framework/Main.h"
#include "level/GraphElement.h"
#include "level/StoredKeys.h"

void ResourceConnection::Pull() {
    auto* start = dynamic_cast<ResourceGraphNode*>(m_start.Get());
    auto* end = dynamic_cast<ResourceGraphNode*>(m_end.Get());
    if (!start || !end) return;
    // A start that holds 3 gives only 3 when the label asks for 5.
    const float amount = std::min(m_label.Calculate(start->m_resourceCount), start->m_resourceCount);
    start->m_resourceCount -= amount;
    end->m_resourceCount += amount;
}

void ResourceGraphNode::Store(StoredKeys& keys) {
    GraphNode::Store(keys);
    keys.Number("pullMode", m_pullMode, PullMode::TriggerAllOrNone);
    keys.Number("triggerMode", m_triggerMode, TriggerMode::Passive);
    keys.Key("triggerInterval", m_triggerInterval);
}

void ResourceGraphNode::Update() {
    if (m_disabled) return;
    if (m_triggerMode == TriggerMode::Automatic) {
        m_triggerTimer -= Main::m_gameDeltaTime;
        if (m_triggerTimer <= 0) {
            Trigger();
            // The overshoot carries over: with an interval of 1, a timer at -0.02 goes to 0.98. An
            // interval of 0 triggers at each update.
            m_triggerTimer = m_triggerInterval > 0 ? m_triggerTimer + m_triggerInterval : 0;
        }
    } else if (std::exchange(m_triggerFlag, false)) {
        Trigger();
    }
    GraphNode::Update();
}

void ResourceGraphNode::Trigger() {
    // If the outputs lead back to this node, the flag ends the circle.
    if (m_disabled || m_isTriggering) return;
    ScopedValue<bool> triggering(m_isTriggering, true);
    using enum PullMode;
    const bool needsAll = m_pullMode == PullAllOrNone || m_pullMode == PullAndTriggerAllOrNone ||
                          m_pullMode == TriggerAllOrNone;
    // The comparisons rely on the order of PullMode: modes up to PullAndTriggerAllOrNone pull,
    // those from PullAndTriggerAny on trigger the outputs, and modes in both ranges do both.
    if (m_pullMode <= PullAndTriggerAllOrNone) {
        if (needsAll && !EnoughResourcesToPull(static_cast<size_t>(m_stateInputCount))) return;
        for (size_t i = 0; i < m_inputs.size(); ++i)
            m_inputs[i]->Pull();
    }
    if (m_pullMode < PullAndTriggerAny) return;
    // Checked after pulling, so what has just come in counts.
    if (needsAll && !ResourceDemandSatisfied(static_cast<size_t>(m_stateOutputCount))) return;
    for (size_t i = 0; i < m_outputs.size(); ++i)
        m_outputs[i]->Trigger();
}

bool ResourceGraphNode::EnoughResourcesToPull(size_t startIndex) const {
    for (size_t i = startIndex; i < m_inputs.size(); ++i) {
        const auto* start = dynamic_cast<const ResourceGraphNode*>(m_inputs[i]->m_start.Get());
        if (start && start->m_resourceCount < m_inputs[i]->m_label.m_value) return false;
    }
    return true;
}

bool ResourceGraphNode::ResourceDemandSatisfied(size_t startIndex) const {
    if (startIndex == m_outputs.size()) return true;
    float demand = 0;
    for (size_t i = startIndex; i < m_outputs.size(); ++i)
        demand += m_outputs[i]->m_label.m_value;
    return demand <= m_resourceCount;
}
