#include "battle/field/LevelManager.h"

#include "base/Log.h"
#include "battle/field/LevelSerializer.h"
#include "framework/Entity.h"

bool LevelManager::LoadLevel(ByteView bytes, bool assemble) {
    const uint32_t idsBefore = std::exchange(m_uniqueID, 0);
    const Ref<Level> level = LevelSerializer::DeSerializeLevelFromBytes(bytes);
    if (!level) {
        m_uniqueID = idsBefore;
        return false;
    }
    DestroyCurrentLevel();
    EntityManager::Update();
    m_currentLevel = level;
    level->UseLayer(0);
    if (assemble) AssembleCurrentLevel();
    return true;
}

void LevelManager::AssembleCurrentLevel() {
    if (!m_currentLevel) return;
    m_currentLevel->ClearItems();
    m_currentLevel->m_currentLayer->Initialize();
    m_currentLevel->m_currentLayer->Assemble();
    m_currentLevel->Assembled();
}

void LevelManager::ClearCurrentLevel(bool isReset) {
    if (!m_currentLevel) return;
    m_currentLevel->ClearItems();
    for (size_t i = 0; i < m_currentLevel->m_layers.size(); ++i)
        m_currentLevel->m_layers[i]->Clear(isReset);
}

void LevelManager::ResetCurrentLevel() {
    if (!m_currentLevel) return;
    ClearCurrentLevel(true);
    m_currentLevel->UseLayer(0);
    EntityManager::Update();
    AssembleCurrentLevel();
}

Level* LevelManager::NewLevel(Level* level) {
    DestroyCurrentLevel();
    m_currentLevel = level;
    level->UseLayer(0);
    return level;
}

void LevelManager::DestroyCurrentLevel() {
    if (m_currentLevel) m_currentLevel->Destroy();
    m_currentLevel = nullptr;
}

void LevelManager::Update() {
    if (m_currentLevel) m_currentLevel->Update();
}
