// Plain pictures: written, read, and taken from the screen.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Authoring {

struct Picture {
    int width = 0, height = 0;
    std::vector<uint32_t> pixels; // 0xAARRGGBB, row by row
};

bool WritePicture(const std::string& path, const Picture& picture); // PNG
Picture ReadPicture(const std::string& path);                       // empty when it can't be read

Picture ScreenPicture(); // what the game's screen shows now

} // namespace Authoring
