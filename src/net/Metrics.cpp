#include "net/Metrics.h"

#include <algorithm>
#include <set>

#include "base/Crypto.h"
#include "base/DateTime.h"
#include "base/Document.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Settings.h"
#include "data/Shop.h"
#include "engine/Platform.h"
#include "engine/Preferences.h"
#include "engine/Sdk.h"
#include "net/FtueMetricStep.h"

using Engine::Sdk;

namespace Corbeline {

/// Both services are told, since one knows what players do and the other where they came from.
static void SetProperty(const std::string& name, const std::string& value) {
    Sdk::analytics->SetUserProperty(name, value);
    Sdk::attribution->SetProperty(name, value);
}

void Metrics::Report(const std::string& event, const Parameters& parameters) {
    Sdk::analytics->LogEvent(event, parameters);
    if (parameters.Count() == 0 && Sdk::social->IsInitialized()) Sdk::social->LogEvent(event);
}

static void SendEvent(const std::string& name, const Metrics::Parameters& parameters = {}) {
    Metrics::Report(name, parameters);
    Sdk::attribution->LogEvent(name, parameters);
}

void Metrics::SetUserId(const std::string& id) {
    Sdk::analytics->SetUserId(id);
    Sdk::attribution->SetUserId(id);
    SetProperty("fh_user_id", id);
    Sdk::attribution->Start();
}

/// A value that stays the same from the first start on.
static void SetLastingProperty(const std::string& name, const std::string& firstValue) {
    if (!Engine::Preferences::Contains(name)) Engine::Preferences::SetText(name, firstValue);
    SetProperty(name, Engine::Preferences::GetText(name));
}

void Metrics::SetInstallIdAndInstallDate() {
    SetLastingProperty("fh_install_id", NewGuid());
    SetLastingProperty("fh_install_date", DateTime::Now().Format("yyyy-MM-dd"));
    SetProperty("fh_store_vendor_id", Engine::Platform::Info().uniqueId);
    const std::string group = IntText(Settings::paymentTier);
    SetProperty("fh_segment_id", group);
    SendEvent("fh_user_group_assigned", {{"fh_user_group", group}});
}

void Metrics::SetSessionID() {
    const std::string id = NewGuid();
    SetProperty("fh_session_id", id);
    SendEvent("fh_session_start", {{"fh_session_id", id}, {"fh_request_succeeded", "False"}});
}

void Metrics::SendLaunchEvent(const std::string& step) {
    static std::set<std::string> sent;
    const std::string event = "LAUNCH_" + step;
    if (sent.insert(event).second) Report(event);
}

void Metrics::SendPauseEvent() {
    SendEvent("fh_game_pause");
}

void Metrics::SendResumeEvent() {
    SendEvent("fh_game_resume");
}

void Metrics::SendQuitEvent() {
    SendEvent("fh_game_quit");
}

void Metrics::RegisterUninstallTracking(const std::string& pushToken) {
    Sdk::attribution->RegisterPushToken(pushToken);
}

Metrics::Parameters Metrics::JsonParsedToDictionary(const std::string& json) {
    Parameters values;
    const std::optional<Document> document = ReadJson(json);
    if (!document) return values;
    for (const auto& [name, value] : document->AsFields())
        values.Set(name, value.Kind() == ValueKind::Text ? value.AsText() : WriteJson(value));
    return values;
}

void Metrics::SetSpecifiedUserPropeties(const Parameters& values, const Parameters& defaults) {
    for (const auto& [name, absent] : defaults) {
        const std::string* value = values.Find(name);
        Sdk::analytics->SetUserProperty(name, value && !value->empty() ? *value : absent);
    }
}

// --- Purchases for real money

void Metrics::SendPurchaseStep(const char* step, const std::string& storeId, const std::string& shopId,
                               const std::string& transactionId, const char* failure) {
    Parameters parameters{{"state", failure ? "fail" : "success"},
                          {"step", step},
                          {"storeId", storeId},
                          {"shopId", shopId},
                          {"transactionId", transactionId}};
    if (failure) parameters.Set("fail_reason", failure);
    Report("in_app_purchase_funnel_event", parameters);
}

static std::string BoolText(bool value) {
    return value ? "true" : "false";
}

void Metrics::SendPaid(const Engine::StoreTransaction& transaction, const std::string& orderId,
                       bool isEarlier, bool isValid) {
    const Engine::StoreProduct& product = transaction.product;
    const std::string price = DoubleText(product.price);
    Report("iap_purchase_success_from_store", {{"in_app_id", product.id},
                                               {"transacttion_id", orderId},
                                               {"price", price},
                                               {"currency_code", product.currency},
                                               {"is_pending_purchase", BoolText(isEarlier)}});
    const Parameters parameters{{"store_transaction_id", orderId},
                                {"fh_sku_id", product.id},
                                {"price", price},
                                {"currency", product.currency},
                                {"is_restored", BoolText(isEarlier)},
                                {"is_valid", BoolText(isValid)},
                                {"extra_info", ""},
                                {"test", BoolText(Settings::devAccount)},
                                {"store_platform", "google_play_store"},
                                {"payment_gateway", "google_play_store"}};
    SendEvent("fh_iap_purchase", parameters);
    Sdk::attribution->ReportPurchase(transaction, parameters);
}

void Metrics::SendWebShopPurchase(const WebShopDataObject& purchase) {
    if (!purchase.transaction) return;
    const WebShopTransaction& paid = *purchase.transaction;
    Document::Array goods;
    for (const WebShopItems* item : purchase.items)
        goods.push_back({{"fh_sku_id", item->sku},
                         {"fh_sku_quantity", item->quantity},
                         {"fh_sku_item_price", static_cast<double>(item->price)}});
    Parameters parameters{{"fh_sku_content", WriteJson(goods)},
                          {"store_platform", "Quorvane"},
                          {"store_transaction_timestamp", paid.date},
                          {"test", BoolText(Settings::devAccount)},
                          {"extra_info", ""}};
    if (paid.currency_type == "free") return SendEvent("fh_free_gift", parameters);
    for (const auto& [key, value] : Parameters{{"store_transaction_id", paid.id},
                                               {"is_valid", "True"},
                                               {"is_restored", "False"},
                                               {"payment_gateway", paid.platform}})
        parameters.Set(key, value);
    Parameters details = parameters;
    details.Set("currency", paid.currency);
    details.Set("price", FloatText(paid.amount));
    details.Set("merchant_platform", paid.platform);
    SendEvent("fh_iap_purchase", details);
    Sdk::attribution->ReportRevenue(paid.currency, paid.amount, parameters);
}

void Metrics::SendAdImpression(const Engine::AdImpression& shown) {
    constexpr const char *kPlatform = "ads", *kCurrency = "USD", *kType = "Rewarded";
    const std::string earned = DoubleText(shown.dollars);
    Sdk::attribution->ReportRevenue(kCurrency, shown.dollars,
                                    {{"mediation_platform", kPlatform},
                                     {"ad_unit_id", shown.unit},
                                     {"ad_unit_name", shown.placement},
                                     {"impression_id", shown.id},
                                     {"network_name", shown.network},
                                     {"placement_name", shown.placement},
                                     {"ad_type", kType}});
    SendEvent("fh_ad_monetization", {{"ad_meta_mediation", kPlatform},
                                     {"ad_mediation", shown.mediation},
                                     {"ad_network", shown.network},
                                     {"sub_ad_network", shown.subNetwork},
                                     {"currency", kCurrency},
                                     {"ad_type", kType},
                                     {"fh_impression_id", shown.id},
                                     {"ad_location_name", shown.placement},
                                     {"ad_unit_name", shown.placement},
                                     {"ad_unit_id", shown.unit},
                                     {"revenue", earned},
                                     {"meta_adnetwork_encryptedCPM", DoubleText(shown.dollarsForThousand)},
                                     {"test", BoolText(Settings::devAccount)},
                                     {"waterfall_result", shown.waterfall},
                                     {"extra_info", ""}});
    Sdk::analytics->LogEvent("ad_impression", {{"ad_platform", kPlatform},
                                               {"ad_source", shown.mediation},
                                               {"ad_unit_name", shown.unit},
                                               {"ad_format", kType},
                                               {"value", earned},
                                               {"currency", kCurrency}});
}

}  // namespace Corbeline

namespace Brindlemark {

void Metrics::Login(bool isAutoPlayActive, bool isSeasonPassActive, int playerRank) {
    SetAutoPlay(isAutoPlayActive);
    SetSeasonPass(isSeasonPassActive);
    Sdk::analytics->SetUserProperty("current_rank", std::to_string(playerRank));
}

void Metrics::SetAutoPlay(bool isActive) {
    Sdk::analytics->SetUserProperty("autoplay", isActive ? "on" : "off");
}

void Metrics::SetSeasonPass(bool isActive) {
    Sdk::analytics->SetUserProperty("season_pass", isActive ? "on" : "off");
}

void Metrics::SetInGameLanguage(const std::string& language) {
    Sdk::analytics->SetUserProperty("language", language);
}

void Metrics::SendFTUEMetricEvent(FtueMetricStep step) {
    constexpr const char* kVersion = "3";
    // Later ones don't follow each other.
    const bool hasNumber = step <= FtueMetricStep::FTUE_battle_report_button_intro;
    Report("ftue_step_completed",
           {{"ftue_step_name", std::string(EnumText(step))},
            {"ftue_version", kVersion},
            {"ftue_step_number", IntText(hasNumber ? static_cast<int>(step) + 1 : -1)}});
}

void Metrics::SetABTestProperties(const std::string& analyticsId, const std::string& groupId,
                                  bool firstAccount) {
    Sdk::analytics->SetUserProperty("ab_analytics_id", analyticsId);
    Sdk::analytics->SetUserProperty("abTest", groupId);
    Sdk::analytics->SetUserProperty("first_account", firstAccount ? "true" : "false");
}

void Metrics::SendBattlesWon(int wins) {
    constexpr int kReported[] = {5, 10, 15, 20, 100, 200, 500};
    if (std::ranges::count(kReported, wins) > 0) Corbeline::SendEvent("battle_won_" + std::to_string(wins));
}

/// Each installation reports such an event once. Notes that it does.
static bool IsFirst(const std::string& event) {
    const std::string sent = Settings::persistentFunnelEvents;
    const std::vector<std::string> events = Split(sent, ':');
    if (std::ranges::count(events, event) > 0) return false;
    Settings::persistentFunnelEvents = sent.empty() ? event : sent + ":" + event;
    return true;
}

void Metrics::SendRankUp(int rank) {
    constexpr int kFirst = 2, kLast = 6;  // that are reported once
    const std::string number = std::to_string(rank), event = "RANK_PROGRESSION_rank_" + number + "_start";
    Sdk::analytics->SetUserProperty("current_rank", number);
    Report("pvp_rank_up", {{"new_rank", number}});
    if (rank < kFirst || rank > kLast || IsFirst(event)) Corbeline::SendEvent(event);
}

void Metrics::SendFTUEMetricEvent(std::string_view step) {
    if (const auto known = ParseEnum<FtueMetricStep>(step)) SendFTUEMetricEvent(*known);
}

void Metrics::SendQuestComplete(const std::string& logic) {
    Report("quest_complete", {{"quest_id", logic}});
    for (const auto& [deed, step] :
         {std::pair("joinDiscord", "discord_join"), {"likeFacebook", "facebook_like"}}) {
        const std::string event = std::string("QUEST_FUNNEL_") + step;
        if (logic == deed && IsFirst(event)) Report(event);
    }
}

void Metrics::SendLeagueUp(int league) {
    Corbeline::SendEvent("league_" + std::to_string(league));
}

void Metrics::SendSkirmishEventMatchWon(bool won, int day, int eventNumber, int wave, int playerRank,
                                        const std::string& matchId) {
    Report(won ? "skirmish_match_win" : "skirmish_match_loss",
           {{"skirmish_number", std::to_string(day)},
            {"skirmish_week_id", std::to_string(eventNumber)},
            {"match_number", std::to_string(wave)},
            {"player_rank", std::to_string(playerRank)},
            {"match_id", matchId}});
}

void Metrics::SendUnitsUnlocked(int groups) {
    constexpr int kReported[] = {10, 20, 30, 40, 50, 100};
    if (std::ranges::count(kReported, groups) > 0)
        Corbeline::SendEvent("units_unlocked_" + std::to_string(groups));
}

// --- Offers

void Metrics::SendInteraction(const std::string& action, const std::string& screen, const std::string& name,
                              const std::string& type) {
    Report("ui_interaction",
           {{"ui_action", action}, {"ui_location", screen}, {"ui_name", name}, {"ui_type", type}});
}

void Metrics::SendOfferEvent(const char* event, const std::string& source, const std::string& offer) {
    Report(event, {{"popup_offer_type", source}, {"popup_offer_id", offer}});
}

void Metrics::SendAdEvent(const char* event, const std::string& source) {
    Report(event, {{"ad_type", "rewarded_video"}, {"source", source}});
}

void Metrics::SendShopEvent(const char* event, const std::vector<std::string>& offers) {
    Engine::SdkParameters parameters;
    for (size_t i = 0; i < offers.size(); ++i)
        parameters.Set("offer_id_" + std::to_string(i + 1), offers[i]);
    Report(event, parameters);
}

}  // namespace Brindlemark
