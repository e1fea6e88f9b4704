// The movies that are stored with the tests. tests/library/movie/files/make.sh says what they show.
#pragma once

#include "platform/system/Files.h"
#include "tests/support/TestData.h"

#include <cstdint>
#include <cstdlib>
#include <string>

namespace TestSupport {

inline constexpr const char* ColorMovies[] = {"colors.ogv", "colors.mp4", "colors.mpg", "colors.avi"};

inline std::string MovieFilePath(const std::string& name) {
    return TestDataFolder() + "/library/movie/files/" + name;
}
inline std::vector<uint8_t> MovieBytes(const std::string& name) {
    return Platform::ReadWholeFile(MovieFilePath(name)).value();
}

// Whether two colours 0xRRGGBB are as close as a codec keeps them.
inline bool IsNearColor(uint32_t a, uint32_t b, int tolerance = 12) {
    for (const int shift : {0, 8, 16})
        if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > tolerance) return false;
    return true;
}

// Which frame of a colour movie has these pixels in its upper and lower half; -100 when there is none.
inline int MovieFrameOf(uint32_t upper, uint32_t lower) {
    constexpr uint32_t Colors[] = {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00};
    const int frame = int((upper >> 8 & 255) + 2) / 4;
    return frame < 60 && IsNearColor(lower, Colors[frame / 15]) ? frame : -100;
}

} // namespace TestSupport
