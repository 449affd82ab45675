#include "meta/raids/RaidOverview.h"

#include "common/Actions.h"
#include "content/SoundManager.h"
#include "data/Player.h"
#include "data/Raid.h"
#include "engine/Input.h"
#include "meta/progression/Corner.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/BossInfo.h"
#include "meta/raids/RaidBoard.h"
#include "meta/raids/RaidTimer.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Tooltips.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Covers.h"
#include "ui/widgets/LoadingCircle.h"

namespace Brindlemark {

using enum RelativeTo;

void RaidOverviewState::Construct(const IBmState& shared, const RaidKind& kind) {
    BmState::Construct(shared);
    m_kind = &kind;
    SetAction(Actions::BACK, {this, &RaidOverviewState::Leave});
    PassAction(UIRaidTimer::TIMES_UP);
    SetAction(UIRaidBossBanner::ACTION_INFO, {this, &RaidOverviewState::ExplainBoss});
}

void RaidOverviewState::Enter() {
    BmState::Enter();
    m_ui = New<UIWholeScreen>(this, "Raid overview");
    m_ui->Pave({"#986bb0", "#453f66", "#2b2638"});
    UIButtonDrawer::CreateExitButton(
        Add<UICanvas>(m_ui, UpperCorner(1, Between(0.075, 0.09), Between(0.0375, 0.035))),
        {this, &RaidOverviewState::Leave});
    if (const Data::RaidState* raid = m_kind->State(*m_playerData)) {
        Add<UIRaidBossBanner>(
            m_ui,
            {.width = 0.62 * ScreenHeight, .height = 0.259 * OwnWidth, .align = {.y = 0.985}, .depth = -30},
            *m_kind, m_playerData.Get());
        Add<UIRaidTimer>(
            m_ui,
            {.width = 0.3 * ScreenHeight, .height = 0.08 * ScreenHeight, .align = {.y = 0.82}, .depth = -30},
            *m_kind, raid->BattleLock(), "raid_has_ended");
    }
    // Tabs need their place beside it.
    const bool hasTabs = m_kind->Boards().size() > 1;
    const UIShare width = hasTabs ? Between(1.19, 1.24) : UIShare(1.24),
                  aside = hasTabs ? Between(0.06, 0) : UIShare();
    m_place = Add<UICanvas>(m_ui, {.width = width * ScreenHeight,
                                   .height = 0.7 * ScreenHeight,
                                   .align = {.y = 0},
                                   .offset = {aside, 0.05, ScreenHeight}});
    Add<UILoadingCircle>(m_place.Get(), {.width = 0.15 * ScreenHeight, .height = 0.15 * ScreenHeight});
    m_ui->Update();
    m_kind->LoadBoards(this, {this, &RaidOverviewState::ShowBoard});
}

void RaidOverviewState::ShowBoard() {
    m_place->DestroyChildren();
    m_board = New<UIRaidBoard>(m_place, *m_kind, m_playerData.Get());
    m_board->ScrollToOwn();
    m_place->Update();
}

/// Others fight while the player looks on. The clan's chat tells of friends; for the world one has to ask.
void RaidOverviewState::Execute() {
    constexpr int kTicksBetweenLooks = 20, kTicksBetweenQuestions = 20 * 60;
    BmState::Execute();
    if (!m_board) return;
    if (++m_ticks % kTicksBetweenQuestions == 0) m_kind->LoadBoards(this, {this, [] {}});
    if (m_ticks % kTicksBetweenLooks != 0) return;
    // What is open belongs to a row that would go.
    const bool isInUse = !Engine::Input::Touches().empty() || UICToolTipCustomizable::IsOneOpen() ||
                         UIFramedPopup::IsAnyOpen();
    if (!isInUse) m_board->BringUpToDate();
}

void RaidOverviewState::Exit() {
    BmState::Exit();
    m_ui->Destroy();
}

void RaidOverviewState::Leave() {
    SoundManager::PlayUISound("/UIButtonClose");
    New<UIScreenFader>(m_parentState)->FadeOutAndIn({this, [this, machine = m_stateMachine] {
                                                         if (machine->GetCurrentState() == this)
                                                             machine->ClearState();
                                                     }});
}

void RaidOverviewState::ExplainBoss() {
    Data::RaidState* raid = m_kind->State(*m_playerData);
    if (raid && raid->raid) New<UIBossInfo>(this, *m_kind, raid);
}

}  // namespace Brindlemark
