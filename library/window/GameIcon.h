// The picture that stands for a running game in task bars.
#pragma once

#include <array>
#include <cstdint>

namespace ReRuv {

constexpr int GameIconSide = 64;
using GameIconPixels = std::array<uint32_t, GameIconSide * GameIconSide>; // 0xAARRGGBB

const GameIconPixels& GameIcon();

} // namespace ReRuv
