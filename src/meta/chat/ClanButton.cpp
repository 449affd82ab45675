#include "meta/chat/ClanButton.h"

#include <algorithm>

#include "common/BmState.h"
#include "common/Settings.h"
#include "data/Clan.h"
#include "data/Donations.h"
#include "data/Player.h"
#include "meta/chat/ClanChat.h"
#include "meta/clans/ClanNotes.h"
#include "meta/clans/ClanState.h"
#include "meta/field/Lobby.h"
#include "meta/widgets/Badges.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/materials/UIConfig.h"
#include "ui/materials/UIMaterial.h"
#include "ui/widgets/ForEver.h"

namespace Brindlemark {

using enum RelativeTo;

void UIClanButton::Construct(UIComponent* parent, BmState* lobby) {
    UICButton::Construct(parent, ClanState::ACTION_OPEN, UIConfig::WoodMaterial());
    SetMargins(0);
    m_lobby = lobby;
    Wear(CurrentLook());
}

void UIClanButton::Step() {
    UICButton::Step();
    const Look now = CurrentLook();
    if (now == m_look) return;
    Wear(now);
    Update();
}

static int CountNews(const Data::PlayerData& player, const Lobby* lobby) {
    const DateTime lastVisit = Settings::LastTimeInvitationViewWasOpened;
    // Members don't see any, though some may have come before they were let in.
    const auto isNew = [&](const Data::TeamInviteDataObject* invite) {
        return !player.team && invite->GetTimeStamp() > lastVisit;
    };
    const bool canAsk =
        player.team && (!player.fragmentRequest || player.fragmentRequest->ReservationSeconds() < 1);
    const ClanChat* chat = lobby ? lobby->m_clanChat.Get() : nullptr;
    const bool isOut = player.kicked || (lobby && lobby->m_clanNotes && lobby->m_clanNotes->m_hasLostClan);
    return static_cast<int>(std::ranges::count_if(player.teamInvites, isNew)) + isOut +
           (player.team && !player.team->acceptorName.empty() ? 1 : 0) + canAsk +
           (chat ? chat->CountUnread() : 0);
}

UIClanButton::Look UIClanButton::CurrentLook() const {
    const Data::PlayerData& player = *m_lobby->m_playerData;
    const Lobby* lobby = Lobby::Current();
    const bool hasBanner = player.teamData && !player.teamData->bannerID.empty();
    return {.banner = hasBanner ? player.teamData->bannerID : "",
            .news = CountNews(player, lobby),
            .isMythic = Data::FragmentRequestDataObject::CanRequestMythics(player)};
}

void UIClanButton::Wear(const Look& look) {
    m_look = look;
    if (m_face) m_face->DestroyNow();
    m_face = New<UICanvas>(this);
    const UIPlace place{.width = 0.75 * ParentWidth, .height = 0.85 * ParentHeight, .depth = -2};
    if (look.banner.empty())
        Add<Corbeline::UICSpriteFitted>(m_face, place, SpriteS::GetFrame("clan_banner_empty"));
    else
        Add<Corbeline::UICBundledFittedTexture>(m_face, place, look.banner);
    if (look.news > 0)
        Add<UICNotificationSingle>(m_face, {.offset = {0.1, 0.1, ParentWidth}}, NewNotification, look.news);
    if (!look.isMythic) return SetDrawHandler({m_uiMaterial, &UIMaterial::ButtonDrawHandler});
    UIButtonDrawer::DrawCustomColoredButton(this, {"d25a00", "fe8f00"});
    auto* glow = Add<Corbeline::UICSpriteFitted>(
        m_face, {.width = 2.2 * ParentHeight, .height = 2.2 * ParentHeight, .depth = 2},
        SpriteS::GetFrame("quest_reward_glow"));
    glow->SetFilter("fe8f00");
    SpinForEver(glow, -20);
}

}  // namespace Brindlemark
