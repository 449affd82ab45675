#include "backend/endpoints/Support.h"

#include "backend/endpoints/Routes.h"
#include "data/Player.h"

// The customer support: questions with answers, and messages to players.

namespace Backend {

namespace {

int UnreadMessages(const Call& call) {
    return static_cast<int>(call.game.supportMessages.size()) - call.account.readSupportMessages;
}

const DataObject* CountUnread(Call& call) {
    return AnswerJson({{"count", std::max(0, UnreadMessages(call))}});
}

const DataObject* Open(Call& call) {
    constexpr size_t kMost = 100, kLongest = 500;
    const Document question = call.JsonBody();
    SupportCase& notes = call.realm.Add<SupportCase>(call.Player().playerId);
    for (const auto& [name, value] : question["metadata"].AsFields()) {
        Demand(name.size() + value.AsText().size() <= kLongest);
        notes.details.Set(name, value.AsText());
    }
    for (const Document& step : question["breadcrumbs"].AsArray()) {
        Demand(step.AsText().size() <= kLongest);
        notes.steps.push_back(step.AsText());
    }
    Demand(static_cast<size_t>(notes.details.Count()) <= kMost && notes.steps.size() <= kMost);
    call.account.readSupportMessages = static_cast<int>(call.game.supportMessages.size());
    return AnswerJson(
        {{"page", "http://" + call.serverAddress + "/pages/" + call.Player().locale + "/support"}});
}

constexpr Route kSupportEndpoints[] = {
    {"/support/open", &Open},
    {"/support/unread", &CountUnread},
};

}  // namespace

std::string SupportPage(const SampleGame& game, std::string_view locale) {
    std::string page;
    for (const std::string& message : game.supportMessages)
        page += "<blockquote>" + game.Text(locale, message) + "</blockquote>";
    for (const Ref<SupportQuestion>& row : game.supportQuestions)
        page += "<details><summary>" + game.Text(locale, row->question) + "</summary><p>" +
                game.Text(locale, row->answer) + "</p></details>";
    return page;
}

const std::span<const Route> kSupportRoutes = kSupportEndpoints;

}  // namespace Backend
