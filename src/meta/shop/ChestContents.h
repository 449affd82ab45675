#pragma once

class UIComponent;

namespace Brindlemark {

namespace Data {
class GachaConfigDataObject;
}

/// What a chest holds when it is opened at that rank: how much of each kind, and how many of them are sure to
/// be rare. Or the same for several chests together.
void AddChestContents(UIComponent* place, const Data::GachaConfigDataObject& chest, int rank, int count = 1);

}  // namespace Brindlemark
