#pragma once

class UIComponent;

namespace Brindlemark {

namespace Data {
class GachaConfigDataObject;
class GachaEntryDataObject;
}  // namespace Data

/// What a chest holds when it is opened at that rank: how much of each kind, and how many of them are sure to
/// be rare. Or the same for several chests together. Rows are as high as if there were at least so many.
void AddChestContents(UIComponent* place, const Data::GachaConfigDataObject& chest, int rank, int count = 1,
                      double leastRows = 4.5);

}  // namespace Brindlemark
