#pragma once

namespace Brindlemark {

/// How a hit was dealt; what protects from one kind doesn't protect from others.
enum class DamageType { Melee = 0, Ranged = 1, Condition = 3, Buff = 4, Undefined = 5, Piercing = 6 };

}  // namespace Brindlemark
