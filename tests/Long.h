#pragma once

#include <cstdlib>

/// How much a long test does: all of it under `./check --long`, a short form of the same else.
template <class T>
T WholeOrShort(T whole, T shortForm) {
    return std::getenv("VARNHOLD_LONG") ? whole : shortForm;
}
