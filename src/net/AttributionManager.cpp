#include "net/AttributionManager.h"

#include "framework/Debug.h"
#include "net/Metrics.h"

namespace Corbeline {

void AttributionManager::ConversionDataReceived(const std::string& json) {
    Metrics::SetSpecifiedUserPropeties(Metrics::JsonParsedToDictionary(json),
                                       {{"af_media_source", "organic"},
                                        {"af_campaign", "none"},
                                        {"af_status", "no_data"},
                                        {"af_adset", "none"},
                                        {"af_cost_cents_USD", "no_data"}});
}

std::string IDFAGetter::Get() {
    Debug::Log("Unable to get identifier for advertising due to unsupported platform.");
    return {};
}

}  // namespace Corbeline
