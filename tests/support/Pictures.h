// Pictures in tests: written, read, and compared with the ones that are stored beside the tests.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace TestSupport {

struct Picture {
    int width = 0, height = 0;
    std::vector<uint32_t> pixels; // 0xAARRGGBB, row by row
};

bool WritePicture(const std::string& path, const Picture& picture); // PNG
Picture ReadPicture(const std::string& path);                       // empty when it can't be read

Picture ScreenPicture(); // what the game's screen shows now

// Compares with tests/pictures/NAME.png. A pixel differs when a channel is off by more than the tolerance; up
// to the given share of all pixels may differ. On a difference both pictures and their difference are saved
// in the temporary folder and the answer says where; it is empty when they match. With RENEW_PICTURES=1 in
// the environment the stored picture is replaced. Look at it before you keep it.
std::string CompareWithStored(const Picture& picture, std::string_view name, int tolerance = 2,
                              double share = 0);

} // namespace TestSupport
