#pragma once

// The packaged library has names that are also the game's, so its headers are read into a namespace of their
// own, after the system's headers that they include.

#include <alloca.h>
#include <float.h>
#include <math.h>
#include <stdint.h>
#include <stdlib.h>

namespace Chipmunk {
#include <chipmunk/chipmunk.h>
#include <chipmunk/chipmunk_structs.h>
#include <chipmunk/chipmunk_unsafe.h>
}  // namespace Chipmunk

#include "base/Maths.h"

inline Chipmunk::cpVect ToLibrary(Vector2 v) {
    return Chipmunk::cpv(v.x, v.y);
}
inline Vector2 FromLibrary(Chipmunk::cpVect v) {
    return {static_cast<float>(v.x), static_cast<float>(v.y)};
}
