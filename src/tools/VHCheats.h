#pragma once

/// What a developer may want to change in battles. Nothing reads it yet.
struct VHCheats {
    static inline bool changePlayerAttackPower = false, changeEnemyAttackPower = false;
    static inline int playerAttackPower = 0, enemyAttackPower = 0;
    static inline float playerAttackPowerMultiplier = 1, enemyAttackPowerMultiplier = 1;
    static inline float playerAttackSpeedMultiplier = 1, enemyAttackSpeedMultiplier = 1;
    static inline float playerAbilityPowerMultiplier = 1, enemyAbilityPowerMultiplier = 1;
    static inline float playerMovementMultiplier = 1, enemyMovementMultiplier = 1;
    static inline float playerRangeMultiplier = 1, enemyRangeMultiplier = 1;
    static inline float playerHealthMultiplier = 1, enemyHealthMultiplier = 1;
    static inline float playerUnitCountMultiplier = 1, enemyUnitCountMultiplier = 1;
    static inline bool changePlayerUnitLevel = false, changeEnemyUnitLevel = false;
    static inline int playerUnitLevel = 0, enemyUnitLevel = 0;
    static inline bool changePlayerGroupLevel = false, changeEnemyGroupLevel = false;
    static inline int playerGroupLevel = 0, enemyGroupLevel = 0;
    static inline bool stopEnemyUpdate = false, instantWin = false;
};
