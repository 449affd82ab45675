#include "meta/camp/CampView.h"

#include <cmath>

#include "base/Numbers.h"
#include "common/Economy.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Ads.h"
#include "data/Player.h"
#include "meta/ads/AdOfferButton.h"
#include "meta/camp/AdCart.h"
#include "meta/field/Lobby.h"
#include "meta/player/GachaSlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/widgets/PointingHand.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using enum RelativeTo;

/// How high the two rows around the tent stand.
struct Rows {
    double high, low;
};
/// In the lobby with tabs, and in the other one, where the player's victories are counted below them.
static constexpr Rows kRows[] = {{0.78, 0.4}, {0.82, 0.46}};

void UIBattleMenu::Construct(UIComponent* container, Lobby* lobby) {
    UICampGround::Construct(container, lobby);
    AddPools();
    AddSlots();
    // The first battles don't count for it.
    if (Corbeline::Settings::isChinaUI && GameManager::m_ftueManager->IsFirstFtueCompleted()) AddRecord();
    Update();
}

/// Around the tent, once the pedlar has come.
void UIBattleMenu::AddPools() {
    using Kind = UICampResourcePool::Kind;
    const bool hasCart =
        m_lobby->m_playerData->adSequence && GameManager::m_ftueManager->ShowAdCartAndAutoSpinBarrel();
    const UIShare left = Between(0, 0.01, 0.06), right = Between(1, 0.99, 0.94);
    const Rows& rows = kRows[Corbeline::Settings::isChinaUI];
    const double low = hasCart ? rows.low : 0.6, high = hasCart ? rows.high : 0.6;
    // Tablets see more of larger battlefields, so the rows move up. On the widest screens they are close.
    const UIShare lower =
        Between(low + m_lobby->GetValueBetweenRelativeToCurrentZoom(0, 0.05f), low, low - 0.055);
    const auto placeAt = [](UIShare x, UIShare y) {
        return UIPlace{.width = Between(0.33, 0.32, 0.28) * ParentWidth,
                       .height = 0.85 * OwnWidth,
                       .align = {x, y},
                       .depth = -3};
    };
    const auto add = [&](Kind kind, UIShare x, UIShare y) {
        return Add<UICampResourcePool>(this, placeAt(x, y), kind, m_lobby.Get());
    };
    m_bonusRPPool = add(Kind::BonusPoints, left, high);
    m_autoRollPool = add(Kind::AutoRolls, hasCart ? right : UIShare(0.5), high);
    m_goldPool = add(Kind::Gold, right, lower);
    ShowFrom(FtueSteps::seasonIntroduction, m_bonusRPPool);
    ShowFrom(FtueSteps::giveGemsToPlayer, m_autoRollPool);
    ShowFrom(FtueSteps::goldIntroduction, m_goldPool);
    if (hasCart) Add<UIAdCart>(this, placeAt(left, lower), m_lobby.Get());
    AddGoldAd();
}

/// Offers more gold for an ad, while there is gold.
void UIBattleMenu::AddGoldAd() {
    const Ref<Data::PlayerData> player = m_lobby->m_playerData;
    if (!player->configAdPlacement || !player->playerAdPlacement ||
        !GameManager::m_ftueManager->ShowAdCartAndAutoSpinBarrel())
        return;
    m_goldAdButton = Add<UIAdOfferButton>(
        m_goldPool.Get(),
        {.width = 0.8 * ParentWidth, .height = 0.28 * ParentHeight, .align = {.y = 1}, .depth = -8},
        Delegate<void()>(this, [this] { m_state->CallAction(ACTION_WATCH_AD_GOLD); }),
        DoubleText(player->configAdPlacement->goldCoinsMultiplier) + "x", std::string("resource_gold"),
        Delegate<int()>(this, [player] {
            return player->playerAdPlacement->SecondsToCoinsAd(*player->configAdPlacement);
        }));
    m_goldAdButton->SetAnalyticsParams("click", UICampButton::ScreenName(), "gold_cart", "button");
    m_goldAdButton->Hide();
}

void UIBattleMenu::UpdateGoldAd() {
    if (!m_goldAdButton || m_goldPool->m_hidden) return;  // it comes back with the wagon
    // It isn't worth an ad before a tenth of the wagon is full.
    const int gold = m_lobby->m_inventory->GetCurrentGold();
    const bool isOffered = gold > 0 && gold >= Economy::GetMaxGoldPile(m_lobby->m_playerData->rank) / 10;
    if (isOffered == !m_goldAdButton->m_hidden) return;
    if (!isOffered) {
        m_goldAdButton->Hide();
        return;
    }
    m_goldAdButton->Show();
    m_goldAdButton->Update();
}

void UIBattleMenu::AddSlots() {
    constexpr int kMost = 3;
    const auto& slots = m_lobby->m_inventory->m_gachaSlots->m_gachaSlots;
    const double up = m_lobby->GetValueBetweenRelativeToCurrentZoom(0, 0.075f);
    for (int i = 0; i < std::min(kMost, static_cast<int>(slots.size())); ++i)
        m_gachaSlots.emplace_back(
            Add<UICGachaSlot>(this,
                              {.width = Between(0.3, 0.28, 0.25) * ParentWidth,
                               .height = 0.95 * OwnWidth,
                               .align = {0.5 + 0.46 * (i - 1), Between(0.06 + up, 0.03, 0.02)},
                               .depth = -3},
                              slots[static_cast<size_t>(i)].Get(), m_lobby.Get()));
    for (const Handle<UICGachaSlot>& slot : m_gachaSlots)
        ShowFrom(FtueSteps::ninthBattleEnd, slot);
}

void UIBattleMenu::ShowFrom(FtueSteps lesson, UIComponent* thing) {
    if (GameManager::m_ftueManager->FtueStepIsNextOrFinished(lesson)) return;
    thing->Hide();
    m_later.push_back({lesson, thing});
}

/// Above the times of the chests, which move up with larger battlefields. It has room for two lines. In the
/// lobby with tabs it ends before the gold, which stands lower there.
UICanvas* UIBattleMenu::AddStrip(const std::string& tag) {
    const bool hasTabs = !Corbeline::Settings::isChinaUI;
    const double up = m_lobby->GetValueBetweenRelativeToCurrentZoom(0, 0.04f);
    auto* strip = Add<UICanvas>(this,
                                {.width = (hasTabs ? 0.66 : 0.9) * ParentWidth,
                                 .height = Between(hasTabs ? 0.08 : 0.06, 0.06) * ScreenHeight,
                                 .align = {hasTabs ? 0.04 : 0.5, Between(0.285 + up, 0.27, 0.24)},
                                 .depth = -6},
                                false, tag);
    New<UITextGround>(strip);
    return strip;
}

static std::string Colored(const char* color, const std::string& text) {
    return std::string("<color=") + color + ">" + text + "</color>";
}

/// "Victories: 12 (+62%) Defeats: 7", and the streaks below.
void UIBattleMenu::AddRecord() {
    const Data::PlayerData& player = *m_lobby->m_playerData;
    const auto count = [](const char* key, int amount, const char* before = "") {
        return I18n::Translate(key) + ": " + before + IntText(amount);
    };
    const int rate = TruncToInt32(std::nearbyint(100 * player.spinWinRatio));
    UICanvas* place = m_record = AddStrip("Record");
    const auto addLine = [place](float y, const std::string& text) {
        Add<Corbeline::UICTextFitted>(place, {.height = 0.48 * ParentHeight, .align = {.y = y}, .depth = -1},
                                      text, BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    };
    addLine(1, Colored("#70FF9F", count("Victories", player.wins)) + " (+" + IntText(rate) + "%) " +
                   Colored("#FF8A80", count("Defeats", player.losses)));
    addLine(0,
            count("Streak", player.winStreak, "x") + " (" + count("Best", player.bestWinStreak, "x") + ")");
}

/// For as long as it does, in place of the record. What the hand says comes first.
void UIBattleMenu::TellWhyAutoRollWaits() {
    if (m_hidden) return;  // with all that stands here
    const bool isTaken = UIPointingHand::IsTelling();
    const char* why = isTaken ? nullptr : m_lobby->WhyAutoRollWaits(GameMode::PVP);
    if (m_record && m_record->m_hidden != (isTaken || why))
        m_record->m_hidden ? m_record->Show() : static_cast<void>(m_record->Hide());
    if (static_cast<bool>(why) == static_cast<bool>(m_whyAutoRollWaits)) return;
    if (!why) return m_whyAutoRollWaits->DestroyNow();
    m_whyAutoRollWaits = AddStrip("Why auto-roll waits");
    auto* text =
        Add<Corbeline::UICTextbox>(m_whyAutoRollWaits.Get(), {.depth = -1}, I18n::Translate(why),
                                   BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(), Align::Center);
    text->SetMinMaxFontSize(0, 0.46f, OwnHeight);
    m_whyAutoRollWaits->Update();
}

void UIBattleMenu::SyncSlots() {
    m_lobby->m_inventory->m_gachaSlots->SyncUIToData();
    for (const Handle<UICGachaSlot>& slot : m_gachaSlots)
        if (slot) slot->SlotDataChanged();
}

void UIBattleMenu::Step() {
    UICampGround::Step();
    if (IsRetired()) return;
    UpdateGoldAd();
    TellWhyAutoRollWaits();
    std::erase_if(m_later, [](const Later& later) {
        if (!GameManager::m_ftueManager->FtueStepIsNextOrFinished(later.lesson)) return false;
        later.thing->Show();
        later.thing->Update();
        later.thing->Appear({});
        return true;
    });
}

}  // namespace Brindlemark
