#pragma once

#include <algorithm>

#include "base/Bytes.h"
#include "base/Random.h"

/// A copy with one to four random faults: changed, lost, doubled or cut-off bytes. Readers of files and
/// answers are tried with thousands of them.
inline Bytes Damaged(ByteView sound, Random& random) {
    static constexpr uint8_t kEdges[] = {0, 1, 0x7F, 0x80, 0xFF};
    Bytes bytes(sound.begin(), sound.end());
    for (int faults = random.Range(1, 5); faults > 0 && !bytes.empty(); --faults) {
        const int size = static_cast<int>(bytes.size());
        const auto begin = bytes.begin() + random.Range(0, size);
        const auto end = begin + std::min<ptrdiff_t>(bytes.end() - begin, random.Range(1, 9));
        switch (random.Range(0, 6)) {
            case 0:
                *begin ^= static_cast<uint8_t>(1 << random.Range(0, 8));
                break;
            case 1:
                *begin = kEdges[random.Range(0, 5)];
                break;
            case 2:
                std::fill(begin, end, kEdges[random.Range(0, 5)]);
                break;
            case 3:
                bytes.erase(begin, end);
                break;
            case 4: {
                const Bytes again(begin, end);
                bytes.insert(begin, again.begin(), again.end());
                break;
            }
            case 5:
                if (random.Range(0, 4) == 0) bytes.erase(begin, bytes.end());
                break;
        }
    }
    return bytes;
}
