/*
 * Calls the engine's services as a game on a desktop would and checks what comes back. In the
 * first test the callbacks add a word each to one list, so a single comparison covers both the
 * answers and their order. The last test puts a service of its own behind the global pointer and
 * takes it away again.
 */
#include "engine/Sdk.h"

#include <gtest/gtest.h>

#include "base/Guard.h"
#include "support/LogReader.h"

namespace Engine {

namespace {

struct Caller : Object {
    void OnSuccess(bool success) { m_answers.push_back(success ? "yes" : "no"); }
    void OnText(const std::string& text) { m_answers.push_back(text); }
    void OnNames(const std::vector<std::string>* names) { m_answers.push_back(names ? "names" : "none"); }
    std::vector<std::string> m_answers;
};

TEST(Sdk, NothingWaitsForServicesThatADesktopLacks) {
    Ref<Caller> caller = New<Caller>();
    Sdk::ads->Initialize("key", "player", {caller, &Caller::OnSuccess});
    Sdk::games->SignIn({caller, &Caller::OnSuccess});
    Sdk::games->ListSaves({caller, &Caller::OnNames});
    Sdk::push->Check({caller, &Caller::OnText});
    Sdk::social->LogIn({"email"}, {caller, &Caller::OnSuccess});
    StoreEvents events;
    events.productsFailed = {caller, &Caller::OnText};
    Sdk::store->Initialize({"gems"}, events);
    // The list is read with no update after the calls, so each answer must come before its call
    // returns.
    EXPECT_EQ(caller->m_answers,
              (std::vector<std::string>{"yes", "no", "none", "unavailable", "no", "PurchasingUnavailable"}));
}

TEST(Sdk, AServiceThatDoesNothingSaysSoOnce) {
    const LogReader log;
    Analytics analytics;
    analytics.LogEvent("battle_won");
    analytics.SetUserId("7");
    // Two different calls leave one line between them.
    EXPECT_EQ(log.Lines().size(), 1u);
}

struct TestAnalytics : Analytics {
    void LogEvent(const std::string& name, const SdkParameters& parameters) override {
        m_events += name + parameters.At("rank");
    }
    std::string m_events;
};

TEST(Sdk, ServicesCanBeReplaced) {
    TestAnalytics mine;
    Analytics* const before = Sdk::analytics;
    {
        // The old pointer comes back at the end of this block, while mine still lives.
        ScopedValue<Analytics*> replaced(Sdk::analytics, &mine);
        Sdk::analytics->LogEvent("won", {{"rank", "3"}});
    }
    EXPECT_EQ(mine.m_events, "won3");
    EXPECT_EQ(Sdk::analytics, before);
}

}  // namespace
}  // namespace Engine
