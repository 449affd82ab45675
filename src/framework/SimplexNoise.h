#pragma once

/// Smooth random hills for ground and caves. The same everywhere: the noise has no seed.
class SimplexNoise {
  public:
    /// About -1 to 1.
    static double noise(double x, double y, double z);
};
