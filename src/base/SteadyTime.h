#pragma once

/// Seconds since 1970 in UTC. The device's clock is only read once: whoever sets it later doesn't move the
/// time that goes on in a running game. The device's sleep counts.
double SteadySecondsSince1970();
