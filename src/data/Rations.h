#pragma once

#include "data/DataObject.h"

namespace Brindlemark::Data {

using Corbeline::DataObject;

/// How rations come in: some at each of a day's fixed moments, up to a limit.
class RationsConfig : public DataObject {
  public:
    RECORD(RationsConfig)
    int rationsPerCycle = 0;
    int rechargeFrequencyPerDay = 0;
    int maxAmount = 0;
    int hourOffset = 0;  ///< moves the moments away from midnight, UTC
};

/// How many rations a player had at some time.
class RationCounter : public DataObject {
  public:
    RECORD(RationCounter)
    int amount = 0;
    DateTime dt;
};

// For battles against the clan's raid boss.
class RaidRationsConfig : public RationsConfig {
  public:
    TYPE_NAME(RaidRationsConfig)
};
class PlayerRations : public RationCounter {
  public:
    TYPE_NAME(PlayerRations)
};

// For battles against the global raid boss.
class EtherealRationsConfig : public RationsConfig {
  public:
    TYPE_NAME(EtherealRationsConfig)
};
class EtherealRations : public RationCounter {
  public:
    TYPE_NAME(EtherealRations)
};

// For battles of the saga.
class EnergyRationsConfig : public RationsConfig {
  public:
    TYPE_NAME(EnergyRationsConfig)
};
class SagaEnergyRations : public RationCounter {
  public:
    TYPE_NAME(SagaEnergyRations)
};

}  // namespace Brindlemark::Data
