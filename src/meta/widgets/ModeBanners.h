#pragma once

#include "meta/widgets/PlayerBanner.h"

namespace Brindlemark {

class SagaEncounterConfig;

namespace Data {
class HuntContractDataObject;
}

/// A ribbon of that colour behind all of its parent, as events and armies have it.
void AddRibbon(UIComponent* parent, UIColor color);

/// That of the opponents in a hunt: it shows the hunted unit.
class UICHuntBanner final : public UICPlayerBanner {
  public:
    TYPE_NAME(UICHuntBanner)
    void Construct(UIComponent* parent, Data::PlayerProfileData* profile,
                   const Data::HuntContractDataObject* contract);

    std::string GetUserName() const override;
    void CreatePortrait() override;
    void CreateTitle() override {}
    void CreateClanElements(UIComponent*) override {}

  protected:
    void SetValues() override;

  private:
    Link<UICanvas> m_unitCanvas{Self()};
};

/// That of the opponents in a skirmish: the day stands where others have their title, the wave where they
/// have their clan. The profile's title level and rank are these.
class UICSkirmishBanner final : public UICPlayerBanner {
  public:
    TYPE_NAME(UICSkirmishBanner)
    void Construct(UIComponent* parent, Data::PlayerProfileData* profile) {
        UICPlayerBanner::Construct(parent, profile, true, GameMode::SKIRMISH);
    }

    void CreatePortrait() override;
    void CreateTitle() override;
    void CreateClanElements(UIComponent* parent) override;

  protected:
    void SetValues() override;
};

/// A strip with the name of an encounter of the saga.
class UICSagaBanner final : public UICPlayerBanner {
  public:
    TYPE_NAME(UICSagaBanner)
    void Construct(UIComponent* parent, Data::PlayerProfileData* profile,
                   const SagaEncounterConfig* encounter);

    /// The crest of the encounter's region, with its number.
    static UIComponent* CreateSagaRankBadge(UIComponent* parent, const SagaEncounterConfig& encounter,
                                            float alignX);
    /// "7. The old mill", or its place when it has no name.
    static std::string NameOf(const SagaEncounterConfig& encounter);
    void CreateBanner() override {}

  protected:
    void SetValues() override {}
};

}  // namespace Brindlemark
