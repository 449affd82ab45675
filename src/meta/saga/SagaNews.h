#pragma once

#include <optional>

#include "data/Saga.h"

namespace Brindlemark {

/// How much further players are than they were when they last saw the saga.
enum class SagaNews { None, Level, Chapter, Region };

inline SagaNews NewsSince(const std::optional<SagaPosition>& seen, const SagaPosition& now) {
    if (!seen || *seen == now) return SagaNews::None;
    return seen->region != now.region     ? SagaNews::Region
           : seen->chapter != now.chapter ? SagaNews::Chapter
                                          : SagaNews::Level;
}

}  // namespace Brindlemark
