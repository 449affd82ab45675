#pragma once

class UISpriteBase;

namespace Brindlemark {

/// How the picture of a thing tells what the player can do with it.
enum class PictureLook {
    Plain,
    Dimmed,          ///< a unit that is being dragged elsewhere
    Grey,            ///< can't be bought or used now
    LockedUnit,      ///< the player doesn't have it
    LockedCosmetic,  ///< the same for what players put on their banners
    UnusableTome,
    UnusableArtifact,
    Silhouette,      ///< a skin that isn't owned: only its outline is seen
    DarkSilhouette,  ///< the same for battlefields
};

void ShowAs(UISpriteBase* sprite, PictureLook look);

}  // namespace Brindlemark
