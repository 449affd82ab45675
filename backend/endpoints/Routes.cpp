#include "backend/endpoints/Routes.h"

#include "backend/endpoints/Tutorial.h"
#include "base/Bson.h"

namespace Backend {

const Route* FindRoute(std::string_view path) {
    for (const std::span<const Route>& family :
         {kAccountRoutes,   kCampRoutes,   kUnitRoutes,    kChestRoutes,  kBattleRoutes,   kExhibitionRoutes,
          kSagaRoutes,      kSeasonRoutes, kQuestRoutes,   kShopRoutes,   kAdRoutes,       kArtifactRoutes,
          kCommanderRoutes, kEventRoutes,  kChannelRoutes, kNewsRoutes,   kTutorialRoutes, kClanRoutes,
          kClanChatRoutes,  kBoardRoutes,  kRaidRoutes,    kSocialRoutes, kSupportRoutes}) {
        for (const Route& route : family) {
            if (route.path == path) return &route;
        }
    }
    return nullptr;
}

const DataObject* RunEndpoint(const Route& route, Call& call) {
    if (!route.endpoint) return nullptr;
    const DataObject* answer = route.endpoint(call);
    BsonReader body(call.body);
    int lesson = -1;
    if (!call.arguments["ftueStep"].IsNull())
        lesson = call.Int("ftueStep");
    else if (body.Find("ftueStep"))
        lesson = body.AsInt32().value_or(-1);
    const DataObject* gift = lesson >= 0 ? EndLesson(call, lesson) : nullptr;
    return gift ? gift : answer;
}

}  // namespace Backend
