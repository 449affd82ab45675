#include "meta/saga/SagaMenu.h"

#include "base/Numbers.h"
#include "content/ResourceManager.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "framework/TimerS.h"
#include "meta/field/Lobby.h"
#include "meta/saga/SagaLevelNode.h"
#include "meta/widgets/RankBadges.h"
#include "ui/Screen.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

namespace {

/// There are three paths, which chapters take in turn.
constexpr int kPaths = 3;

/// Where the encounters stand, in heights of the path's picture from its lower left corner.
struct Spot {
    double x, y;
};
constexpr Spot kNodes[kPaths][10] = {{{0.3, 0.1},
                                      {0.55, 0.19},
                                      {0.8, 0.3},
                                      {0.7, 0.45},
                                      {0.4, 0.46},
                                      {0.15, 0.48},
                                      {0.05, 0.65},
                                      {0.25, 0.81},
                                      {0.5, 0.87},
                                      {0.775, 0.88}},
                                     {{0.865, 0.1},
                                      {0.9, 0.3},
                                      {0.875, 0.5},
                                      {0.7, 0.575},
                                      {0.525, 0.425},
                                      {0.375, 0.25},
                                      {0.15, 0.175},
                                      {0.075, 0.45},
                                      {0.11, 0.65},
                                      {0.175, 0.85}},
                                     {{0.15, 0.04},
                                      {0.34, 0.175},
                                      {0.125, 0.3},
                                      {0.175, 0.49},
                                      {0.4, 0.47},
                                      {0.54, 0.34},
                                      {0.735, 0.225},
                                      {0.865, 0.425},
                                      {0.715, 0.61},
                                      {0.73, 0.825}}};

/// What is painted beside the path.
struct Stamp {
    const char* name;
    int kinds;  ///< which a region's chapters take in turn; 0 when all share one
    struct {
        double width;  ///< in own heights
        double height;
        Spot corner;
    } places[kPaths];
};
constexpr int kMostChapters = 5;
constexpr Stamp kStamps[] = {
    {"stamp_a",
     kPaths,
     {{2.52, 0.29, {0.2, 0.55}}, {1.06, 0.565, {0.25, 0.425}}, {1.645, 0.35, {0.075, 0.6}}}},
    {"stamp_b", kMostChapters, {{0.87, 0.5, {0.75, 0}}, {1, 0.5, {0.38, 0}}, {1.28, 0.375, {0.7, -0.025}}}},
    {"stamp_small",
     0,
     {{1.575, 0.2, {1, 0.515}}, {1.575, 0.2, {0.95, 0.575}}, {1.575, 0.225, {0.87, 0.61}}}}};

}  // namespace

void UISagaMenu::Construct(UIComponent* container, Lobby* lobby, SagaNews news) {
    UICampGround::Construct(container, lobby);
    AddHeader();
    AddPath();
    Update();
    ShowNews(news);
}

const Data::SagaProgress& UISagaMenu::Progress() const {
    return *m_lobby->m_playerData->saga;
}

// --- The header

void UISagaMenu::AddHeader() {
    const Data::SagaProgress& progress = Progress();
    auto* banner = Add<UICanvas>(this, {.width = Between(0.9, 0.82, 0.7) * ParentWidth,
                                        .height = Between(0.075, 0.085, 0.09) * ParentHeight,
                                        .align = {.y = 1},
                                        .offset = {0, -0.05, OwnHeight},
                                        .depth = 7});
    banner->SetDrawHandler(&DrawBanner);
    auto* crest = Add<UICanvas>(banner, {.width = 1 * OwnHeight,
                                         .height = 1.35 * ParentHeight,
                                         .align = {.x = 0},
                                         .offset = {0.4, 0, ParentHeight},
                                         .depth = -3});
    New<UICSagaCrestIcon>(crest, progress.region);
    std::string title = I18n::Translate(IntText(progress.region) + "region_name");
    if (progress.region > 0)  // the way there is short
        title += " - " + IntText(progress.chapter + 1) + "/" +
                 IntText(Data::SagaConfig::ChaptersInRank(progress.region));
    Add<UICTextFitted>(
        banner,
        {.width = 0.64 * ParentWidth, .height = 0.585 * ParentHeight, .align = {.x = 0.75}, .depth = -2},
        title, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
}

/// A board whose ends are cut to a point.
void UISagaMenu::DrawBanner(UIComponent* c) {
    UIPainter painter(c);
    const Vector2 half = Vector2(c->GetActualWidth(), c->GetActualHeight()) / 2.0f;
    Points outline;
    for (const Vector2 corner :
         {Vector2(-0.97f, -1), Vector2(-1, -0.16f), Vector2(-1, 0.16f), Vector2(-0.97f, 1), Vector2(0.97f, 1),
          Vector2(1, 0.16f), Vector2(1, -0.16f), Vector2(0.97f, -1)})
        outline.push_back(corner * half);
    outline.push_back(outline.front());
    Engine::Material* wood = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material);
    const Rect grain{0.15f, 0, 3, 3 * half.y / half.x};
    painter.Fill(outline, VerticalGradient{"#825431", "#b0774c"}, {.material = wood, .uv = grain});
    painter.Stroke(outline,
                   ColorsByDirection{"#7a6046", "#e8c9ac", "#cf9863", "#7a6046", "#574435", "#42352a",
                                     "#42352a", "#574435"},
                   0.004f * UIManager::ScreenAverageSize(), {.depth = -0.1f, .material = wood, .uv = grain});
    painter.Fill(outline, "00000033", {.depth = 0.1f, .offset = {0, -0.15f * half.y}});
}

// --- The path

void UISagaMenu::AddPath() {
    constexpr float kNarrow = 1.5555556f;
    const Data::SagaProgress& progress = Progress();
    auto* area = Add<UICanvas>(
        this,
        {.height = 0.675 * ParentHeight, .align = {.y = 1}, .offset = {0, -0.15, ParentHeight}, .depth = 10});
    const bool isNarrow =
        static_cast<float>(UIManager::ScreenWidth) < kNarrow * static_cast<float>(UIManager::ScreenHeight);
    auto* path = New<UICanvas>(area);
    if (isNarrow)
        path->Place({.height = 0.952381 * OwnWidth});
    else
        path->Place({.width = 1.05 * OwnHeight});
    Add<UICBundledFittedTexture>(path, {.depth = 10}, "saga_path_" + IntText(progress.chapter % kPaths + 1));
    AddStamps(path);

    constexpr double kTop = 0.82;  // above it is only room for the header
    const Spot* spot = kNodes[progress.chapter % kPaths];
    SagaPosition place = progress.Position();
    for (place.index = 0; place.index < Data::SagaConfig::LevelsInChapter(place.region);
         ++place.index, ++spot) {
        const SagaEncounterConfig* encounter = GameConfig::m_sagaConfig.GetSagaEncounterConfig(place);
        if (!encounter) break;
        // Those further down stand in front.
        m_levelButtons.emplace_back(Add<UICSagaLevelNode>(path,
                                                          {.width = 1 * OwnHeight,
                                                           .height = 0.075 * ParentHeight,
                                                           .align = {0, 0},
                                                           .offset = {spot->x, spot->y, ParentHeight},
                                                           .depth = static_cast<float>(-30 + 25 * spot->y)},
                                                          encounter, *m_lobby->m_playerData, spot->y > kTop));
    }
}

void UISagaMenu::AddStamps(UIComponent* path) {
    const Data::SagaProgress& progress = Progress();
    const std::string region = "saga_R" + IntText(progress.region) + "_";
    for (const Stamp& stamp : kStamps) {
        if (stamp.kinds == 0 && progress.region == 0) continue;
        const auto& place = stamp.places[progress.chapter % kPaths];
        const std::string chapter =
            stamp.kinds > 0 ? "C" + IntText(progress.chapter % stamp.kinds + 1) + "_" : "";
        Add<UICBundledFittedTexture>(path,
                                     {.width = place.width * OwnHeight,
                                      .height = place.height * ParentHeight,
                                      .align = {0, 0},
                                      .offset = {place.corner.x, place.corner.y, ParentHeight},
                                      .depth = 8},
                                     region + chapter + stamp.name);
    }
}

// --- News

void UISagaMenu::ShowNews(SagaNews news) {
    constexpr float kFirst = 0.5f, kNext = 0.25f;
    const int current = Progress().index;
    if (news == SagaNews::Level && current > 0 && current < std::ssize(m_levelButtons)) {
        m_levelButtons[static_cast<size_t>(current) - 1]->BecomeCompleted(kFirst);
        m_levelButtons[static_cast<size_t>(current)]->BecomeCurrent(kFirst + 0.3f);
    }
    if (news != SagaNews::Chapter) return;
    for (size_t i = 0; i < m_levelButtons.size(); ++i) {
        if (i == 0)
            m_levelButtons[i]->BecomeCurrent(kFirst);
        else
            m_levelButtons[i]->Appear(kFirst + kNext * static_cast<float>(i));
    }
    TimerS::CallLater(m_entity, "new chapter", kFirst,
                      {this, [this] {
                           UIForegroundText::AddDefaultFloatingTextToUIElementCenter(
                               this, "new_chapter_unlocked", Vector2(0), true);
                           SoundManager::PlayUISound("/UINewChapterUnlocked");
                       }});
}

}  // namespace Brindlemark
