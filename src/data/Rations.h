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

    /// How many of the moments lie between two times.
    int ElapsedCycles(const DateTime& from, const DateTime& to) const;
    /// The first moment after a time; the end of all time when none comes in.
    DateTime NextCycle(const DateTime& from) const;
    int GetNewRationsInSeconds() const;

  private:
    int64_t Interval() const;
    int64_t CycleAt(const DateTime& time) const;
};

/// How many rations a player had at some time. Who asks for the amount first gets what has come in since
/// then, by the rules that the server has set; without rules, none come in.
class RationCounter : public DataObject {
  public:
    RECORD(RationCounter)
    int amount = 0;
    DateTime dt;

    int CurrentAmount();
    /// Whether some have come in since the last time that anything was asked.
    bool HasNewRations();
    /// Takes rations when negative.
    virtual void Increment(int change);
    /// Adds what has come in up to a time. What is beyond the limit stays.
    virtual void Refill(const RationsConfig& rules, const DateTime& now);

  protected:
    virtual const RationsConfig* Rules() const = 0;

  private:
    DateTime m_nextCycle;
};

// For battles against the clan's raid boss.
class RaidRationsConfig : public RationsConfig {
  public:
    RECORD(RaidRationsConfig)
};
/// It is never beyond its limits.
class PlayerRations : public RationCounter {
  public:
    RECORD(PlayerRations)
    void Increment(int change) override;
    void Refill(const RationsConfig& rules, const DateTime& now) override;

  private:
    const RationsConfig* Rules() const override;
};

// For battles against the global raid boss.
class EtherealRationsConfig : public RationsConfig {
  public:
    RECORD(EtherealRationsConfig)
};
class EtherealRations : public RationCounter {
  public:
    RECORD(EtherealRations)

  private:
    const RationsConfig* Rules() const override;
};

// For battles of the saga.
class EnergyRationsConfig : public RationsConfig {
  public:
    RECORD(EnergyRationsConfig)
};
class SagaEnergyRations : public RationCounter {
  public:
    RECORD(SagaEnergyRations)

  private:
    const RationsConfig* Rules() const override;
};

}  // namespace Brindlemark::Data
