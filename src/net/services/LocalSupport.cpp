/*
 * Collects the player's latest steps and sends them along when the questions are opened. Both
 * requests go through NearEnd, and their results arrive in its Update().
 */
#include "net/services/LocalSupport.h"

#include "engine/Platform.h"

namespace Corbeline {

void LocalSupport::AddBreadcrumb(const std::string& text) {
    constexpr size_t kMost = 50;
    m_breadcrumbs.push_back(text);
    // After 51 steps, the first is dropped and 2 to 51 remain.
    if (m_breadcrumbs.size() > kMost) m_breadcrumbs.pop_front();
}

void LocalSupport::OpenQuestions(const Engine::SdkParameters& metadata) {
    Document details = Document::Fields();
    for (const auto& [name, value] : metadata)
        details.Set(name, value);
    const Document::Array steps(m_breadcrumbs.begin(), m_breadcrumbs.end());
    m_nearEnd.Post("/support/open", {{"metadata", details}, {"breadcrumbs", steps}},
                   {nullptr, [](const Document* answer) {
                        if (answer) Engine::Platform::OpenAddress((*answer)["page"].AsText());
                    }});
}

void LocalSupport::RequestUnreadCount() {
    m_nearEnd.Get("/support/unread", {},
                  {m_happened.Target(), [happened = m_happened](const Document* answer) {
                       // No answer, or one without a count such as a refusal, leaves count null,
                       // and nothing is reported rather than a count of 0.
                       const Document& count = answer ? (*answer)["count"] : Document();
                       if (happened && !count.IsNull())
                           happened("receivedUnreadMessageCount", {{"count", count.AsInt64()}});
                   }});
}

}  // namespace Corbeline
