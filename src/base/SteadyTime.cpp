#include "base/SteadyTime.h"

#include <chrono>
#include <ctime>

static double SecondsSinceBoot() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

double SteadySecondsSince1970() {
    using Seconds = std::chrono::duration<double>;
    static const double s_boot =
        Seconds(std::chrono::system_clock::now().time_since_epoch()).count() - SecondsSinceBoot();
    return s_boot + SecondsSinceBoot();
}
