/*
 * Keeps the one level that is on the field and replaces, assembles, clears and updates it. Each
 * way to a new level ends in the same NewLevel, which destroys the old one first. Without a
 * current level, assembling, clearing, resetting and updating do nothing.
 */
#include "level/LevelManager.h"

#include "framework/Entity.h"
#include "level/LevelSerializer.h"

bool LevelManager::LoadLevel(ByteView bytes, bool assemble) {
    const uint32_t idsBefore = std::exchange(m_uniqueID, 0);
    Level* level = LevelSerializer::DeSerializeLevelFromBytes(bytes);
    if (!level) {
        // The reader can put back only the 0 that was set above, so the count of the level that
        // stays is restored here.
        m_uniqueID = idsBefore;
        return false;
    }
    NewLevel(level);
    EntityManager::Update();
    if (assemble) AssembleCurrentLevel();
    return true;
}

Level* LevelManager::NewLevel(int width, int height) {
    return NewLevel(New<Level>(width, height));
}

Level* LevelManager::NewLevel(Level* level) {
    DestroyCurrentLevel();
    m_currentLevel = level;
    // A level that was read has no current layer yet, and assembling it needs one.
    level->UseLayer(0);
    return level;
}

void LevelManager::DestroyCurrentLevel() {
    if (m_currentLevel) m_currentLevel->Destroy();
    m_currentLevel = nullptr;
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
    // As in LoadLevel, this runs between taking down the old state and assembling the new one.
    EntityManager::Update();
    AssembleCurrentLevel();
}

void LevelManager::Update() {
    if (m_currentLevel) m_currentLevel->Update();
}

Vector2 LevelManager::FieldSize() {
    const LevelLayer* layer = m_currentLevel ? m_currentLevel->m_currentLayer.Get() : nullptr;
    return layer ? Vector2(layer->m_layerWidth, layer->m_layerHeight) : Vector2(0);
}
