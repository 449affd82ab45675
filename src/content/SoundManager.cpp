#include "content/SoundManager.h"

#include <limits>
#include <map>

#include "base/OrderedMap.h"
#include "base/Text.h"
#include "common/Settings.h"
#include "engine/Audio.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/SoundS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"

using Corbeline::Settings;

namespace Brindlemark {

namespace {

/// So many units of a kind are as loud as it gets.
constexpr float kFullArmy = 320, kFullGroup = 30;
// Seconds.
constexpr double kGroupInterval = 0.33, kLastSteps = 2;

struct Count {
    int units = 0;
    bool isCurrent = false;  ///< its loop knows it
};
struct Attacks : Count {
    int alive = 0;
};
struct Group {
    std::string sound;
    int attacks = 0;
};

template <class Value>
using Table = OrderedMap<std::string, Value>;

template <class Value>
Table<Value> MakeTable(std::string_view types) {
    Table<Value> table;
    for (const std::string& type : Split(types, ' '))
        table.Set(type, {});
    return table;
}

struct Battle {
    // The loops have parameters of these names.
    Table<Attacks> attacks;
    Table<Count> movements, scatters;
    Table<int> musicPlayers;
    Table<Group> groups;

    struct SingleMovement {
        Handle<Object> unit;
        Handle<SoundC> sound;
    };
    std::vector<SingleMovement> singleMovements;
};
Battle g_battle;
int g_frame = 0;
std::map<std::string, int, std::less<>> g_aliveTresholds;

Handle<TransformC> g_soundTC;
Handle<SoundC> g_menuMusic, g_campAmbient, g_battleAmbient;
Handle<SoundC> g_attackLoop, g_movementLoop, g_scatterLoop, g_battleMusic;
Handle<TimerC> g_ticker, g_lastSteps;

SoundC* AddSound(std::string_view event) {
    return g_soundTC ? SoundS::AddComponent(g_soundTC, event) : nullptr;
}

void Replace(Handle<SoundC>& sound, std::string_view event) {
    SoundS::RemoveComponent(sound);
    sound = AddSound(event);
}

void Stop(SoundC* sound) {
    if (sound) SoundS::StopSound(sound);
}

void FadeOut(SoundC* sound) {
    if (sound) SoundS::FadeOutSound(sound);
}

/// Neither stopped nor fading, nor at its end.
bool GoesOn(const SoundC* sound) {
    return sound && sound->isPlaying && sound->eventInstance && sound->eventInstance->IsPlaying();
}

void Set(SoundC* sound, std::string_view parameter, float value) {
    if (sound) SoundS::SetSoundParameter(sound, parameter, value);
}

bool IsMuted(bool isMusic) {
    return isMusic ? Settings::muteMusic : Settings::muteSound;
}

template <class Value>
void Change(Table<Value>& table, std::string_view type, int change) {
    Value* count = table.Find(type);
    if (!count) return;
    count->units += change;
    count->isCurrent = false;
}

void ChangeAlive(std::string_view type, int change) {
    if (Attacks* attacks = g_battle.attacks.Find(type)) attacks->alive += change;
}

template <class Value>
void Tell(SoundC* loop, Table<Value>& table) {
    for (auto& [type, count] : table) {
        if (!std::exchange(count.isCurrent, true))
            Set(loop, type, static_cast<float>(count.units) / kFullArmy);
    }
}

void PlayGroups(TimerC*) {
    for (auto& [type, group] : g_battle.groups) {
        const float amount = static_cast<float>(std::exchange(group.attacks, 0)) / kFullGroup;
        if (amount > 0)
            SoundManager::PlaySingleShotWithParameter(group.sound, Vector3(0), "UnitAmount", amount);
    }
}

void EndSingleMovements(TimerC*) {
    TimerS::RemoveComponent(g_lastSteps);
    for (const Battle::SingleMovement& movement : g_battle.singleMovements)
        SoundS::RemoveComponent(movement.sound);
    g_battle.singleMovements.clear();
}

SoundC* FindSingleMovement(const Object* unit) {
    for (const Battle::SingleMovement& movement : g_battle.singleMovements) {
        if (movement.unit == unit) return movement.sound;
    }
    return nullptr;
}

}  // namespace

void SoundManager::Initialize(Entity* parent) {
    Reset();
    g_soundTC = TransformS::AddComponent(parent);
    g_menuMusic = AddSound("/MusicMenu");
    g_campAmbient = AddSound("/CampAmbient");
    g_battleAmbient = AddSound("/BattleAmbient");
}

void SoundManager::Reset() {
    TimerS::RemoveComponent(g_ticker);
    EndSingleMovements(nullptr);
    g_battle = {};
    g_attackLoop = g_movementLoop = g_scatterLoop = g_battleMusic = nullptr;
}

// --- Lobby

void SoundManager::PlayMusic(float track, bool forceDontPlay) {
    if (forceDontPlay) return;
    // Players who go from screen to screen don't hear it begin anew.
    if (GoesOn(g_menuMusic) && g_menuMusic->eventInstance->Parameter("TrackNumber") == track) return;
    Set(g_menuMusic, "TrackNumber", track);
    PlaySound(g_menuMusic, false, true);
}

void SoundManager::StopMusic() {
    Stop(g_menuMusic);
}

void SoundManager::FadeOutMusic() {
    FadeOut(g_menuMusic);
}

void SoundManager::PlayAmbientNoise() {
    if (!GoesOn(g_campAmbient)) PlaySound(g_campAmbient);
}

void SoundManager::StopAmbientNoise() {
    Stop(g_campAmbient);
}

void SoundManager::FadeOutAmbientNoise() {
    FadeOut(g_campAmbient);
}

void SoundManager::SetAmbientParameter(float value) {
    Set(g_campAmbient, "Fountain", value);
}

// --- Battle

void SoundManager::InitBattleSoundDatas() {
    Replace(g_attackLoop, "/Unit_AttackLoop");
    Replace(g_movementLoop, "/Unit_MoveLoop");
    Replace(g_scatterLoop, "/Unit_Scatter");
    Replace(g_battleMusic, "/Music_Battle");

    EndSingleMovements(nullptr);
    g_battle = {
        .attacks = MakeTable<Attacks>("Metal Organic MindControl CrystalSpire Electric Heal SoulPylon "
                                      "DrainingSpirit Devourer FrostDragon R31N0 StormDragon Windreaver"),
        .movements = MakeTable<Count>("Humanoid Spider UntamedBeast Slime MechanicalHorror"),
        .scatters = MakeTable<Count>("HumanMale HumanFemale HumanMaleLarge HumanFemaleLarge HumanMaleHelmet "
                                     "Dog DogLarge DogSmall Spider Wraith PlagueBearer Monster MonsterLarge "
                                     "Mechanical Skeleton Merfolk BeastLarge Crow GiantToad Boss Phoenix Bat "
                                     "Boar"),
        .groups = {{"Archer", {"/Unit_AttackGroup_Archer"}},
                   {"KnifeThrower", {"/Unit_AttackGroup_KnifeThrower"}},
                   {"AssassinVanish", {"/Unit_AssassinVanish"}},
                   {"SpiderNest", {"/Unit_SpiderNest_Spawn"}},
                   {"RisenWarriorRise", {"/Unit_RisenWarriorRise"}},
                   {"RisenWarriorTeleport", {"/Unit_RisenWarriorRise"}}},
    };
}

void SoundManager::PlayBattleSounds() {
    TimerS::RemoveComponent(g_ticker);
    if (g_soundTC)
        g_ticker = TimerS::AddTickerComponent(g_soundTC->p_entity, "SoundTicker", kGroupInterval, 0, true,
                                              &PlayGroups);
    for (SoundC* loop : {g_attackLoop.Get(), g_movementLoop.Get(), g_scatterLoop.Get()})
        PlaySound(loop);
}

void SoundManager::StopBattleSounds() {
    TimerS::RemoveComponent(g_ticker);
    for (SoundC* loop : {g_attackLoop.Get(), g_movementLoop.Get(), g_scatterLoop.Get()})
        Stop(loop);
    TimerS::RemoveComponent(g_lastSteps);
    if (g_soundTC)
        g_lastSteps =
            TimerS::AddComponent(g_soundTC->p_entity, "", kLastSteps, 0, false, &EndSingleMovements);
}

void SoundManager::PlayBattleMusic() {
    PlaySound(g_battleMusic, false, true);
}

void SoundManager::StopBattleMusic() {
    Stop(g_battleMusic);
}

void SoundManager::PlayBattleAmbient() {
    PlaySound(g_battleAmbient);
}

void SoundManager::StopBattleAmbient() {
    Stop(g_battleAmbient);
}

void SoundManager::FadeOutBattleAmbient() {
    FadeOut(g_battleAmbient);
}

void SoundManager::Update() {
    constexpr int kFrames = 12;  // each loop has a frame of its own
    g_frame = (g_frame + 1) % kFrames;
    if (g_frame == 0) Tell(g_attackLoop, g_battle.attacks);
    if (g_frame == 3) Tell(g_movementLoop, g_battle.movements);
    if (g_frame == 6) Tell(g_scatterLoop, g_battle.scatters);
    if (g_frame != 9) return;
    for (const auto& [type, count] : g_battle.musicPlayers)
        Set(g_battleMusic, type, static_cast<float>(count));
}

// --- Counts

void SoundManager::AddToMoving(Object* unit, std::string_view movementLoop, bool single) {
    if (!single) return Change(g_battle.movements, movementLoop, 1);
    if (!FindSingleMovement(unit))
        if (SoundC* sound = AddSound("/" + std::string(movementLoop)))
            g_battle.singleMovements.push_back({unit, sound});
    PlaySound(FindSingleMovement(unit));
}

void SoundManager::RemoveFromMoving(Object* unit, std::string_view movementLoop, bool single) {
    if (!single) return Change(g_battle.movements, movementLoop, -1);
    Stop(FindSingleMovement(unit));
}

void SoundManager::AddToScatter(std::string_view type) {
    Change(g_battle.scatters, type, 1);
}

void SoundManager::RemoveFromScatter(std::string_view type) {
    Change(g_battle.scatters, type, -1);
}

void SoundManager::AddToMusic(std::string_view type) {
    if (!type.empty()) ++g_battle.musicPlayers[std::string(type)];
}

void SoundManager::RemoveFromMusic(std::string_view type) {
    if (int* count = g_battle.musicPlayers.Find(type)) --*count;
}

void SoundManager::AddToLoop(std::string_view type) {
    Change(g_battle.attacks, type, 1);
}

void SoundManager::RemoveFromLoop(std::string_view type) {
    Change(g_battle.attacks, type, -1);
}

void SoundManager::AddToGroup(std::string_view type) {
    if (Group* group = g_battle.groups.Find(type)) ++group->attacks;
}

void SoundManager::AddToAlive(std::string_view type) {
    ChangeAlive(type, 1);
}

void SoundManager::RemoveFromAlive(std::string_view type) {
    ChangeAlive(type, -1);
}

int SoundManager::GetAttackingCount(std::string_view type) {
    const Attacks* attacks = g_battle.attacks.Find(type);
    return attacks ? attacks->alive : 0;
}

int SoundManager::GetAliveTreshold(std::string_view type) {
    const auto found = g_aliveTresholds.find(type);
    return found == g_aliveTresholds.end() ? std::numeric_limits<int>::max() : found->second;
}

void SoundManager::SetAliveThreshold(std::string_view type, int value) {
    if (!type.empty()) g_aliveTresholds[std::string(type)] = std::min(GetAliveTreshold(type), value);
}

// --- Everywhere

void SoundManager::PlayUISound(std::string_view event) {
    PlaySingleShot(event, CameraS::m_mainCamera->Owner()->Position());
}

void SoundManager::PlaySingleShot(std::string_view event, Vector3 position, float volume, bool isMusic) {
    if (!IsMuted(isMusic)) SoundS::PlaySingleShot(event, position, volume);
}

void SoundManager::PlaySingleShotWithParameter(std::string_view event, Vector3 position,
                                               std::string_view parameter, float value, bool isMusic) {
    if (!IsMuted(isMusic)) SoundS::PlaySingleShotWithParameter(event, position, parameter, value);
}

void SoundManager::PlaySound(SoundC* sound, bool forcePlay, bool isMusic) {
    if (sound && !IsMuted(isMusic)) SoundS::PlaySound(sound, forcePlay);
}

void SoundManager::PauseActiveSounds() {
    SoundS::SetPauseForAllSounds(true);
}

void SoundManager::ResumeActiveSounds() {
    SoundS::SetPauseForAllSounds(false);
}

}  // namespace Brindlemark
