/*
 * Sends each question as a web request of its own and keeps it in m_questions with its callback.
 * Update() looks through them, so answers arrive in the order in which requests finish, not that
 * of asking.
 */
#include "net/services/NearEnd.h"

#include "engine/WebRequest.h"
#include "net/URL.h"

namespace Corbeline {

void NearEnd::Get(const std::string& path, const Arguments& arguments, Answered answered) {
    Send("GET", path, arguments, "", std::move(answered));
}

void NearEnd::Post(const std::string& path, const Document& question, Answered answered) {
    Send("POST", path, {}, WriteJson(question), std::move(answered));
}

void NearEnd::Send(const std::string& method, const std::string& path, const Arguments& arguments,
                   const std::string& body, Answered answered) {
    constexpr int kLongestSeconds = 10;
    URL* url = New<URL>(path);
    for (const auto& [name, value] : arguments)
        url->AddParameter(name, std::string_view(URL::Escape(value)));
    // The headers are built from the same bytes that are sent, so the two must not differ.
    const Bytes bytes(body.begin(), body.end());
    auto* request = New<Engine::WebRequest>(url->ConstructURL(), method, bytes);
    request->SetTimeout(kLongestSeconds);
    for (const auto& [name, value] : url->ConstructHeaders(bytes))
        request->SetHeader(name, value);
    request->Send();
    m_questions.push_back({request, std::move(answered)});
}

// A transport error, an unknown or missing status and unreadable JSON all give no answer; only a
// refusal gives an error document.
static std::optional<Document> AnswerOf(const Engine::WebRequest& request) {
    if (!request.Error().empty()) return {};
    const NullableText status = request.Header("play_status");
    if (status == "ERROR") return Document{{"error", std::string(request.Header("play_error"))}};
    return status == "OK" ? ReadJson(request.Text()) : std::nullopt;
}

void NearEnd::Update() {
    // Whoever hears an answer may ask again.
    for (size_t i = 0; i < m_questions.size();) {
        if (!m_questions[i].request->IsDone()) {
            ++i;
            continue;
        }
        // Taken out before the callback, which may add to the vector and move its elements. The
        // index stays: with A waiting and B done, C slides to 1 and is looked at next.
        const Question question = std::move(m_questions[i]);
        m_questions.erase(m_questions.begin() + static_cast<ptrdiff_t>(i));
        const std::optional<Document> answer = AnswerOf(*question.request);
        Guarded("answer of a service", [&] { question.answered(answer ? &*answer : nullptr); });
    }
}

}  // namespace Corbeline
