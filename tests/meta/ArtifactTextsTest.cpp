#include "meta/artifacts/ArtifactTexts.h"

#include "base/Document.h"
#include "content/I18n.h"
#include "data/Artifacts.h"
#include "support/Framework.h"

namespace Brindlemark {
namespace {

class ArtifactTexts : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        I18n::SetLocale("en-US", Document{{"banner_main_effect_description", "Above {1}: {0}%"}});
        m_item->tier = 1;
        m_kind->artifactId = "banner";
        m_kind->primaryEffect = New<Artifacts::ArtifactPrimaryEffectMetaData>();
        Artifacts::ArtifactPrimaryEffectMetaData& effect = *m_kind->primaryEffect;
        effect.tierBaseVal = 0.01f;
        effect.levelBaseVal = 41;
        effect.levelIncrementVal = -0.1f;
        effect.tierUIType = "percentage";
        effect.levelUIType = "integer";
    }
    void TearDown() override {
        m_item = nullptr;
        m_kind = nullptr;
        I18n::SetLocale("en-US", {});
        FrameworkTest::TearDown();
    }
    std::string TextAt(int level) {
        m_item->level = level;
        return ArtifactDescriptionTextFormatting::MainEffect(*m_kind, *m_item, true);
    }

    Ref<Artifacts::ArtifactInventoryItem> m_item = New<Artifacts::ArtifactInventoryItem>();
    Ref<Artifacts::ArtifactItemMetaData> m_kind = New<Artifacts::ArtifactItemMetaData>();
};

TEST_F(ArtifactTexts, PointToTheNextLevelWhereItChangesWhatIsSeen) {
    EXPECT_NE(TextAt(0).find("40</color> <size=80%><sprite name=\"upgrade_stat_arrow\">"), std::string::npos);
    EXPECT_EQ(TextAt(1), "Above 39: 1%");
}

}  // namespace
}  // namespace Brindlemark
