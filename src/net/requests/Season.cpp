#include "data/Season.h"

#include "net/Requests.h"
#include "net/ServerUrls.h"

using namespace Corbeline;

namespace Brindlemark::Data {

HttpC* ClaimSeasonRewardDataObject::Send(int rewardIndex, HttpCallback okCallback) {
    return GET(EndpointURL(ServerUrls::CLAIM_SEASON_PATH_REWARD, {{"rewardIndex", rewardIndex}}),
               std::move(okCallback));
}

HttpC* ClaimPreviousSeasonRewardsDataObject::GetFromServer(HttpCallback okCallback) {
    return GET(EndpointURL(ServerUrls::CLAIM_PREVIOUS_SEASON_REWARDS), std::move(okCallback));
}

}  // namespace Brindlemark::Data
