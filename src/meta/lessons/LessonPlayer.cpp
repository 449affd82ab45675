#include "meta/lessons/LessonPlayer.h"

#include <algorithm>

#include "base/Log.h"
#include "battle/modes/BattleFight.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Gacha.h"
#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "meta/gacha/GachaState.h"
#include "meta/lessons/LessonControls.h"
#include "meta/lessons/LessonStage.h"
#include "meta/lessons/Lessons.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/LobbyHomeState.h"
#include "meta/progression/RankUpRewardsState.h"
#include "meta/settings/NameChange.h"
#include "meta/shop/ConfirmPurchaseState.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/LessonPopup.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Tooltips.h"
#include "net/FailureManager.h"
#include "net/Metrics.h"
#include "net/RequestBundleManager.h"
#include "ui/widgets/ScrollableCanvas.h"

namespace Brindlemark {

using Kind = LessonRow::Kind;

namespace {

/// How long a lesson waits for something to point at until it lets go.
constexpr double kPatience = 5;
/// How long one that hasn't begun to teach holds players up where it has nothing to point at, as in the shop.
constexpr double kUntilThere = 1;
/// How often something may be touched that doesn't do what it should.
constexpr int kTries = 5;
/// The hand goes when a thing is touched, and comes back if that has led nowhere.
constexpr double kUntilOpen = 1.5;
/// What leads out ends when there was nothing to close for so long.
constexpr double kUntilClosed = 1;

double Now() {
    return Main::m_gameTimeSinceAppStarted;
}

/// It has something to show where the player is.
bool PointsAtThing(const LessonRow& row) {
    return row.kind == Kind::Tap || row.kind == Kind::Drag || row.kind == Kind::Flick;
}

bool Acts(const LessonRow& row) {
    return row.kind == Kind::Say || row.kind == Kind::Do || row.kind == Kind::Popup || row.kind == Kind::Gift;
}

size_t EndOfLight(std::span<const LessonRow> rows, size_t light) {
    size_t end = light + 1;
    while (end < rows.size() && Acts(rows[end]))
        ++end;
    return end;
}

std::optional<size_t> LastUntil(std::span<const LessonRow> rows) {
    for (size_t i = rows.size(); i-- > 0;)
        if (rows[i].kind == Kind::Until) return i;
    return {};
}

Vector2 PixelOf(const LessonTarget& target) {
    const Rect place = LessonPointer::PlaceOf(target);
    return {place.x + place.width / 2, place.y + place.height / 2};
}

void AddAreas(const UIComponent& component, std::vector<Handle<TouchAreaC>>& areas) {
    if (component.m_TAC) areas.push_back(component.m_TAC);
    for (const Ref<UIComponent>& child : component.m_childs)
        AddAreas(*child, areas);
}

/// What a touch of the target's middle would reach now; none when that belongs to something else.
const TouchAreaC* AreaOf(const LessonTarget& target) {
    if (!target || (target.component && (target.component->IsRetired() || target.component->m_hidden)))
        return nullptr;
    const Vector2 middle = PixelOf(target);
    if (target.field) return TouchAreaS::IsReachable(target.field, middle) ? target.field : nullptr;
    std::vector<Handle<TouchAreaC>> areas;
    AddAreas(*target.component, areas);
    const auto found = std::ranges::find_if(
        areas, [middle](const TouchAreaC* area) { return TouchAreaS::IsReachable(area, middle); });
    return found == areas.end() ? nullptr : found->Get();
}

/// By a popup that isn't part of what is to be shown.
bool IsCovered(const UIComponent* component) {
    while (component->m_parent)
        component = component->m_parent;
    return UIFramedPopup::IsAnyOpen() && !dynamic_cast<const UIFramedPopup*>(component);
}

/// Lets a list glide there when it has scrolled away.
void BringIntoView(const LessonTarget& target) {
    if (!target.component || target.component->IsRetired() || target.component->m_hidden) return;
    for (UIComponent* above = target.component->m_parent; above; above = above->m_parent) {
        auto* list = above->IsDerivedScrollableCanvas() ? dynamic_cast<UIScrollableCanvas*>(above) : nullptr;
        if (list) return list->BringIntoView(target.component);
    }
}

/// Between battles, whatever else lies over it. None before it is there.
State* OpenHome() {
    const LobbyBaseState* lobby = Active<LobbyBaseState>();
    return lobby && !Active<BattleFight>() && lobby->Overlay() ? lobby->m_subStateMachine->GetCurrentState()
                                                               : nullptr;
}

/// In a battle a lesson of everywhere begins with what it points at: at the badge, or on the path to which
/// that leads for players who went on without it.
bool IsHostOpen(const Lesson& lesson, bool hasBegun) {
    const bool isFighting = Active<BattleFight>();
    if (lesson.where == Where::Battle) return isFighting;
    if (!isFighting) return OpenHome();
    if (lesson.where != Where::Anywhere) return false;
    if (hasBegun) return true;
    const auto end = std::ranges::find(lesson.rows, Kind::Until, &LessonRow::kind);
    return std::any_of(lesson.rows.begin(), end, [](const LessonRow& row) {
        return row.kind == Kind::Tap && AreaOf(row.controls[0]());
    });
}

bool FitsLayout(Lesson::Layout layout) {
    return layout == Lesson::Layout::Any || (layout == Lesson::Layout::Newer) == Settings::isChinaUI;
}

FtueManager& Progress() {
    return *GameManager::m_ftueManager;
}

Data::PlayerData* ThePlayer() {
    return Lobby::Current()->m_playerData;
}

/// On the way that every new player takes.
bool IsMainRoad(const Lesson& lesson) {
    return !lesson.isDue && !Progress().IsFirstFtueCompleted();
}

/// Until they are known, the home screen hides its ways to battles.
bool ShowsHome(const Lesson& lesson) {
    return lesson.step == FtueSteps::shopIntro || lesson.step == FtueSteps::lobbyIntro;
}

}  // namespace

LessonPlayer::LessonPlayer() : m_tables(Self(), AllLessons()) {
    TouchAreaS::SetGate({this, &LessonPlayer::LetsThrough});
    TouchAreaS::AddEndTouchDelegate({this, [this](TouchAreaC* area) { return NoteTouch(area); }});
}

void LessonPlayer::Destroy() {
    End();
    TouchAreaS::SetGate({});
    Retire();
}

// --- Which lesson

void LessonPlayer::Update() {
    // The last touch may have led away at once.
    if (m_lesson && !m_isFinished && m_touched.contains(&m_lesson->rows.back())) {
        Finish();
        Begin(nullptr);
    }
    State* place = Active<BattleFight>();
    if (!place) place = OpenHome();
    if (place && m_place != place) {
        m_place = place;
        m_givenUp.clear();
        if (m_lesson && m_lesson->where != Where::Battle) Begin(nullptr);  // what it had opened has gone
    }
    if (const Lesson* lesson = Choose(); lesson != m_lesson) Begin(lesson);
    if (!m_lesson) return;
    Play();
    if (!m_lesson) Begin(Choose());  // at once, so that nothing opens between two of them
    if (m_keys) m_keys->m_holdsBack = !IsFree() && (m_pointing || !TouchAreaS::HasOverrideCameraFilter());
}

bool LessonPlayer::IsPending(const Lesson& lesson) const {
    if (!lesson.isDue) return Progress().NextFtueStepIsThis(lesson.step);
    return (lesson.comesAgain || !Progress().FtueStepIsFinished(lesson.step)) && lesson.isDue();
}

const Lesson* LessonPlayer::Choose() const {
    if (!Lobby::Current() || !Lobby::Current()->m_playerData) return nullptr;
    if (m_lesson && IsHostOpen(*m_lesson, true) && (IsFinished() || IsPending(*m_lesson))) return m_lesson;
    for (const std::span<const Lesson> table : m_tables) {
        for (const Lesson& lesson : table) {
            if (FitsLayout(lesson.layout) && IsPending(lesson) && IsHostOpen(lesson, false) &&
                MayBegin(lesson))
                return &lesson;
        }
    }
    return nullptr;
}

/// What has opened by itself is read first, unless the lesson points into it.
bool LessonPlayer::MayBegin(const Lesson& lesson) const {
    if (m_givenUp.contains(&lesson)) return false;
    if (!s_elsewhere->contains(&lesson) && !UIFramedPopup::IsAnyOpen()) return true;
    const auto end = std::ranges::find(lesson.rows, Kind::Until, &LessonRow::kind);
    return std::any_of(lesson.rows.begin(), end, &CanShow);
}

/// By the lesson or by whoever has the server's answer. What is left leads out.
bool LessonPlayer::IsFinished() const {
    return m_isFinished || (!m_lesson->comesAgain && Progress().FtueStepIsFinished(m_lesson->step));
}

void LessonPlayer::Begin(const Lesson* lesson) {
    End();
    m_lesson = lesson;
    Progress().m_isTeaching = lesson;
    if (!lesson) return;
    s_elsewhere->erase(lesson);  // its next screen may show nothing of its beginning
    m_idleSince = Now();
    m_keys = New<Corbeline::UIRootContainer>(nullptr, false, false, true, true, "Lesson's keys");
    if (lesson->stopsFight) BattleFight::Pause(Active<BattleFight>(), true);
}

void LessonPlayer::End() {
    if (!m_lesson) return;
    if (m_lesson->stopsFight) BattleFight::Pause(Active<BattleFight>(), false);
    PointAtNothing();
    for (const Handle<Corbeline::UIRootContainer>& layer : {m_keys, m_speaker})
        if (layer) layer->DestroyNow();
    m_done.clear();
    m_touched.clear();
    m_tried = nullptr;
    m_isFinished = m_isFree = false;
    m_lesson = nullptr;
    if (GameManager::m_ftueManager) Progress().m_isTeaching = false;
}

/// Its step counts as done. Steps that the server has noted itself aren't sent.
void LessonPlayer::Finish() {
    m_isFinished = true;
    m_finishedAt = Now();
    for (const LessonRow& row : m_lesson->rows)
        s_heard->erase(&row);
    if (m_lesson->comesAgain) return (void)m_givenUp.insert(m_lesson);
    if (!Progress().FtueStepIsFinished(m_lesson->step))
        Progress().SetFtueStepFinished(ThePlayer(), m_lesson->step);
}

void LessonPlayer::LetGo() {
    LogWarning("The lesson of step " + std::to_string(static_cast<int>(m_lesson->step)) +
               " lacks what it would point at");
    m_givenUp.insert(m_lesson);
    if ((IsMainRoad(*m_lesson) || ShowsHome(*m_lesson)) && OpenHome())
        Progress().SetFtueStepFinished(ThePlayer(), m_lesson->step, true);
    Begin(nullptr);
}

/// Beginners are led from one place to the next; all others come there when they like.
bool LessonPlayer::IsElsewhere() const {
    return m_lesson->where == Where::Lobby && !IsMainRoad(*m_lesson) && m_done.empty() && m_touched.empty() &&
           Now() - m_idleSince > kUntilThere;
}

// --- Which row

void LessonPlayer::Play() {
    // What the last one has shown is read first.
    if (m_speaker || UICToolTipCustomizable::IsOneOpen() || IsPlayersOwn() || Now() < m_waitsUntil) {
        // Whatever the answer to the price is, the lesson goes on.
        if (m_pointing && Active<ConfirmPurchaseState>()) m_done.insert(m_pointing);
        m_idleSince = Now();
        return PointAtNothing();
    }
    const Section section = OpenSection();
    const std::optional<size_t> row = FindRow(section);
    const bool isReading = row && Now() - m_finishedAt < m_lesson->rows[*row].after;
    m_isFree =
        isReading || std::ranges::any_of(m_lesson->rows.subspan(section.begin, section.end - section.begin),
                                         [](const LessonRow& r) { return r.kind == Kind::Flick; });
    if (const std::optional<size_t> act = NextAct(section, row.value_or(section.end))) {
        PointAtNothing();
        m_idleSince = Now();
        // The answer that brings it may be on its way.
        if (m_lesson->rows[*act].kind == Kind::Gift && !*Progress().m_gift && IsWaiting()) return;
        return Act(m_lesson->rows[*act]);
    }
    if (row && PointsAtThing(m_lesson->rows[*row]) && !isReading) {
        if (m_tried != &m_lesson->rows[*row]) m_tries = 0;
        if (m_tries >= kTries) return LetGo();
        m_idleSince = Now();
        // What was touched needs a moment to open. Until then nothing leads back, either.
        const bool isOpening = m_tried >= &m_lesson->rows[*row] && Now() - m_triedAt < kUntilOpen;
        if (isOpening && !m_lesson->rows[*row].isRepeated) return PointAtNothing();
        return Point(m_lesson->rows[*row]);
    }
    PointAtNothing();
    if (IsOver(section)) {
        Finish();
        return Begin(nullptr);
    }
    // Once all is learnt, an answer that is late brings nothing more.
    if (m_isFree || (m_isFinished ? TouchAreaS::HasOverrideCameraFilter() : IsWaiting())) {
        m_idleSince = Now();
    } else if (IsElsewhere()) {
        s_elsewhere->insert(m_lesson);
        Begin(nullptr);
    } else if (Now() - m_idleSince > kPatience) {
        LetGo();
    }
}

/// The rows that count now: below the last Until that is so, up to the next one.
LessonPlayer::Section LessonPlayer::OpenSection() {
    const Rows rows = m_lesson->rows;
    const std::optional<size_t> last = LastUntil(rows);
    Section open{!IsFinished() ? 0 : last ? *last + 1 : rows.size(), rows.size()};
    for (size_t i = open.begin; i < rows.size(); ++i) {
        if (rows[i].kind != Kind::Until) continue;
        const bool isSo = rows[i].isSo ? rows[i].isSo() : Progress().FtueStepIsFinished(m_lesson->step);
        const bool hasTimePassed = i > 0 && PointsAtThing(rows[i - 1]) && m_done.contains(&rows[i - 1]);
        if (isSo || hasTimePassed) open.begin = i + 1;
    }
    for (size_t i = open.begin; i < rows.size() && open.end == rows.size(); ++i)
        if (rows[i].kind == Kind::Until) open.end = i;
    if (last && open.begin > *last && !m_isFinished) Finish();
    // What the bubbles have spoken of lies behind.
    for (size_t i = open.begin; i < open.end; ++i) {
        if (rows[i].kind != Kind::Light) continue;
        const auto group = rows.subspan(i + 1, EndOfLight(rows, i) - i - 1);
        if (std::ranges::all_of(group, [this](const LessonRow& row) { return m_done.contains(&row); }))
            open.begin = i + 1;
    }
    return open;
}

std::optional<size_t> LessonPlayer::FindRow(Section section) {
    const Rows rows = m_lesson->rows;
    size_t i = section.end;
    while (i > section.begin && Acts(rows[i - 1]))
        --i;
    // Where no Until follows, the last thing is touched once.
    const bool isLast = section.end == rows.size() && !IsFinished();
    if (isLast && i > section.begin && m_touched.contains(&rows[i - 1])) return {};
    // What is explained comes before what is done with it.
    for (size_t light = section.begin; light < i; ++light)
        if (rows[light].kind == Kind::Light && CanShow(rows[light])) return light;
    while (i-- > section.begin)
        if (CanShow(rows[i])) return i;
    return {};
}

bool LessonPlayer::CanShow(const LessonRow& row) {
    if (row.kind == Kind::Flick) return AreaOf(BattleSurface());
    if (row.kind == Kind::Light)
        return std::ranges::all_of(row.controls, [](const LessonControl& control) {
            const LessonTarget target = control ? control() : LessonTarget();
            return !control ||
                   (target.component && !target.component->m_hidden && !IsCovered(target.component));
        });
    if (!PointsAtThing(row)) return false;
    const LessonTarget target = row.controls[0]();
    if (!target || (row.kind == Kind::Drag && !row.controls[1]())) return false;
    if (AreaOf(target)) return true;
    BringIntoView(target);
    return false;
}

/// What the lesson does by itself before that row is shown: all that stands right above it, and of what was
/// skipped no speech but the nearest. A light stands for the speech below it. Without a row, what comes last
/// has its turn once all else is over.
std::optional<size_t> LessonPlayer::NextAct(Section section, size_t shown) {
    const Rows rows = m_lesson->rows;
    const bool isLight = shown < section.end && rows[shown].kind == Kind::Light;
    const size_t end = isLight ? std::min(EndOfLight(rows, shown), section.end) : shown;
    size_t near = end;
    while (near > section.begin && Acts(rows[near - 1]))
        --near;
    if (shown == section.end && near > section.begin) {
        const bool wasUsed = m_isFinished || m_touched.contains(&rows[near - 1]);
        if (!wasUsed || Now() - m_idleSince < kUntilClosed / 2) return {};
    }
    const auto isNews = [&](size_t i) { return rows[i].kind == Kind::Say && !s_heard->contains(&rows[i]); };
    size_t speech = near;  // from here on all is said
    for (size_t i = end; i-- > section.begin && speech == near;) {
        if (!isNews(i)) continue;
        if (i >= near) break;
        speech = i;
    }
    for (size_t i = section.begin; i < end; ++i) {
        if (!Acts(rows[i]) || m_done.contains(&rows[i])) continue;
        if (rows[i].kind != Kind::Say || (isNews(i) && (i >= near || i == speech))) return i;
        s_heard->insert(&rows[i]);
        m_done.insert(&rows[i]);
    }
    return {};
}

/// Nothing is left to be shown or done in the last rows.
bool LessonPlayer::IsOver(Section section) const {
    const Rows rows = m_lesson->rows;
    if (section.end != rows.size()) return false;
    if (section.begin == section.end) return true;
    const LessonRow& last = rows.back();
    if (Acts(last)) return m_done.contains(&last);
    if (last.kind == Kind::Flick) return false;
    return m_isFinished ? Now() - m_idleSince > kUntilClosed : m_touched.contains(&last);
}

void LessonPlayer::Act(const LessonRow& row) {
    m_done.insert(&row);
    if (row.metric && row.kind != Kind::Popup) Metrics::SendFTUEMetricEvent(row.metric);
    m_waitsUntil = Now() + row.seconds;
    switch (row.kind) {
        case Kind::Say:
            s_heard->insert(&row);
            return Say(row);
        case Kind::Do:
            return row.action();
        case Kind::Popup:
            m_speaker = New<UILessonPopup>(
                Active<Lobby>(), UILessonPopup::Words{row.texts[0], row.texts[1], row.texts[2], row.texts[3]},
                Delegate<void()>(this, [&row] {
                    if (row.metric) Metrics::SendFTUEMetricEvent(row.metric);
                    if (row.action) row.action();
                }));
            return;
        default:
            return Give();
    }
}

/// With the speeches that follow at once, each about something else.
void LessonPlayer::Say(const LessonRow& row) {
    const Rows rows = m_lesson->rows;
    const auto index = static_cast<size_t>(&row - rows.data());
    const auto speechAt = [rows](size_t i, const LessonRow* light) {
        LessonTalk::Speech speech;
        for (const char* text : rows[i].texts)
            if (text) speech.texts.emplace_back(text);
        if (!light) return speech;
        speech.pulse = light->pulse;
        for (const LessonControl& control : light->controls)
            if (const LessonTarget target = control ? control() : LessonTarget(); target.component)
                speech.lit.emplace_back(target.component);
        return speech;
    };
    const bool isLit = index > 0 && rows[index - 1].kind == Kind::Light;
    std::vector<LessonTalk::Speech> speeches{speechAt(index, isLit ? &rows[index - 1] : nullptr)};
    for (size_t i = index + 1; i + 1 < rows.size(); i += 2) {
        if (rows[i].kind != Kind::Light || rows[i + 1].kind != Kind::Say || !CanShow(rows[i])) break;
        speeches.push_back(speechAt(i + 1, &rows[i]));
        s_heard->insert(&rows[i + 1]);
        m_done.insert(&rows[i + 1]);
    }
    m_speaker = New<LessonTalk>(Active<Lobby>(), std::move(speeches));
}

/// The server gives what nobody claims when it is asked, and tells again what it has given.
void LessonPlayer::Give() {
    auto* screen = dynamic_cast<BmState*>(Main::m_currentGame->GetCurrentState());
    if (!screen) return;
    const FtueSteps step = m_lesson->step;
    if (const Ref<Data::ClaimedPlayerGachaData> gift = std::exchange(*Progress().m_gift, nullptr)) {
        GachaState::Show(screen, gift->claimedGachas, {screen, [screen] {
                                                           FlyingResourcesManager::SendGains(
                                                               *screen->m_inventory, screen->m_stateEntity);
                                                       }});
    } else {
        const auto finish = [step] { Progress().SetFtueStepFinished(ThePlayer(), step); };
        Data::PlayerData::StartGiveGemsFtue(
            ClaimReveal(screen, {.taken = {this, finish}, .refused = {this, finish}}),
            static_cast<int>(step));
    }
}

// --- What is pointed at

void LessonPlayer::Point(const LessonRow& row) {
    const LessonTarget target = row.kind == Kind::Flick ? BattleSurface() : row.controls[0]();
    if (m_pointing != &row) {
        // Only once it stands still, so that nobody misses it.
        constexpr float kStill = 2;
        const Vector2 place = PixelOf(target);
        if (glm::distance(std::exchange(m_lastPlace, place), place) > kStill) return PointAtNothing();
        PointAtNothing();
        m_pointing = &row;
        m_pointingSince = Now();
        m_pointer = New<LessonPointer>(row);
        if (row.metric && row.kind != Kind::Tap) Metrics::SendFTUEMetricEvent(row.metric);
    }
    if (row.seconds > 0 && Now() - m_pointingSince > row.seconds) m_done.insert(&row);
    m_target = target;
    m_areas.clear();
    if (target.component) AddAreas(*target.component, m_areas);
    m_pointer->Follow(target, row.kind == Kind::Drag ? row.controls[1]() : LessonTarget(), AreaOf(target));
}

void LessonPlayer::PointAtNothing() {
    if (m_pointer) m_pointer->Destroy();
    m_pointer = nullptr;
    m_pointing = nullptr;
    m_areas.clear();
    m_target = {};
}

bool LessonPlayer::NoteTouch(const TouchAreaC* area) {
    // A tap is no flick: only the battle to which that leads tells that it was one.
    const bool isShown =
        m_pointing && m_pointing->kind != Kind::Flick && std::ranges::find(m_areas, area) != m_areas.end();
    if (!isShown || !area) return IsRetired();
    const TouchList touches = TouchAreaS::GetTouchesOnTAC(area);
    const bool isUsed = !touches.empty() && touches.front()->m_primaryPhase == TouchAreaPhase::ReleaseIn &&
                        !touches.front()->m_pressesNothing;
    if (isUsed && m_pointing->isHeldBack) touches.front()->m_pressesNothing = true;
    if (isUsed && m_pointing->kind == Kind::Tap) {
        m_tries = m_tried == m_pointing ? m_tries + 1 : 1;
        m_tried = m_pointing;
        m_triedAt = Now();
    }
    if (isUsed && m_touched.insert(m_pointing).second && m_pointing->metric && m_pointing->kind == Kind::Tap)
        Metrics::SendFTUEMetricEvent(m_pointing->metric);
    return IsRetired();
}

// --- What may be touched

/// What is no part of the lesson, but has come of it: a question about a price, the reveal of a reward, or
/// the celebration of a rank. Or the player is about to leave, or reads what has gone wrong.
bool LessonPlayer::IsPlayersOwn() const {
    return Active<GachaState>() || Active<RankUpRewardsState>() || Active<ConfirmPurchaseState>() ||
           Active<ChangePlayerNameState>() || Corbeline::FailureManager::m_handler->m_message ||
           Tagged("Exit question");
}

/// Something is on its way, or lies over all that could be pointed at.
bool LessonPlayer::IsWaiting() const {
    return TouchAreaS::HasOverrideCameraFilter() || RequestBundleManager::RequestsCurrentlyBundled() > 0 ||
           !HttpS::LiveComponents().empty();
}

/// Only the flick into battle is wanted, and whatever the player does before.
bool LessonPlayer::IsFree() const {
    return !m_lesson || m_isFree || IsPlayersOwn();
}

bool LessonPlayer::LetsThrough(const TouchAreaC* area, Vector2 pixel) const {
    if (IsFree()) return true;
    // What covers everything can be used, unless the lesson points into it.
    if (!m_pointing) return TouchAreaS::HasOverrideCameraFilter();
    if (m_target.field) {
        if (m_target.wholeField && (area == m_target.wholeField || area == m_target.field)) return true;
        const Rect place = LessonPointer::PlaceOf(m_target);
        return place.Contains(pixel);
    }
    return std::ranges::find(m_areas, area) != m_areas.end();
}

}  // namespace Brindlemark
