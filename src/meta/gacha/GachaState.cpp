#include "meta/gacha/GachaState.h"

#include <algorithm>

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/TouchAreaS.h"
#include "meta/gacha/UIGachaRewardScreenContainer.h"
#include "meta/player/GachaRewardData.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/Awaited.h"
#include "meta/widgets/FlyingResources.h"
#include "net/Requests.h"
#include "ui/materials/BMUIConfig.h"

using namespace Corbeline;

namespace Brindlemark {

// --- To open it

GachaState* GachaState::Open(BmState* screen, Delegate<void()> then, const RevealLook& look) {
    auto* reveal = New<GachaState>(screen, std::move(then), look);
    if (screen->m_subStateMachine) {
        screen->m_subStateMachine->ChangeStateImmediately(reveal);
    } else {
        reveal->State::Exit();  // the screen has ended, so it ends unseen
    }
    return reveal;
}

GachaState* GachaState::Show(BmState* screen, const Chests& chests, Delegate<void()> then,
                             const RevealLook& look) {
    GachaState* reveal = Open(screen, std::move(then), look);
    reveal->SetClaimedRewards(chests);
    return reveal;
}

GachaState* GachaState::Show(BmState* screen, const ClaimedChests& claimed, Delegate<void()> then,
                             const RevealLook& look) {
    return Show(screen, GachaRewardData::FromClaimed(claimed, *screen->m_playerData), std::move(then), look);
}

void GachaState::Construct(BmState* screen, Delegate<void()> then, const RevealLook& look) {
    BmState::Construct(*screen);
    m_then = std::move(then);
    m_look = look;
    PassAction(ACTION_EXIT_GACHA_STATE);
    PassAction(ACTION_GACHA_REWARD_SHOW);
    SetAction(Actions::BACK, {this, &GachaState::Advance});
}

void GachaState::Enter() {
    BmState::Enter();
    TouchAreaS::CancelAllTouches();
    m_gachaUIContainer = New<UIGachaRewardScreenContainer>(
        this, m_look, Delegate<void()>(this, &GachaState::GachaRewardsFinished));
    m_gachaUIContainer->FreezeBackground();
    m_gachaUIContainer->TweenIn({this, [this] {
                                     m_uiTweenedIn = true;
                                     Begin();
                                 }});
}

void GachaState::Execute() {
    BmState::Execute();
    if (!m_claimed && m_answer && !*m_answer) Close();
}

void GachaState::Exit() {
    BmState::Exit();
    if (m_gachaUIContainer) m_gachaUIContainer->DestroyNow();
}

// --- The rewards

void GachaState::SetClaimedRewards(const ClaimedChests& claimed) {
    SetClaimedRewards(GachaRewardData::FromClaimed(claimed, *m_playerData));
}

void GachaState::SetClaimedRewards(const Chests& chests) {
    if (m_claimed || m_isEnding) return;
    m_rewardData = chests;
    std::erase_if(m_rewardData, [](const Ref<GachaRewardData>& chest) {
        return !chest || (chest->m_claimedRewards.empty() && chest->m_conversionInfo.empty());
    });
    m_claimed = true;
    Begin();
}

void GachaState::Begin() {
    if (!m_claimed || !m_uiTweenedIn) return;
    if (m_rewardData.empty()) return GachaRewardsFinished();
    for (const GachaRewardData* chest : m_rewardData)
        std::ranges::copy(NoteNewItems(*this, chest->m_claimedRewards), std::back_inserter(m_newItems));
    m_gachaUIContainer->StartRewardSequence(m_rewardData);
}

std::vector<std::string> GachaState::NoteNewItems(const BmState& screen,
                                                  const std::vector<Ref<GenericItemData>>& items) {
    using Kind = NotificationManager::Kind;
    static constexpr std::pair<std::string_view, Kind> kKinds[] = {
        {ItemKinds::UNIT_FRAGMENT, Kind::UnitGroup},
        {ItemKinds::TOME, Kind::Tome},
        {ItemKinds::ELIXIR, Kind::Elixir},
        {ItemKinds::ARTIFACT, Kind::Artifact}};
    std::vector<std::string> names;
    for (const GenericItemData* item : items) {
        if (ItemKinds::IsCosmetic(item->category)) {
            const Data::SkinDataObject* skin =
                item->category == ItemKinds::SKIN ? Definitions::GetSkin(item->name) : nullptr;
            if (!skin || skin->skinUnlockRank <= screen.m_playerData->rank)
                NotificationManager::AddNewCosmeticItemNotification(item->category, item->name);
            continue;
        }
        const auto kind =
            std::ranges::find(kKinds, item->category, [](const auto& row) { return row.first; });
        if (kind == std::end(kKinds) || screen.m_inventory->m_ownedItems.contains(item->name)) continue;
        NotificationManager::AddNotification(kind->second, item->name);
        screen.m_inventory->AddToOwnedItems(item->name);
        names.push_back(item->name);
    }
    return names;
}

UIComponent* GachaState::View() const {
    return m_gachaUIContainer;
}

bool GachaState::IsNew(std::string_view item) const {
    return std::ranges::find(m_newItems, item) != m_newItems.end();
}

void GachaState::WasSeen(std::string_view item) {
    std::erase(m_newItems, item);
}

void GachaState::Advance() {
    if (m_gachaUIContainer && m_gachaUIContainer->m_screenHitListener)
        m_gachaUIContainer->m_screenHitListener();
}

// --- The end

void GachaState::Close() {
    if (m_claimed) return;
    m_then = nullptr;
    SetClaimedRewards(Chests());
}

void GachaState::GachaRewardsFinished() {
    if (std::exchange(m_isEnding, true)) return;
    TouchAreaS::AwaitPause();
    SoundManager::PlayUISound("/TransitionWhoosh");
    m_gachaUIContainer->TweenOut({this, &GachaState::Leave});
}

void GachaState::Leave() {
    const Ref<GachaState> running = this;
    const Delegate<void()> then = std::exchange(m_then, nullptr);
    const Ref<StateMachine> machine = m_stateMachine;
    // What was among the rewards may call for a lesson.
    FtueManager& lessons = *GameManager::m_ftueManager;
    if (!lessons.RunFtue()) lessons.DetermineNextFtueStep(m_playerData);
    TellScreen(this, ACTION_EXIT_GACHA_STATE);
    if (machine && machine->GetCurrentState() == this) machine->ClearState();
    if (then) then();
}

// --- Claims

RequestCallbacks ClaimReveal(BmState* screen, Claim claim) {
    const Ref<BmState> owner = screen;
    const Ref<PlayerInventoryData> inventory = screen->m_inventory;
    const Ref<Object> answer = New<Object>();
    const Ref<GachaRewardData> all = New<GachaRewardData>();
    const auto end = [owner, inventory, all, then = claim.then, keepsGains = claim.keepsGains] {
        if (owner->IsRetired()) return inventory->SetCurrentValuesToUIValues(true);
        if (!keepsGains) FlyingResourcesManager::SendGains(*inventory, owner->m_stateEntity, all);
        if (then) then();
    };
    SoundManager::PlayUISound(claim.sound);
    const Ref<GachaState> reveal = GachaState::Open(screen, {screen, end}, claim.look);
    reveal->Await(answer);

    const auto ok = [=, awaited = answer, find = claim.won, taken = claim.taken,
                     more = claim.more](HttpC* c) {
        const Ref<Data::ClaimedPlayerGachaData> won =
            find ? find(c) : AnswerOf<Data::ClaimedPlayerGachaData>(c);
        if (!won) return GenericFailureCallback(c);
        if (won->player) {
            Data::PlayerData& own = *inventory->m_playerData;
            own.autoElixirExpiration = won->player->autoElixirExpiration;
            // Some chests also have units that the player would have met later.
            if (won->player->unlocks) own.unlocks = won->player->unlocks;
        }
        inventory->TakeRewards(won->resources);
        GameManager::m_ftueManager->m_gift = nullptr;  // it is shown here, and not by a lesson
        if (taken) taken(c);
        if (Data::ClaimedGachaData* besides = more ? more(c) : nullptr)
            won->claimedGachas.emplace_back(besides);
        all->m_claimedRewards = New<GachaRewardData>(won->claimedGachas)->m_claimedRewards;
        if (!owner->IsRetired()) {
            // A screen that has closed the reveal meanwhile shows the rewards all the same.
            GachaState* open =
                reveal->IsRetired() ? GachaState::Open(owner, {owner, end}, claim.look) : reveal.Get();
            open->SetClaimedRewards(won->claimedGachas);
        } else {
            inventory->SetCurrentValuesToUIValues(true);
        }
    };
    const auto refused = [=, refused = claim.refused](const Any& code) {
        if (!reveal->IsRetired()) reveal->Close();
        if (refused && !owner->IsRetired()) refused(code);
    };
    return Answered(screen, {screen, ok}, {screen, refused});
}

}  // namespace Brindlemark
