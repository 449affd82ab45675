/*
 * Releases the session's shared objects at the end, measures time against the server's clock and
 * derives the test group from the player's tests.
 */
#include "app/GameManager.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/ServerTime.h"

namespace Brindlemark {

void GameManager::Shutdown() {
    UnitGraphics::Shutdown();
    s_packedTexture = nullptr;
    m_seasonConfig = nullptr;
    m_playerLevels.clear();
    m_translationConfigs.clear();
    m_ftueManager = nullptr;
    for (Ref<Engine::Material>* material :
         {&m_sharedUIAtlasGrayscaleMaterial, &m_sharedUIAtlasGrayscaleInactivityMaterial,
          &m_sharedUIAtlasTransparentMaterial, &m_sharedUIAtlasArtifactGlowMaterial,
          &m_sharedUIAtlasTransparentMaterialPremultipliedAlpha})
        *material = nullptr;
}

int GameManager::TimeLeftInSeconds(const DateTime& targetTime) {
    const int64_t target = targetTime.ToUnixMilliseconds();
    // Even an exact second moves on to the next: 5000 and 5300 both become 6000. At 4500 on the
    // server, 1.5 seconds remain, rounded up to 2.
    const int64_t nextSecond = target + 1000 - target % 1000;
    return TruncToInt32(std::ceil(static_cast<float>(nextSecond - Corbeline::ServerTime::Epoch()) / 1000));
}

void GameManager::UpdateTestGroup(const Data::PlayerData& player) {
    // Players without a matching test must lose the initial value, Saga.
    m_abTestGroup = AbTestGroups::None;
    for (const Ref<Corbeline::AbTestDataObject>& test : player.abTests) {
        const std::vector<std::string> parts = Split(test->groupId, '.');
        // Only an id of exactly two parts can name a group, by its second part.
        const auto group = parts.size() == 2 ? ParseEnum<AbTestGroups>(parts[1]) : std::nullopt;
        if (group) m_abTestGroup = *group;
        if (test->groupId == "sagamap.on") m_abTestGroup = AbTestGroups::Saga;
    }
}

}  // namespace Brindlemark
