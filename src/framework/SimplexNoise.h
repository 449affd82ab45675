#pragma once

/// Smooth random hills for ground and caves, about from -1 to 1. The same everywhere: the noise has no seed.
class SimplexNoise {
  public:
    static double noise(double x, double y, double z);
    // For later tools: flat hills, and caves that change with the time.
    static double noise(double x, double y);
    static double noise(double x, double y, double z, double w);
};
