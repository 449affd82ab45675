#pragma once

#include "native/ChipmunkProWrapper.h"

namespace ChipmunkProWrapper {

/// Has the processor fetch the body, which will be read soon.
void ucpBodyPrefetch(ucpBodyId body);

}  // namespace ChipmunkProWrapper
