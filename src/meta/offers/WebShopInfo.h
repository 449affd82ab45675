#pragma once

class UIComponent;

namespace Brindlemark {

class BmState;
class Lobby;

namespace Data {
class PlayerData;
}

/// The game's shop on the web, which players see only where the server has one.
bool HasWebShop(const Data::PlayerData& player);
/// The player hasn't looked at it today.
bool IsWebShopUnseen(const Data::PlayerData& player);
/// Reminds of it on its button.
void AddWebShopBadge(UIComponent* button, Lobby* lobby);

/// Says what it is, and leads there.
constexpr const char* ACTION_OPEN_WEBSHOP = "ACTION_OPEN_WEBSHOP";
void ExplainWebShop(BmState* screen);

}  // namespace Brindlemark
