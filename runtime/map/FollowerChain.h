// The followers walk where the player walked.
#pragma once

#include "runtime/map/GamePlayer.h"

#include <optional>
#include <span>

namespace Tarnel {

void RememberStep(std::vector<MapCell>& history, MapCell cell);

// Where a follower goes next that should stay `distance` cells behind the newest one; none when it is there.
std::optional<MapCell> NextFollowerCell(std::span<const MapCell> history, int distance, MapCell cell);

void UpdateFollowers(Game_Player& player); // one frame

} // namespace Tarnel
